// Builds the scene of the city map from its plan, a .city file: meshes, drawn pictures, materials, and a
// lightmap for each time of day. Some houses are "buildings", which players can unlock. Until then, they are
// grey and closed, so they have two sets of pictures and materials.
// x runs to the right, y up, and z away from the camera: fronts face -z. A house is about 1 unit wide.
#include <algorithm>
#include <array>
#include <cmath>
#include <sstream>

#include "pack/CityDecorations.h"
#include "pack/Pack.h"
#include "pack/Shape.h"
#include "platform/render/Mesh.h"
#include "platform/render/Texture.h"

namespace Pack {

namespace {

using namespace Platform;

constexpr int lightmapSide = 1024;  // width and height of a lightmap, in pixels

double NumberOr(const SourceJson& object, std::string_view name, double defaultValue) {
    auto* found = object.Find(name);
    return found ? found->number : defaultValue;
}
// Missing numbers are 0.
std::vector<float> Numbers(const SourceJson& list, size_t count) {
    std::vector<float> numbers(count);
    for (size_t i = 0; i < std::min(count, list.items.size()); ++i)
        numbers[i] = static_cast<float>(list.items[i].number);
    return numbers;
}
std::vector<float> Numbers(const SourceJson& object, std::string_view name, size_t count) {
    auto* found = object.Find(name);
    return Numbers(found ? *found : SourceJson{}, count);
}

// Distance at which a ray enters the box; 1e9 if the ray misses it.
float HitDistance(const Vec3& from, const Vec3& direction, const Box& box) {
    Vec3 a = (box.min - from) / direction, b = (box.max - from) / direction;
    Vec3 near = glm::min(a, b), far = glm::max(a, b);
    float first = std::max({near.x, near.y, near.z}), last = std::min({far.x, far.y, far.z});
    return first <= last && last > 0 ? std::max(first, 0.0f) : 1e9f;
}

// The light at one time of day.
struct TimeOfDay {
    const char* lightmap;  // name of the asset, a PNG despite its ending
    Vec3 toSun;            // direction to the sun, or to the moon at night
    Vec3 sun, sky;         // colours of their light
    float lamps;           // brightness of the street lamps
};
const TimeOfDay timesOfDay[]{
    {"Lightmap-0_comp_light_day.exr", {-0.5f, 0.8f, -0.5f}, {0.95f, 0.88f, 0.72f}, {0.5f, 0.55f, 0.62f}, 0},
    {"Lightmap-0_comp_light_dusk.exr",
     {-0.88f, 0.36f, -0.3f},
     {1.05f, 0.66f, 0.34f},
     {0.45f, 0.42f, 0.54f},
     0.35f},
    {"Lightmap-0_comp_light_night.exr",
     {0.5f, 0.75f, -0.4f},
     {0.15f, 0.2f, 0.36f},
     {0.17f, 0.2f, 0.36f},
     1.1f},
};

class City {
public:
    City(const Source& source, Bundle& bundle) : m_source(source), m_bundle(bundle) {}

    void Build(const SourceJson& plan) {
        if (auto* ground = plan.Find("ground")) BuildGround(*ground);
        if (auto* houses = plan.Find("houses"))
            for (auto& house : houses->items) BuildHouse(house);
        if (auto* trees = plan.Find("trees"))
            for (auto& tree : trees->items) BuildTree(tree);
        if (auto* lamps = plan.Find("lamps"))
            for (auto& lamp : lamps->items) BuildLamp(lamp);
        if (auto* decorations = plan.Find("things"))  // the plan's word for decorations
            for (auto& decoration : decorations->items) BuildDecoration(decoration);
        AddObject("trees", "city_leaves.mat", m_trees);
        m_decorations.lightmapDensity = 9;  // pixels per unit
        AddObject("things", "city_things.mat", m_decorations);
        AddMaterial("city_things.mat", "city_white.png");
        AddMaterial("city_leaves.mat", "city_leaves.png");
        AddNightLights();
        AddTintMaterial("city_aura.mat", "city_aura.png", "#ffffff");
        // The client shows buildings with this material during their unlock animation.
        PackJson({m_source.path, "UnLock.mat", R"({ "shader": "City/Unlock" })"}, m_bundle);
        if (!ArrangeOnLightmaps())
            return m_source.ReportError(/*line=*/1, "the city is too large for its lightmaps");
        // With "shrinks", the client creates mipmaps: most pictures are shown much smaller than they are.
        for (auto& asset : m_bundle.assets)
            if (asset.name.ends_with(".png"))
                asset.details["shrinks"] = {.kind = SourceJson::Kind::Bool, .boolean = true};
        BakeLightmaps();
        for (auto& [name, shape] : m_shapes) m_bundle.Add(name, "mesh", MeshFile(shape));
        PackJson({m_source.path, m_source.name + ".scene", SceneFile(plan)}, m_bundle);
    }

private:
    static std::string Json(const std::string& text) { return "\"" + text + "\""; }
    static std::string Json(const Vec3& v) { return Join("[", v.x, ", ", v.y, ", ", v.z, "]"); }

