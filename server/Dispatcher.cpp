#include "Dispatcher.h"

#include <unordered_map>

#include "Handlers.h"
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

// Creates the request message for a URL path, which the protocol calls serverTarget; null if it is unknown.
std::shared_ptr<Message> NewRequest(const std::string& path) {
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
bool HasBooleanResult(int32_t id) {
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

// Replies that confirm a change, but would hide its failure: they have no status code, or the client ignores
// it. After a database error, the client gets an HTTP error instead, and offers to try again.
bool HidesFailure(const Message& reply) {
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

// Sets the status code and keeps the other fields, as some identify the refused request. False if the reply
// has no field for the code.
bool SetStatusCode(Message& reply, int32_t code) {
    auto* reflection = reply.GetReflection();
    // The schema has this message type in two spellings.
    for (auto* type : {ResponseStatus::descriptor(), ReponseStatus::descriptor()})
        for (int i = 0; i < reply.GetDescriptor()->field_count(); ++i)
            if (auto* field = reply.GetDescriptor()->field(i); field->message_type() == type) {
                auto* status = reflection->MutableMessage(&reply, field);
                status->GetReflection()->SetInt32(status, type->FindFieldByName("code"), code);
                return true;
            }
    return SetResult(reply, HasBooleanResult(MessageDefine::GetMessageId(reply)) ? 0 : code);
}

// The id of a request's reply is the next one after its own. Returns 0 if the request has no reply.
int32_t ReplyIdFor(const Message& request) {
    int32_t id = MessageDefine::GetMessageId(request) + 1;
    auto next = MessageParser::New(id);  // may be another request: only requests have a URL
    return next && MessageTargetDefine::GetServerUrl(*next).empty() ? id : 0;
}

}  // namespace

// Returns the player who is logged in with this token. If there is none, returns null, and the response gets
// the id of a message type that tells the client why.
Player* Dispatcher::Authenticate(const std::string& accessToken, Response& response) {
    auto [status, playerId] = m_players.FindSession(accessToken);
    if (status == Players::SessionStatus::Valid) return m_players.Find(playerId);
    bool isReplaced = status == Players::SessionStatus::ReplacedByLogin;
    response.id = isReplaced ? MessageDefine::ExceptionRemoteLoginResponse : MessageDefine::ExceptionResponse;
    response.logLine += isReplaced ? "logged in elsewhere" : "not logged in";
    return nullptr;
}

// `reply` is the message for the client, and `response` the HTTP response that will contain it.
void Dispatcher::RunHandler(const Message& request, const std::string& accessToken, Response& response,
                            std::unique_ptr<Message>& reply) {
    auto* handler = Handlers::Find(request);
    Player* player = nullptr;
    if (handler && handler->login == Handlers::Login::Required) {
        player = Authenticate(accessToken, response);
        if (!player) return;
    }
    if (handler && handler->login == Handlers::Login::Optional) {
        auto [status, playerId] = m_players.FindSession(accessToken);
        if (status == Players::SessionStatus::Valid) player = m_players.Find(playerId);
    }
    if (player) {
        response.logLine += "player " + std::to_string(player->id) + ", ";
        UpdatePlayTime(*player);  // keeps lost connections out of the playing time
    }
    if (!handler) {
        response.id = ReplyIdFor(request);  // The client may wait for a reply: send an empty one.
        response.logLine += "no handler";
        return;
    }
    reply.reset(handler->reply ? handler->reply->New() : nullptr);
    if (reply) response.id = MessageDefine::GetMessageId(*reply);
    if (reply && HasBooleanResult(response.id)) SetResult(*reply, 1);
    // Debug commands, for example, only work in test mode.
    if (handler->refusalOutsideTestMode && !m_isTest) throw Refusal{handler->refusalOutsideTestMode->code};
    handler->run(player, request, reply.get());
    if (player) UpdateProgress(*player);  // of tasks, chapters, activities and achievements
    response.logLine += "ok";
}

Dispatcher::Response Dispatcher::Handle(const std::string& path, const std::string& accessToken,
                                        std::string_view body, int64_t moment) {
    std::lock_guard lock(m_mutex);
    Response response;
    auto request = NewRequest(path);
    if (!request || !request->ParseFromArray(body.data(), static_cast<int>(body.size()))) {
        response.errorStatus = 400;  // bad request
        response.logLine = request ? "invalid " + request->GetTypeName() : "unknown path";
        return response;
    }
    response.logLine =
        std::to_string(MessageDefine::GetMessageId(*request)) + " " + request->GetTypeName() + " ";
    std::unique_ptr<Message> reply;
    bool hasHandlerFinished = false;
    try {
        m_players.Begin(moment, accessToken);
        RunHandler(*request, accessToken, response, reply);
        hasHandlerFinished = true;
        m_players.Commit();
    } catch (const Refusal& refusal) {
        m_players.Rollback();
        if (reply) SetStatusCode(*reply, refusal.code);
        response.logLine += "refused " + std::to_string(refusal.code);
    } catch (const Database::Failure& failure) {  // for example, because the disk is full
        m_players.Rollback();
        Platform::Log::Critical(response.logLine, " not saved: ", std::string_view(failure.what()));
        // The rollback put the notifications in a ping's reply back into the queue. Don't deliver them twice.
        if (response.id == MessageDefine::SCPingResponse) reply->Clear();
        bool hidesFailure = reply && HidesFailure(*reply);
        bool isReported = reply && !hidesFailure && SetStatusCode(*reply, CANNOT_WRITE);
        // Replies without a status code only contain data: mostly still right if only the commit failed.
        // Requests without a reply only change something.
        bool isStillUseful = reply && hasHandlerFinished && !hidesFailure;
        if (!isReported && !isStillUseful) {
            reply.reset();
            response.id = 0;
            response.errorStatus = 507;  // insufficient storage
        }
    } catch (const Players::NewerVersion&) {
        // A newer server has upgraded the database: the caller must end this one.
        m_players.Rollback();
        throw;
    } catch (const std::exception& error) {
        m_players.Rollback();
        Platform::Log::Critical(response.logLine, " failed: ", std::string_view(error.what()));
        response.id = MessageDefine::ExceptionResponse;
        reply.reset();
    }
    if (reply) response.body = reply->SerializeAsString();
    return response;
}

void Dispatcher::Close() {
    m_mutex.lock();  // never unlocked, which blocks later requests
    m_players.Checkpoint();
}

}  // namespace Server
