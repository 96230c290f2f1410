#include "platform/Scene.h"

#include <algorithm>

#include "platform/Log.h"

namespace Platform {

namespace {
// The first scene is never unloaded: it becomes the active one if the active scene is unloaded.
std::vector<std::unique_ptr<Scene>> scenes;
Scene* activeScene = nullptr;                // gets all new root objects; null until there is a scene
const std::string keptSceneName = "(kept)";  // the scene for the objects of Scenes::Keep, never unloaded
}  // namespace

Scene& Scenes::Active() {
    if (!activeScene) activeScene = scenes.emplace_back(std::make_unique<Scene>("")).get();
    return *activeScene;
}

const std::vector<std::unique_ptr<Scene>>& Scenes::All() { return scenes; }

Scene* Scenes::Find(const std::string& name) {
    for (auto& scene : scenes)
        if (scene->name == name && !scene->m_isUnloading) return scene.get();
    return nullptr;
}

bool Scenes::SetActive(const std::string& name) {
    auto* scene = Find(name);
    if (scene) activeScene = scene;
    return scene != nullptr;
}

Scene& Scenes::Add(std::string name, const std::vector<Ref<SceneObject>>& roots) {
    auto& scene = *scenes.emplace_back(std::make_unique<Scene>(std::move(name)));
    if (!activeScene) activeScene = &scene;
    for (auto& root : roots) {
        root->m_sceneIfRoot = &scene;
        scene.m_roots.push_back(root);
    }
    // Activate the objects. The OnEnable of one can destroy a later root, whose Ref then behaves as null.
    for (auto& root : roots)
        if (root) root->RefreshActive();
    // If a handler throws, Guarded logs the error with the scene's name.
    Guarded(scene.name, [&] { onLoaded(scene.name); });
    return scene;
}

void Scenes::Unload(const std::string& name) {
    auto* scene = Find(name);
    if (!scene || scene == scenes.front().get() || name == keptSceneName) return;
    scene->m_isUnloading = true;  // DestroyUnloadingScenes() destroys it at the end of the frame.
    if (activeScene == scene) activeScene = scenes.front().get();
}

void Scenes::Keep(SceneObject& object) {
    // Creates a first scene if there is none. The kept scene must not be the first, which can become active.
    Active();
    auto* kept = Find(keptSceneName);
    if (!kept) kept = scenes.emplace_back(std::make_unique<Scene>(keptSceneName)).get();
    auto* top = object.Topmost().Get();
    if (top->m_sceneIfRoot != kept) top->MoveTo(/*parent=*/nullptr, kept);
}

Weak<SceneObject> Scenes::FindObject(std::string_view name) {
    Weak<SceneObject> found;
    VisitWhile([&](const SceneObject& o) {
        if (o.Name() == name) found = const_cast<SceneObject*>(&o);
        return !found;
    });
    return found;
}

std::vector<Weak<SceneObject>> Scenes::FindAllWithTag(std::string_view tag) {
    std::vector<Weak<SceneObject>> found;
    VisitWhile([&](const SceneObject& o) {
        if (o.Tag() == tag) found.emplace_back(const_cast<SceneObject*>(&o));
        return true;
    });
    return found;
}

Weak<SceneObject> Scenes::FindWithTag(std::string_view tag) {
    auto found = FindAllWithTag(tag);
    return found.empty() ? Weak<SceneObject>() : found.front();
}

void Scenes::DestroyUnloadingScenes() {
    for (size_t i = 0; i < scenes.size();) {
        if (!scenes[i]->m_isUnloading) {
            ++i;
            continue;
        }
        while (!scenes[i]->m_roots.empty()) DestroyNow(scenes[i]->m_roots.back());
        scenes.erase(scenes.begin() + i);
    }
}

void Scenes::DestroyAll() {
    for (size_t i = scenes.size(); i--;)
        while (!scenes[i]->m_roots.empty()) DestroyNow(scenes[i]->m_roots.back());
    scenes.clear();
    activeScene = nullptr;
}

}  // namespace Platform
