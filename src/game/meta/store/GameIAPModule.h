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

// Buys cash for real money. The store takes the money and returns a receipt, the game server checks the
// receipt and pays out, and then the purchase is confirmed to the store. Until then the receipt is sent
// again: after a reconnect, and at the next start.
class GameIAPModule final : public EngineCore::AbstractModule {
public:
    void Start() override;

private:
    void BuyProduct(const std::string& key);

    void DoReqVerifyTransaction(const std::string& product, const std::string& receipt);
    void SendReceipt();
    void DoRspVerifyTransaction(const std::shared_ptr<const SCGooglePayChargeResponse>& reply);
    void OnRequestEnded(int request, EngineCore::NetworkStatus status);
    void OnPing(const std::shared_ptr<const SCPingResponse>&);
    void DoTransactionDone(const std::string& product);

    std::string m_product, m_receipt;  // of the pending purchase; empty if there is none
    bool m_isVerifying = false;        // the receipt was sent and not answered yet
};

}  // namespace QuarinGame
