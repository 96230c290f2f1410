#include "ui/windows/SpecialWidgets.h"

#include <cmath>

#include "engine/kernel/StringUtils.h"
#include "platform/Clock.h"
#include "platform/Log.h"
#include "platform/system/Device.h"

namespace EngineCore {

using QuarinGame::GameStatus;

void GameTexture::SetTextureName(const std::string& name) {
    if (auto loader = LazyLoader()) loader->SetRawImageName(name);
}
std::string GameTexture::TextureName() const {
    return tex && tex->GetTexture() ? tex->GetTexture()->name : "";
}

// The image shows a cool-down: it starts full and empties within this time.
void GameFilledImage::SetFillTime(float seconds) {
    m_FillTime = seconds;
    m_elapsed = 0;
    m_isRun = seconds > 0;
    SetFillAmmount(m_isRun ? 1 : 0);
}
// The cool-down stops while the search that the player plays is paused.
void GameFilledImage::SetGameStatus(GameStatus status) {
    if (status == GameStatus::PAUSE) m_pause = true;
    if (status == GameStatus::GAMING) m_pause = false;
}
// Called in each frame, even while a parent object is hidden. Hiding the image itself ends the cool-down.
void GameFilledImage::ForceUpdate() {
    if (!m_isRun || m_pause) return;
    m_elapsed += Platform::Clock::Delta();
    m_isRun = m_elapsed < m_FillTime;
    SetFillAmmount(m_isRun ? 1 - m_elapsed / m_FillTime : 0);
}
void GameFilledImage::OnHide() {
    m_isRun = false;
    SetFillAmmount(0);
}

void GameLabelExtend::SetChangeTextRoll(int start, int end) {
    m_number = start;
    m_endNumber = end;
    m_curTime = m_totalTime = 0;
    // As floats, since the difference can be too large for an int. If it is 0, this is infinite: no steps.
    m_speed = 1 / std::abs(static_cast<float>(end) - static_cast<float>(start));
    m_isRoll = true;
    SetText(start);
}
void GameLabelExtend::OnUpdate() {
    if (!m_isRoll) return;
    m_curTime += Platform::Clock::Delta();
    m_totalTime += Platform::Clock::Delta();
    if (m_curTime >= m_speed) {
        m_curTime = 0;
        SetText(m_number += m_number < m_endNumber ? 1 : -1);
    }
    if (m_totalTime < 1) return;
    m_isRoll = false;
    SetText(m_endNumber);
}

void GameHyperlinkButton::OnInit() {
    if (!Label()) return DebugUtil::LogError("no url address");
    std::string address;  // set by IsUrlValid()
    if (!StringUtils::IsUrlValid(Text(), address)) return DebugUtil::LogError(Text(), " is not valid url");
    ClickSound = "";
    AddClickCallBack(Platform::Bind(this, [address] { Platform::OpenWebAddress(address); }));
}

}  // namespace EngineCore
