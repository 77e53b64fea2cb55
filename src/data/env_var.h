#pragma once
// The one record of tuning values: distances, times, limits, colours, curves, and the materials and templates
// of standard things. It is stored with the static data, whose centre holds it as `envVar`; what isn't stored
// keeps the value given here. So it exists only in the real game, and nothing in the client writes it. The
// scripts see every field.

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "data/static_data_part.h"
#include "engine/gfx/material.h"
#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "resources/pool_asset_config.h"

// Settings of the picture's last pass
struct UberPPParam {
    static void Describe(engine::TypeBuilder<UberPPParam>& type);
    float BloomThreshold = 0, BloomIntensity = 0;
    engine::Color BloomThresholdColor{0, 0, 0, 0};
    float ColorAdjustR = 0, ColorAdjustG = 0, ColorAdjustB = 0, ColorAdjustBrightness = 0;
};

// The dissolve material for models of one shader
struct MaterialLookupUnit {
    static void Describe(engine::TypeBuilder<MaterialLookupUnit>& type);
    std::string shaderName;
    std::shared_ptr<engine::Material> material;
};

class EnvVar : public engine::Component, public StaticDataPart {
    TARN_TYPE(EnvVar, engine::Component, "EnvVar")
  public:
    static void Describe(engine::TypeBuilder<EnvVar>& type);

    // A property copied from a model's material to the one it dissolves with
    struct TransferPair {
        static void Describe(engine::TypeBuilder<TransferPair>& type);
        std::string fromProp, toProp;
    };
    struct DissolveConfig {
        static void Describe(engine::TypeBuilder<DissolveConfig>& type);
        using TransferPair = EnvVar::TransferPair;
        std::shared_ptr<engine::Material> dissolveMaterial;
        engine::Curve dissolveCurve;
        float dissolveDura = 0;  // seconds
        std::string dissolvePropName;
        std::vector<TransferPair> dissolveTexTransferName;
    };
    struct PCColliderParam {
        static void Describe(engine::TypeBuilder<PCColliderParam>& type);
        engine::Vec3 center{0, 0, 0};
        float height = 0, radius = 0;
    };
    struct PoolSizeDef {
        static void Describe(engine::TypeBuilder<PoolSizeDef>& type);
        std::string assetPathStartString;
        int32_t size = 0;
    };
    struct PoolAssetConfigWithPath {
        static void Describe(engine::TypeBuilder<PoolAssetConfigWithPath>& type);
        std::string path;
        PoolAssetConfig config;
    };

    int Radian2Div(float r) const;  // to the nearest unit; a half goes to the even one
    float Div2Radian(int div) const;
    void ReportAssetPath(AssetPaths& assets) const override;

    // Units of the server
    float meterPerServerUnit = 0.04f;  // positions and lengths from the server
    float meterPerServerGrid = 1.28f;
    float divisionFor2PI = 8192;  // directions are counted in these per full turn

    // Player camera
    std::string playbackCamName;
    std::string playbackAimName;
    float switchingCameraDelay = 0;
    float switchingCameraVelocity = 0;
    float cameraFOVChangeSpeed = 0;
    float IKSolverWeightSwitchDuration = 0.5f;  // seconds
    float CameraOnFinalBossPushPullDistance = 5;
    float CameraOnFinalBossPushSpeed = 5;
    float CameraOnFinalBossPullSpeed = 5;

    // Super armour
    float bati_silver_power = 1;
    engine::Color bati_silver_color;
    float bati_gold_power = 1;
    engine::Color bati_gold_color{1, 235.0f / 255, 4.0f / 255, 1};

