#include "platform/assets/Prefab.h"

#include <set>

namespace Platform {

// A prefab or scene file describes a tree of objects in JSON. Builder creates the objects with their
// components, and FieldReader sets their fields. FieldDescriber lists which fields a component can have.
namespace {

constexpr int layerCount = 32;  // LayerMask has one bit for each

// Sets the fields of a component or transform from JSON. For each field, VisitFields() calls Enter(), the
// Visit method for its type and Leave().
class FieldReader final : public FieldVisitor {
public:
    explicit FieldReader(const AssetFinder& find) : m_find(find) {}

    void Read(Component& component, const std::string& name, const SourceJson& fields, SceneObject& owner) {
        m_owner = &owner;
        m_valueStack = {&fields};
        m_visited.clear();
        component.VisitFields(*this);
        for (auto& [field, value] : fields.members)
            if (!m_visited.contains(&value)) value.ReportError(name, " has no field \"", field, "\"");
    }

private:
    const SourceJson& Current() const { return *m_valueStack.back(); }
    bool Expect(SourceJson::Kind kind, const char* what) {
        if (Current().kind == kind) return true;
        Current().ReportError("expected ", what);
        return false;
    }

    bool Enter(const char* name) override {
        auto* value = Current().Find(name);
        if (!value) return false;
        m_visited.insert(value);
        m_valueStack.push_back(value);
        return true;
    }
    void Leave() override { m_valueStack.pop_back(); }
    size_t EnterList(size_t /*oldSize*/) override {  // returns the size that the list then gets
        return Expect(SourceJson::Kind::List, "a list") ? Current().items.size() : 0;
    }
    void EnterItem(size_t index) override { m_valueStack.push_back(&Current().items[index]); }
    void LeaveItem() override { m_valueStack.pop_back(); }
    void LeaveList() override {}

    void VisitBool(bool& value) override {
        if (Expect(SourceJson::Kind::Bool, "true or false")) value = Current().boolean;
    }
    void VisitInteger(int64_t& value) override {
        if (Expect(SourceJson::Kind::Number, "a number")) value = static_cast<int64_t>(Current().number);
    }
    void VisitFloat(double& value) override {
        if (Expect(SourceJson::Kind::Number, "a number")) value = Current().number;
    }
    void VisitText(std::string& value) override {
        if (Expect(SourceJson::Kind::Text, "a text")) value = Current().text;
    }
    void VisitColour(Colour& value) override {
        if (Current().kind == SourceJson::Kind::List) {
            value.a = 1;  // if the list has only three numbers
            return VisitFloats({&value.r, std::min<size_t>(Current().items.size(), 4)});
        }
        if (!Expect(SourceJson::Kind::Text, "a colour")) return;
        auto colour = ParseColour(Current().text);
        if (colour)
            value = *colour;
        else
            Current().ReportError("invalid colour \"", Current().text, "\": expected #rrggbb or #rrggbbaa");
    }
    void VisitMask(LayerMask& value) override {
        if (!Expect(SourceJson::Kind::List, "a list of layers")) return;
        value.bits = 0;
        for (auto& item : Current().items) {
            int layer = item.kind == SourceJson::Kind::Number ? static_cast<int>(item.number)
                                                              : LayerDefine::Number(item.text);
            if (layer >= 0 && layer < layerCount)
                value.bits |= 1u << layer;
            else
                item.ReportError("unknown layer \"", item.text, "\"");
        }
    }
    void VisitFloats(std::span<float> values) override {
        auto& items = Current().items;
        bool omitsZ = values.size() == 3 && items.size() == 2;
        if (Current().kind != SourceJson::Kind::List || (items.size() != values.size() && !omitsZ))
            return Current().ReportError("expected ", values.size(), " numbers");
        for (size_t i = 0; i < items.size(); ++i) values[i] = static_cast<float>(items[i].number);
    }
    void VisitChoice(int& value, Names names) override {
        if (!Expect(SourceJson::Kind::Text, "a text")) return;
        for (size_t i = 0; i < names.size(); ++i)
            if (Current().text == names[i]) return void(value = static_cast<int>(i));
        Current().ReportError("\"", Current().text, "\" isn't an allowed value");
    }
    void VisitReference(AnyWeak& target, ReferenceKind kind, TypeCheck fits) override {
        if (!Expect(SourceJson::Kind::Text, "a path")) return;
        auto object = Resolve(Current().text);
        // The field refers to the object itself, or to its transform or first component of the field's type.
        if (object && kind == ReferenceKind::Object) return void(target = AnyWeak(object.Get()));
        if (object && fits(object->GetTransform().Get()))
            return void(target = AnyWeak(object->GetTransform().Get()));
        if (object)
            for (auto& component : object->Components())
                if (fits(component.Get())) return void(target = AnyWeak(component.Get()));
        Current().ReportError("no object or component of the right type at \"", Current().text, "\"");
    }
    void VisitAsset(AnyRef& asset, TypeCheck fits) override {
        if (!Expect(SourceJson::Kind::Text, "the name of an asset")) return;
        auto found = m_find(Current().text);
        // A field for a sprite can also name a texture.
        if (auto* texture = dynamic_cast<Texture*>(found.Get()); texture && !fits(texture))
            found = Sprite::Whole(texture);
        if (found && fits(found.Get()))
            asset = found;
        else
            Current().ReportError("unknown asset \"", Current().text, "\"");
    }

