#pragma once
// Characters as the viewers know them: the skins that each may wear, and what can be attached to it.

#include <string>
#include <string_view>
#include <vector>

#include "data/schema/enums/spells.h"  // MountPoint
#include "engine/scene/component.h"

struct AttachPointAndPath {
    static void Describe(engine::TypeBuilder<AttachPointAndPath>& type);
    MountPoint mountPoint = MountPoint::None;
    std::string attachPath;  // empty: nothing
};

struct CharacterViewInfoNode {
    static void Describe(engine::TypeBuilder<CharacterViewInfoNode>& type);
    std::string skeleton;
    std::string name;
    std::string fileName;  // stands on the character's button
    std::vector<std::string> skins;
    std::vector<AttachPointAndPath> attachPointAndPaths;
};

// The art folders that descriptions come from.
struct CharacterViewerPathConfig {
    static void Describe(engine::TypeBuilder<CharacterViewerPathConfig>& type);
    std::string rootPath = "Assets/Game/arts/char";
    std::string commonWeaponPath = "Assets/Game/arts/char/Weapon";
};

class CharacterViewerDataManager : public engine::Component {
    TARN_TYPE(CharacterViewerDataManager, engine::Component, "CharacterViewerDataManager")
  public:
    static void Describe(engine::TypeBuilder<CharacterViewerDataManager>& type);
    static inline std::vector<std::string> DocPathTest;
    std::vector<CharacterViewInfoNode> allCharacterViewInfoNode;  // as the scene has them
    std::vector<AttachPointAndPath> listCommonWeaponAttachPointAndPaths;

    void InitializateCharactersInfo() {}
    static MountPoint GetMountPointFromName(std::string_view name);  // by a marker in it such as "_MTHead_"
};