    // Soul view, and how super armour breaks in it
    std::shared_ptr<engine::Material> BasicSoulMaterial;
    std::shared_ptr<engine::Material> BasicSoulBreakMaterial;
    std::shared_ptr<engine::Material> CharacterSoulBreakMaterial;
    engine::Color SoulFriendColor{0, 1, 0, 0.5f};
    engine::Color SoulEnemyColor{1, 0, 0, 0.5f};
    engine::Color SoulSelfColor{0, 0, 1, 0.5f};
    float SoulBatiIntensity = 6;
    float SoulNormalIntensity = 1;
    float SoulBatiAlpha = 0.3f;
    float SoulNormalAlpha = 0.1f;
    float BatiFadeDuration = 1;     // seconds
    float BatiExplodePoint = 0.7f;  // share of the break animation
    engine::Curve BatiExpandCurve;
    engine::Curve BatiExplodeCurve;
    float RoleBatiBreakDuration = 1;
    float RoleBatiBreakMoveLength = 1;
    engine::Curve RoleBatiBreakCurve;
    std::shared_ptr<engine::Asset> RoleBatiBreakHurt;  // a skill timeline
    float SoulDetectRange1 = 10;
    float SoulDetectRange2 = 20;
    float SoulDetectRange3 = 30;
    float SoulDoodadDetectRange = 15;

    // Surfaces of characters: ghosts, hits, dissolving
    UberPPParam ppParamInSoul;
    UberPPParam ppParamInNormal;
    std::shared_ptr<engine::Material> GhostShapeMaterial;
    std::shared_ptr<engine::Material> CoveredOutlineMaterial;
    engine::Curve hitRimCurve;
    float hitRimDura = 0;  // seconds
    std::string hitRimPowPropName;
    std::shared_ptr<engine::Material> grayMaterial;
    std::shared_ptr<engine::Material> SoulMaterial;
    std::shared_ptr<engine::Material> DummySoulMaterial;
    std::shared_ptr<engine::Material> PCSoulMaterial;
    std::shared_ptr<engine::Material> dissolveMaterial;
    engine::Curve dissolveCurve;
    float dissolveDura = 0;  // seconds
    std::string dissolvePropName;
    std::vector<TransferPair> dissolveTexTransferName;
    std::vector<DissolveConfig> dissolveConfig;

    // Scenery that stands before the player
    std::shared_ptr<engine::Shader> transparentByXRaySightShader;
    float transparentByXRaySightChangeFloatStartValue = 0;
    float transparentByXRaySightChangeFloatEndValue = 0;
    float transparentByXRaySightChangeSpeed = 0;
    std::string transparentByXRaySightChangeFloatName;
    float transparentByXRaySightChangeHeightValue = 0;
    std::string transparentByXRaySightChangeHeightName;

    // Lights and standard objects
    float portraitLightActiveDistance = 0;
    float portraitLightIntensityActivePercent = 0.7f;
    float portraitLightIntensityActiveTime = 0.7f;  // seconds
    std::shared_ptr<engine::Template> fakeShadow;
    std::vector<std::string> PublicLevelPreloadAssets;
    std::shared_ptr<engine::Template> standardCube;
    std::shared_ptr<engine::Template> standardSphere;
    std::shared_ptr<engine::Template> standardBlock;

    // Pools, loading and frame rates
    int32_t DefualtPoolCacheSize = 0;  // idle instances of a template without a size of its own
    int32_t maxScreenHeight = 0;
    int32_t minScreenHeight = 0;
    PCColliderParam pcCollider;
    std::vector<PoolSizeDef> SpecPoolCacheSize;
    std::vector<std::string> PreLoadHudNames;
    int32_t CanVisiableCount = 0;  // from so many entities in view on, only the main role shows its name
    float SlowLoadAssetMilliSecondPerFrame = 0;
    float ExpectedFrameRate = 30;
    float AcceptableFrameRate = 20;
    std::shared_ptr<engine::Template> uwaGotPrefab;
    std::vector<std::string> AssetPriorityMost;
    std::vector<std::string> AssetPriorityLeast;
    int32_t LevelUpSpellId = 0;
    std::string TeleStudioSimulationTreasureSocket;
    std::shared_ptr<engine::Material> ImageGrayWithBlendColor;
    std::shared_ptr<engine::Material> ImageGray;
    std::shared_ptr<engine::Material> ImageGrayNew;
    std::shared_ptr<engine::Material> ImageAlphaAdd;
    std::vector<std::string> MapDecoPath;
    std::vector<PoolAssetConfigWithPath> poolConfig;

