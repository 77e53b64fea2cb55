/*
 * Turns a chat line into what is laid out, then adds emoji images, underlines and taps to it. A
 * change of the text arrives at MarkVerticesDirty, which converts markers to tags and links to
 * coloured spans, and assigns the images. FillMesh later moves the images to their places and
 * works out the boxes of the links, which OnPointerClick searches. The steps share positions
 * counted as four vertices for each UTF-16 unit of m_OutputText, tags included, so the output, the
 * link ranges and the image indices must come from the same conversion.
 */
#include "ui/text/rich_link_text.h"

#include <algorithm>
#include <cmath>

#include "core/log.h"
#include "engine/base/text.h"
#include "engine/script/binder.h"
#include "engine/ui/screen_points.h"
#include "ui/scripts/lua_events_register.h"
#include "ui/text/chat_markup.h"
#include "ui/text/text_effects.h"

using engine::Format;
using engine::UiVertex;
using engine::Vec2;

void RichLinkText::Describe(engine::TypeBuilder<RichLinkText>& type) {
    using T = RichLinkText;
    type.Fields<&T::height, &T::interpolation, &T::bottomyOffset>(engine::fieldReadOnly)
        .Field("m_OnHrefClick", &T::storedListeners_, engine::fieldReadOnly);
}

RichLinkText::RichLinkText()
    : UiEventHandler({engine::UiEventKind::PointerClick, engine::UiEventKind::PointerDown,
                      engine::UiEventKind::PointerUp}) {}

// The underline is built in FillMesh, so a new value shows only after the vertices are marked; an
// equal one costs nothing.
void RichLinkText::SetAndRedraw(float& field, float value) {
    if (field == value) return;
    field = value;
    MarkVerticesDirty();
}

// --- From one form of a line to the next

namespace {

// What stands between the matches is copied; `replace` adds what takes a match's place, or gives false to keep it.
template <class F>
std::string Replaced(const std::string& text, const MarkupPattern& pattern, F&& replace) {
    std::string result;
    size_t done = 0;
    pattern.ForEach(text, [&](const MarkupMatch& match) {
        result.append(text, done, match.begin - done);
        // When `replace` gives false it must not have added anything, or its piece would stand
        // beside the kept match.
        if (!replace(match, result)) result.append(text, match.begin, match.end - match.begin);
        done = match.end;
    });
    return result.append(text, done);
}

// Layout and picture then agree on the size.
std::string WithSizes(const std::string& text) {
    return Replaced(text, chat_markup::quadTag, [](const MarkupMatch& match, std::string& result) {
        // A size that is a number stays; one that is not becomes 42, the same fallback that
        // UpdateQuadImage uses for the picture.
        if (engine::ParseNumber<float>(match.groups[1])) return false;
        result += Format("<quad name={0} size=42 width={1}/>", match.groups[0], match.groups[2]);
        return true;
    });
}

}  // namespace

// Makes one pass and leaves the text itself alone. "[1#item;Sword;red;7]" becomes "<a
// href=item;Sword;red;7>Sword</a>": the whole payload goes along, so that TakeLinks can find the
// colour and a tap can report it. A link or colour marker with fewer than two parts stays as
// typed.
std::string RichLinkText::GetDisplayClientString() const {
    return Replaced(GetText(), chat_markup::marker, [](const MarkupMatch& match, std::string& result) {
        const std::optional<int32_t> kind = chat_markup::KindOf(match);
        const std::string_view payload = match.groups[1];
        if (!kind) return false;  // another player may have typed anything
        // The kinds are variables, which a switch cannot take as cases.
        if (*kind == Emoji) {
            result += Format("<quad name={0} size=42 width=1/>", payload);
            return true;
        }
        // A number that stands for none of the three kinds makes the marker vanish, as nothing is
        // added in its place.
        if (*kind != Href && *kind != Color) return true;
        const std::vector<std::string_view> parts = engine::Split(payload, ';');
        if (parts.size() < 2) return false;
        if (*kind == Href) {
            std::string name(payload);
            // Line breaks leave the payload only; the text between the tags is cut from the
            // original and keeps them.
            std::erase(name, '\n');
            result += Format("<a href={0}>{1}</a>", name, parts[1]);
        } else {
            result += Format("<color={0}>{1}</color>", parts[0], parts[1]);
        }
        return true;
    });
}

