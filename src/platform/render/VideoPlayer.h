#pragma once
#include "platform/Component.h"
#include "platform/assets/AssetKinds.h"
#include "platform/render/RenderTexture.h"

namespace Platform {

// Shows a moving picture in a texture. As soon as it has a clip and a target, the frame that it stands at is
// there.
class VideoPlayer final : public Component {
public:
    Ref<RenderTexture> target;
    bool loop = false;
    bool playOnAwake = true;
    Callback<void()> onEnd;  // once for each clip played to its end; never while it loops

    const Ref<MovingClip>& Clip() const { return m_clip; }
    void SetClip(Ref<MovingClip> clip);  // stands at its first frame
    int Frame() const { return static_cast<int>(m_frame); }
    void SetFrame(int frame);
    void Play();  // from the start, when it stands at the end
    void Pause() { m_playing = false; }
    bool IsPlaying() const { return m_playing; }

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    void Show();

    Ref<MovingClip> m_clip;
    double m_frame = 0;
    bool m_playing = false;
    // What the target shows.
    Ref<Texture> m_shown;
    Ref<RenderTexture> m_shownIn;
};

}  // namespace Platform
