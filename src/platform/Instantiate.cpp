#include <algorithm>
#include <unordered_map>
#include <variant>

#include "platform/Log.h"
#include "platform/SceneObject.h"

namespace Platform {

namespace {
using CopyMap = std::unordered_map<const Object*, Object*>;  // from each original to its copy

// Copies or compares the stored fields of two components of the same class, by first reading them into a
// list. Components aren't const here, because VisitFields can also write.
class FieldCopier final : public FieldVisitor {
public:
    explicit FieldCopier(const CopyMap& copies) : m_copies(copies) {}

    void Copy(Component& from, Component& to) {
        Read(from);
        m_next = 0;
        m_writing = true;
        to.VisitFields(*this);
    }
    bool AreFieldsSame(Component& original, Component& copy) {
        Read(original);
        auto expected = std::exchange(m_values, {});
        Read(copy);
        return std::equal(expected.begin(), expected.end(), m_values.begin(), m_values.end(),
                          [this](const FieldValue& a, const FieldValue& b) { return IsCopyOf(a, b); });
    }

private:
    // AnyWeak is a reference to an object or component, AnyRef one to an asset, size_t the length of a list.
    using FieldValue =
        std::variant<bool, int64_t, double, std::string, Colour, LayerMask, Vec4, AnyWeak, AnyRef, size_t>;

    void Read(Component& component) {
        m_values.clear();
        m_writing = false;
        component.VisitFields(*this);
    }
    bool IsCopyOf(const FieldValue& original, const FieldValue& copy) const {
        auto isSame = [&]<class T>(const T& value) {
            auto* other = std::get_if<T>(&copy);
            // An AnyWeak can't be compared by Raw(), which is null once the object is deleted.
            if constexpr (std::is_same_v<T, AnyWeak>)
                return other && CopyOrSame(value).SameAs(*other);
            else if constexpr (std::is_same_v<T, AnyRef>)
                return other && value.Raw() == other->Raw();
            else
                return other && value == *other;
        };
        return std::visit(isSame, original);
    }
    // Returns the copy of an object or component of the original tree, and any other target itself.
    AnyWeak CopyOrSame(const AnyWeak& target) const {
        auto copy = m_copies.find(target.Raw());
        return copy == m_copies.end() ? target : AnyWeak(copy->second);
    }

    template <class T>
    void ReadOrWrite(T& value) {
        if (m_writing)
            value = std::get<T>(m_values[m_next++]);
        else
            m_values.emplace_back(value);
    }

    bool Enter(const char*) override { return true; }
    void Leave() override {}
    size_t EnterList(size_t size) override {
        ReadOrWrite(size);
        return size;
    }
    void EnterItem(size_t) override {}
    void LeaveItem() override {}
    void LeaveList() override {}
    void VisitBool(bool& value) override { ReadOrWrite(value); }
    void VisitInteger(int64_t& value) override { ReadOrWrite(value); }
    void VisitFloat(double& value) override { ReadOrWrite(value); }
    void VisitText(std::string& value) override { ReadOrWrite(value); }
    void VisitColour(Colour& value) override { ReadOrWrite(value); }
    void VisitMask(LayerMask& value) override { ReadOrWrite(value); }
    void VisitFloats(std::span<float> values) override {
        Vec4 vector(0);  // there are at most 4 floats
        for (size_t i = 0; i < values.size(); ++i) vector[i] = values[i];
        ReadOrWrite(vector);
        for (size_t i = 0; i < values.size(); ++i) values[i] = vector[i];
    }
    void VisitChoice(int& value, Names) override {
        int64_t number = value;
        ReadOrWrite(number);
        value = static_cast<int>(number);
    }
    void VisitReference(AnyWeak& target, ReferenceKind, TypeCheck) override {
        ReadOrWrite(target);
        if (m_writing) target = CopyOrSame(target);
    }
    void VisitAsset(AnyRef& asset, TypeCheck) override { ReadOrWrite(asset); }

    const CopyMap& m_copies;
    std::vector<FieldValue> m_values;  // in the order of VisitFields
    size_t m_next = 0;                 // index of the value to write next
    bool m_writing = false;            // true while fields are written, false while they are read
};

// Creates the objects and components of the copy and adds them to `copies`. Their stored fields are copied
// later, since references between them need the complete map.
Ref<SceneObject> CopyTree(const SceneObject& original, CopyMap& copies) {
    // A template is an object outside all scenes. The copy joins a scene once it is complete.
    auto copy = SceneObject::CreateTemplate(original.Name(), /*hasRect=*/bool(original.GetRect()));
    copy->SetTag(original.Tag());
    copy->SetLayer(original.Layer());
    copy->SetActive(original.IsActiveSelf());
    copies[&original] = copy.Raw();
    // The transform is a component, too, though Components() doesn't contain it.
    copies[original.GetTransform().Raw()] = copy->GetTransform().Raw();
    for (auto& component : original.Components()) {
        if (!component) continue;
        auto* componentClass = ComponentClass::Of(*component);
        if (!componentClass) {
            DebugUtil::LogError(original.Name(), ": a component of an unregistered class is not copied: ",
                                typeid(*component).name());
            continue;
        }
        auto added = componentClass->make();
        added->SetEnabled(component->IsEnabled());
        copy->Add(added);
        copies[component.Raw()] = added.Raw();
    }
    for (auto& child : original.Children())
        if (child) CopyTree(*child, copies)->SetParent(copy.Get());
    return copy;
}

// Adds all objects and components of the original to `copies`, each with its counterpart in an existing copy.
// Returns false if the trees differ. Doesn't compare stored fields, nor the names of the two roots.
bool MatchTrees(const SceneObject& original, const SceneObject& copy, CopyMap& copies) {
    auto &components = original.Components(), &copiedComponents = copy.Components();
    auto &children = original.Children(), &copiedChildren = copy.Children();
    if (copy.Tag() != original.Tag() || copy.Layer() != original.Layer() ||
        copy.IsActiveSelf() != original.IsActiveSelf() || copiedComponents.size() != components.size() ||
        copiedChildren.size() != children.size())
        return false;
    copies[&original] = const_cast<SceneObject*>(&copy);
    copies[original.GetTransform().Raw()] = copy.GetTransform().Raw();
    for (size_t i = 0; i < components.size(); ++i) {
        if (typeid(*components[i]) != typeid(*copiedComponents[i]) ||
            components[i]->IsEnabled() != copiedComponents[i]->IsEnabled())
            return false;
        copies[components[i].Raw()] = copiedComponents[i].Raw();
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
    CopyMap copies;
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
    CopyMap copies;
    if (copy.Name() != original.Name() + copySuffix || !MatchTrees(original, copy, copies)) return false;
    FieldCopier copier(copies);
    return std::all_of(copies.begin(), copies.end(), [&](auto& pair) {
        auto* component = dynamic_cast<const Component*>(pair.first);
        return !component || copier.AreFieldsSame(const_cast<Component&>(*component),
                                                  static_cast<Component&>(*pair.second));
    });
}

}  // namespace Platform
