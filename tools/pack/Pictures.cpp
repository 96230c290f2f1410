// Converts SVG files and emoji to PNGs, the textures of the client. Attributes of the <svg> element can ask
// for more than one texture from the same file: "data-cuts" for parts of the picture, "data-photo" for a
// small copy. BuildAtlas() then moves the small pictures of a bundle to shared textures.
#include <cairo.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include <librsvg/rsvg.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <regex>
#include <sstream>

#include "pack/Pack.h"
#include "platform/render/Texture.h"

namespace Pack {

namespace {

using Platform::Pixels;

// Pixels per canvas unit, the unit of lengths in windows and in SVG files. Pictures stay sharp on screens
// with more pixels than the canvas has units.
constexpr double density = 2;

SourceJson Number(double n) { return {.kind = SourceJson::Kind::Number, .number = n}; }
SourceJson Numbers(std::initializer_list<double> numbers) {
    SourceJson list{.kind = SourceJson::Kind::List};
    for (double n : numbers) list.items.push_back(Number(n));
    return list;
}

std::string Png(const Pixels& pixels) {
    auto png = Platform::EncodePng(pixels);
    return {png.begin(), png.end()};
}

// Cairo's rows run from top to bottom, its channels are BGRA, and its colours are premultiplied with alpha.
// Pixels has its rows from bottom to top, RGBA, and plain colours.
Pixels FromCairo(cairo_surface_t* surface) {
    cairo_surface_flush(surface);
    Pixels pixels{cairo_image_surface_get_width(surface), cairo_image_surface_get_height(surface), {}};
    pixels.bytes.resize(static_cast<size_t>(pixels.width) * pixels.height * 4);
    int stride = cairo_image_surface_get_stride(surface);
    auto* rows = cairo_image_surface_get_data(surface);
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            auto* from = rows + (pixels.height - 1 - y) * stride + x * 4;
            auto* to = &pixels.bytes[(static_cast<size_t>(y) * pixels.width + x) * 4];
            int alpha = from[3];
            for (int c = 0; c < 3; ++c)
                to[c] = alpha ? static_cast<uint8_t>(std::min(255, from[2 - c] * 255 / alpha)) : 0;
            to[3] = static_cast<uint8_t>(alpha);
        }
    return pixels;
}

}  // namespace

Asset& AddTexture(Bundle& bundle, const std::string& name, const std::string& png) {
    auto& asset = bundle.Add(name, "texture", png);
    asset.details["density"] = Number(density);
    // Tests that draw nothing use these instead of the picture.
    auto pixels = Platform::DecodePicture({reinterpret_cast<const uint8_t*>(png.data()), png.size()});
    if (pixels) asset.details["size"] = Numbers({double(pixels->width), double(pixels->height)});
    if (pixels && pixels->opaque) asset.details["opaque"] = {.kind = SourceJson::Kind::Bool, .boolean = true};
    return asset;
}

std::string SvgAttribute(const std::string& svg, const std::string& name) {
    auto svgTag = svg.substr(0, svg.find('>', svg.find("<svg")));
    for (char blank : {' ', '\n', '\t'})  // so that "width" doesn't match "stroke-width"
        if (auto at = svgTag.find(blank + name + "=\""); at != svgTag.npos) {
            at += name.size() + 3;
            return svgTag.substr(at, svgTag.find('"', at) - at);
        }
    return "";
}

