/*
 * Shows web pages without a browser: it downloads a page, has ReadPage break it into parts and
 * builds a scrolling column of texts and pictures from them. Load, Reload, GoBack and GoForward
 * choose an entry of the history and end in Open, which starts Fetch; this shows the words first,
 * reports, and then fills in the pictures one by one. The canvas stands at the top of the scene
 * and not below this component, so showing, hiding and destroying it has to be done by hand.
 */
#include "launcher/platform/web_view.h"

#include "engine/gfx/texture.h"
#include "engine/platform/window.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/mask.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/text.h"
#include "engine/web/http.h"
#include "launcher/platform/plain_page.h"

using engine::RectTransform;
using engine::SceneObject;

namespace {

// 4,194,304 bytes for the file as downloaded; MakeSmall deals with the pixels.
constexpr size_t longestPicture = 4 << 20;
constexpr float textSize = 0.035f;  // of the sheet's height
const engine::Color paper{0.96f, 0.94f, 0.9f, 1}, ink{0.16f, 0.17f, 0.22f, 1};

// A column in the middle, as high as what is in it.
SceneObject* AddContent(SceneObject& sheet, float unit) {
    SceneObject* content = SceneObject::Create("content", &sheet);
    auto* lines = content->AddComponent<engine::VerticalLayoutGroup>();
    lines->SetPadding({0, 0, 2 * unit, 2 * unit});
    lines->SetSpacing(0.6f * unit);
    lines->forceExpandHeight = false;
    content->AddComponent<engine::ContentSizeFitter>()->fitHeight = true;
    RectTransform* rect = engine::RectOf(content);
    rect->SetAnchors({0.2f, 1}, {0.8f, 1});
    rect->SetPivot({0.5f, 1});
    rect->SetOffsets({0, 0}, {0, 0});
    return content;
}

void AddText(SceneObject& content, const PagePart& part, float unit) {
    auto* text = SceneObject::Create("text", &content)->AddComponent<engine::Text>();
    const bool isPlain = part.kind == PagePart::Kind::Text;
    // On a sheet 1000 pixels high the unit is 35: plain text gets 35, a heading 45 (45.5 cut off)
    // and a title about 63.
    const float size = part.kind == PagePart::Kind::Title ? 1.8f : isPlain ? 1 : 1.3f;
    // The words come from a foreign page and may hold "<" from an entity; they are to be shown as
    // they are.
    text->SetMarkup(false);
    text->SetFontSize(static_cast<int>(size * unit));
    text->SetFontStyle(isPlain ? engine::FontStyle::Normal : engine::FontStyle::Bold);
    text->SetLineSpacing(1.2f);
    text->SetColor(ink);
    text->SetText(part.content);
}

void ShowPicture(SceneObject& place, std::shared_ptr<engine::Texture> texture, float mostHeight) {
    const engine::Vec2 size = texture->Size();
    // The smallest of three heights: the picture's own, so that it isn't blown up; the one that
    // fits the column's width; and the limit. A picture of 800 x 400 in a column 600 wide gets
    // min(400, 300, limit).
    place.GetComponent<engine::LayoutElement>()->SetPreferred(
        1, std::min({size.y, engine::RectOf(place.Parent())->Size().x * size.y / size.x, mostHeight}));
    auto* image = place.AddComponent<engine::Image>();
    image->SetSprite(engine::Sprite::Create(std::move(texture)));
    image->SetPreserveAspect(true);
}

// Halves it until no side is longer.
void Shrink(engine::Picture& picture, int longestSide) {
    const auto partAt = [&picture](int x, int y, size_t part) {
        // Odd sizes round up, so the last block reaches past the edge and repeats the last column
        // or row: a width of 5 gives 3.
        const int column = std::min(x, picture.width - 1), row = std::min(y, picture.height - 1);
        const size_t pixel = static_cast<size_t>(row) * static_cast<size_t>(picture.width);
        return int{picture.pixels[(pixel + static_cast<size_t>(column)) * 4 + part]};
    };
    while (std::max(picture.width, picture.height) > longestSide) {
        engine::Picture half{(picture.width + 1) / 2, (picture.height + 1) / 2, {}};
        half.pixels.reserve(static_cast<size_t>(half.width) * static_cast<size_t>(half.height) * 4);
        for (int y = 0; y < picture.height; y += 2) {
            for (int x = 0; x < picture.width; x += 2) {
                for (size_t i = 0; i < 4; ++i) {
                    const int sum =
                        partAt(x, y, i) + partAt(x + 1, y, i) + partAt(x, y + 1, i) + partAt(x + 1, y + 1, i);
                    half.pixels.push_back(static_cast<uint8_t>(sum / 4));
                }
            }
        }
        picture = std::move(half);
    }
}

// A file of some kilobytes can hold a picture that fills the memory and stops the game while it is shown.
std::vector<uint8_t> MakeSmall(const std::vector<uint8_t>& file) {
    constexpr int longestSide = 2048;
    int width, height;
    // Bytes that tell no size are passed on too; decoding them later decides.
    if (!engine::ReadPictureSize(file, width, height) || std::max(width, height) <= longestSide) return file;
    engine::Picture picture = engine::DecodePicture(file);
    if (picture.pixels.empty()) return {};
    Shrink(picture, longestSide);
    return engine::EncodePng(picture);
}

std::vector<PagePart> ReadAnswer(const engine::WebRequest& answer, const std::string& url) {
    int width, height;
    // The address may lead straight to a picture. It becomes a page with this one part, and
    // LoadPicture fetches it again under the larger limit.
    if (engine::ReadPictureSize(answer.Bytes(), width, height)) return {{PagePart::Kind::Picture, url}};
    return ReadPage(answer.Text());
}

}  // namespace