    std::string NextMeshName() const { return "city_" + std::to_string(m_shapes.size()) + ".mesh"; }
    // Adds a mesh. Returns the JSON of an object that shows it, which the caller must add to the scene.
    std::string MeshObject(const std::string& name, const std::string& material, const Shape& shape,
                           const std::string& extraFields = "") {
        auto mesh = NextMeshName();
        m_shapes.emplace_back(mesh, shape);
        return "{ \"name\": " + Json(name) + ", \"MeshRenderer\": { \"mesh\": " + Json(mesh) +
               ", \"materials\": [" + Json(material) + "] }" + extraFields + " }";
    }
    void AddObject(const std::string& name, const std::string& material, const Shape& shape) {
        if (shape.faces.empty()) return;
        m_objects += MeshObject(name, material, shape,
                                ", \"transform\": { \"position\": " + Json(shape.position) + " }") +
                     ",\n";
    }
    void AddMaterial(const std::string& name, const std::string& texture) {
        PackJson({m_source.path, name,
                  R"({ "shader": "City/Baked", "values": { "_MainTex": )" + Json(texture) + " } }"},
                 m_bundle);
    }

    void BuildGround(const SourceJson& ground) {
        auto rect = Numbers(ground, "rect", 4);
        // The ground continues beyond its picture, with the picture's edge pixels, so that it never ends.
        constexpr float margin = 9;
        float x = rect[0] - margin, z = rect[1] - margin, right = x + rect[2] + 2 * margin,
              back = z + rect[3] + 2 * margin;
        Vec2 rim = Vec2(margin) / Vec2(rect[2], rect[3]);
        Shape shape;
        shape.lightmapDensity = 14;
        shape.Add({x, 0, z}, {right, 0, z}, {right, 0, back}, {x, 0, back},
                  /*uv=*/{.x = -rim.x, .y = -rim.y, .width = 1 + 2 * rim.x, .height = 1 + 2 * rim.y});
        AddObject("ground", "city_ground.mat", shape);
        AddMaterial("city_ground.mat", "city_ground.png");
    }

    // The greyish colour that replaces this one while a building is locked.
    static std::string Faded(const std::string& colour) {
        auto bytes = Mix(ParseColour(colour).value_or(Colour()), {0.55f, 0.54f, 0.54f, 1}, 0.68f).Bytes();
        char text[8];
        std::snprintf(text, sizeof text, "#%02x%02x%02x", bytes[0], bytes[1], bytes[2]);
        return text;
    }

    struct SvgPicture {
        std::string svg;  // without the closing tag
        SvgPicture(int width, int height, const std::string& colour)
            : svg(Join("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"", width, "\" height=\"", height,
                       "\">")) {
            Rect(0, 0, width, height, colour);
        }
        void Rect(double x, double y, double w, double h, const std::string& fill,
                  const char* attributes = "") {
            svg += Join("<rect x=\"", x, "\" y=\"", y, "\" width=\"", w, "\" height=\"", h, "\" fill=\"",
                        fill, "\" ", attributes, "/>");
        }
    };
    void PackSvg(const std::string& name, const SvgPicture& picture) {
        PackPicture({m_source.path, name, picture.svg + "</svg>"}, m_bundle);
    }

