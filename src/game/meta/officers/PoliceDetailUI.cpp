#include "client/services/LocalizeModule.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "game/common/SkillUtil.h"
#include "game/meta/officers/PolicePanels.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

void PoliceDetailUI::OnInit() {
    for (size_t i = 0; i < m_traits.size(); ++i)
        m_traits[i] = Make<GameLabel>("Image_key" + std::to_string(i));
    m_back_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        SetVisible(false);
        m_onBack();
    }));
}

// `playerOfficer` is null if the officer isn't employed.
void PoliceDetailUI::Refresh(const ConfOfficer& officer, const PlayerInfo::Officer& playerOfficer) {
    int32_t level = playerOfficer ? playerOfficer->level() : 0;
    m_icon->SetSprite(officer.icon);
    m_name->SetText(LocalizeModule::GetString(officer.name));
    m_quality->SetText(PoliceUILogicAssist::GetQualityString(officer.quality));
    m_rank->SetSprite(PoliceUILogicAssist::GetPoliceRankIcon(level));
    std::string icon, desc;
    bool hasSkill = SkillUtil::GetCurLevelSkillIconAndDesc(officer.id, level, icon, desc);
    m_skill_icon->SetVisible(hasSkill);
    if (hasSkill) m_skill_icon->SetSprite(icon);
    m_skill_desc->SetText(desc);

    // The abilities, as numbers and as a radar chart. They grow with the level, so those of an employed
    // officer come from the player's record, and not from the table. "Outsight" means observation.
    std::vector<float> chart;
    auto addAbility = [&](const Weak<GameLabel>& label, int32_t value) {
        label->SetText(value);
        chart.push_back(static_cast<float>(value));
    };
    addAbility(m_observation, playerOfficer ? playerOfficer->outsight() : officer.outsight);
    addAbility(m_memory, playerOfficer ? playerOfficer->memory() : officer.memory);
    addAbility(m_attention, playerOfficer ? playerOfficer->attention() : officer.attention);
    addAbility(m_willpower, playerOfficer ? playerOfficer->willpower() : officer.willpower);
    m_radar->SetPropList(chart);

    // "Key words" and "features" are other names for the traits.
    auto traits = PoliceUILogicAssist::GetKeyWords(officer.features);
    for (size_t i = 0; i < m_traits.size(); ++i) {
        m_traits[i]->SetVisible(i < traits.size());
        if (i < traits.size()) m_traits[i]->SetText(traits[i].word);
    }
}

}  // namespace QuarinGame
