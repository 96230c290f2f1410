#pragma once
#include <memory>

#include "platform/SceneObject.h"

namespace Platform {

// Objects that are loaded and unloaded together. The scene holds the roots of their trees.
class Scene {
public:
    explicit Scene(std::string name) : name(std::move(name)) {}

    const std::string name;
    const std::vector<Ref<SceneObject>>& Roots() const { return m_roots; }
    bool IsUnloading() const { return m_isUnloading; }  // true from Scenes::Unload() to the end of the frame

private:
    friend class Scenes;
    friend class SceneObject;

    std::vector<Ref<SceneObject>> m_roots;
    bool m_isUnloading = false;
};

// All loaded scenes. Several can be loaded at the same time.
class Scenes {
public:
    // The scene to which new root objects are added. If there is no scene yet, creates one without a name.
    static Scene& Active();
    static bool SetActive(const std::string& name);  // false if there is no such scene
    static Scene* Find(const std::string& name);     // null if there is none
    static const std::vector<std::unique_ptr<Scene>>& All();

    // Adds a scene and moves these objects into it, as its roots. They must be templates: objects outside all
    // scenes. Calls Awake and OnEnable on the components of active objects, then onLoaded.
    static Scene& Add(std::string name, const std::vector<Ref<SceneObject>>& roots);
    static inline Callback<void(const std::string& scene)> onLoaded;
    // Destroys a scene with its objects at the end of the frame. From now on, look-ups skip them. If it was
    // the active scene, the first scene becomes active. The first scene itself can't be unloaded. Unknown
    // names are ignored.
    static void Unload(const std::string& name);
    // Moves an object, with the whole tree that contains it, to a separate scene that is never unloaded.
    static void Keep(SceneObject& object);

    // These look-ups find active objects only.
    static Weak<SceneObject> FindObject(std::string_view name);  // null if there is none
    static std::vector<Weak<SceneObject>> FindAllWithTag(std::string_view tag);
    static Weak<SceneObject> FindWithTag(std::string_view tag);
    template <class T>
    static Weak<T> FindFirst() {
        Weak<T> found;
        VisitWhile([&](const SceneObject& o) { return !(found = o.Get<T>()); });
        return found;
    }
    template <class T>
    static std::vector<Weak<T>> FindAll() {
        std::vector<Weak<T>> found;
        VisitWhile([&](const SceneObject& o) {
            for (auto& match : o.GetAll<T>()) found.push_back(match);
            return true;
        });
        return found;
    }

private:
    friend class FrameLoop;

    // Visits the active objects until `visit` returns false. Returns false in that case.
    template <class Visit>
    static bool VisitWhile(Visit visit) {
        for (auto& scene : All()) {
            if (scene->IsUnloading()) continue;
            auto roots = scene->Roots();
            for (auto& root : roots)
                if (root && !root->VisitWhile(/*includeInactive=*/false, visit)) return false;
        }
        return true;
    }
    static void DestroyUnloadingScenes();  // called at the end of each frame
    static void DestroyAll();
};

}  // namespace Platform
