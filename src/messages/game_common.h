#pragma once
// Common operations of the message framework and its windows: objects and components by name, tables and data
// files, digests. What isn't found gives null, false or 0.

#include <iosfwd>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/scene_object.h"
#include "messages/records/data.h"

class DataBuffer;
class NiceData;
class NiceTable;

// Where tables and data files come from.
TARN_ENUM(LOAD_MODE, int32_t, UNKNOW,
          UNICODE,         // a text file in UTF-16
          ANIS,            // a text file in the national code page
          BYTES,           // a file of the persistent data folder
          BYTES_RES,       // a text that came with the program
          BYTES_TRY_PATH,  // the first of these two, then the other
          BYTES_TRY_RES,   // the other way round
          WWW,
          SCR_FILE,  // a file anywhere
          RESOURCE)

struct GameCommon {
    // The parent itself or the first below it, children in order, each with all that is below it. Exact
    // names.
    static engine::SceneObject* FindObject(engine::SceneObject* parent, std::string_view name);
    static void SetObjectActive(engine::SceneObject* parent, std::string_view name, bool active);
    // Of the UIButtonEvent there; defined beside it.
    static std::shared_ptr<NiceData> GetButtonData(engine::SceneObject* parent, std::string_view buttonName);
    static bool SetButtonData(engine::SceneObject* parent, std::string_view buttonName, std::string_view key,
                              Data value);
    static bool SetUIText(engine::SceneObject* parent, std::string_view name, std::string_view text);

    // On the object of that name or below it, inactive ones included.
    static engine::Component* FindComponent(engine::SceneObject* parent, std::string_view name,
                                            std::string_view typeName);
    template <class T>
    static T* FindComponent(engine::SceneObject* parent, std::string_view name) {
        return GetComponentTryChild<T>(FindObject(parent, name), true);
    }
    static engine::Component* GetComponentTryChild(engine::SceneObject* parent, std::string_view typeName,
                                                   bool bIncludeInactive);
    template <class T>
    static T* GetComponentTryChild(engine::SceneObject* parent, bool bIncludeInactive) {
        return parent ? parent->GetComponentInChildren<T>(bIncludeInactive) : nullptr;
    }
    template <class T>
    static T* GetEnableComponentTryChild(engine::SceneObject* parent, bool bIncludeInactive) {
        T* found = nullptr;
        if (parent) {
            parent->ForEachComponent<T>(
                [&](T* component) {
                    if (!found && component->IsEnabled()) found = component;
                },
                bIncludeInactive);
        }
        return found;
    }

    // The pieces between the separators, empty ones included; none of an empty text.
    static int SplitToString(std::string_view text, char separator, std::vector<std::string>& parts);

    static std::shared_ptr<DataBuffer> LoadData(const std::string& fileName, LOAD_MODE mode);
    static std::shared_ptr<NiceTable> LoadTable(const std::string& tableName, LOAD_MODE mode);

    static std::string MakeGamePathFileName(std::string_view name);  // in the persistent data folder
    static std::string MakePathFileNameForWWW(std::string_view name);

    // 32 lower-case digits
    static std::string MakeMD5(std::string_view text);  // of its bytes in the message framework's encoding
    static std::string MakeMD5(std::span<const uint8_t> bytes, size_t size);
    static std::string MakeMD5(std::istream& stream);  // from where it is to its end
    static std::string _MakeMD5String(std::span<const uint8_t> digest);
};
