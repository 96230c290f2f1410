#include <algorithm>
#include <unordered_map>
#include <variant>

#include "platform/Log.h"
#include "platform/SceneObject.h"

namespace Platform {

namespace {
using Map = std::unordered_map<const Object*, Object*>;

// Records the fields of a component in order, then writes them to another component of the same class.
class FieldCopier final : public FieldVisitor {
public:
    explicit FieldCopier(const Map& copies) : m_copies(copies) {}

    void Copy(Component& from, Component& to) {
        Read(from);
        m_next = 0;
        m_writing = true;
        to.VisitFields(*this);
    }
    bool AreSame(Component& original, Component& copy) {
        Read(original);
        auto expected = std::exchange(m_notes, {});
        Read(copy);
        return std::equal(expected.begin(), expected.end(), m_notes.begin(), m_notes.end(),
                          [this](const Note& a, const Note& b) { return IsCopyOf(a, b); });
    }

private:
    using Note =
        std::variant<bool, int64_t, double, std::string, Colour, LayerMask, Vec4, AnyWeak, AnyRef, size_t>;

    void Read(Component& component) {
        m_notes.clear();
        m_writing = false;
        component.VisitFields(*this);
    }
    bool IsCopyOf(const Note& original, const Note& copy) const {
        auto isSame = [&]<class T>(const T& value) {
            auto* other = std::get_if<T>(&copy);
            if constexpr (std::is_same_v<T, AnyWeak>)
                return other && LinkInCopy(value).SameAs(*other);
            else if constexpr (std::is_same_v<T, AnyRef>)
                return other && value.Raw() == other->Raw();
            else
                return other && value == *other;
        };
        return std::visit(isSame, original);
    }
    // A link to something in the original tree leads to its counterpart in the copy.
    AnyWeak LinkInCopy(const AnyWeak& target) const {
        auto copy = m_copies.find(target.Raw());
        return copy == m_copies.end() ? target : AnyWeak(copy->second);
    }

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
        if (m_writing) target = LinkInCopy(target);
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
    copy->SetActive(original.IsActiveSelf());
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

// Finds the counterparts of all objects and components. False when the copy no longer has the same ones.
bool MatchTrees(const SceneObject& original, const SceneObject& copy, Map& copies) {
    auto &components = original.Components(), &copied = copy.Components();
    auto &children = original.Children(), &copiedChildren = copy.Children();
    if (copy.Tag() != original.Tag() || copy.Layer() != original.Layer() ||
        copy.IsActiveSelf() != original.IsActiveSelf() || copied.size() != components.size() ||
        copiedChildren.size() != children.size())
        return false;
    copies[&original] = const_cast<SceneObject*>(&copy);
    copies[original.GetTransform().Raw()] = copy.GetTransform().Raw();
    for (size_t i = 0; i < components.size(); ++i) {
        if (typeid(*components[i]) != typeid(*copied[i]) ||
            components[i]->IsEnabled() != copied[i]->IsEnabled())
            return false;
        copies[components[i].Raw()] = copied[i].Raw();
    }
    for (size_t i = 0; i < children.size(); ++i)
        if (children[i]->Name() != copiedChildren[i]->Name() ||
            !MatchTrees(*children[i], *copiedChildren[i], copies))
            return false;
    return true;
}

const std::string copySuffix = "(Clone)";
}  // namespace

Ref<SceneObject> Instantiate(const SceneObject& original, SceneObject* parent) {
    Map copies;
    auto copy = CopyTree(original, copies);
    FieldCopier copier(copies);
    for (auto& [from, to] : copies)
        if (auto* component = dynamic_cast<const Component*>(from))
            copier.Copy(const_cast<Component&>(*component), static_cast<Component&>(*to));
    copy->SetName(original.Name() + copySuffix);
    copy->JoinScene(parent);
    return copy;
}

bool IsUnchangedCopy(const SceneObject& copy, const SceneObject& original) {
    Map copies;
    if (copy.Name() != original.Name() + copySuffix || !MatchTrees(original, copy, copies)) return false;
    FieldCopier fields(copies);
    return std::all_of(copies.begin(), copies.end(), [&](auto& pair) {
        auto* component = dynamic_cast<const Component*>(pair.first);
        return !component ||
               fields.AreSame(const_cast<Component&>(*component), static_cast<Component&>(*pair.second));
    });
}

}  // namespace Platform
