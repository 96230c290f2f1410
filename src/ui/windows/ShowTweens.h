#pragma once
#include <vector>

#include "ui/toolkit/UITweener.h"

namespace EngineCore {

// What moves below an object when it is shown and when it is hidden.
class ShowTweens {
public:
    void Collect(const Platform::SceneObject& object);
    // Each puts an end to the other, and gives the seconds until its last tween ends.
    float PlayShow();
    float PlayHide();

    template <class T>
    std::vector<Platform::Weak<T>> OnShow() const {
        std::vector<Platform::Weak<T>> found;
        for (auto& tween : m_onShow)
            if (auto* match = dynamic_cast<T*>(tween.Get())) found.emplace_back(match);
        return found;
    }

private:
    using Tweens = std::vector<Platform::Weak<KXGUI::UITweener>>;
    static float Play(const Tweens& tweens);

    Tweens m_onShow, m_onHide;
};

}  // namespace EngineCore
