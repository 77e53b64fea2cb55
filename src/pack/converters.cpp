/*
 * Decides by the name of a source which converter packs it, and holds the converters for files
 * that are kept as they are or compiled from JSON. FindConverter yields a table row that pairs a
 * function for the packed path with a function that fills a Conversion. The converters here read
 * conversion.files[0], check it, and either report faults on the Conversion or add an asset to it.
 * The stricter ones first run Compile and then read the same source again, to look for mistakes
 * that compiling doesn't reveal.
 */
#include <functional>
#include <nlohmann/json.hpp>

#include "engine/animation/animator_controller.h"
#include "engine/base/format.h"
#include "engine/base/path_text.h"
#include "engine/base/text.h"
#include "engine/reflect/json.h"
#include "engine/script/syntax.h"
#include "pack/conversion.h"
#include "pack/source_checks.h"
#include "pack/timeline_checks.h"

namespace {

// These are passed to the templates below by reference, which works because objects at namespace
// scope have a fixed address at compile time.
constexpr std::string_view text = "Text", shader = "Shader", font = "Font", sound = "Sound";
constexpr std::string_view texture = "Texture";
constexpr std::string_view templates = "Template", scene = "Scene", data = "Data";

std::string OwnPath(std::string_view source) {
    return std::string(source);
}

std::string WithoutJson(std::string_view source) {
    // Cuts five characters without looking at them, so it fits only rows whose ending closes with
    // ".json": "a/b.prefab.json" becomes "a/b.prefab", and "a/b.JSON" becomes "a/b".
    return std::string(source.substr(0, source.size() - std::string_view(".json").size()));
}

std::string WithBytes(std::string_view source) {
    return std::string(source) + ".bytes";
}

// All tables of one folder together: "StaticData/Tables/itemTable.csv" goes into "StaticData/Tables.tables".
std::string FolderTables(std::string_view source) {
    return std::string(engine::FolderOf(source)) + ".tables";
}

std::vector<uint8_t> Copy(const engine::FileView& file) {
    return {file.Bytes().begin(), file.Bytes().end()};
}

template <std::string (*find)(std::string_view)>
std::string CheckedText(const engine::FileView& file) {
    // The check is a template argument, so that each instance is a plain function which can itself
    // be an argument of Keep or be handed to ReadChecked.
    return find(file.Text());
}
template <std::string (*find)(std::span<const uint8_t>)>
std::string CheckedBytes(const engine::FileView& file) {
    return find(file.Bytes());
}
std::string Anything(const engine::FileView&) {
    return "";
}

// What the client reads as it stands.
template <const std::string_view& kind, std::string (*check)(const engine::FileView&)>
void Keep(Conversion& conversion) {
    if (const auto file = conversion.ReadChecked(conversion.files[0], check))
        conversion.Add(conversion.path, kind, Copy(*file));
}

void KeepScript(Conversion& conversion) {
    const SourceFile& source = conversion.files[0];
    const auto file = conversion.ReadChecked(source, CheckedText<FindTextFault>);
    if (!file) return;
    // The parser gets the path on disk too, and its message goes into the list as it is, without
    // passing through Fail. A script with a syntax error is still added, so the mistake alone
    // marks the failure.
    const std::string error = engine::script::FindSyntaxError(file->Text(), source.disk);
    if (!error.empty()) conversion.mistakes.push_back(error);
    conversion.Add(conversion.path, text, Copy(*file));
}

template <const std::string_view& kind, bool isTree>
void Compile(Conversion& conversion) {
    const SourceFile& source = conversion.files[0];
    // The nesting is checked before the text reaches CompileObjects.
    const auto file = conversion.ReadChecked(source, CheckedText<FindNestingFault>);
    if (!file) return;
    engine::CompiledObjects compiled =
        engine::CompileObjects(file->Text(), conversion.path, isTree,
                               [&](std::string_view path) { return conversion.ReadTemplate(path); });
    // Reports each error of the file in one go, and only then gives up. Neither references nor an
    // asset are added for a source with errors.
    for (const std::string& error : compiled.errors) conversion.Fail(source, error);
    if (!compiled.errors.empty()) return;
    conversion.AddReferences(source, compiled.references);
    // Only data carries the name of its class; for a tree compiled.type isn't touched.
    conversion.Add(conversion.path, kind, std::move(compiled.bytes), isTree ? "" : compiled.type->name);
}

// The classes by which scripts get the parts of a window. With a misspelt one they would get the object itself.
void CheckOutlets(const nlohmann::json& value, const std::function<void(const std::string&)>& fail) {
    if (!value.is_structured()) return;
    for (const auto& [key, child] : value.items()) {
        // Goes down before it looks at the key, so outlets are found at whatever depth they stand.
        // Arrays are walked too, with their indices as keys. Plain values return at once.
        CheckOutlets(child, fail);
        if (key != "ComponentType" || !child.is_string()) continue;
        const auto name = child.get<std::string>();
        // An empty name passes without a fault.
        if (!name.empty() && !engine::FindType(name)) fail("ComponentType: there is no class " + name);
    }
}

// What compiles may still mean nothing.
template <const std::string_view& kind, bool isTree, auto check>
void CompileChecked(Conversion& conversion) {
    Compile<kind, isTree>(conversion);
    const SourceFile& source = conversion.files[0];
    // Where Compile has left no asset, the check is skipped, so a source that failed isn't parsed
    // a second time.
    const auto file = conversion.assets.empty() ? nullptr : conversion.Read(source);
    if (!file) return;
    // The last argument lets the parser skip comments in the source. The one before makes it throw
    // on bad syntax.
    check(nlohmann::json::parse(file->Text(), nullptr, true, true),
          [&](const std::string& fault) { conversion.Fail(source, fault); });
}

// An animator controller: besides what holds for all data, its names must lead somewhere.
void ConvertController(Conversion& conversion) {
    Compile<data, false>(conversion);
    const SourceFile& source = conversion.files[0];
    // Goes on only while the conversion has no mistakes, so names aren't resolved in a controller
    // that didn't compile.
    const auto file = conversion.mistakes.empty() ? conversion.Read(source) : nullptr;
    if (!file) return;
    engine::AnimatorController controller;
    std::string error;
    // Parsing and dumping again strips the comments, so FromJson gets plain JSON. The ordered kind
    // keeps the keys in the order of the source.
    const std::string plain = nlohmann::ordered_json::parse(file->Text(), nullptr, true, true).dump();
    if (!engine::FromJson(plain, controller, error)) conversion.Fail(source, error);
    for (const std::string& fault : controller.Resolve()) conversion.Fail(source, fault);
}

// The first row that fits wins, so longer endings must stand before ".json": below it,
// "a.scene.json" would be taken for plain data.
constexpr Converter converters[] = {
    {".prefab.json", WithoutJson, CompileChecked<templates, true, CheckOutlets>},
    {".scene.json", WithoutJson, Compile<scene, true>},
    {".nav.json", WithoutJson, ConvertNavigation, true, true},
    {".light.json", WithoutJson, ConvertLight, true, true},
    {".map.json", WithoutJson, ConvertMap, true, true},
    {".controller.json", WithoutJson, ConvertController, true},
    {".json", WithoutJson, CompileChecked<data, false, CheckTimeline>},
    {".lua", WithBytes, KeepScript},
    {".proto", WithBytes, Keep<text, CheckedText<FindProtoFault>>},
    {".bytes", OwnPath, Keep<text, Anything>},
    {".txt", OwnPath, Keep<text, CheckedText<FindTextFault>>},
    {".csv", FolderTables, ConvertTables, true},
    {".glb", OwnPath, ConvertModel},
    {".gltf", OwnPath, ConvertModel},
    {".shader", OwnPath, Keep<shader, CheckedText<FindShaderFault>>},
    {".png", OwnPath, Keep<texture, CheckedBytes<FindPictureFault>>},
    {".ttf", OwnPath, Keep<font, CheckedBytes<FindFontFault>>},
    {".ogg", OwnPath, Keep<sound, CheckedBytes<FindSoundFault>>},
    {".wav", OwnPath, Keep<sound, CheckedBytes<FindSoundFault>>},
};

constexpr Converter bankConverter{"", SoundBankOf, ConvertSoundBank};

}  // namespace

const Converter* FindConverter(std::string_view source) {
    // Comes before the endings, so a ".wav" that belongs to a sound bank goes into the bank
    // instead of becoming a sound of its own.
    if (IsInSoundBank(source)) return &bankConverter;
    // The endings in the table are in lower case, so "Logo.PNG" is found as well.
    const std::string name = engine::ToLower(source);
    for (const Converter& converter : converters) {
        if (name.ends_with(converter.ending)) return &converter;
    }
    // Null tells the caller that no converter takes this source. Other results point into static
    // data and stay valid.
    return nullptr;
}
