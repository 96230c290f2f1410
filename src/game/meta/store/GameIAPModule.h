#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/kernel/AbstractModule.h"

class SCGooglePayChargeResponse;
class SCPingResponse;

namespace EngineCore {
enum class NetworkStatus;
}

namespace QuarinGame {

struct ConfCharge;

namespace IAPhelper {
std::vector<const ConfCharge*> GetGoods();  // offers of the cash store, in display order
}

// Sells cash, a currency of the game, for real money (IAP: in-app purchase). The platform's store takes the
// money and returns a receipt. The game server checks the receipt and adds the cash, and then the client
// confirms the purchase to the store. If this is interrupted, the receipt is sent to the server again after a
// reconnect or the next login.
class GameIAPModule final : public EngineCore::AbstractModule {
public:
    void Start() override;

private:
    void BuyProduct(const std::string& nameKey);  // language key of the product's name

    // "Verify": the server checks the receipt. Req: the request; Rsp: the reply.
    void DoReqVerifyTransaction(const std::string& productId, const std::string& receipt);
    void SendReceipt();
    void DoRspVerifyTransaction(const std::shared_ptr<const SCGooglePayChargeResponse>& reply);
    void OnRequestEnded(int messageId, EngineCore::NetworkStatus status);
    void OnPing(const std::shared_ptr<const SCPingResponse>&);  // sends an unanswered receipt again
    void DoTransactionDone(const std::string& productId);       // reports the purchase to the analytics

    std::string m_productId, m_receipt;  // of the purchase that the server hasn't answered; empty if none
    bool m_isVerifying = false;          // the receipt was sent, and the server's reply is pending
};

}  // namespace QuarinGame
