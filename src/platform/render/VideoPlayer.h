#pragma once
#include "platform/Component.h"
#include "platform/assets/AssetKinds.h"
#include "platform/render/RenderTexture.h"

namespace Platform {

// Plays a video in a texture. While it is paused, the texture shows the current frame.
class VideoPlayer final : public Component {
public:
    Ref<RenderTexture> target;
    bool loop = false;
    bool playOnAwake = true;
    Callback<void()> onEnd;  // called when the clip ends, but not if it loops

    const Ref<VideoClip>& Clip() const { return m_clip; }
    void SetClip(Ref<VideoClip> clip);  // starts at the first frame
    int Frame() const { return static_cast<int>(m_frame); }
    void SetFrame(int frame);
    void Play();  // from the start, if it is at the end
    void Pause() { m_playing = false; }
    bool IsPlaying() const { return m_playing; }

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    void Show();

    Ref<VideoClip> m_clip;
    double m_frame = 0;
    bool m_playing = false;
    // The picture that was drawn last, and the texture that it was drawn to.
    Ref<Texture> m_shown;
    Ref<RenderTexture> m_shownIn;
};

}  // namespace Platform