void WebView::Created() {
    canvas_ = SceneObject::Create("WebPage");
    canvas_->SurviveSceneChanges();  // it goes with this one
    canvas_->AddComponent<engine::Canvas>()->SetSortingOrder(1000);
    canvas_->AddComponent<engine::GraphicRaycaster>();
    sheet_ = SceneObject::Create("sheet", canvas_.Get());
    sheet_->AddComponent<engine::Image>()->SetColor(paper);
    sheet_->AddComponent<engine::RectMask>();
    sheet_->AddComponent<engine::ScrollRect>()->horizontal = false;
    canvas_->SetActive(false);
    engine::Window::onResized.Add(this, &WebView::Resized);
}

void WebView::Destroyed() {
    // The window outlives this view and would otherwise call a destroyed one.
    engine::Window::onResized.Remove(this, &WebView::Resized);
    if (canvas_) canvas_->Destroy();
}

// Stretches the sheet over the whole canvas but for a strip of this height at the bottom.
void WebView::LeaveFree(float pixels) {
    if (!sheet_) return;
    engine::RectTransform* rect = engine::RectOf(sheet_.Get());
    rect->SetAnchors({0, 0}, {1, 1});
    rect->SetOffsets({0, pixels}, {0, 0});
}

// The latest is the one enabled last. True only means that there was one to ask; its answer isn't
// looked at.
bool WebView::CloseLatest() {
    if (open_.empty()) return false;
    open_.back()->onShouldClose();
    return true;
}

void WebView::Resized() {
    if (std::exchange(orientation_, engine::GetScreenOrientation()) != orientation_) onOrientationChanged();
}

// Switches at once, whatever the seconds. The wish is kept in isShown_, so that Enabled can
// restore it after a time of being disabled.
void WebView::Show(float) {
    isShown_ = true;
    SwitchCanvas(true);
}

void WebView::Hide(float) {
    isShown_ = false;
    SwitchCanvas(false);
}

// It comes and goes with the window that has opened it.
void WebView::Enabled() {
    open_.push_back(this);
    SwitchCanvas(isShown_);
    // A page that hadn't finished loading when the view was disabled is fetched again from the
    // start.
    if (isLoading_) Open();
}