std::string RichLinkText::GetSendServerString(const std::string& msg) {
    return Replaced(msg, chat_markup::quadTag, [](const MarkupMatch& match, std::string& result) {
        // Size and width are dropped, since the display form sets them anew: "<quad name=smile
        // size=42 width=1/>" goes out as "[0#smile]".
        result += Format("[0#{0}]", match.groups[0]);
        return true;
    });
}

std::string RichLinkText::GetOutputText() {
    // A marker at the end of another one, as in "[2#red;hi[0#smile]]", shows up once the outer one is a tag.
    constexpr int deepest = 4;
    for (int depth = 0; depth < deepest; ++depth) {
        std::string shown = GetDisplayClientString();
        // A pass that changes nothing ends the work. The bound keeps a deeply nested line from
        // costing more than four passes; what is still a marker then stays as text.
        if (shown == GetText()) break;
        // The tags replace the markers in the text itself. Setting it may mark the vertices dirty,
        // and isConverting_ keeps that from starting a second conversion.
        SetText(std::move(shown));
    }
    return TakeLinks(WithSizes(GetText()));
}

// Copies the text with each link turned into a coloured span and notes the vertices of its
// content. For "<a href=item;Sword;red;7>Sword</a>" at the start, "<color=red>" takes 11 units, so
// the link begins at vertex 44 and, with 5 units of content, ends at 63.
std::string RichLinkText::TakeLinks(const std::string& text) {
    m_HrefInfos.clear();
    std::string output;
    size_t done = 0;
    int32_t units = 0;  // in the output
    const auto append = [&](std::string_view piece) {
        output += piece;
        // Counted in UTF-16 units, not bytes, because the layout is given the output in that form.
        units += static_cast<int32_t>(engine::CountUtf16(piece));
    };
    std::string_view broken;
    chat_markup::linkTag.ForEach(text, [&](const MarkupMatch& match) {
        // ForEach cannot be stopped, so the matches after a broken link are passed over here.
        if (!broken.empty()) return;
        const std::string_view payload = match.groups[0], content = match.groups[1];
        const std::vector<std::string_view> parts = engine::Split(payload, ';');
        // The display form asks for two parts, this for three: "[1#item;Sword]" becomes a link
        // there, but having no colour it makes the whole output empty here.
        if (parts.size() < 3) {
            broken = payload;
            return;
        }
        append(std::string_view(text).substr(done, match.begin - done));
        append(Format("<color={0}>", parts[2]));
        HrefInfo& link = m_HrefInfos.emplace_back();
        link.startIndex = units * 4;
        link.endIndex = (units + static_cast<int32_t>(engine::CountUtf16(content))) * 4 - 1;
        link.name = payload;
        // An unreadable colour gives a transparent underline; the link can still be tapped.
        link.color = engine::ParseColor(parts[2]).value_or(engine::Color{0, 0, 0, 0});
        append(content);
        append("</color>");
        done = match.end;
    });
    if (!broken.empty()) {
        LogMgr::LogError(
            Format("超链结构出错：{0}\n正确格式:[1#超链类型;超链内容;超链颜色;附带信息数组]", broken));
        return {};
    }
    append(std::string_view(text).substr(done));
    return output;
}

