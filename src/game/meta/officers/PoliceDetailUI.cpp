#include "client/services/LocalizeModule.h"
#include "engine/kernel/AudioModule.h"
#include "events/AudioEvents.h"
#include "game/common/SkillUtil.h"
#include "game/meta/officers/PolicePanels.h"

namespace QuarinGame {

using namespace EngineCore;
using Platform::Bind;

void PoliceDetailUI::OnInit() {
    for (size_t i = 0; i < m_keywords.size(); ++i)
        m_keywords[i] = Make<GameLabel>("Image_key" + std::to_string(i));
    m_back_btn->AddClickCallBack(Bind(this, [this](const Weak<SceneObject>&) {
        SetVisible(false);
        m_onBack();
    }));
}

void PoliceDetailUI::Refresh(const ConfOfficer& officer, const PlayerInfo::Officer& own) {
    int32_t level = own ? own->level() : 0;
    m_icon->SetSprite(officer.icon);
    m_name->SetText(LocalizeModule::GetString(officer.name));
    m_quality->SetText(PoliceUILogicAssist::GetQualityString(officer.quality));
    m_rank->SetSprite(PoliceUILogicAssist::GetPoliceRankIcon(level));
    std::string icon, desc;
    bool hasSkill = SkillUtil::GetCurLevelSkillIconAndDesc(officer.id, level, icon, desc);
    m_skill_icon->SetVisible(hasSkill);
    if (hasSkill) m_skill_icon->SetSprite(icon);
    m_skill_desc->SetText(desc);

    std::vector<float> chart;
    auto show = [&](const Weak<GameLabel>& label, int32_t value) {
        label->SetText(value);
        chart.push_back(static_cast<float>(value));
    };
    show(m_outsight, own ? own->outsight() : officer.outsight);
    show(m_memory, own ? own->memory() : officer.memory);
    show(m_attention, own ? own->attention() : officer.attention);
    show(m_willpower, own ? own->willpower() : officer.willpower);
    m_radar->SetPropList(chart);

    auto words = PoliceUILogicAssist::GetKeyWords(officer.features);
    for (size_t i = 0; i < m_keywords.size(); ++i) {
        m_keywords[i]->SetVisible(i < words.size());
        if (i < words.size()) m_keywords[i]->SetText(words[i].word);
    }
}

}  // namespace QuarinGame
