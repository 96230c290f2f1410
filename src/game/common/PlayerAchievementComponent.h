#pragma once
#include "client/services/CommonTools.h"
#include "config/tables/AchievementTables.h"
#include "ui/windows/BasicWidgets.h"

namespace QuarinGame {

// The time when a stage (0 to 2) was reached, in milliseconds since 1970. Works for the messages on the
// player's achievements and on those of friends.
template <class Achievement>
int64_t FinishTime(const Achievement& achievement, int stage) {
    const int64_t times[] = {achievement.finishtime1(), achievement.finishtime2(), achievement.finishtime()};
    return times[stage];
}

// An achievement in a profile, with the date when it was reached.
class PlayerAchievementComponent final : public EngineCore::GameUIComponent {
public:
    template <class Achievement>
    void SetData(const Achievement& achievement, int stage) {
        auto* row = ConfAchievement::Get(achievement.id());
        if (row) SetData(row->Stages()[stage].icon, FinishTime(achievement, stage));
    }
    void SetData(const std::string& icon, int64_t finishTime) {
        m_imgAchievementIcon->SetSprite(icon);
        m_lbTime->SetText(CommonTools::MillisToDay(finishTime));
    }

private:
    EngineCore::Weak<EngineCore::GameImage> m_imgAchievementIcon = Make<EngineCore::GameImage>("Image");
    EngineCore::Weak<EngineCore::GameLabel> m_lbTime = Make<EngineCore::GameLabel>("time");
};

}  // namespace QuarinGame