// Once for each text: the display form stays as it is, whatever stands in it.
void RichLinkText::Convert() {
    // The flag is needed for an empty text, which equals convertedText_ before anything was
    // converted.
    if (isConverted_ && convertedText_ == GetText()) return;
    isConverting_ = true;
    m_OutputText = GetOutputText();
    isConverting_ = false;
    outputUnits_ = engine::ToUtf16(m_OutputText);
    // Taken after the conversion, which has put tags into the text. The form with markers would
    // never compare equal, and each redraw would convert again.
    convertedText_ = GetText();
    isConverted_ = true;
}

// --- Emoji

namespace {

constexpr size_t mostImages = 200;  // in one text; what another player adds to them is left blank

}  // namespace

void RichLinkText::MarkVerticesDirty() {
    Super::MarkVerticesDirty();
    // Outside the scene the conversion waits, and ShownUnits gives the plain text if none was made
    // before.
    if (isConverting_ || !Owner() || !Owner()->IsInScene()) return;
    Convert();
    if (IsCreated()) UpdateQuadImage();
}

// Finds the emoji tags in the output and gives each an image from the pool, in order. Only sprite
// and size are set here; the place is known once there is a mesh.
void RichLinkText::UpdateQuadImage() {
    m_ImagesVertexIndex.clear();
    const TarnGame::ImagePool* sprites = nullptr;
    int32_t units = 0;
    size_t done = 0;
    chat_markup::quadTag.ForEach(m_OutputText, [&](const MarkupMatch& match) {
        units += static_cast<int32_t>(
            engine::CountUtf16(std::string_view(m_OutputText).substr(done, match.begin - done)));
        // Set to the tag's beginning, not its end, so that the tag's own units count towards the
        // next emoji.
        done = match.begin;
        // The last vertex of the tag's first unit: with "hi" before the tag, units is 2 and the
        // index 11, the end of vertices 8 to 11.
        m_ImagesVertexIndex.push_back(4 * units + 3);
        // The index is noted even without an image, so that PlaceImages still hides what is drawn
        // at that place.
        if (m_ImagesVertexIndex.size() > mostImages) return;
        engine::Image* image = ImageFor(m_ImagesVertexIndex.size() - 1);
        if (!sprites) sprites = Owner()->GetComponentInChildren<TarnGame::ImagePool>();
        const SpriteInforGroup* group =
            sprites && sprites->asset ? sprites->asset->Find(match.groups[0]) : nullptr;
        if (group && !group->listSpriteInfor.empty()) image->SetSprite(group->listSpriteInfor.front().sprite);
        constexpr float usualSize = 42, largest = 200;
        // The size may come from a player's own tag, so it is held down: 9999 gives 200.
        const float size = std::min(engine::ParseNumber<float>(match.groups[1]).value_or(usualSize), largest);
        image->Rectangle()->SetSizeDelta({size, size});
        image->SetEnabled(true);
    });
    // Images left from a longer line are switched off, not destroyed, and serve again later.
    for (size_t i = m_ImagesVertexIndex.size(); i < m_ImagesPool.size(); ++i) {
        if (m_ImagesPool[i]) m_ImagesPool[i]->SetEnabled(false);
    }
}

// Expects indices that rise by one from 0, so that a new image lands at the index asked for.
// Images destroyed meanwhile are dropped first. An empty pool takes over the images already among
// the children before any is created.
engine::Image* RichLinkText::ImageFor(size_t index) {
    std::erase_if(m_ImagesPool, [](const auto& image) { return !image; });
    if (m_ImagesPool.empty()) {
        for (const engine::SceneObject* child : Owner()->Children())
            child->ForEachComponent<engine::Image>(
                [&](engine::Image* image) { m_ImagesPool.push_back(image); });
    }
    if (index < m_ImagesPool.size()) return m_ImagesPool[index].Get();
    engine::SceneObject* object = engine::SceneObject::Create("emoji", Owner());
    object->SetLayer(Owner()->Layer());
    auto* image = object->AddComponent<engine::Image>();
    engine::RectTransform* rect = engine::RectOf(object);
    const Vec2 pivot = engine::RectOf(Owner())->Pivot();
    // Anchored at the text's pivot, the image's position counts from the same point as the
    // vertices that PlaceImages reads.
    rect->SetAnchors(pivot, pivot);
    rect->SetPivot({0.5f, 0.7f});
    rect->SetLocalPosition({0, 0, 0});
    m_ImagesPool.push_back(image);
    return image;
}