// Packs a picture with one of its facial expressions, such as "happy": the elements with class="face happy",
// which are hidden in the file. An empty expression selects the default face, with class="face" and visible.
static void PackExpression(const Source& source, const std::string& expression, Bundle& bundle) {
    GError* error = nullptr;
    auto* handle = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(source.bytes.data()),
                                             source.bytes.size(), &error);
    double width = 0, height = 0;
    if (!handle || !rsvg_handle_get_intrinsic_size_in_pixels(handle, &width, &height)) {
        source.ReportError(/*line=*/1, error ? error->message : "the picture needs a width and a height");
        if (error) g_error_free(error);
        if (handle) g_object_unref(handle);
        return;
    }
    if (!expression.empty()) {
        auto style = ".face { display: none } .face." + expression + " { display: inline }";
        rsvg_handle_set_stylesheet(handle, reinterpret_cast<const guint8*>(style.data()), style.size(),
                                   nullptr);
    }
    // Assets have names such as "anna.png", or "anna_happy.png" with the expression "happy".
    auto withExpression = [&](const std::string& name) {
        return expression.empty() ? name
                                  : std::filesystem::path(name).stem().string() + "_" + expression + ".png";
    };
    // Renders a part of the picture to a PNG. shownWidth: the width of that part on the canvas.
    auto render = [&](double x, double y, double partWidth, double partHeight, double shownWidth) {
        double scale = shownWidth * density / partWidth;
        auto* surface =
            cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(std::ceil(shownWidth * density)),
                                       static_cast<int>(std::ceil(partHeight * scale)));
        auto* cairo = cairo_create(surface);
        RsvgRectangle area{-x * scale, -y * scale, width * scale, height * scale};
        if (!rsvg_handle_render_document(handle, cairo, &area, &error)) {
            source.ReportError(/*line=*/1, error->message);
            g_clear_error(&error);
        }
        auto png = Png(FromCairo(surface));
        cairo_destroy(cairo);
        cairo_surface_destroy(surface);
        return png;
    };
    auto png = render(0, 0, width, height, width);
    // data-photo is the width of a small copy of the whole picture. Search scenes have one as their
    // thumbnail, because the full picture takes fifteen times as much memory.
    double photoWidth = 0;
    if (std::istringstream(SvgAttribute(source.bytes, "data-photo")) >> photoWidth) {
        auto name = withExpression(source.name.substr(0, source.name.find('.')) + "_photo.png");
        AddTexture(bundle, name, render(0, 0, width, height, photoWidth));
    }
    // data-cuts lists square parts of the picture, such as heads, that become pictures of their own. Each has
    // a name, the left and top edge, the side length in the picture, and the side length on the canvas.
    std::istringstream cuts(SvgAttribute(source.bytes, "data-cuts"));
    std::string cutName;
    for (double x, y, side, shownSide; cuts >> cutName >> x >> y >> side >> shownSide;)
        AddTexture(bundle, withExpression(cutName), render(x, y, side, side, shownSide));
    g_object_unref(handle);
    if (SvgAttribute(source.bytes, "data-only-cuts") == "true") return;

    auto name = withExpression(source.name);
    // With data-border, the asset is a nine-slice sprite: its corners keep their size when it is stretched.
    std::istringstream border(SvgAttribute(source.bytes, "data-border"));
    double left = 0, bottom = 0, right = 0, top = 0;
    if (border >> left >> bottom >> right >> top) {
        auto texture = name + ".texture";
        AddTexture(bundle, texture, png);
        auto& sprite = bundle.Add(name, "sprite", "");
        sprite.details["texture"] = {.kind = SourceJson::Kind::Text, .text = texture};
        sprite.details["needs"] = JsonList({texture});  // assets to load first
        sprite.details["border"] = Numbers({left, bottom, right, top});
    } else {
        auto& asset = AddTexture(bundle, name, png);
        if (SvgAttribute(source.bytes, "data-repeats") == "true")
            asset.details["repeats"] = {.kind = SourceJson::Kind::Bool, .boolean = true};
    }
}

// Reports invalid values of the attributes that PackExpression() reads.
static void CheckAttributes(const Source& source) {
    const std::string number = "\\s*-?[0-9.]+", fourNumbers = "(" + number + "\\s+){3}" + number;
    struct Attribute {
        const char* name;
        std::string form;
        const char* example;
    };
    for (auto& [name, form, example] :
         {Attribute{"data-border", fourNumbers, "12 12 12 12"}, Attribute{"data-photo", number, "420"},
          Attribute{"data-cuts", "(\\s*\\S+\\.png\\s" + fourNumbers + ")+", "head.png 20 10 80 64"}}) {
        auto value = SvgAttribute(source.bytes, name);
        if (!value.empty() && !std::regex_match(value, std::regex(form + "\\s*")))
            source.ReportError(/*line=*/1, name, " must look like \"", example, "\"");
    }
}

