#include <unordered_map>
#include <variant>

#include "platform/Log.h"
#include "platform/SceneObject.h"

namespace Platform {

namespace {
using Map = std::unordered_map<const Object*, Object*>;

// Notes down the fields of one component in their order, then writes them into another of its class.
class FieldCopier final : public FieldVisitor {
public:
    explicit FieldCopier(const Map& copies) : m_copies(copies) {}

    void Copy(Component& from, Component& to) {
        m_notes.clear();
        m_next = 0;
        m_writing = false;
        from.VisitFields(*this);
        m_writing = true;
        to.VisitFields(*this);
    }

private:
    using Note =
        std::variant<bool, int64_t, double, std::string, Colour, LayerMask, Vec4, AnyWeak, AnyRef, size_t>;

    template <class T>
    void Pass(T& value) {
        if (m_writing)
            value = std::get<T>(m_notes[m_next++]);
        else
            m_notes.emplace_back(value);
    }

    bool Enter(const char*) override { return true; }
    void Leave() override {}
    size_t EnterList(size_t size) override {
        Pass(size);
        return size;
    }
    void EnterItem(size_t) override {}
    void LeaveItem() override {}
    void LeaveList() override {}
    void VisitBool(bool& value) override { Pass(value); }
    void VisitInteger(int64_t& value) override { Pass(value); }
    void VisitFloat(double& value) override { Pass(value); }
    void VisitText(std::string& value) override { Pass(value); }
    void VisitColour(Colour& value) override { Pass(value); }
    void VisitMask(LayerMask& value) override { Pass(value); }
    void VisitFloats(std::span<float> values) override {
        Vec4 four(0);
        for (size_t i = 0; i < values.size(); ++i) four[i] = values[i];
        Pass(four);
        for (size_t i = 0; i < values.size(); ++i) values[i] = four[i];
    }
    void VisitChoice(int& value, Names) override {
        int64_t number = value;
        Pass(number);
        value = static_cast<int>(number);
    }
    void VisitLink(AnyWeak& target, LinkKind, Fits) override {
        Pass(target);
        if (!m_writing) return;
        auto copy = m_copies.find(target.Raw());
        if (copy != m_copies.end()) target = copy->second;
    }
    void VisitAsset(AnyRef& asset, Fits) override { Pass(asset); }

    const Map& m_copies;
    std::vector<Note> m_notes;
    size_t m_next = 0;
    bool m_writing = false;
};

Ref<SceneObject> CopyTree(const SceneObject& original, Map& copies) {
    auto copy = SceneObject::CreateTemplate(original.Name(), bool(original.GetRect()));
    copy->SetTag(original.Tag());
    copy->SetLayer(original.Layer());
    copy->SetActive(original.IsSwitchedOn());
    copies[&original] = copy.Raw();
    copies[original.GetTransform().Raw()] = copy->GetTransform().Raw();
    for (auto& component : original.Components()) {
        if (!component) continue;
        auto* known = ComponentClass::Of(*component);
        if (!known) {
            DebugUtil::LogError(original.Name(), ": a component of an unregistered class is not copied: ",
                                typeid(*component).name());
            continue;
        }
        auto added = known->make();
        added->SetEnabled(component->IsEnabled());
        copy->Add(added);
        copies[component.Raw()] = added.Raw();
    }
    for (auto& child : original.Children())
        if (child) CopyTree(*child, copies)->SetParent(copy.Get());
    return copy;
}
}  // namespace

Ref<SceneObject> Instantiate(const SceneObject& original, SceneObject* parent) {
    Map copies;
    auto copy = CopyTree(original, copies);
    FieldCopier copier(copies);
    for (auto& [from, to] : copies)
        if (auto* component = dynamic_cast<const Component*>(from))
            copier.Copy(const_cast<Component&>(*component), static_cast<Component&>(*to));
    copy->SetName(original.Name() + "(Clone)");
    copy->JoinScene(parent);
    return copy;
}

}  // namespace Platform