// The emptied references stay in the pool; ImageFor drops them, and the other users test each one.
void RichLinkText::ClearImages() {
    for (const engine::Ref<engine::Image>& image : m_ImagesPool) {
        if (image) image->DestroyNow();
    }
}

// Null without a SpriteGraphic among the children. The emoji do not depend on it, as
// UpdateQuadImage asks the ImagePool.
std::shared_ptr<SpriteAsset> RichLinkText::GetSpriteAsset() const {
    const auto* graphic = Owner()->GetComponentInChildren<SpriteGraphic>();
    return graphic ? graphic->m_spriteAsset : nullptr;
}

// --- Mesh

void RichLinkText::FillMesh(engine::UiMesh& toFill) {
    if (!GetFont()) return;
    Super::FillMesh(toFill);
    // Lines are shifted first, because the images and the link boxes are placed by the shifted
    // vertices.
    AlignLineStarts(toFill);
    PlaceImages(toFill);
    // Taken before the first underline is added, since underlines add vertices that no link may
    // count as its text.
    const int vertexCount = toFill.VertexCount();
    for (HrefInfo& link : m_HrefInfos) PlaceLink(link, toFill, vertexCount);
}

// Whatever a line begins with, it stands below the text's first character. A line's last character keeps its place.
void RichLinkText::AlignLineStarts(engine::UiMesh& mesh) const {
    constexpr float tolerance = 1;
    const std::vector<engine::TextLayout::Line>& lines = Layout().Lines();
    const float left = mesh.Vertex(0).position.x;
    for (size_t l = 1; l < lines.size(); ++l) {
        const int first = lines[l].first * 4;
        if (first >= mesh.VertexCount()) continue;
        const float shift = mesh.Vertex(first).position.x - left;
        if (std::fabs(shift) <= tolerance) continue;
        const int next =
            l + 1 < lines.size() ? lines[l + 1].first : static_cast<int>(Layout().Characters().size());
        // With a line from character 10 and the next from 25, vertices 40 to 95 move and 96 to 99
        // stay. The mesh may hold fewer vertices than the layout has characters, hence the bound.
        const int end = std::min(next * 4 - 4, mesh.VertexCount());
        for (int i = first; i < end; ++i) {
            UiVertex vertex = mesh.Vertex(i);
            vertex.position.x -= shift;
            mesh.SetVertex(i, vertex);
        }
    }
}

void RichLinkText::PlaceImages(engine::UiMesh& mesh) {
    for (size_t i = 0; i < m_ImagesVertexIndex.size(); ++i) {
        engine::Image* image =
            i < std::min(m_ImagesPool.size(), mostImages) ? m_ImagesPool[i].Get() : nullptr;
        const int last = m_ImagesVertexIndex[i];
        if (last >= mesh.VertexCount()) {  // the text was cut off before it
            if (image) image->SetEnabled(false);
            continue;
        }
        if (image) {
            engine::RectTransform* rect = image->Rectangle();
            // Half the size is added to reach the pivot. For an image of 42 made by ImageFor, with
            // its pivot at 0.5 and 0.7, the left edge meets the vertex and the lower edge lies
            // 29.4 - 21 = 8.4 below it.
            rect->SetAnchoredPosition(Vec2(mesh.Vertex(last).position) + rect->SizeDelta() * 0.5f);
        }
        // All four vertices fall on one point, so nothing of the tag's first unit is drawn beneath
        // the image. This has to follow the placing, which reads the last of them.
        for (int k = last - 2; k <= last; ++k) {
            UiVertex vertex = mesh.Vertex(k);
            vertex.position = mesh.Vertex(last - 3).position;
            mesh.SetVertex(k, vertex);
        }
    }
}