// Linked pictures would be missing without any error.
static void CheckImages(const Source& source) {
    auto& svg = source.bytes;
    for (size_t at = 0; (at = svg.find("<image", at)) != svg.npos;) {
        auto line =
            static_cast<int>(std::count(svg.begin(), svg.begin() + static_cast<ptrdiff_t>(at), '\n')) + 1;
        at = std::min(svg.find("href=", at), svg.size());
        if (svg.compare(at, 5, "href=") == 0 && svg.compare(at + 6, 5, "data:") != 0)
            source.ReportError(line, "pictures must be embedded, not linked");
    }
}

void PackPicture(const Source& source, Bundle& bundle) {
    CheckAttributes(source);
    CheckImages(source);
    std::set<std::string> expressions{""};
    const std::string prefix = "class=\"face ";
    for (auto at = source.bytes.find(prefix); at != source.bytes.npos; at = source.bytes.find(prefix, at)) {
        at += prefix.size();
        expressions.insert(source.bytes.substr(at, source.bytes.find('"', at) - at));
    }
    for (auto& expression : expressions) PackExpression(source, expression, bundle);
}

// Each line has a name, an emoji and a size in canvas units: "icon_cup.png ☕ 64". Lines with # are comments.
void PackSymbols(const Source& source, Bundle& bundle) {
    static constexpr const char* emojiFont = "/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf";
    static FT_Face font = [] {
        FT_Library library = nullptr;
        FT_Face opened = nullptr;
        FT_Init_FreeType(&library);
        FT_New_Face(library, emojiFont, 0, &opened);
        if (opened) FT_Select_Size(opened, 0);  // the font has bitmaps of one size
        return opened;
    }();
    std::istringstream lines(source.bytes);
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        std::istringstream fields(line);
        std::string name, symbol;
        double size = 0;
        if (!(fields >> name) || name.starts_with("#")) continue;
        if (!(fields >> symbol >> size) || size <= 0) {
            source.ReportError(number, "must have a name, an emoji and a size");
            continue;
        }
        if (!font) return source.ReportError(number, "can't open the emoji font ", emojiFont);
        // Decodes the first code point from UTF-8. Others, such as variation selectors, are ignored.
        auto codePoint = [&] {
            auto lead = static_cast<unsigned char>(symbol[0]);
            int continuationBytes = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC0 ? 1 : 0;
            FT_ULong value = continuationBytes ? lead & (0x3F >> continuationBytes) : lead;
            for (int i = 1; i <= continuationBytes && i < static_cast<int>(symbol.size()); ++i)
                value = value << 6 | (symbol[i] & 0x3F);
            return value;
        }();
        auto glyph = FT_Get_Char_Index(font, codePoint);
        if (!glyph || FT_Load_Glyph(font, glyph, FT_LOAD_COLOR) ||
            font->glyph->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA) {
            source.ReportError(number, "the emoji font has no \"", symbol, "\"");
            continue;
        }
        auto& bitmap = font->glyph->bitmap;
        auto* picture = cairo_image_surface_create_for_data(bitmap.buffer, CAIRO_FORMAT_ARGB32,
                                                            static_cast<int>(bitmap.width),
                                                            static_cast<int>(bitmap.rows), bitmap.pitch);
        int side = static_cast<int>(size * density);
        auto* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, side, side);
        auto* cairo = cairo_create(surface);
        double scale = side / double(std::max(bitmap.width, bitmap.rows));
        cairo_translate(cairo, (side - bitmap.width * scale) / 2, (side - bitmap.rows * scale) / 2);
        cairo_scale(cairo, scale, scale);
        cairo_set_source_surface(cairo, picture, 0, 0);
        cairo_paint(cairo);
        AddTexture(bundle, name, Png(FromCairo(surface)));
        cairo_destroy(cairo);
        cairo_surface_destroy(surface);
        cairo_surface_destroy(picture);
    }
}

