/*
 * Declares a family of stateless strategies, whose functions are all static and share the lookups
 * of a common base. Each one takes an id or synchronised data and returns a list of nodes that
 * name assets, sockets and scale. Where an answer is optional, an empty list and no answer are
 * different results. Those that take an entity use it for side effects, its type or its proxy, and
 * not as a place to store the nodes.
 */
#pragma once
// Which parts make up the model of each kind of entity, from the tables. Nothing is loaded here. An answer of none
// means that the entity keeps the looks it has.

#include <optional>
#include <string_view>
#include <vector>

#include "appearance/assembly/appearance_types.h"

class Entity;
struct IndexedItemID;
struct SyncRoleData;
struct SyncShenqiData;
struct SyncWingsData;
class VoskStaticDataAppearanceEle;

using AppearanceNodes = std::vector<AppXXNodeInfo>;
using AppearanceAnswer = std::optional<AppearanceNodes>;

// Inheritance only brings the helpers into scope; there are no virtual functions, so callers
// choose the strategy by its type.
struct AppearanceXStrategy {
    static const VoskStaticDataAppearanceEle* GetAppearanceConfig(std::string_view appearId, bool isHighRes);
    // One part for a socket: a later one takes the place of an earlier.
    static void AddAttachments(const VoskStaticDataAppearanceEle& row, AppearanceNodes& nodes,
                               bool needSocket);
    // The base must already have five asset paths, or it is left unchanged.
    static void AddSkinnedAttachment(const VoskStaticDataAppearanceEle& row, AppXXNodeInfo& base);
    // Ignores case and answers Other for names it does not know.
    static AppearanceIdentity GetAppearanceIdentity(std::string_view socket);
};

struct AppearanceRoleStrategy : AppearanceXStrategy {
    // Returns a plain list and not an optional one: failed lookups are logged and leave gaps in
    // the result.
    static AppearanceNodes GetAppXXNodesInfo(const SyncRoleData& role, bool useFHD, bool isHighRes,
                                             bool showAttachments);
    static int GetBaseId(bool useFHD, int clothesId);
    static const std::vector<IndexedItemID>& GetHairArray(bool useFHD);
    static const std::vector<IndexedItemID>& GetFaceArray(bool useFHD);
    static int GetHairId(int hairType, bool useFHD);
    static int GetFaceId(int faceType, bool useFHD);
    // May return null. A horcruxesId other than 0 makes itemId irrelevant.
    static const VoskStaticDataAppearanceEle* GetAppearanceData(int itemId, int shape, int job,
                                                                bool isHighRes, int sex, int horcruxesId);
    static const VoskStaticDataAppearanceEle* GetTreasureAppearanceData(int itemId, bool isHighRes);
    static AppXXNodeInfo GetMainNodeInfo(const SyncRoleData& role, bool useFHD, bool isHighRes);
};

struct AppearanceNpcStrategy : AppearanceXStrategy {
    // An empty fashionId means the NPC's own looks.
    static AppearanceAnswer GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes,
                                              bool showAttachments, std::string_view fashionId);
};

struct AppearanceCaptureStrategy : AppearanceXStrategy {
    static AppearanceAnswer GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes,
                                              bool showAttachments, int fashionId);
};

struct AppearancePetStrategy : AppearanceXStrategy {
    // template_id and fashionId are both looked up in the fashion table, and both must be found.
    static AppearanceAnswer GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes,
                                              bool showAttachments, int fashionId);
};

struct AppearanceDoodadStrategy : AppearanceXStrategy {
    static AppearanceAnswer GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes);
};

struct AppearanceMountStrategy : AppearanceXStrategy {
    static AppearanceAnswer GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes);
};

struct AppearanceTreasureStrategy : AppearanceXStrategy {
    static AppearanceAnswer GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes);
};

struct AppearanceArtifactStrategy : AppearanceXStrategy {
    static AppearanceAnswer GetAppXXNodesInfo(Entity* entity, int template_id, int template_lv,
                                              bool isHighRes, bool inDress);
    // Also used by the role strategy, where an artifact takes over the clothes' attachments.
    static const VoskStaticDataAppearanceEle* GetAppearanceData(int itemId, int shape, int job,
                                                                bool isHighRes);
};

struct AppearanceWingsStrategy : AppearanceXStrategy {
    static AppearanceAnswer GetAppXXNodesInfo(const SyncWingsData& data, bool isHighRes);
    // fashionId matters only for job 0.
    static const VoskStaticDataAppearanceEle* GetAppearanceData(int equipId, int shape, int job,
                                                                bool isHighRes, int fashionId);
};

struct AppearanceShenqiStrategy : AppearanceXStrategy {
    // A state of 0 selects the looks without effects.
    static AppearanceAnswer GetAppXXNodesInfo(const SyncShenqiData& data, bool isHighRes);
};
