#include "platform/assets/AssetKinds.h"

#include <functional>
#include <map>

#include "platform/Log.h"
#include "platform/Window.h"
#include "platform/canvas/Font.h"
#include "platform/render/Device.h"
#include "platform/render/Material.h"
#include "platform/render/Mesh.h"
#include "platform/render/Shader.h"
#include "platform/sound/Audio.h"
#include "platform/system/Workers.h"

namespace Platform {

namespace {

// How assets of a kind are loaded. A worker thread calls decode with the bytes of the file; the main thread
// then calls create with the result.
struct Kind {
    std::function<std::any(const PackedAssetInfo&, std::string)> decode;
    std::function<Ref<Object>(const PackedAssetInfo&, std::any&, const AssetFinder&)> create;
};

std::span<const uint8_t> AsBytes(const std::string& text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
// Converts the result of a decoder. An empty std::any means that the file is damaged.
template <class T>
std::any AsAny(std::optional<T> value) {
    return value ? std::any(std::move(*value)) : std::any();
}

// Decode functions that several kinds share.
std::any Undecoded(const PackedAssetInfo&, std::string bytes) { return bytes; }
std::any AsJson(const PackedAssetInfo& info, std::string bytes) {
    return AsAny(ParseSourceJson(info.name, bytes));
}

// Sets the name of the asset and returns it.
template <class T>
T Named(const PackedAssetInfo& info, T asset) {
    asset->name = info.name;
    return asset;
}

// Returns 0 if the list is too short.
float NumberAt(const SourceJson& list, size_t index) {
    return index < list.items.size() ? static_cast<float>(list.items[index].number) : 0;
}

Ref<Object> MakeSprite(const PackedAssetInfo& info, std::any&, const AssetFinder& find) {
    auto texture = find(info.details.TextOf("texture"));
    if (!dynamic_cast<Texture*>(texture.Get())) return {};
    auto sprite = Named(info, Sprite::Whole(static_cast<Texture*>(texture.Get())));
    if (auto* rect = info.details.Find("rect"))
        sprite->rect = {NumberAt(*rect, 0), NumberAt(*rect, 1), NumberAt(*rect, 2), NumberAt(*rect, 3)};
    if (auto* border = info.details.Find("border"))
        sprite->border = {NumberAt(*border, 0), NumberAt(*border, 1), NumberAt(*border, 2),
                          NumberAt(*border, 3)};
    return sprite;
}

// Sets a texture property to a whole texture, or to the part of it that a sprite shows.
void SetTextureOrSprite(Material& material, const std::string& property, Object* picture) {
    auto* sprite = dynamic_cast<Sprite*>(picture);
    material.SetTexture(property, sprite ? sprite->texture : dynamic_cast<Texture*>(picture));
    if (!sprite) return;
    Rectangle uv = sprite->UV();
    material.SetTextureTiling(property, {uv.width, uv.height});
    material.SetTextureOffset(property, {uv.x, uv.y});
}

Ref<Object> MakeMaterial(const PackedAssetInfo& info, std::any& decoded, const AssetFinder& find) {
    auto& file = std::any_cast<const SourceJson&>(decoded);
    auto name = file.TextOf("shader");
    auto shader = Shader::Find(name);
    if (!shader) shader = dynamic_cast<Shader*>(find(name).Get());
    if (!shader) {
        DebugUtil::LogError(info.name, ": unknown shader \"", name, "\"; using UI/Default");
        shader = Shader::Find("UI/Default");
    }
    auto material = Named(info, Make<Material>(shader));
    if (auto* queue = file.Find("queue")) material->queueOverride = static_cast<int>(queue->number);
    if (auto* keywords = file.Find("keywords"))
        for (auto& keyword : keywords->items) material->SetKeyword(keyword.text, /*on=*/true);
    if (auto* values = file.Find("values"))
        // Shader properties. A value is a number, a vector, a colour or the name of a texture or sprite.
        for (auto& [property, value] : values->members) {
            if (value.kind == SourceJson::Kind::Number) {
                material->SetFloat(property, static_cast<float>(value.number));
            } else if (value.kind == SourceJson::Kind::List) {
                material->SetVector(property, {NumberAt(value, 0), NumberAt(value, 1), NumberAt(value, 2),
                                               NumberAt(value, 3)});
            } else if (auto colour = ParseColour(value.text)) {
                material->SetColour(property, *colour);
            } else {
                auto picture = find(value.text);
                if (!picture)
                    DebugUtil::LogError(info.name, ":", value.line, ": unknown texture \"", value.text, "\"");
                SetTextureOrSprite(*material, property, picture.Get());
            }
        }
    return material;
}

Ref<Object> MakeShader(const PackedAssetInfo& info, std::any& decoded, const AssetFinder&) {
    auto shader = Named(info, Shader::Read(info.name, std::any_cast<const std::string&>(decoded)));
    Shader::Register(shader);
    // Supports() compiles the shader. Do that while loading, not in the frame that first draws with it.
    if (Device::Exists()) Device::Get().Supports(*shader);
    return shader;
}

Ref<Object> MakeVideoClip(const PackedAssetInfo& info, std::any&, const AssetFinder& find) {
    auto clip = Named(info, Make<VideoClip>());
    if (auto* rate = info.details.Find("framesPerSecond"))
        clip->framesPerSecond = static_cast<float>(rate->number);
    if (auto* pictures = info.details.Find("needs"))  // the pictures of the video, in order
        for (auto& picture : pictures->items)
            if (auto* texture = dynamic_cast<Texture*>(find(picture.text).Get()))
                clip->pictures.emplace_back(texture);
    // The data tables name videos without ".mp4".
    if (clip->name.ends_with(".mp4")) clip->name.resize(clip->name.size() - 4);
    return clip->pictures.empty() ? Ref<VideoClip>() : clip;
}

const std::map<std::string, Kind>& Kinds() {
    static const std::map<std::string, Kind> kinds{
        {"texture",
         {[](auto& info, std::string bytes) {
              // Without a window nothing is drawn. Decoding would take half of the time of many tests.
              if (auto* size = info.details.Find("size"); size && !Window::IsOpen())
                  return std::any(Pixels{.width = static_cast<int>(size->items.at(0).number),
                                         .height = static_cast<int>(size->items.at(1).number),
                                         .opaque = info.details.Find("opaque") != nullptr});
              auto pixels = DecodePicture(AsBytes(bytes));
              // "shrinks" is true if the texture may be drawn much smaller than it is.
              auto* shrinks = info.details.Find("shrinks");
              if (pixels && shrinks && shrinks->boolean) CreateMipmaps(*pixels);
              return AsAny(std::move(pixels));
          },
          [](auto& info, auto& decoded, auto&) {
              auto texture = Named(info, Make<Texture>(std::move(std::any_cast<Pixels&>(decoded))));
              if (auto* repeats = info.details.Find("repeats")) texture->repeats = repeats->boolean;
              // Uploads the texture while loading, not in the frame that first shows it.
              if (Device::Exists()) Device::Get().Upload(*texture);
              if (auto* density = info.details.Find("density"))
                  texture->density = static_cast<float>(density->number);  // pixels per canvas unit
              return Ref<Object>(texture);
          }}},
        {"sprite", {Undecoded, MakeSprite}},  // has no file: everything is in info.details
        {"text",
         {Undecoded,
          [](auto& info, auto& decoded, auto&) {
              auto asset = Named(info, Make<TextAsset>());
              asset->text = std::move(std::any_cast<std::string&>(decoded));
              return Ref<Object>(asset);
          }}},
        {"bytes",
         {Undecoded,
          [](auto& info, auto& decoded, auto&) {
              auto asset = Named(info, Make<BytesAsset>());
              asset->bytes = std::move(std::any_cast<std::string&>(decoded));
              return Ref<Object>(asset);
          }}},
        {"sound",
         {[](auto&, std::string bytes) { return AsAny(DecodeSound(AsBytes(bytes))); },
          [](auto& info, auto& decoded, auto&) {
              auto sound = Named(info, Make<AudioClip>());
              sound->samples = std::move(std::any_cast<Samples&>(decoded));
              return Ref<Object>(sound);
          }}},
        // Font files are ignored: all labels use a font that is installed on the computer.
        {"font", {Undecoded, [](auto& info, auto&, auto&) { return Ref<Object>(Font::Default()); }}},
        {"material", {AsJson, MakeMaterial}},
        {"shader", {Undecoded, MakeShader}},
        {"mesh",
         {[](auto&, std::string bytes) { return AsAny(Triangles::FromFile(bytes)); },
          [](auto& info, auto& decoded, auto&) {
              return Ref<Object>(Named(info, Make<Mesh>(std::move(std::any_cast<Triangles&>(decoded)))));
          }}},
        {"clip", {Undecoded, MakeVideoClip}},  // a video; has no file either
        {"prefab",
         {AsJson,
          [](auto& info, auto& decoded, auto& find) {
              return Ref<Object>(BuildPrefab(std::any_cast<const SourceJson&>(decoded), find));
          }}},
        {"scene",
         {AsJson,
          [](auto& info, auto& decoded, auto& find) {
              auto scene = Named(info, Make<SceneAsset>());
              scene->content = BuildScene(std::any_cast<const SourceJson&>(decoded), find);
              return Ref<Object>(scene);
          }}},
    };
    return kinds;
}

}  // namespace

std::any DecodeAsset(const PackedAssetInfo& info, std::string bytes) {
    ASSERT(!MainThread::IsCurrent());  // decoding a picture can take longer than a frame
    auto kind = Kinds().find(info.kind);
    return kind == Kinds().end() ? std::any() : kind->second.decode(info, std::move(bytes));
}

Ref<Object> CreateAsset(const PackedAssetInfo& info, std::any& decoded, const AssetFinder& find) {
    return Kinds().at(info.kind).create(info, decoded, find);
}

}  // namespace Platform