// Returns the picture with a margin, and with a soft shadow that falls to the lower right.
static Pixels AddShadow(const Pixels& picture) {
    constexpr int margin = 8, right = 3, down = 4, softness = 3;  // in pixels
    constexpr float darkness = 0.5f;
    constexpr std::array<float, 3> shadowColour{24, 13, 8};
    int width = picture.width + 2 * margin, height = picture.height + 2 * margin;
    // The red, green, blue or alpha of the picture with its margin, from 0 to 255.
    auto channelAt = [&](int x, int y, int channel) -> float {
        x -= margin, y -= margin;
        bool inside = x >= 0 && y >= 0 && x < picture.width && y < picture.height;
        return inside ? picture.bytes[(static_cast<size_t>(y) * picture.width + x) * 4 + channel] : 0;
    };
    auto alphaAt = [&](int x, int y) { return channelAt(x, y, 3) / 255; };
    std::vector<float> shadow(static_cast<size_t>(width) * height), blurred(shadow.size());
    for (int y = 0; y < height; ++y)  // from bottom to top
        for (int x = 0; x < width; ++x) shadow[y * width + x] = alphaAt(x - right, y + down);
    // Blurs the shadow twice in each direction. `step` is the distance of neighbours in a row or a column.
    for (int step : {1, width, 1, width}) {
        for (int i = 0; i < static_cast<int>(shadow.size()); ++i) {
            float sum = 0;
            for (int j = i - softness * step; j <= i + softness * step; j += step)
                if (j >= 0 && j < static_cast<int>(shadow.size())) sum += shadow[j];
            blurred[i] = sum / (2 * softness + 1);
        }
        shadow.swap(blurred);
    }
    Pixels withShadow{width, height, std::vector<uint8_t>(shadow.size() * 4)};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            auto* to = &withShadow.bytes[(static_cast<size_t>(y) * width + x) * 4];
            float pictureAlpha = alphaAt(x, y),
                  shadowAlpha = shadow[y * width + x] * darkness * (1 - pictureAlpha),
                  alpha = pictureAlpha + shadowAlpha;
            if (alpha <= 0) continue;
            for (int c = 0; c < 3; ++c)
                to[c] = static_cast<uint8_t>(
                    (channelAt(x, y, c) * pictureAlpha + shadowColour[c] * shadowAlpha) / alpha);
            to[3] = static_cast<uint8_t>(alpha * 255);
        }
    return withShadow;
}

// Exhibits are the objects that players search for. Windows show their plain pictures, such as "teapot.png".
// Scenes show "teapot.prefab". There the teapot lies on something, so its "teapot_lying.png" has a shadow.
void PackExhibits(const Source& source, Bundle& bundle) {
    size_t first = bundle.assets.size();
    PackSymbols(source, bundle);
    for (size_t i = first, end = bundle.assets.size(); i < end; ++i) {
        auto name = std::filesystem::path(bundle.assets[i].name).stem().string(),
             lyingPicture = name + "_lying.png";
        auto* bytes = reinterpret_cast<const uint8_t*>(bundle.assets[i].bytes.data());
        auto picture = Platform::DecodePicture({bytes, bundle.assets[i].bytes.size()});
        if (!picture) continue;
        AddTexture(bundle, lyingPicture, Png(AddShadow(*picture)));
        auto object =
            Platform::Join(R"({ "name": ")", name, R"(", "transform": {}, "SpriteRenderer": { "sprite": ")",
                           lyingPicture, R"(", "material": "exhibit.mat" } })");
        PackJson({source.path, name + ".prefab", object}, bundle);
    }
}

