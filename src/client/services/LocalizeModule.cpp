#include "client/services/LocalizeModule.h"

#include "client/Above.h"
#include "config/tables/ServiceTables.h"
#include "platform/system/Device.h"
#include "ui/toolkit/Helpers.h"

namespace QuarinGame {

static bool SpeaksChinese() { return Platform::DeviceInfo::Language() == "ChineseSimplified"; }
static bool chinese = SpeaksChinese();

void LocalizeModule::InitLocalizeLanguage() { chinese = SpeaksChinese(); }

std::string LocalizeModule::GetString(const std::string& languageKey,
                                      const std::vector<Platform::FormatValue>& values) {
    auto* row = ConfLanguage::Get(languageKey);
    return row ? Platform::Format(chinese ? row->Chinese : row->English, values) : languageKey;
}

static const AtStart serve([] {
    KXGUI::TextOfKey =
        Platform::Bind(nullptr, [](const std::string& key) { return LocalizeModule::GetString(key); });
});

}  // namespace QuarinGame