    // Finds an object by its path from the owner of the component, such as "../Panel".
    Weak<SceneObject> Resolve(std::string_view path) const {
        Weak<SceneObject> object = m_owner;
        while (object && !path.empty() && path != ".") {
            auto slash = path.find('/');
            auto name = path.substr(0, slash);
            object = name == ".." ? object->Parent() : name == "." ? object : object->Find(name);
            path = slash == path.npos ? "" : path.substr(slash + 1);
        }
        return object;
    }

    const AssetFinder& m_find;
    SceneObject* m_owner = nullptr;
    std::vector<const SourceJson*> m_valueStack;  // the value being read, after those that contain it
    std::set<const SourceJson*> m_visited;        // values for which the component has a field
};

// Builds objects from JSON.
class Builder {
public:
    explicit Builder(const AssetFinder& find) : m_find(find) {}

    // A root without "rect" and "transform" gets a rectangle on the canvas if rectByDefault is true, else a
    // transform.
    Ref<SceneObject> Build(const SourceJson& root, bool rectByDefault) {
        auto object = MakeObject(root, rectByDefault);
        if (auto rectTransform = object->GetRect(); rectTransform && !root.Find("rect")) {
            rectTransform->SetAnchorMin({0, 0});  // by default it fills the canvas
            rectTransform->SetAnchorMax({1, 1});
            rectTransform->SetSizeDelta({0, 0});
        }
        // Create all objects before reading any field: references can point to any of them.
        FieldReader reader(m_find);
        for (auto& pending : m_pendingFields)
            reader.Read(*pending.component, pending.name, *pending.fields, *pending.owner);
        m_pendingFields.clear();
        return object;
    }

private:
    // Returns a template: an object outside all scenes. By default, children have a rect if their parent has.
    Ref<SceneObject> MakeObject(const SourceJson& from, bool rectByDefault) {
        bool hasRect = from.Find("transform") ? false : from.Find("rect") ? true : rectByDefault;
        auto object = SceneObject::CreateTemplate(from.TextOf("name"), hasRect);
        for (auto& [name, value] : from.members) {
            if (name == "tag")
                object->SetTag(value.text);
            else if (name == "layer")
                SetLayer(*object, value);
            else if (name == "active")
                object->SetActive(value.boolean);
            else if (name == "rect" || name == "transform")
                m_pendingFields.push_back({object->GetTransform().Get(), name, &value, object.Get()});
            else if (name == "components")
                for (auto& entry : value.items) AddComponent(*object, entry);
            else if (name == "children")
                for (auto& child : value.items) MakeObject(child, hasRect)->SetParent(object.Get());
            else if (name != "name")
                value.ReportError("objects have no field \"", name, "\"");
        }
        return object;
    }

    void SetLayer(SceneObject& object, const SourceJson& layer) {
        int number = layer.kind == SourceJson::Kind::Number ? static_cast<int>(layer.number)
                                                            : LayerDefine::Number(layer.text);
        if (number >= 0 && number < layerCount)
            object.SetLayer(number);
        else
            layer.ReportError("unknown layer \"", layer.text, "\"");
    }

    // An entry has a single class, and optionally "enabled": { "Text": { "text": "OK" }, "enabled": true }.
    void AddComponent(SceneObject& object, const SourceJson& entry) {
        Ref<Component> component;
        for (auto& [name, value] : entry.members) {
            if (name == "enabled") continue;
            auto* componentClass = ComponentClass::Find(name);
            if (!componentClass) {
                value.ReportError("unknown component ", name);
                continue;
            }
            component = componentClass->make();
            object.Add(component);
            m_pendingFields.push_back({component.Get(), name, &value, &object});
        }
        if (auto* enabled = entry.Find("enabled"); enabled && component)
            component->SetEnabled(enabled->boolean);
    }

