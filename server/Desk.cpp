#include "Desk.h"

#include <mutex>
#include <unordered_map>

#include "Answers.h"
#include "Deeds.h"
#include "Player.h"
#include "Players.h"
#include "Plays.h"
#include "platform/Log.h"
#include "protocol/MessageCatalogue.h"

namespace Server {

using namespace EngineCore;
using google::protobuf::Message;

namespace {

// By the path that the client asks for; none when no request has it.
std::shared_ptr<Message> RequestAt(const std::string& path) {
    static const auto ids = [] {
        std::unordered_map<std::string, int32_t> byPath;
        auto* schema = ResponseStatus::descriptor()->file();
        for (int i = 0; i < schema->message_type_count(); ++i) {
            auto& options = schema->message_type(i)->options();
            if (options.HasExtension(serverTarget))
                byPath[options.GetExtension(serverTarget)] = options.GetExtension(messageId);
        }
        return byPath;
    }();
    auto found = ids.find(path);
    return found == ids.end() ? nullptr : MessageParser::New(found->second);
}

// Replies whose plain result says yes instead of naming an error.
bool SaysYesWithOne(int32_t id) {
    switch (id) {
        case MessageDefine::SCPlayerCheckInResp:
        case MessageDefine::SCPlayerRenewIconResp:
        case MessageDefine::SCOfficerCombineResponse:
        case MessageDefine::SCOfficerUpdateResponse:
        case MessageDefine::SCSkillEmitResponse:
        case MessageDefine::SCSkillTimerEmitResp:
            return true;
        default:
            return false;
    }
}

void SetResult(Message& reply, int32_t result) {
    if (auto* field = reply.GetDescriptor()->FindFieldByName("result"))
        reply.GetReflection()->SetInt32(&reply, field, result);
}

void Refuse(Message& reply, Code code) {
    reply.Clear();
    auto* reflection = reply.GetReflection();
    for (auto* type : {ResponseStatus::descriptor(), ReponseStatus::descriptor()})
        for (int i = 0; i < reply.GetDescriptor()->field_count(); ++i)
            if (auto* field = reply.GetDescriptor()->field(i); field->message_type() == type) {
                auto* status = reflection->MutableMessage(&reply, field);
                status->GetReflection()->SetInt32(status, type->FindFieldByName("code"),
                                                  static_cast<int32_t>(code));
                return;
            }
    if (!SaysYesWithOne(MessageDefine::GetMessageId(reply))) SetResult(reply, static_cast<int32_t>(code));
}

// Who asks, or what to say to somebody whose session is over.
Player* Recognise(const std::string& accessToken, Letter& answer) {
    auto [session, player] = Players::All().WithToken(accessToken);
    if (session == Players::Session::Valid) return Players::All().Find(player);
    bool elsewhere = session == Players::Session::EndedElsewhere;
    answer.id = elsewhere ? MessageDefine::ExceptionRemoteLoginResponse : MessageDefine::ExceptionResponse;
    answer.note += elsewhere ? "logged in elsewhere" : "not logged in";
    return nullptr;
}

void AnswerInOneGo(const Message& request, const std::string& accessToken, Letter& answer) {
    auto* given = Answers::To(request);
    Player* player = nullptr;
    if (given && given->login == Answers::Login::Needed) {
        player = Recognise(accessToken, answer);
        if (!player) return;
    }
    if (given && given->login == Answers::Login::Welcome) {
        auto [session, id] = Players::All().WithToken(accessToken);
        if (session == Players::Session::Valid) player = Players::All().Find(id);
    }
    if (player) {
        answer.note += "player " + std::to_string(player->id) + ", ";
        Hear(*player);
    }
    if (!given) {
        // An empty reply, so that the client goes on.
        int32_t id = MessageDefine::GetMessageId(request) + 1;
        auto reply = MessageParser::New(id);
        if (reply && MessageTargetDefine::GetServerUrl(*reply).empty()) answer.id = id;
        answer.note += "no answer yet";
        return;
    }
    std::unique_ptr<Message> reply(given->reply ? given->reply->New() : nullptr);
    if (reply) answer.id = MessageDefine::GetMessageId(*reply);
    if (reply && SaysYesWithOne(answer.id)) SetResult(*reply, 1);
    given->run(player, request, reply.get());
    if (player) Review(*player);
    if (reply) answer.body = reply->SerializeAsString();
    answer.note += "ok";
}

}  // namespace

Letter Answer(const std::string& path, const std::string& accessToken, std::string_view body,
              int64_t moment) {
    static std::mutex oneAtATime;
    std::lock_guard hold(oneAtATime);
    now = moment;

    Letter answer;
    auto request = RequestAt(path);
    if (!request || !request->ParseFromArray(body.data(), static_cast<int>(body.size()))) {
        answer.isDamaged = true;
        answer.note = request ? "damaged " + request->GetTypeName() : "no such path";
        return answer;
    }
    answer.note = std::to_string(MessageDefine::GetMessageId(*request)) + " " + request->GetTypeName() + " ";
    auto& players = Players::All();
    players.Begin();
    try {
        AnswerInOneGo(*request, accessToken, answer);
        players.Keep();
    } catch (const Refusal& refusal) {
        players.Forget();
        auto reply = MessageParser::New(answer.id);
        if (reply) {
            Refuse(*reply, refusal.code);
            answer.body = reply->SerializeAsString();
        }
        answer.note += "refused " + std::to_string(static_cast<int>(refusal.code));
    } catch (const std::exception& error) {
        players.Forget();
        Platform::Log::Error(answer.note, std::string_view(error.what()));
        answer.id = MessageDefine::ExceptionResponse;
        answer.body.clear();
        answer.note += "failed";
    }
    return answer;
}

}  // namespace Server
