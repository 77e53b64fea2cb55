/*
 * Registers the fields of the character descriptions with the engine's type builder, and finds the
 * mount point that a marker inside a name stands for.
 */
#include "tools/viewers/character_info.h"

#include "core/log.h"

void AttachPointAndPath::Describe(engine::TypeBuilder<AttachPointAndPath>& type) {
    type.Fields<&AttachPointAndPath::mountPoint, &AttachPointAndPath::attachPath>();
}

void CharacterViewInfoNode::Describe(engine::TypeBuilder<CharacterViewInfoNode>& type) {
    using N = CharacterViewInfoNode;
    type.Fields<&N::skeleton, &N::name, &N::fileName, &N::skins, &N::attachPointAndPaths>();
}

void CharacterViewerPathConfig::Describe(engine::TypeBuilder<CharacterViewerPathConfig>& type) {
    type.Fields<&CharacterViewerPathConfig::rootPath, &CharacterViewerPathConfig::commonWeaponPath>();
}

void CharacterViewerDataManager::Describe(engine::TypeBuilder<CharacterViewerDataManager>& type) {
    type.Fields<&CharacterViewerDataManager::allCharacterViewInfoNode,
                &CharacterViewerDataManager::listCommonWeaponAttachPointAndPaths>();
}

MountPoint CharacterViewerDataManager::GetMountPointFromName(std::string_view name) {
    for (const engine::EnumInfo::Member& mount : DescribeEnum(MountPoint()).members) {
        // The underscore after the name keeps a mount from matching a longer one that begins
        // alike. With several markers in one name, the first match in the enum's order wins, not
        // the first in the text.
        const bool isMarked = name.find(engine::Format("_MT{0}_", mount.name)) != std::string_view::npos;
        // A marker for None is passed over, so it ends in the error below just as a missing marker
        // does.
        if (isMarked && mount.value != static_cast<int64_t>(MountPoint::None))
            return static_cast<MountPoint>(mount.value);
    }
    LogMgr::ErrorParam(LogMgr::Editor, "Error GetMountPointFromName {0} Failed ", name);
    return MountPoint::None;
}
