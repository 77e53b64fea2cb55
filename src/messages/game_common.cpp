/*
 * Finds scene objects and components by name, cuts text, loads data files and tables, and makes
 * MD5 digests. The lookups rest on FindObject, whose null is passed through, so a missing object
 * ends as null or false. LoadData chooses a source by mode; LoadTable reads text tables itself and
 * leaves the byte modes to LoadData. Nothing here keeps state between calls.
 */
#include "messages/game_common.h"

#include <istream>
#include <iterator>

#include "core/log.h"
#include "engine/application.h"
#include "engine/base/crypto.h"
#include "engine/base/file.h"
#include "engine/base/folder.h"
#include "engine/base/text.h"
#include "engine/ui/text.h"
#include "messages/data_buffer.h"
#include "messages/encoding_type.h"
#include "messages/records/nice_data.h"
#include "messages/records/nice_table.h"
#include "messages/records/static_define.h"
#include "messages/resource_manager.h"

using engine::SceneObject;

SceneObject* GameCommon::FindObject(SceneObject* parent, std::string_view name) {
    // One test for two ends of the search: no parent gives null, a matching parent gives itself.
    if (!parent || parent->name == name) return parent;
    for (SceneObject* child : parent->Children()) {
        // Searches the whole of one child before its next sibling. With children A and X, an X
        // inside A is found before the X beside it.
        if (SceneObject* found = FindObject(child, name)) return found;
    }
    return nullptr;
}

void GameCommon::SetObjectActive(SceneObject* parent, std::string_view name, bool active) {
    // Has to come first, because the last branch reads the parent's name for its message.
    if (!parent) {
        LOG::logError("Parent object is null");
    } else if (SceneObject* found = FindObject(parent, name)) {
        found->SetActive(active);
    } else {
        LOG::logError(engine::Format("No find game object >{0} in {1}", name, parent->name));
    }
}

bool GameCommon::SetButtonData(SceneObject* parent, std::string_view buttonName, std::string_view key,
                               Data value) {
    const std::shared_ptr<NiceData> data = GetButtonData(parent, buttonName);
    if (data) data->set(key, std::move(value));
    // True means that the button's data was found, not that the value was new or different.
    return data != nullptr;
}

bool GameCommon::SetUIText(SceneObject* parent, std::string_view name, std::string_view text) {
    auto* label = FindComponent<engine::Text>(parent, name);
    if (label) label->SetText(text);
    return label != nullptr;
}

engine::Component* GameCommon::FindComponent(SceneObject* parent, std::string_view name,
                                             std::string_view typeName) {
    // An object that isn't found arrives as null, which the callee accepts without logging.
    return GetComponentTryChild(FindObject(parent, name), typeName, true);
}

engine::Component* GameCommon::GetComponentTryChild(SceneObject* parent, std::string_view typeName,
                                                    bool bIncludeInactive) {
    if (!parent) return nullptr;
    if (const engine::TypeInfo* type = engine::FindType(typeName)) {
        return parent->GetComponentInChildren(*type, bIncludeInactive);
    }
    // Only a type name that the engine doesn't know is logged here; a null parent has already
    // returned quietly.
    LOG::logError(engine::Format("No find type >{0}, at game object {1}", typeName, parent->name));
    return nullptr;
}

int GameCommon::SplitToString(std::string_view text, char separator, std::vector<std::string>& parts) {
    // Cleared before the early return, so old pieces don't survive an empty text. For the same
    // reason the text must not point into the vector. "a,,b" cut at the comma gives 3 parts, the
    // middle one empty.
    parts.clear();
    if (text.empty()) return 0;
    for (const std::string_view part : engine::Split(text, separator)) parts.emplace_back(part);
    return static_cast<int>(parts.size());
}

