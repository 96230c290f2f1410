#include "client/services/LocalizeModule.h"

#include "config/tables/ServiceTables.h"
#include "platform/system/Device.h"

namespace QuarinGame {

static bool SpeaksChinese() { return Platform::DeviceInfo::Language() == "ChineseSimplified"; }
static bool chinese = SpeaksChinese();

void LocalizeModule::InitLocalizeLanguage() { chinese = SpeaksChinese(); }

std::string LocalizeModule::GetString(const std::string& languageKey,
                                      const std::vector<Platform::FormatValue>& values) {
    auto* row = ConfLanguage::Get(languageKey);
    return row ? Platform::Format(chinese ? row->Chinese : row->English, values) : languageKey;
}

}  // namespace QuarinGame
