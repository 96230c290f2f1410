#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Platform {

// Login through a social network. The default service reports that there is none.
class SocialService {
public:
    struct LoginResult {
        std::string error;  // empty if the login succeeded or the player cancelled it
        bool cancelled = false;
        std::string answer;  // from the network, unchanged; don't log it, since it can contain a token
    };
    struct Token {
        std::string text, userId;  // userId: the player's id in the network
        int64_t expiryMillis = 0;  // in milliseconds since 1970, UTC
    };
    virtual ~SocialService() = default;
    virtual bool IsAvailable() const { return false; }
    // Calls `done` once this has succeeded or failed. Calls `onVisibilityChange` with false when a window of
    // the service hides the game, and with true when that window closes.
    virtual void Init(std::function<void()> done,
                      std::function<void(bool isGameVisible)> onVisibilityChange) {
        done();
    }
    virtual bool IsInitialised() const { return true; }
    virtual bool IsLoggedIn() const { return false; }
    virtual void LogIn(const std::vector<std::string>& permissions,
                       std::function<void(const LoginResult&)> done) {
        done({.error = "not available"});
    }
    virtual void LogOut() {}
    virtual std::optional<Token> CurrentToken() const { return {}; }
    virtual void Share(const std::string& link, std::function<void(const std::string& error)> done) {
        done("not available");
    }
    virtual void ActivateApp() {}  // tells the network that the player has started the game

    static SocialService& Get();
    // Replaces the service that Get returns.
    static void Use(std::unique_ptr<SocialService> service);
};

// Sends events of the game to a provider of statistics. The default service writes them to a local file, if a
// setting names one.
class AnalyticsService {
public:
    using Texts = std::vector<std::pair<std::string, std::string>>;  // names and values of parameters
    virtual ~AnalyticsService() = default;
    virtual void Start(const std::string& key) {}  // the key identifies the game to the provider
    virtual void SetUser(const std::string& id) {}
    virtual void SetVersion(const std::string& version) {}
    virtual void Event(const std::string& name, const Texts& parameters) = 0;

    // There is one service for each name. The game uses "analytics", "attribution" and "social". Use replaces
    // the service of a name.
    static AnalyticsService& Get(const std::string& name);
    static void Use(const std::string& name, std::unique_ptr<AnalyticsService> service);
};

// A product that is sold for real money.
struct IAPProduct {
    std::string m_product_id;
    // Names of stores, and the product's id in each of them.
    std::vector<std::pair<std::string, std::string>> m_cross_platform_ids;
};

// A store for purchases with real money. The default service reports that there is none.
class StoreService {
public:
    struct Offer {
        std::string id, price;         // the price as a text for the player
        std::string amount, currency;  // the price as a number, and its ISO currency code
        bool isAvailable = true;       // false: it is shown, but can't be bought
    };
    // Callbacks of the store.
    struct Listener {
        // The store is ready, or can't be used. `error` is empty if it is ready.
        std::function<void(const std::string& error)> started;
        // The player has paid for a product. Until Confirm() is called for the purchase, the store reports it
        // again after each restart.
        std::function<void(const std::string& product, const std::string& receipt)> bought;
        std::function<void()> failed;  // the purchase that Buy() began has failed
    };
    virtual ~StoreService() = default;
    virtual void Start(const std::vector<IAPProduct>& products, Listener listener) {
        listener.started("not available");
    }
    virtual std::vector<Offer> Offers() const { return {}; }
    // product: its m_product_id. The result is reported to the listener.
    virtual void Buy(const std::string& product) {}
    virtual void Confirm(const std::string& product) {}  // the player has received what they bought

    static StoreService& Get();
    // Replaces the service that Get returns.
    static void Use(std::unique_ptr<StoreService> service);
};

}  // namespace Platform