    // Draws the walls of a house: the front on the left half of the picture, any other side on the right
    // half. A market hall has stalls instead of windows. AddLitWindows() relies on the positions of both.
    void DrawWalls(const std::string& name, const std::string& wallColour, const std::string& trimColour,
                   int floors, bool isLocked, bool isHall) {
        SvgPicture picture(256, 128, wallColour);
        auto rect = [&](auto... arguments) { picture.Rect(arguments...); };
        for (int row = 0; row < 16; ++row)
            for (int brick = 0; brick < 9; ++brick)
                if ((row * 7 + brick * 5) % 4 == 0)
                    rect(brick * 30 + row % 2 * 15, row * 8, 26, 6, "#000000", "opacity=\"0.07\"");
        rect(0, 0, 256, 6, trimColour);
        rect(0, 120, 256, 8, "#3a2c26", "opacity=\"0.55\"");
        double storey = 112.0 / floors;
        for (int half = 0; half < 2; ++half)
            for (int floor = 0; floor < floors; ++floor) {  // from the top
                double y = 10 + floor * storey, height = storey * 0.62;
                for (int i = 0; i < 3; ++i) {
                    double x = half * 128 + 14 + i * 38;
                    bool isDoor = half == 0 && i == 1 && floor == floors - 1;
                    if (isDoor) {
                        rect(x - 3, y - 2, 30, 128 - y, trimColour);
                        rect(x, y + 2, 24, 126 - y, isLocked ? "#57504a" : "#6b3420", "rx=\"3\"");
                        rect(x + 17, y + (122 - y) / 2, 3, 4, "#f2c860");
                        continue;
                    }
                    if (isHall && !isLocked) {
                        DrawStall(picture, x, y, height);
                        continue;
                    }
                    rect(x - 2, y - 2, 26, height + 5, trimColour);
                    rect(x, y, 22, height, isLocked ? "#4d4a4a" : "#2c3e5c");
                    if (isLocked) {
                        rect(x - 2, y + height * 0.25, 26, 4, "#8b7a66");
                        rect(x - 2, y + height * 0.6, 26, 4, "#8b7a66");
                    } else {
                        rect(x + 2, y + 2, 8, height - 4, "#7fa0bd", "opacity=\"0.55\"");
                        rect(x + 10, y, 2, height, trimColour);
                    }
                    rect(x - 4, y + height + 2, 30, 3, trimColour);
                }
            }
        PackSvg(name, picture);
    }
    static void DrawStall(SvgPicture& picture, double x, double y, double height) {
        picture.Rect(x - 6, y, 34, height + 22, "#4a3222");
        for (int fish = 0; fish < 4; ++fish)
            picture.Rect(x - 3 + fish * 8, y + 14, 4, height * 0.4, fish % 2 ? "#b9cdd6" : "#e8a08a",
                         "rx=\"2\"");
        const char* fruits[] = {"#d9482f", "#f2b33d", "#7faa4a", "#e07a2c"};
        for (int crate = 0; crate < 4; ++crate)
            picture.Rect(x - 5 + crate * 8, y + height, 7, 9, fruits[crate], "rx=\"2\"");
        picture.Rect(x - 8, y + height + 9, 38, 13, "#a8743f");
        for (int stripe = 0; stripe < 6; ++stripe)
            picture.Rect(x - 8 + stripe * 6.4, y - 2, 6.4, 12, stripe % 2 ? "#fff3d6" : "#b3452f");
    }
    // Draws a lighthouse with horizontal bands, a door at the front, and small windows above it.
    void DrawTower(const std::string& name, const std::string& wallColour, const std::string& bandColour,
                   bool isLocked) {
        SvgPicture picture(256, 128, wallColour);
        constexpr double bands = 5, bandHeight = 128 / bands;
        for (int i = 1; i < bands; i += 2) picture.Rect(0, i * bandHeight, 256, bandHeight, bandColour);
        const char* dark = isLocked ? "#4d4a4a" : "#2c3e5c";
        for (int i = 0; i < 3; ++i)
            for (double left : {0, 128}) picture.Rect(left + 7, 18 + i * 28, 7, 9, dark, "rx=\"3\"");
        picture.Rect(3, 108, 16, 20, "#f3e3c0", "rx=\"2\"");
        picture.Rect(5, 110, 12, 18, isLocked ? "#57504a" : "#6b3420", "rx=\"2\"");
        PackSvg(name, picture);
    }
    // Draws the top of a lighthouse. From bottom to top: the gallery, the panes of the lamp, and the cap.
    void DrawLantern(const std::string& name, const std::string& capColour) {
        SvgPicture picture(128, 64, capColour);
        picture.Rect(0, 48, 128, 16, "#4a4a52");
        picture.Rect(0, 32, 128, 16, "#ffe9ad");
        for (int bar = 0; bar < 8; ++bar) picture.Rect(bar * 16, 32, 3, 16, "#4a4a52");
        PackSvg(name, picture);
    }
    void DrawRoof(const std::string& name, const std::string& colour, bool isHall) {
        SvgPicture picture(128, 64, colour);
        auto& svg = picture.svg;
        for (int stripe = 0; isHall && stripe < 8; ++stripe) picture.Rect(stripe * 16, 0, 8, 64, "#f3e3c0");
        for (int row = 0; row < 8; ++row) {
            svg += Join("<path d=\"M0 ", row * 8 + 7.5,
                        " H128\" stroke=\"#000\" stroke-width=\"1.6\" opacity=\"0.28\"/>");
            for (int tile = 0; tile < 17; ++tile)
                svg += Join("<path d=\"M", tile * 8 + row % 2 * 4, " ", row * 8,
                            " v8\" stroke=\"#000\" opacity=\"0.16\"/><rect x=\"", tile * 8 + row % 2 * 4,
                            "\" y=\"", row * 8, "\" width=\"8\" height=\"7\" fill=\"#fff\" opacity=\"",
                            (tile * 5 + row * 3) % 7 * 0.02, "\"/>");
        }
        PackSvg(name, picture);
    }