    // The fields of a component or transform, to be read when all objects exist.
    struct PendingFields {
        Component* component;
        std::string name;
        const SourceJson* fields;
        SceneObject* owner;
    };
    const AssetFinder& m_find;
    std::vector<PendingFields> m_pendingFields;
};

// Lists the fields of a component with their types, so that the packing tool can check prefab files:
//
//     { "alias": { "kind": "text" }, "steps": { "item": { "kind": "floats", "count": 2 }, "kind": "list" } }
class FieldDescriber final : public FieldVisitor {
public:
    SourceJson Describe(Component& component) {
        m_fieldStack = {SourceJson{.kind = SourceJson::Kind::Object}};
        component.VisitFields(*this);
        return std::move(m_fieldStack[0]);
    }

private:
    using K = SourceJson::Kind;
    static SourceJson Text(std::string text) { return {.kind = K::Text, .text = std::move(text)}; }
    void SetKind(const char* kind) { m_fieldStack.back()["kind"] = Text(kind); }

    bool Enter(const char* name) override {
        m_names.emplace_back(name);
        m_fieldStack.push_back({.kind = K::Object});
        return true;
    }
    void Leave() override {
        auto field = std::move(m_fieldStack.back());
        m_fieldStack.pop_back();
        if (!field.Find("kind")) {  // no Visit method has set one: the field is a record (a struct)
            SourceJson record{.kind = K::Object};
            record["kind"] = Text("record");
            record["fields"] = std::move(field);
            field = std::move(record);
        }
        m_fieldStack.back()[m_names.back()] = std::move(field);
        m_names.pop_back();
    }
    size_t EnterList(size_t) override { return 1; }  // one item, to describe its type
    void EnterItem(size_t) override { Enter("item"); }
    void LeaveItem() override { Leave(); }
    void LeaveList() override { SetKind("list"); }
    void VisitBool(bool&) override { SetKind("bool"); }
    void VisitInteger(int64_t&) override { SetKind("integer"); }
    void VisitFloat(double&) override { SetKind("float"); }
    void VisitText(std::string&) override { SetKind("text"); }
    void VisitColour(Colour&) override { SetKind("colour"); }
    void VisitMask(LayerMask&) override { SetKind("layers"); }
    void VisitFloats(std::span<float> values) override {
        SetKind("floats");
        m_fieldStack.back()["count"] = {.kind = K::Number, .number = static_cast<double>(values.size())};
    }
    void VisitChoice(int&, Names names) override {
        SetKind("choice");
        auto& list = m_fieldStack.back()["names"];
        list.kind = K::List;
        for (auto* name : names) list.items.push_back(Text(name));
    }
    void VisitReference(AnyWeak&, ReferenceKind, TypeCheck) override { SetKind("path"); }
    void VisitAsset(AnyRef&, TypeCheck) override { SetKind("asset"); }

    std::vector<SourceJson> m_fieldStack;  // the description being built, after those that contain it
    std::vector<std::string> m_names;      // names of the fields that m_fieldStack describes
};

}  // namespace

Ref<SceneObject> BuildPrefab(const SourceJson& object, const AssetFinder& find) {
    return Builder(find).Build(object, /*rectByDefault=*/true);
}

SceneContent BuildScene(const SourceJson& file, const AssetFinder& find) {
    Builder builder(find);
    SceneContent scene;
    if (auto* roots = file.Find("roots"))
        for (auto& root : roots->items) scene.roots.push_back(builder.Build(root, /*rectByDefault=*/false));
    auto* maps = file.Find("lightmaps");
    if (!maps) return scene;
    for (auto& map : maps->items) {
        if (auto* texture = dynamic_cast<Texture*>(find(map.text).Get()))
            scene.lightmaps.emplace_back(texture);
        else
            map.ReportError("unknown lightmap \"", map.text, "\"");
    }
    return scene;
}

SourceJson DescribeComponents() {
    SourceJson classes{.kind = SourceJson::Kind::Object};
    auto add = [&](const std::string& name, Component& component) {
        classes[name] = FieldDescriber().Describe(component);
    };
    for (auto* componentClass : ComponentClass::All()) add(componentClass->name, *componentClass->make());
    add("rect", *Make<RectTransform>());
    add("transform", *Make<Transform>());
    return classes;
}

}  // namespace Platform
