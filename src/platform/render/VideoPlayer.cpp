#include "platform/render/VideoPlayer.h"

#include <algorithm>
#include <cmath>

#include "platform/Clock.h"
#include "platform/render/Device.h"

namespace Platform {

// Play() may have been called before.
void VideoPlayer::Awake() { m_playing = m_playing || playOnAwake; }

void VideoPlayer::SetClip(Ref<VideoClip> clip) {
    m_clip = std::move(clip);
    m_frame = 0;
}
void VideoPlayer::SetFrame(int frame) { m_frame = std::max(frame, 0); }

void VideoPlayer::Play() {
    if (m_clip && m_frame + 1 >= static_cast<double>(m_clip->pictures.size())) m_frame = 0;
    m_playing = true;
}

void VideoPlayer::LateUpdate() {
    if (!m_clip) return;
    auto count = static_cast<double>(m_clip->pictures.size());
    bool ended = false;  // true once the last picture has been shown for as long as the others
    if (m_playing) {
        // The fraction of m_frame is the share of the current picture's time that is over.
        m_frame += static_cast<double>(Clock::Delta()) * m_clip->framesPerSecond;
        if (m_frame >= count && loop) m_frame = std::fmod(m_frame, count);
        ended = m_frame >= count;
    }
    if (m_frame >= count) m_frame = count - 1;
    Show();
    if (!ended) return;
    m_playing = false;
    onEnd();
}

// Draws the current picture, unless the target shows it already.
void VideoPlayer::Show() {
    auto& picture = m_clip->pictures[static_cast<size_t>(m_frame)];
    if (!target || (m_shown == picture && m_shownIn == target)) return;
    m_shown = picture;
    m_shownIn = target;
    Device::Get().Blit(*picture, target.Get());
}
REGISTER_COMPONENT(VideoPlayer)

}  // namespace Platform
