#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "Refusal.h"

namespace Server {

class Player;

// Registers the request handlers of one protocol domain. Their parameters select the request and the login
// that they need:
//
//   void Unlock(Player& player, const CSBuildingUnlockReq& request, SCBuildingUnlockResp& reply);
//   void ReadMail(Player& player, const CSEmailReadRequest& request);            // sends no reply
//   void Register(const CSRegGuestRequest& request, SCRegGuestResponse& reply);  // works without a login
//   void Hear(Player* player, const CSPlayerFeedbackRequest&, SCPlayerFeedbackResponse&);  // null: no login
//   const Answers buildings{List, Unlock};
//
// On success, a handler must not touch the reply's status field: the client treats even an empty status as an
// error.
//
// A leading status code marks requests that this server can't verify, such as purchases. Outside test mode
// they are refused with that code:
//
//   const Answers purchases{GOOGLE_CHARGE_TOKEN, Charge};
class Answers {
public:
    using Message = google::protobuf::Message;
    enum class Login { Needed, Welcome, Ignored };
    struct Answer {
        Login login = Login::Needed;
        std::unique_ptr<Message> request, reply;  // prototypes; reply is null if the protocol has none
        std::function<void(Player*, const Message&, Message*)> run;
        std::optional<int32_t> unproven = {};  // status code outside test mode, for unverifiable requests
    };

    template <class... Functions>
    explicit Answers(Functions... functions) {
        (Add(functions), ...);
    }
    template <class... Functions>
    explicit Answers(int32_t unproven, Functions... functions) {
        ((Add(functions).unproven = unproven), ...);
    }
    static const Answer* To(const Message& request);  // null if there is no handler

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
