#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/kernel/AbstractModule.h"

namespace EngineCore {
class Frame;
}

namespace QuarinGame {

class GuidNewFunctionBase;

// Updates the tutorial's guides in every frame, and keeps track of open windows ("frames") for them.
class GuidNewModule final : public EngineCore::AbstractModule {
public:
    using Frame = Platform::Weak<EngineCore::Frame>;

    static Platform::Weak<GuidNewModule> Instance();

    void Start() override;
    void Update() override;

    bool IsFrameOpen(const std::string& resName) const { return bool(GetFrameByResName(resName)); }
    Frame GetFrameByResName(const std::string& resName) const;  // null if the window is closed or closing

    // Calls the Tick() of a step in every frame until the step is removed.
    void PushFunction(const Platform::Ref<GuidNewFunctionBase>& step) { m_cacheFunction.push_back(step); }
    void RemoveFunction(const Platform::Ref<GuidNewFunctionBase>& step);
    void RemoveAllFunctions() { m_cacheFunction.clear(); }

private:
    void OpenUI(const Frame& frame);
    void CloseUI(const Frame& frame);

    std::map<std::string, Frame> m_OpenUI;                            // open windows by asset name
    std::vector<Platform::Ref<GuidNewFunctionBase>> m_cacheFunction;  // steps to tick
};

}  // namespace QuarinGame