    // Characters
    int32_t preCachedActorProxyNumber = 80;
    int32_t preCachedDoodadProxyNumber = 20;
    int32_t preCachedMissleProxyNumber = 50;
    int32_t preCachedDropItemProxyNumber = 20;
    int32_t preCachedCorpseItemNumber = 20;
    float LostTargetTime = 0;
    float LockTargetValidRadius = 20;
    int32_t RecordFrameCnt = 10;
    int32_t CheckUnusual = 5;
    float UnusualAngle = 70;  // degrees
    bool UsePathfindNavMesh = false;
    std::vector<int32_t> SpellIdNotStopAutoTask;
    float MaxTargetDistance = 12;
    float DefaultInteractRange = 2.5f;
    float FixedInteractRange = 2.5f;
    float NpcInteractionRange = 5;
    float NpcTargetDefaultRange = 5;
    float CaptureTriggerRange = 8;
    float ContinueAttackRange = 8;
    float ContinueAttackSpaceTime = 1;

    // Hits and drop items
    float ShakeV = 2;
    float ShakeDuration = 0.3f;
    float ShakeMagnitude = 0.1f;
    float RoleGetItemDistance = 5;
    std::string DropItemPrefabPath;
    float DropItemDelayTime = 2;
    float DropItemScaleValue = 1;
    float DropItemHudHeight = 1.5f;
    float DropItemCurveSpeed = 1;
    float DropItemCurveHeight = 4;
    int32_t DropItemRingStartRadius = 50;  // server units; the rings in which dropped items lie
    int32_t DropItemRingRadiusStep = 50;
    int32_t DropItemRingItemNumber = 8;
    int32_t DropItemRingItemNumberStep = 8;
    float DropItemLocalEventDelayTime = 1;
    float DropItemDelayPickTime = 1;
    float DropItemDelayDungeonAndQuest = 3;

    // Interface
    engine::Color ButtonDisabledColor{0.098f, 0.098f, 0.098f, 1};
    engine::Color TextDisabledColor{0.294f, 0.294f, 0.294f, 1};

    // Sound
    float TalkWwiseVolume = 15;      // of the game while a voice message is recorded
    float NotTalkWwiseVolume = 100;  // otherwise
    int32_t MaxWwiseEventNum = 4;    // sounds that may be posted within the life time of one
    float WwiseEventLifeTime = 1;    // seconds
    std::shared_ptr<engine::Template> AkInitializer;

    // Deaths
    float deadUpForce = 100;  // on a dying NPC's ragdoll
    float deadHorizontalForce = 100;
    float RegdollDeathFinishTime = 0;
    float DeadRagdollRate = 0.5f;

    // Pictures
    float BloomMaxDistance = 13;
    float BloomMinDistance = 2;
    float MinBloomIntensityInNormal = 0;
    float MinBloomIntensityInSoul = 0;
    std::shared_ptr<engine::Material> MountSoulMaterial;
    std::vector<MaterialLookupUnit> MaterialLookupTable;
    float DissolveSpeed = 0;
    float DissolveTime = 0;
    engine::Color DissolveEdgeColor{0, 0, 0, 0};
    float DissolveTransition = 0;
    float AnimationCrossFadeFixedTime = 0.1f;  // seconds

    // Limits and windows
    int32_t VisibleRoleNum_High = 0;  // most other roles in view, by quality level
    int32_t VisibleRoleNum_Middle = 0;
    int32_t VisibleRoleNum_Low = 0;
    float delayDestroyWindowTime = 5;  // seconds
    int32_t newServerAgeDay = 8;
    bool isEnableMultipleCanvasRoot = false;

    // Damage numbers
    std::vector<engine::Color> hurtColors;  // by kind of damage, from 6 on
    std::vector<std::string> hurtTxts;      // likewise
    std::vector<engine::Color> mainRolehurtColors;
};
