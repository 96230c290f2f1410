#pragma once
#include <memory>

#include "platform/SceneObject.h"

namespace Platform {

// A set of root objects that come and go together.
class Scene {
public:
    explicit Scene(std::string name) : name(std::move(name)) {}

    const std::string name;
    const std::vector<Ref<SceneObject>>& Roots() const { return m_roots; }
    bool IsLeaving() const { return m_leaving; }

private:
    friend class Scenes;
    friend class SceneObject;

    std::vector<Ref<SceneObject>> m_roots;
    bool m_leaving = false;
};

class Scenes {
public:
    // The scene that new root objects join. There is always one.
    static Scene& Active();
    static bool SetActive(const std::string& name);
    static Scene* Find(const std::string& name);
    static const std::vector<std::unique_ptr<Scene>>& All();

    // Adds a scene and wakes its objects, which are templates until then; the notice follows.
    static Scene& Add(std::string name, const std::vector<Ref<SceneObject>>& roots);
    static inline Callback<void(const std::string& scene)> onLoaded;
    // At once the first scene becomes the active one, and look-ups skip the leaving scene's objects. They are
    // destroyed at the end of the frame. Harmless for a scene that has left. The first scene never leaves.
    static void Unload(const std::string& name);
    // It outlives all scenes, with everything below it.
    static void Keep(SceneObject& root);

    // The following find active objects only.
    static Weak<SceneObject> FindObject(std::string_view name);
    static std::vector<Weak<SceneObject>> FindAllWithTag(std::string_view tag);
    static Weak<SceneObject> FindWithTag(std::string_view tag);
    template <class T>
    static Weak<T> FindFirst() {
        Weak<T> found;
        Walk([&](const SceneObject& o) { return !(found = o.Get<T>()); });
        return found;
    }
    template <class T>
    static std::vector<Weak<T>> FindAll() {
        std::vector<Weak<T>> found;
        Walk([&](const SceneObject& o) {
            for (auto& match : o.GetAll<T>()) found.push_back(match);
            return true;
        });
        return found;
    }

private:
    friend class FrameLoop;

    template <class Visit>
    static bool Walk(Visit visit) {
        for (auto& scene : All()) {
            if (scene->IsLeaving()) continue;
            auto roots = scene->Roots();
            for (auto& root : roots)
                if (root && !root->Walk(false, visit)) return false;
        }
        return true;
    }
    static void RemoveLeft();
    static void DestroyAll();
};

}  // namespace Platform