// Gathers the link's vertices into one box for each line and underlines each box. Boxes from the
// last drawing go first, so a link that was cut off entirely cannot be tapped.
void RichLinkText::PlaceLink(HrefInfo& link, engine::UiMesh& mesh, int vertexCount) const {
    link.boxes.clear();
    if (link.startIndex >= vertexCount) return;
    Vec2 low = mesh.Vertex(link.startIndex).position, high = low;
    const auto endLine = [&] { link.boxes.push_back({low.x, low.y, high.x - low.x, high.y - low.y}); };
    for (int i = link.startIndex; i <= link.endIndex && i < vertexCount; ++i) {
        const Vec2 place = mesh.Vertex(i).position;
        if (place.x < low.x) {  // it goes on in the next line
            endLine();
            low = high = place;
        } else {
            low = glm::min(low, place);
            high = glm::max(high, place);
        }
    }
    endLine();
    for (const engine::Rect& box : link.boxes) {
        // With the first values, a height of 4 and an offset of 2, the underline reaches from 2
        // below the box's lower edge to 2 above it. The box for taps does not grow with it.
        AddUnderline(mesh, *this, {box.x, box.y + bottomyOffset - height, box.width, height}, interpolation,
                     link.color);
    }
}

// --- Taps

// Presses are taken, too, since the click follows whoever took the press.
void RichLinkText::HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) {
    if (kind == engine::UiEventKind::PointerClick) OnPointerClick(event);
}

void RichLinkText::OnPointerClick(const engine::UiEvent& eventData) {
    // The boxes are in the text's own coordinates, so the tap is brought there before it is
    // compared.
    const std::optional<Vec2> place =
        engine::ScreenToLocalPoint(*Rectangle(), eventData.position, eventData.PressCamera());
    if (!place) return;
    for (const HrefInfo& link : m_HrefInfos) {
        for (const engine::Rect& box : link.boxes) {
            if (!box.Contains(*place)) continue;
            // Copied before any listener runs, like the name, because a listener may change what
            // this object holds.
            const std::vector<engine::StoredListener> stored = storedListeners_;
            onHrefClick(std::string(link.name));  // a listener may change the text
            engine::CallStored(stored);
            // The search must end here: a changed text rebuilds m_HrefInfos, and both loops would
            // go on over links that are gone.
            return;
        }
    }
}

void BindRichLinkText(engine::script::Binder& binder) {
    using T = RichLinkText;
    binder.Class<MarkupPattern>("MarkupPattern")
        .Property("expression", [](const MarkupPattern& pattern) { return std::string(pattern.expression); })
        .Methods<&MarkupPattern::Matches>();
    binder.Class<T>()
        .Methods<&T::GetDisplayClientString, &T::OnPointerClick, &T::ClearImages, &T::MarkVerticesDirty>()
        .Method("GetSendServerString",
                [](const T&, const std::string& msg) { return T::GetSendServerString(msg); })
        .Setter("height", &T::SetHeight)
        .Setter("interpolation", &T::SetInterpolation)
        .Setter("bottomyOffset", &T::SetBottomyOffset)
        .Fields<&T::onHrefClick, &T::Emoji, &T::Href, &T::Color>()
        .Constant("emojiRegex", chat_markup::quadTag)
        .Constant("assistRegex", chat_markup::marker);
    binder.Class<LuaEventsRegister>().Method(
        "AddHrefClick", [](LuaEventsRegister& self, T& richText, const engine::script::Function& luaFunc) {
            self.AddFunction(richText, luaFunc);
            // The script's function gets the link's whole payload and runs before PlayClick.
            self.AddListener(richText, richText.onHrefClick, [luaFunc](const std::string& link) {
                luaFunc.Call(link);
                LuaEventsRegister::PlayClick();
            });
        });
}
