#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "Refusal.h"

namespace Server {

class Player;

// What one domain of the protocol answers. Its functions say by their arguments what they need:
//
//   void Unlock(Player& player, const CSBuildingUnlockReq& request, SCBuildingUnlockResp& reply);
//   void ReadMail(Player& player, const CSEmailReadRequest& request);               // has no reply
//   void Register(const CSRegGuestRequest& request, SCRegGuestResponse& reply);     // needs no login
//   void Hear(Player* player, const CSPlayerFeedbackRequest&, SCPlayerFeedbackResponse&);  // null: nobody
//   const Answers buildings{List, Unlock};
//
// On success they leave the reply's status alone: the client takes even an empty one for a refusal. What only
// somebody else could confirm, such as a store, is believed in tests alone, and else refused with the code
// that stands first:
//
//   const Answers purchases{GOOGLE_CHARGE_TOKEN, Charge};
class Answers {
public:
    using Message = google::protobuf::Message;
    enum class Login { Needed, Welcome, Ignored };
    struct Answer {
        Login login = Login::Needed;
        std::unique_ptr<Message> request, reply;  // empty ones, to copy; no reply where the protocol has none
        std::function<void(Player*, const Message&, Message*)> run;
        std::optional<int32_t> unproven = {};  // the refusal, where nobody can confirm what the client says
    };

    template <class... Functions>
    explicit Answers(Functions... functions) {
        (Add(functions), ...);
    }
    template <class... Functions>
    explicit Answers(int32_t unproven, Functions... functions) {
        ((Add(functions).unproven = unproven), ...);
    }
    static const Answer* To(const Message& request);  // none: no client sends it

private:
    template <class Request, class Reply>
    static Answer& Add(void (*function)(Player&, const Request&, Reply&)) {
        return Add({Login::Needed, std::make_unique<Request>(), std::make_unique<Reply>(),
                    [function](Player* player, const Message& request, Message* reply) {
                        function(*player, static_cast<const Request&>(request), static_cast<Reply&>(*reply));
                    }});
    }
    template <class Request>
    static Answer& Add(void (*function)(Player&, const Request&)) {
        return Add({Login::Needed, std::make_unique<Request>(), nullptr,
                    [function](Player* player, const Message& request, Message*) {
                        function(*player, static_cast<const Request&>(request));
                    }});
    }
    template <class Request, class Reply>
    static Answer& Add(void (*function)(Player*, const Request&, Reply&)) {
        return Add({Login::Welcome, std::make_unique<Request>(), std::make_unique<Reply>(),
                    [function](Player* player, const Message& request, Message* reply) {
                        function(player, static_cast<const Request&>(request), static_cast<Reply&>(*reply));
                    }});
    }
    template <class Request, class Reply>
    static Answer& Add(void (*function)(const Request&, Reply&)) {
        return Add({Login::Ignored, std::make_unique<Request>(), std::make_unique<Reply>(),
                    [function](Player*, const Message& request, Message* reply) {
                        function(static_cast<const Request&>(request), static_cast<Reply&>(*reply));
                    }});
    }
    static Answer& Add(Answer answer);
};

}  // namespace Server
