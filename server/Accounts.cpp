#include "Handlers.h"
#include "Incidents.h"
#include "Jigsaws.h"
#include "Players.h"

namespace Server {

namespace {

// Clients log in with their identity, a secret text that the protocol calls "identify".

// Always creates an account. Clients only request one if they have none or start over.
void RegisterGuest(const CSRegGuestRequest&, SCRegGuestResponse& reply) {
    reply.set_guest_identify(Players::Instance().Register());
}

void LogIn(const CSIdentifyCheckRequest& request, SCIdentifyCheckRepsonse& reply) {
    int64_t player = Players::Instance().FindByIdentity(request.identify());
    Demand(player, NO_USER);
    reply.set_accesstoken(Players::Instance().LogIn(player));
    // The new session can't continue a jigsaw or an incident of the last session.
    RefundInterruptedJigsaw(*Players::Instance().Find(player));
    ClaimRewardOfFinishedIncident(*Players::Instance().Find(player));
}

// Finds or creates the player of a social account, whose id is fbid. Returns a new identity, with which the
// client then logs in.
void LogInWithSocialAccount(const CSFBLoginRequest& request, SCFBLoginResponse& reply) {
    Demand(!request.fbid().empty(), FS_ACCESSTOKEN_ERROR);
    int64_t player = Players::Instance().FindBySocialId(request.fbid());
    reply.set_identify(player ? Players::Instance().NewIdentity(player, request.fbid())
                              : Players::Instance().Register(request.fbid()));
}

// Gives the player a new identity. NewIdentity() also stores the social account.
void BindSocialAccount(const CSFBBindRequest& request, SCFBBindResponse& reply) {
    Demand(!request.fbid().empty(), FS_ACCESSTOKEN_ERROR);
    int64_t player = Players::Instance().FindByIdentity(request.identify());
    Demand(player, NO_USER);
    // The two can be bound to each other already: the client repeats its request if the reply was lost.
    int64_t owner = Players::Instance().FindBySocialId(request.fbid());
    Demand(!owner || owner == player, EXISTED_USER);
    Demand(owner || !Players::Instance().HasSocialId(player), USER_BIND);
    reply.set_identify(Players::Instance().NewIdentity(player, request.fbid()));
}

const Handlers registration{RegisterGuest, LogIn};
// This server can't verify social accounts.
const Handlers testOnlyRegistration{RefusedOutsideTestMode{FS_ACCESSTOKEN_ERROR}, LogInWithSocialAccount,
                                    BindSocialAccount};

}  // namespace

}  // namespace Server
