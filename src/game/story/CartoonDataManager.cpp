#include "game/story/CartoonDataManager.h"

#include "client/GameHooks.h"

namespace QuarinGame {

CartoonDataManager::Record CartoonDataManager::GetData(int64_t level) const {
    auto entry = m_dict.find(level);
    return entry == m_dict.end() ? nullptr : entry->second;
}

static const AtStart setHooks([] {
    GameHooks::Story::ParseComics = Platform::Bind([](const std::string& json) {
        for (auto& record : CartoonItemJson::ReadAll("Cartoon.json", json))
            CartoonDataManager::Instance().AddData(record);
    });
});

}  // namespace QuarinGame
