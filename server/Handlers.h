#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "Refusal.h"

namespace Server {

class Player;

// Marks handlers that only run in the server's test mode: debug commands, and requests that it can't verify,
// such as purchases.
//
//   const Handlers registration{RefusedOutsideTestMode{/*code=*/GOOGLE_CHARGE_TOKEN}, Charge};
struct RefusedOutsideTestMode {
    int32_t code;  // status code of the refusal
};

// Registers the request handlers of one feature. The types of a handler's parameters determine which request
// it handles, and whether it needs a login:
//
//   void Unlock(Player& player, const CSBuildingUnlockReq& request, SCBuildingUnlockResp& reply);
//   void ReadMail(Player& player, const CSEmailReadRequest& request);            // sends no reply
//   void RegisterGuest(const CSRegGuestRequest& request, SCRegGuestResponse& reply);  // needs no login
//   void SaveFeedback(Player*, const CSPlayerFeedbackRequest&, SCPlayerFeedbackResponse&);  // null: no login
//   const Handlers registration{Unlock, ReadMail};  // at namespace scope
//
// On success, a handler must not touch the reply's status field: the client treats even an empty status as an
// error.
class Handlers {
public:
    using Message = google::protobuf::Message;
    enum class Login { Required, Optional, Unused };
    struct Handler {
        Login login = Login::Required;
        std::unique_ptr<Message> request, reply;  // prototypes; reply is null if the protocol has none
        std::function<void(Player*, const Message&, Message*)> run;
        std::optional<RefusedOutsideTestMode> refusalOutsideTestMode = {};  // empty: always runs
    };

    template <class... Functions>
    explicit Handlers(Functions... functions) {
        (Add(functions), ...);
    }
    template <class... Functions>
    explicit Handlers(RefusedOutsideTestMode refusal, Functions... functions) {
        ((Add(functions).refusalOutsideTestMode = refusal), ...);
    }
    // The handler for this type of request; null if there is none.
    static const Handler* Find(const Message& request);

private:
    template <class Request, class Reply>
    static Handler& Add(void (*function)(Player&, const Request&, Reply&)) {
        return Add({Login::Required, std::make_unique<Request>(), std::make_unique<Reply>(),
                    [function](Player* player, const Message& request, Message* reply) {
                        function(*player, static_cast<const Request&>(request), static_cast<Reply&>(*reply));
                    }});
    }
    template <class Request>
    static Handler& Add(void (*function)(Player&, const Request&)) {
        return Add({Login::Required, std::make_unique<Request>(), nullptr,
                    [function](Player* player, const Message& request, Message*) {
                        function(*player, static_cast<const Request&>(request));
                    }});
    }
    template <class Request, class Reply>
    static Handler& Add(void (*function)(Player*, const Request&, Reply&)) {
        return Add({Login::Optional, std::make_unique<Request>(), std::make_unique<Reply>(),
                    [function](Player* player, const Message& request, Message* reply) {
                        function(player, static_cast<const Request&>(request), static_cast<Reply&>(*reply));
                    }});
    }
    template <class Request, class Reply>
    static Handler& Add(void (*function)(const Request&, Reply&)) {
        return Add({Login::Unused, std::make_unique<Request>(), std::make_unique<Reply>(),
                    [function](Player*, const Message& request, Message* reply) {
                        function(static_cast<const Request&>(request), static_cast<Reply&>(*reply));
                    }});
    }
    static Handler& Add(Handler handler);
};

}  // namespace Server
