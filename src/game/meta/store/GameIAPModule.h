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
std::vector<const ConfCharge*> GetGoods();  // what the cash store sells, in its order
}

// Buys cash for real money: the store takes the money and writes a receipt, the game server reads it and pays
// out, and only then does the store hear that all is well. Until then the receipt is shown again: when the
// line is back, and at the next start.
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

    std::string m_product, m_receipt;  // pending: the server has not said yes
    bool m_isAsking = false;           // the server, whether that is true
};

}  // namespace QuarinGame