void WebView::Disabled() {
    std::erase(open_, this);
    SwitchCanvas(false);
}

// Scripts may have destroyed it, as any object at the top of the scene.
void WebView::SwitchCanvas(bool on) {
    if (canvas_) canvas_->SetActive(on);
}

void WebView::Load(const std::string& url) {
    // A new page drops those ahead of the present one: from A, B, C at B, loading D leaves A, B,
    // D.
    if (!pages_.empty()) pages_.resize(page_ + 1);
    pages_.push_back(url);
    page_ = pages_.size() - 1;
    Open();
}

void WebView::Reload() {
    if (!pages_.empty()) Open();
}

void WebView::GoBack() {
    if (!CanGoBack()) return;
    --page_;
    Open();
}

void WebView::GoForward() {
    if (!CanGoForward()) return;
    ++page_;
    Open();
}

// Needs a history that isn't empty, with page_ inside it; the callers see to that.
void WebView::Open() {
    isLoading_ = true;
    // Otherwise an earlier, slower answer could replace the page asked for last.
    fetching_.Stop();
    StartRoutine(fetching_, Fetch(pages_[page_]));
}

engine::Routine WebView::Fetch(std::string url) {
    const engine::WebRequest answer = co_await engine::WebRequest::Get(url, engine::WebRequest::shortText);
    std::vector<PagePart> parts;
    if (answer.Error().empty()) parts = ReadAnswer(answer, url);
    // Without parts the former page stays on the sheet.
    if (!parts.empty()) ShowParts(parts);
    // Before the report, because a listener may load another page, and its flag must not be wiped.
    isLoading_ = false;
    // A page that came but has nothing to show counts as failed: status 200 without parts is
    // reported as 0, while an HTTP error such as 404 keeps its number.
    onPageFinished(parts.empty() && !answer.IsHttpError() ? 0 : answer.Status(), url);

    // ShowParts makes one child for each part, so the same index fits both. The content is checked
    // anew in each round, since it may be gone after the report or a download.
    for (size_t i = 0; i < parts.size() && content_ && i < content_->Children().size(); ++i) {
        if (parts[i].kind != PagePart::Kind::Picture) continue;
        co_await LoadPicture(content_->Children()[i], engine::LinkedAddress(url, parts[i].content));
    }
}

void WebView::ShowParts(const std::vector<PagePart>& parts) {
    if (!sheet_) return;
    const float unit = engine::RectOf(sheet_.Get())->Size().y * textSize;
    if (content_) content_->Destroy();
    content_ = AddContent(*sheet_, unit);
    sheet_->GetComponent<engine::ScrollRect>()->content = engine::RectOf(content_.Get());
    for (const PagePart& part : parts) {
        if (part.kind == PagePart::Kind::Picture) {
            // Only an empty place for now, which keeps the order of the parts until LoadPicture
            // fills it.
            SceneObject::Create("picture", content_.Get())->AddComponent<engine::LayoutElement>();
        } else {
            AddText(*content_, part, unit);
        }
    }
}

engine::Routine WebView::LoadPicture(engine::Ref<SceneObject> place, std::string address) {
    if (!address.starts_with("http")) co_return;  // a page may not name files of this device
    const engine::WebRequest answer = co_await engine::WebRequest::Get(address, longestPicture);
    if (!answer.Error().empty()) co_return;
    const std::vector<uint8_t> file(answer.Bytes().begin(), answer.Bytes().end());
    const std::vector<uint8_t> small = co_await engine::InBackground(MakeSmall, file);
    // The page may have been replaced during the download or the shrinking.
    if (!place) co_return;
    const auto texture = engine::Texture::Decode(engine::WithoutQuery(address), small);
    // At most 0.6 of the sheet's height, 600 pixels of 1000, so that a tall picture doesn't fill
    // the view. One that can't be decoded leaves its place empty.
    if (texture) ShowPicture(*place, texture, 0.6f * engine::RectOf(sheet_.Get())->Size().y);
}