    // The top of a lighthouse. Each of its parts shows one of the three bands that DrawLantern() has drawn.
    struct Lantern : Shape {
        enum Band { Gallery, Panes, Cap };
        void AddBand(Band band, const Outline& outline, float bottom, float top, float topScale = 1) {
            Shape part;
            part.AddSides(outline, bottom, top, topScale, /*repeats=*/1);
            if (band == Gallery) part.AddTop(outline, top);
            float low = 0.25f * static_cast<float>(band), height = band == Cap ? 0.5f : 0.25f;
            // Leaves out the edges of the band, where texture filtering mixes in the next band.
            for (auto& face : part.faces)
                for (auto& uv : face.uv) uv.y = low + height * (0.04f + 0.92f * uv.y);
            AddShape(part, {});
        }
    };
    static constexpr float paneHeight = 0.28f;
    Shape MakeLantern(const Vec3& position, float width, float towerHeight, float capHeight) {
        Lantern lantern;
        float deck = towerHeight + 0.08f, eaves = deck + paneHeight;
        lantern.AddBand(Lantern::Gallery, Circle(width * 0.48f), towerHeight, deck);
        lantern.AddBand(Lantern::Panes, Circle(width * 0.27f, 8), deck, eaves);
        lantern.AddBand(Lantern::Cap, Circle(width * 0.37f), eaves, eaves + capHeight, 0.02f);
        Shape panes;
        panes.AddSides(Circle(width * 0.275f, 8), deck, eaves);
        m_litWindows.AddShape(panes, position);
        // The glow is between the camera and the whole lantern: parts in front of the glow would stay dark.
        AddGlow(position + Vec3(0, deck + paneHeight / 2 + 0.1f, -width * 0.45f), {1.1f, 1.1f});
        return lantern;
    }

    // The aura is a light on a building that the player can unlock, and on the ground around it.
    // corner: half the size of a rectangular building. radius: that of a tower. The other one is 0.
    static Shape MakeAura(const Vec2& corner, float radius, float height, const Shape& body,
                          const Shape& roof) {
        auto around = [&](float distance) {  // a circle, or a rectangle with round corners
            Outline outline;
            for (auto& direction : Circle(1, radius > 0 ? 12 : 32))
                outline.push_back(
                    direction * (radius + distance) +
                    Vec2(direction.x < 0 ? -corner.x : corner.x, direction.y < 0 ? -corner.y : corner.y));
            return outline;
        };
        Shape aura;
        // The light on the ground begins just inside the walls, so that there is no gap. It rises outwards,
        // so that the ground doesn't cover it.
        auto walls = around(0), rim = around(0.6f);
        auto inner = [&](size_t i) { return Vec3(walls[i].x, 0, walls[i].y) * 0.995f; };
        auto outer = [&](size_t i) { return Vec3(rim[i].x, 0.015f, rim[i].y); };
        for (size_t i = 0; i < walls.size(); ++i) {
            size_t next = (i + 1) % walls.size();
            // Flips the texture vertically, so that the aura fades away from the building.
            aura.Add(outer(i), outer(next), inner(next), inner(i), /*uv=*/{0, 1, 1, -1});
        }
        // The light lies exactly on the faces of the building. At any distance, it would leave dots at edges.
        for (auto face : body.faces) {
            for (size_t i = 0; i < face.uv.size(); ++i) face.uv[i] = {0.5f, face.corners[i].y / height};
            aura.faces.push_back(face);
        }
        for (auto face : roof.faces) {
            face.uv.fill({0.5f, 0.4f});  // the same light on the whole roof
            aura.faces.push_back(face);
        }
        return aura;
    }

