#include "Desk.h"

#include <unordered_map>

#include "Answers.h"
#include "Player.h"
#include "Players.h"
#include "Plays.h"
#include "Tasks.h"
#include "platform/Log.h"
#include "protocol/MessageCatalogue.h"

namespace Server {

using namespace EngineCore;
using google::protobuf::Message;

namespace {

// Creates the request message that belongs to a URL path; null for an unknown path.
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

// Replies whose result field is 1 for success and 0 for failure. In all others it is a status code.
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

// These replies can't report an error, and the client would keep waiting. After a database error it gets an
// HTTP error instead.
bool CanOnlyGive(const Message& reply) {
    switch (MessageDefine::GetMessageId(reply)) {
        case MessageDefine::SCDropResp:
        case MessageDefine::SCCartoonRewardReqsponse:
        case MessageDefine::SCPlayerCheckInResp:
        case MessageDefine::SCPlayerRenewIconResp:
        case MessageDefine::SCOfficerCombineResponse:
        case MessageDefine::SCOfficerUpdateResponse:
            return true;
        default:
            return false;
    }
}

bool SetResult(Message& reply, int32_t result) {
    auto* field = reply.GetDescriptor()->FindFieldByName("result");
    if (field) reply.GetReflection()->SetInt32(&reply, field, result);
    return field;
}

// Sets the status code and keeps the other fields, as some say what was refused. False if the reply has no
// field for the code.
bool Refuse(Message& reply, int32_t code) {
    auto* reflection = reply.GetReflection();
    for (auto* type : {ResponseStatus::descriptor(), ReponseStatus::descriptor()})
        for (int i = 0; i < reply.GetDescriptor()->field_count(); ++i)
            if (auto* field = reply.GetDescriptor()->field(i); field->message_type() == type) {
                auto* status = reflection->MutableMessage(&reply, field);
                status->GetReflection()->SetInt32(status, type->FindFieldByName("code"), code);
                return true;
            }
    bool saysYesWithOne = SaysYesWithOne(MessageDefine::GetMessageId(reply));
    return SetResult(reply, saysYesWithOne ? 0 : code);
}

}  // namespace

// Returns the player of a session, or null and fills the answer if the session isn't valid.
Player* Desk::Recognise(const std::string& accessToken, Answer& answer) {
    auto [session, player] = m_players.WithToken(accessToken);
    if (session == Players::Session::Valid) return m_players.Find(player);
    bool elsewhere = session == Players::Session::EndedElsewhere;
    answer.id = elsewhere ? MessageDefine::ExceptionRemoteLoginResponse : MessageDefine::ExceptionResponse;
    answer.note += elsewhere ? "logged in elsewhere" : "not logged in";
    return nullptr;
}

void Desk::AnswerInOneGo(const Message& request, const std::string& accessToken, Answer& answer,
                         std::unique_ptr<Message>& reply) {
    auto* given = Answers::To(request);
    Player* player = nullptr;
    if (given && given->login == Answers::Login::Needed) {
        player = Recognise(accessToken, answer);
        if (!player) return;
    }
    if (given && given->login == Answers::Login::Welcome) {
        auto [session, id] = m_players.WithToken(accessToken);
        if (session == Players::Session::Valid) player = m_players.Find(id);
    }
    if (player) {
        answer.note += "player " + std::to_string(player->id) + ", ";
        Hear(*player);
    }
    if (!given) {
        // Send an empty reply, as the client may wait for one.
        int32_t id = MessageDefine::GetMessageId(request) + 1;
        auto empty = MessageParser::New(id);
        if (empty && MessageTargetDefine::GetServerUrl(*empty).empty()) answer.id = id;
        answer.note += "nobody answers this";
        return;
    }
    reply.reset(given->reply ? given->reply->New() : nullptr);
    if (reply) answer.id = MessageDefine::GetMessageId(*reply);
    if (reply && SaysYesWithOne(answer.id)) SetResult(*reply, 1);
    if (given->unproven && !m_isTrusting) throw Refusal{*given->unproven};
    given->run(player, request, reply.get());
    if (player) Review(*player);
    answer.note += "ok";
}

Desk::Answer Desk::To(const std::string& path, const std::string& accessToken, std::string_view body,
                      int64_t moment) {
    std::lock_guard hold(m_oneAtATime);
    Answer answer;
    auto request = RequestAt(path);
    if (!request || !request->ParseFromArray(body.data(), static_cast<int>(body.size()))) {
        answer.failure = 400;
        answer.note = request ? "damaged " + request->GetTypeName() : "no such path";
        return answer;
    }
    answer.note = std::to_string(MessageDefine::GetMessageId(*request)) + " " + request->GetTypeName() + " ";
    std::unique_ptr<Message> reply;
    bool isWhole = false;
    try {
        m_players.Begin(moment);
        AnswerInOneGo(*request, accessToken, answer, reply);
        isWhole = true;
        m_players.Keep();
    } catch (const Refusal& refusal) {
        m_players.Forget();
        if (reply) Refuse(*reply, refusal.code);
        answer.note += "refused " + std::to_string(refusal.code);
    } catch (const Database::Failure& failure) {
        // For example, the disk is full. Queries, whose replies have no status code, still succeed. A ping
        // delivers nothing: its messages couldn't be removed from the saved state and would come again.
        m_players.Forget();
        Platform::Log::Fatal(answer.note, " not kept: ", std::string_view(failure.what()));
        if (answer.id == MessageDefine::SCPingResponse) reply->Clear();
        bool isMute = reply && CanOnlyGive(*reply);
        bool isRefused = reply && !isMute && Refuse(*reply, CANNOT_WRITE);
        if (isMute || (!isRefused && !isWhole)) {
            reply.reset();
            answer.id = 0;
            answer.failure = 507;
        }
    } catch (const Players::Newer&) {
        m_players.Forget();
        throw;
    } catch (const std::exception& error) {
        m_players.Forget();
        Platform::Log::Fatal(answer.note, " failed: ", std::string_view(error.what()));
        answer.id = MessageDefine::ExceptionResponse;
        reply.reset();
    }
    if (reply) answer.body = reply->SerializeAsString();
    return answer;
}

void Desk::Close() {
    m_oneAtATime.lock();
    m_players.GatherInOneFile();
}

}  // namespace Server