namespace {

std::shared_ptr<DataBuffer> ReadResource(const std::string& name, std::string_view kind) {
    const auto resource = Core::ResourceManager::Self()->GetResource(name, kind);
    return resource ? resource->ReadData() : nullptr;
}

std::shared_ptr<DataBuffer> ReadResource(const std::string& name, std::string_view first,
                                         std::string_view second) {
    const auto data = ReadResource(name, first);
    // The second kind is tried also when the first resource exists but gives no data.
    return data ? data : ReadResource(name, second);
}

std::shared_ptr<DataBuffer> ReadAnyFile(const std::string& path) {
    const std::optional<std::string> file = engine::ReadFile(path);  // others may write it meanwhile
    if (!file) {
        // Existence is asked only after the read has failed, and only to choose the message.
        LOG::logError((engine::FileExists(path) ? "File read fail >" : "Table file no exist>") + path);
        return nullptr;
    }
    auto buffer = std::make_shared<DataBuffer>(1);
    buffer->_setData({file->begin(), file->end()});
    return buffer;
}

}  // namespace

std::shared_ptr<DataBuffer> GameCommon::LoadData(const std::string& fileName, LOAD_MODE mode) {
    using Core::Resource;
    switch (mode) {
        case LOAD_MODE::BYTES:
            return ReadResource(fileName, Resource::file);
        case LOAD_MODE::BYTES_RES:
            return ReadResource(fileName, Resource::engine);
        case LOAD_MODE::BYTES_TRY_PATH:
            return ReadResource(fileName, Resource::file, Resource::engine);
        case LOAD_MODE::BYTES_TRY_RES:
            return ReadResource(fileName, Resource::engine, Resource::file);
        case LOAD_MODE::SCR_FILE:
            return ReadAnyFile(fileName);
        // The text modes end here too, since LoadTable reads those files without this function.
        default:
            LOG::logError(engine::Format("No support load mode >{0}",
                                         DescribeEnum(mode).NameOf(static_cast<int64_t>(mode))));
            return nullptr;
    }
}

std::shared_ptr<NiceTable> GameCommon::LoadTable(const std::string& tableName, LOAD_MODE mode) {
    auto table = std::make_shared<NiceTable>();
    table->mTableIndex = tableName;
    bool isLoaded = false;
    switch (mode) {
        // Both text modes look in the persistent data folder and differ only in the encoding; 1200
        // is the code page number of little-endian UTF-16.
        case LOAD_MODE::UNICODE:
            isLoaded = table->LoadTable(MakeGamePathFileName(tableName),
                                        *engine::TextEncoding::OfCodePage(1200), false);
            break;
        case LOAD_MODE::ANIS:
            isLoaded = table->LoadTable(MakeGamePathFileName(tableName), EncodingType::Default(), false);
            break;
        case LOAD_MODE::BYTES:
        case LOAD_MODE::BYTES_RES:
        case LOAD_MODE::BYTES_TRY_PATH:
        case LOAD_MODE::BYTES_TRY_RES:
            if (const auto data = LoadData(tableName, mode)) {
                data->seek(0);
                isLoaded = table->restore(data);
            }
            break;
        // SCR_FILE also lands here: LoadData can read such a file, but as a table it gives null,
        // without a log line.
        default:
            break;
    }
    // A table that a failed load has filled in part is not handed out.
    return isLoaded ? table : nullptr;
}

std::string GameCommon::MakeGamePathFileName(std::string_view name) {
    return engine::Format("{0}/{1}", engine::Application::PersistentDataPath(), name);
}

std::string GameCommon::MakePathFileNameForWWW(std::string_view name) {
    return "file://" + MakeGamePathFileName(name);
}

std::string GameCommon::MakeMD5(std::string_view text) {
    return StaticDefine::MakeMD5(text);
}

std::string GameCommon::MakeMD5(std::span<const uint8_t> bytes, size_t size) {
    // A size beyond the span is cut to it, as first() must not be asked for more than there is: 10
    // bytes with size 16 hash 10.
    return engine::Md5Hex(bytes.first(std::min(size, bytes.size())));
}

std::string GameCommon::_MakeMD5String(std::span<const uint8_t> digest) {
    std::string text;
    // Two digits for each byte, with a leading zero where needed: the bytes 10 and 255 give
    // "0aff".
    for (const uint8_t byte : digest) text += engine::Format("{0:x2}", byte);
    return text;
}

std::string GameCommon::MakeMD5(std::istream& stream) {
    // Takes the bytes as they are, white space included, and holds the whole rest of the stream in
    // memory while hashing.
    return engine::Md5Hex(std::string(std::istreambuf_iterator<char>(stream), {}));
}