    // Fields in the plan: "kind" is "hall" (a market hall), "dome", "tower" (a lighthouse) or missing. "top"
    // is the height of the roof alone. Only buildings have a "node", the name of their object in the scene,
    // and a "name", which starts the names of their files.
    void BuildHouse(const SourceJson& house) {
        auto kind = house.TextOf("kind"), node = house.TextOf("node"), name = house.TextOf("name");
        auto at = Numbers(house, "at", 2), size = Numbers(house, "size", 3);
        auto colour = [&](const char* field, const char* defaultColour) {
            auto text = house.TextOf(field);
            return text.empty() ? std::string(defaultColour) : text;
        };
        float width = size[0], height = size[1], depth = size[2];
        float roofHeight =
            static_cast<float>(NumberOr(house, "top", kind == "dome" ? width * 0.36f : depth * 0.45f));
        int floors = std::max(1, static_cast<int>(NumberOr(house, "floors", 2)));
        Shape body, roof;
        body.position = roof.position = {at[0], 0, at[1]};
        Vec3 half{width / 2, 0, depth / 2};
        if (kind == "tower") {
            body.AddSides(Circle(width / 2), 0, height, /*topScale=*/0.72f, /*repeats=*/1);
            roof.faces = MakeLantern(body.position, width, height, roofHeight).faces;
            half *= 0.5f;  // so that the shadow box doesn't stick out at the narrower top
        } else {
            body.AddSides(RectangleOutline(width, depth), 0, height);
            // The flat roof around a dome is visible, so it gets the tiles of the roof.
            (kind == "dome" ? roof : body).AddTop(RectangleOutline(width, depth), height);
            if (kind == "dome") {
                roof.AddSides(Circle(width * 0.36f), height, height + 0.14f, /*topScale=*/1, /*repeats=*/1);
                roof.AddDome(width * 0.36f, height + 0.14f, roofHeight);
            } else {
                // A little wider than the walls, to cover their edges.
                roof.AddGableRoof(width + 0.02f, depth, height, roofHeight);
            }
        }
        // One box casts the shadow of the walls, and a smaller one that of the roof.
        m_shadowBoxes.push_back({body.position - half, body.position + half + Vec3(0, height, 0)});
        float widthFactor = kind == "dome" || kind == "tower" ? 0.5f : 1;
        m_shadowBoxes.push_back(
            {body.position - half * Vec3(widthFactor, 0, 0.5f) + Vec3(0, height, 0),
             body.position + half * Vec3(widthFactor, 0, 0.5f) + Vec3(0, height + roofHeight * 0.5f, 0)});
        for (int floor = 0; floor < floors && kind != "tower"; ++floor)
            AddLitWindows(body.position, width, height, depth, floors, floor);

        auto baseName = node.empty() ? "house" + std::to_string(m_housesWithoutNode++) : name;
        auto bodyName = house.TextOf("body"), roofName = house.TextOf("roof");  // names of the two objects
        if (bodyName.empty()) bodyName = "walls";
        if (roofName.empty()) roofName = "roof";
        auto wallStem = baseName + "_" + bodyName, roofStem = baseName + "_" + roofName;
        auto drawPictures = [&](const std::string& wallFile, const std::string& roofFile, bool isLocked) {
            auto fade = [&](const std::string& colour) { return isLocked ? Faded(colour) : colour; };
            auto wallColour = fade(colour("wall", "#c9744f")), roofColour = fade(colour("tiles", "#7a3b33"));
            auto trimColour = isLocked && kind != "tower" ? "#b5aea6" : fade(colour("trim", "#f3e3c0"));
            if (kind == "tower") {
                DrawTower(wallFile, wallColour, trimColour, isLocked);
                DrawLantern(roofFile, roofColour);
            } else {
                DrawWalls(wallFile, wallColour, trimColour, floors, isLocked, kind == "hall");
                DrawRoof(roofFile, roofColour, kind == "hall");
            }
        };
        drawPictures(wallStem + ".png", roofStem + ".png", /*isLocked=*/false);
        if (node.empty()) {
            AddMaterial(wallStem + ".mat", wallStem + ".png");
            AddMaterial(roofStem + ".mat", roofStem + ".png");
            AddObject(baseName, wallStem + ".mat", body);
            AddObject(baseName + " roof", roofStem + ".mat", roof);
            return;
        }
        // When the building is unlocked, the client replaces its "_old" materials by the "_clone" ones.
        AddMaterial(wallStem + "_clone.mat", wallStem + ".png");
        AddMaterial(roofStem + "_clone.mat", roofStem + ".png");
        drawPictures(baseName + "_old.png", baseName + "_old_roof.png", /*isLocked=*/true);
        AddMaterial(baseName + "_old.mat", baseName + "_old.png");
        AddMaterial(baseName + "_old_roof.mat", baseName + "_old_roof.png");
        // roofHeight doesn't include the gallery and panes of a tower, or the low wall below a dome.
        float middleHeight = kind == "tower" ? 0.08f + paneHeight : kind == "dome" ? 0.14f : 0;
        float totalHeight = height + roofHeight + middleHeight;
        // The unlock animation needs the height.
        auto modelData = Join(", \"BigWorldModelData\": { \"maxHei\": ", totalHeight, " }");
        Shape aura = MakeAura(kind == "tower" ? Vec2(0) : Vec2(width, depth) / 2.0f,
                              kind == "tower" ? width / 2 : 0, height, body, roof);
        aura.position = body.position;
        m_withoutLightmap.insert(NextMeshName());
        // The client finds the aura by its name. It pulses, unlike the lit windows and lamps.
        auto auraObject = MeshObject("wall", "city_aura.mat", aura,
                                     R"(, "TweenColor": { "style": "PingPong", "from": "#ffffff", )"
                                     R"("to": "#ffffff80", "duration": 1.2, "easeType": "easeInOutSine" })");
        // BigWorldGroupData animates the unlocking: within totalTime seconds, the building gets its colours
        // from the roof down. Despite its name, m_endPos is the height at which this starts; 1 is the roof.
        // Then particles appear at m_FuncPos.
        m_objects += "{ \"name\": " + Json(node) + ", \"transform\": { \"position\": " + Json(body.position) +
                     " },\n" +
                     Join("  \"BigWorldGroupData\": { \"m_endPos\": 1, \"totalTime\": 3, \"m_FuncPos\": [0, ",
                          height, ", 0] }, \"children\": [\n    ") +
                     MeshObject(bodyName, baseName + "_old.mat", body, modelData) + ",\n    " +
                     MeshObject(roofName, baseName + "_old_roof.mat", roof, modelData) + ",\n    " +
                     auraObject + ",\n" +
                     // Objects without a mesh: "touch" receives taps, "top" is where the tutorial shows
                     // its icon, and "center" is where the camera stops to show the building.
                     Join("    { \"name\": \"touch\", \"BoxCollider\": { \"centre\": [0, ", totalHeight / 2,
                          ", 0], \"size\": [", width, ", ", totalHeight, ", ", depth, "] } },\n") +
                     Join("    { \"name\": \"top\", \"transform\": { \"position\": [0, ", totalHeight + 0.15f,
                          ", 0] } },\n") +
                     "    { \"name\": \"center\", \"transform\": { \"position\": [0, 4.9, -5.7], "
                     "\"rotation\": [38, 0, 0] } } ] },\n";
    }

    // Adds a floor's windows (or stalls) that are lit at dusk and night: two of three, only at the front.
    // DrawWalls() has drawn them on the left half of its picture, 128 x 128 pixels. Floor 0 is the top one.
    void AddLitWindows(const Vec3& position, float width, float height, float depth, int floors, int floor) {
        float storey = height * 0.875f / floors, top = height * (1 - 10 / 128.0f) - floor * storey;
        for (int i = 0; i < 3; ++i) {
            bool isDoor = i == 1 && floor == floors - 1;
            bool isDark = (static_cast<int>(position.x * 7 + position.z * 3) + i + floor * 2) % 3 == 0;
            if (isDoor || isDark) continue;
            float left = position.x - width / 2 + width * (14 + i * 38) / 128,
                  right = left + width * 22 / 128;
            float z = position.z - depth / 2 - 0.005f;
            m_litWindows.Add({left, top - storey * 0.62f, z}, {right, top - storey * 0.62f, z},
                             {right, top, z}, {left, top, z});
        }
    }

    void BuildTree(const SourceJson& tree) {  // [x, z, size]
        auto numbers = Numbers(tree, 3);
        float x = numbers[0], z = numbers[1], size = std::max(numbers[2], 0.1f);
        Shape parts;  // a trunk, which shows only a tenth of the texture's width, and two parts with leaves
        parts.AddSides(Circle(size * 0.14f, 5), 0, size * 0.6f, /*topScale=*/1, /*repeats=*/0.1f);
        parts.AddSides(Circle(size * 0.5f, 8), size * 0.45f, size * 0.9f, /*topScale=*/1.1f, /*repeats=*/1);
        parts.AddSides(Circle(size * 0.55f, 8), size * 0.9f, size * 1.7f, /*topScale=*/0.12f, /*repeats=*/1);
        Shape placed;
        placed.AddShape(parts, {x, 0, z});
        AddShadowBox(placed);
        m_trees.AddShape(placed, {});
    }

    void BuildLamp(const SourceJson& lamp) {  // [x, z]
        auto numbers = Numbers(lamp, 2);
        Vec3 position{numbers[0], 0, numbers[1]};
        Shape post;
        const Colour iron{0.23f, 0.22f, 0.21f, 1}, glass{1, 0.88f, 0.6f, 1};
        auto addPart = [&](const Colour& colour, float width, float bottom, float top, float topScale) {
            post.colour = colour;
            // The texture of the decorations is plain white, so `repeats` has no visible effect.
            post.AddSides(RectangleOutline(width, width), bottom, top, topScale, /*repeats=*/0.01f);
        };
        addPart(iron, 0.035f, 0, 0.42f, 1);
        addPart(glass, 0.08f, 0.42f, 0.52f, 1.25f);
        addPart(iron, 0.13f, 0.52f, 0.58f, 0.1f);
        m_decorations.AddShape(post, position);
        Vec3 light = position + Vec3(0, 0.5f, 0);
        m_lamps.push_back(light);
        AddGlow(light + Vec3(0, 0.05f, -0.06f), {0.42f, 0.42f});
    }
    // Adds the glow of a lamp, a quad that faces the camera. The camera's rotation never changes.
    void AddGlow(const Vec3& at, const Vec2& halfSize) {
        constexpr float cameraPitch = 38;  // in degrees
        Vec3 right{halfSize.x, 0, 0}, up = FromEuler({cameraPitch, 0, 0}) * Vec3(0, halfSize.y, 0);
        m_glows.Add(at - right - up, at + right - up, at + right + up, at - right + up);
    }

    // Adds a box that casts the shadow of a shape. The shape's faces get the index of the box, which must not
    // shade them. The box is smaller than the shape's bounds, because thin parts stick out.
    void AddShadowBox(Shape& shape) {
        Box box{shape.faces[0].corners[0], shape.faces[0].corners[0]};
        for (auto& face : shape.faces) {
            face.shadowBox = static_cast<int>(m_shadowBoxes.size());
            for (auto& corner : face.corners) box.Grow(corner);
        }
        Vec3 size = box.Size(), inset = size * Vec3(0.15f, 0, 0.15f);
        box.max.y = box.min.y + std::min(size.y, 1.2f * std::min(size.x, size.z));
        m_shadowBoxes.push_back({box.min + inset, box.max - inset});
    }

    // "boat 4.2 -3 80 #b3452f": kind, x, z, rotation in degrees, and colour. Its height above the ground and
    // its scale may follow.
    void BuildDecoration(const SourceJson& entry) {
        std::istringstream words(entry.text);
        std::string kind, colour;
        Vec3 position{0};
        float rotation = 0, scale = 1;
        words >> kind >> position.x >> position.z >> rotation >> colour;
        auto parsedColour = ParseColour(colour);
        auto shape = parsedColour ? CityDecoration(kind, *parsedColour) : std::nullopt;
        if (!shape)
            return m_source.ReportError(entry.line, "unknown decoration or colour: \"", entry.text, "\"");
        words >> position.y >> scale;
        Shape placed;
        placed.AddShape(*shape, position, {0, rotation, 0}, scale);
        AddShadowBox(placed);
        m_decorations.AddShape(placed, {});
    }

    void AddTintMaterial(const std::string& name, const std::string& texture, const std::string& colour) {
        PackJson({m_source.path, name,
                  R"({ "shader": "City/Tint", "values": { "_Additive": 1, "_MainTex": )" + Json(texture) +
                      ", \"_TintColor\": " + Json(colour) + " } }"},
                 m_bundle);
    }
    void AddNightLights() {
        AddTintMaterial("city_windows.mat", "city_white.png", "#00000000");
        AddTintMaterial("city_glow.mat", "city_glow.png", "#00000000");
        // day, dusk and night: colours of the light (red, green, blue, alpha) at these times.
        auto addLight = [&](const char* name, const char* material, const Shape& shape, const char* day,
                            const char* dusk, const char* night) {
            m_withoutLightmap.insert(NextMeshName());
            m_objects += MeshObject(name, material, shape,
                                    Join(", \"BigWorldDayNightParticle\": { \"m_color\": [\"", day, "\", \"",
                                         dusk, "\", \"", night, "\"] }")) +
                         ",\n";
        };
        addLight("windows", "city_windows.mat", m_litWindows, "#00000000", "#ffb04a90", "#ffd27ae0");
        addLight("glows", "city_glow.mat", m_glows, "#00000000", "#ffb04a70", "#ffcf7ac0");
    }

    // Gives each face an area on the lightmaps, in rows, the tallest first. Returns false if they don't fit.
    bool ArrangeOnLightmaps() {
        std::vector<Face*> faces;
        for (auto& [name, shape] : m_shapes)
            for (auto& face : shape.faces) {
                if (m_withoutLightmap.contains(name)) continue;
                auto length = [&](int a, int b) {
                    return glm::length(face.corners[b] - face.corners[a]) * shape.lightmapDensity;
                };
                face.lightmapWidth =
                    std::max(2, static_cast<int>(std::ceil(std::max(length(0, 1), length(3, 2)))));
                face.lightmapHeight =
                    std::max(2, static_cast<int>(std::ceil(std::max(length(0, 3), length(1, 2)))));
                faces.push_back(&face);
            }
        std::stable_sort(faces.begin(), faces.end(),
                         [](auto* a, auto* b) { return a->lightmapHeight > b->lightmapHeight; });
        int x = 0, y = 0, rowHeight = 0;
        for (auto* face : faces) {
            if (x + face->lightmapWidth > lightmapSide) x = 0, y += std::exchange(rowHeight, 0);
            rowHeight = std::max(rowHeight, face->lightmapHeight);
            if (y + rowHeight > lightmapSide) return false;
            face->lightmapX = x, face->lightmapY = y;
            x += face->lightmapWidth;
        }
        return true;
    }

    // A point just in front of a face.
    struct SurfacePoint {
        Vec3 position, normal;
        int shadowBox;  // index of the face's shadow box, which doesn't shade it
    };
    // Whether a shadow box blocks the light from this direction, nearer than `reach`.
    bool IsShaded(const SurfacePoint& point, const Vec3& direction, float reach = 100) const {
        for (int i = 0; i < static_cast<int>(m_shadowBoxes.size()); ++i)
            if (i != point.shadowBox && HitDistance(point.position, direction, m_shadowBoxes[i]) < reach)
                return true;
        return false;
    }
    // Ambient occlusion: how much of the sky is visible from a point, from 0.45 to 1.
    float SkyVisibility(const SurfacePoint& point) const {
        static const std::array<Vec3, 10> directions = [] {
            std::array<Vec3, 10> all;
            for (int i = 0; i < 10; ++i) {
                float up = 0.15f + 0.08f * i, turn = 2.4f * i, flat = std::sqrt(1 - up * up);
                all[i] = {flat * std::cos(turn), up, flat * std::sin(turn)};
            }
            return all;
        }();
        float visible = 0, total = 0;
        for (auto& direction : directions) {
            float share = glm::dot(direction, point.normal);
            if (share <= 0.02f) continue;
            total += share;
            if (!IsShaded(point, direction, 1.6f)) visible += share;
        }
        return total > 0 ? 0.45f + 0.55f * visible / total : 0.5f;
    }

    void BakeLightmaps() {
        std::array<Pixels, 3> maps;
        for (auto& map : maps)
            map = {lightmapSide, lightmapSide, std::vector<uint8_t>(lightmapSide * lightmapSide * 4, 255)};
        for (auto& [name, shape] : m_shapes)
            for (auto& face : shape.faces) {
                Vec3 normal = face.Normal();
                for (int y = 0; y < face.lightmapHeight; ++y)
                    for (int x = 0; x < face.lightmapWidth; ++x) {
                        Vec3 position = shape.position + normal * 0.015f +
                                        face.At(static_cast<float>(x) / (face.lightmapWidth - 1),
                                                static_cast<float>(y) / (face.lightmapHeight - 1));
                        SurfacePoint point{position, normal, face.shadowBox};
                        float skyVisibility = SkyVisibility(point);
                        size_t pixel =
                            (static_cast<size_t>(face.lightmapY + y) * lightmapSide + face.lightmapX + x) * 4;
                        for (int time = 0; time < 3; ++time) {
                            Vec3 light = LightAt(point, timesOfDay[time], skyVisibility);
                            // Halved, to leave room for light above 1. The shader City/Baked doubles it.
                            for (int c = 0; c < 3; ++c)
                                maps[time].bytes[pixel + c] =
                                    static_cast<uint8_t>(std::clamp(light[c] / 2, 0.0f, 1.0f) * 255);
                        }
                    }
            }
        for (int time = 0; time < 3; ++time) {
            auto png = EncodePng(maps[time]);
            AddTexture(m_bundle, timesOfDay[time].lightmap, {png.begin(), png.end()});
        }
    }
    Vec3 LightAt(const SurfacePoint& point, const TimeOfDay& time, float skyVisibility) const {
        Vec3 light = time.sky * skyVisibility, toSun = glm::normalize(time.toSun);
        float facing = glm::dot(point.normal, toSun);
        if (facing > 0 && !IsShaded(point, toSun)) light += time.sun * facing;
        for (auto& lamp : m_lamps) {
            Vec3 toLamp = lamp - point.position;
            float distance = glm::length(toLamp), reach = 1.5f;
            if (time.lamps == 0 || distance > reach) continue;
            float strength = std::pow(1 - distance / reach, 2.0f) *
                             (0.35f + 0.65f * std::max(glm::dot(point.normal, toLamp / distance), 0.0f));
            if (!IsShaded(point, toLamp / distance, distance))
                light += Vec3(1.5f, 0.95f, 0.45f) * (time.lamps * strength);
        }
        return light;
    }

    // The content of a mesh file. uv1 is the position on the lightmaps.
    static std::string MeshFile(const Shape& shape) {
        Triangles triangles;
        for (auto& face : shape.faces) {
            auto first = static_cast<uint32_t>(triangles.vertices.size());
            for (int i = 0; i < 4; ++i) {
                float u = i == 1 || i == 2 ? face.lightmapWidth - 0.5f : 0.5f,
                      v = i >= 2 ? face.lightmapHeight - 0.5f : 0.5f;
                triangles.vertices.push_back(
                    {.position = face.corners[i],
                     .colour = face.colour.Bytes(),
                     .uv0 = face.uv[i],
                     .uv1 = Vec2(face.lightmapX + u, face.lightmapY + v) / static_cast<float>(lightmapSide)});
            }
            for (uint32_t i : {0, 1, 2, 0, 2, 3}) triangles.indices.push_back(first + i);
        }
        return triangles.ToFile();
    }

    // The scene file: the "roots" of the plan, with all objects below the one with the tag "sceneRoot".
    std::string SceneFile(const SourceJson& plan) const {
        auto objects = ParseSourceJson(m_source.path, "[" + m_objects.substr(0, m_objects.rfind(',')) + "]");
        SourceJson scene{.kind = SourceJson::Kind::Object};
        // Only the lightmap for the day: the client loads the other two by their names.
        scene["lightmaps"] = {.kind = SourceJson::Kind::List,
                              .items = {{.kind = SourceJson::Kind::Text, .text = timesOfDay[0].lightmap}}};
        if (auto* roots = plan.Find("roots")) scene["roots"] = *roots;
        for (auto& root : scene["roots"].items)
            if (root.TextOf("tag") == "sceneRoot" && objects)
                for (auto& object : objects->items) root["children"].items.push_back(object);
        return scene.Write();
    }

    const Source& m_source;
    Bundle& m_bundle;
    std::string m_objects;                                // JSON of the scene's objects
    std::vector<std::pair<std::string, Shape>> m_shapes;  // with the names of their meshes
    std::set<std::string> m_withoutLightmap;              // names of meshes that only add light
    Shape m_trees, m_decorations;
    Shape m_litWindows, m_glows;     // only visible at dusk and at night
    std::vector<Box> m_shadowBoxes;  // boxes that cast shadows
    std::vector<Vec3> m_lamps;       // positions of the street lamps' light
    int m_housesWithoutNode = 0;     // so far
};

}  // namespace

void PackCity(const Source& source, Bundle& bundle) {
    if (auto plan = ParseSourceJson(source.path, source.bytes)) City(source, bundle).Build(*plan);
}

}  // namespace Pack