// Moves the small pictures of a bundle to pages, textures that many pictures share.
void BuildAtlas(Bundle& bundle) {
    // In pixels. Without a gap between them, pictures would mix in the mipmaps, smaller copies of the page.
    constexpr int pageSide = 2048, gap = 8;
    constexpr int maxPictureSide = 500;  // larger pictures, such as portraits, keep their own texture
    struct Piece {
        Asset* asset;
        Pixels pixels;
    };
    std::vector<Piece> pieces;
    for (auto& asset : bundle.assets)
        if (asset.details.TextOf("kind") == "texture" && !asset.details.Find("repeats")) {
            auto* bytes = reinterpret_cast<const uint8_t*>(asset.bytes.data());
            auto pixels = Platform::DecodePicture({bytes, asset.bytes.size()});
            if (!pixels) continue;
            if (std::max(pixels->width, pixels->height) <= maxPictureSide)
                pieces.push_back({&asset, std::move(*pixels)});
            else  // With "shrinks", the client creates mipmaps, in case it draws the picture much smaller.
                asset.details["shrinks"] = {.kind = SourceJson::Kind::Bool, .boolean = true};
        }
    std::stable_sort(pieces.begin(), pieces.end(),
                     [](auto& a, auto& b) { return a.pixels.height > b.pixels.height; });

    // Places the pictures in rows, from the bottom to the top of each page.
    std::vector<Pixels> pages;
    int x = 0, y = 0, rowHeight = 0;  // where the next picture goes, and the height of its row
    for (auto& piece : pieces) {
        auto& pixels = piece.pixels;
        if (x + pixels.width > pageSide) {
            x = 0;
            y += rowHeight;
            rowHeight = pixels.height + gap;
        }
        if (pages.empty() || y + pixels.height > pageSide) {
            pages.push_back(
                {pageSide, pageSide, std::vector<uint8_t>(static_cast<size_t>(pageSide) * pageSide * 4)});
            x = y = 0;
            rowHeight = pixels.height + gap;
        }
        for (int row = 0; row < pixels.height; ++row)
            std::memcpy(&pages.back().bytes[(static_cast<size_t>(y + row) * pageSide + x) * 4],
                        &pixels.bytes[static_cast<size_t>(row) * pixels.width * 4],
                        static_cast<size_t>(pixels.width) * 4);
        auto pageName = bundle.name + "." + std::to_string(pages.size() - 1);
        SourceJson details{.kind = SourceJson::Kind::Object};
        details["kind"] = {.kind = SourceJson::Kind::Text, .text = "sprite"};
        details["texture"] = {.kind = SourceJson::Kind::Text, .text = pageName};
        details["needs"] = JsonList({pageName});
        details["rect"] = Numbers({double(x), double(y), double(pixels.width), double(pixels.height)});
        // A plain picture becomes a sprite that shows its part of the page. A nine-slice picture has a sprite
        // already, which now shows that part; its own texture is removed.
        auto sprite = std::find_if(bundle.assets.begin(), bundle.assets.end(), [&](Asset& other) {
            return other.details.TextOf("kind") == "sprite" &&
                   other.details.TextOf("texture") == piece.asset->name;
        });
        if (sprite != bundle.assets.end()) {
            if (auto* border = sprite->details.Find("border")) details["border"] = *border;
            sprite->details = details;
            piece.asset->name.clear();  // removed below
        } else {
            piece.asset->details = details;
            piece.asset->bytes.clear();
        }
        x += pixels.width + gap;
    }
    std::erase_if(bundle.assets, [](auto& asset) { return asset.name.empty(); });
    for (size_t i = 0; i < pages.size(); ++i) {
        // Cuts off the unused part of the last page.
        auto& page = pages[i];
        if (i + 1 == pages.size()) {
            page.height = std::min(pageSide, y + rowHeight);
            page.bytes.resize(static_cast<size_t>(pageSide) * page.height * 4);
        }
        auto& asset = AddTexture(bundle, bundle.name + "." + std::to_string(i), Png(page));
        asset.details["shrinks"] = {.kind = SourceJson::Kind::Bool, .boolean = true};
    }
}

}  // namespace Pack
