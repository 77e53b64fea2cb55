// Automatic play, quests, the team and picked-up things, as the scripts steer and feed them.

#include "combat/ai/ai_manager_x.h"
#include "combat/items/item_manager.h"
#include "combat/quests/quest_manager.h"
#include "combat/quests/team_manager.h"
#include "core/bind_singleton.h"
#include "data/item_type.h"
#include "data/schema/enums/item_rules.h"
#include "data/schema/npcs.h"
#include "engine/behavior/behavior_tree.h"
#include "engine/script/binder.h"
#include "entity/model/actor.h"
#include "entity/model/drop_item.h"
#include "entity/proxies/drop_item_proxy.h"
#include "world/game.h"

using engine::script::Binder;
using engine::script::Overload;

// Exposes the automatic play singleton to scripts as one registration, built on the object that
// BindSingleton returns. The goals that scripts can add, the calls that interrupt or stop them and
// the state queries all go to the same AIManagerX instance.
void BindAIManager(Binder& binder) {
    using M = AIManagerX;
    auto manager = BindSingleton<M>(binder);
    // Overload is needed where a method name has several signatures: without the parameter types
    // the address of AddTarget_TalkNpc would be ambiguous. The int, int and uint32_t forms are
    // therefore listed apart from the methods named plainly below. A new overload of one of those
    // plain methods would need the same treatment here.
    manager.Fields<&M::InterruptResumeTime, &M::debugEnable, &M::SemiInterrupted>()
        .Properties<&M::BehaviorRoot>()
        .Methods<Overload<int, int>(&M::AddTarget_TalkNpc), Overload<uint32_t>(&M::AddTarget_TalkNpc),
                 Overload<int, int>(&M::AddTarget_OperateDoodad),
                 Overload<uint32_t>(&M::AddTarget_OperateDoodad)>()
        .Methods<&M::AddTarget_AutoQuest, &M::AddTarget_Trustee, &M::AddTarget_SwitchTrustee,
                 &M::AddTarget_StopTrustee, &M::AddTarget_AutoBattle, &M::AddTarget_Attack,
                 &M::AddTarget_FollowLeader, &M::AddTarget_KillMonster, &M::AddTarget_FindNpc,
                 &M::AddTarget_FindDoodad, &M::AddTarget_MoveDest, &M::AddTarget_AutoGetDropItem,
                 &M::AddTarget_MoveTo, &M::AddTarget_GoTo, &M::AddTarget_March,
                 &M::AddTarget_ContinueAttack>();
    // InterruptAI is registered in two forms, one taking text with a bool and one taking a float.
    // Both must stay listed if scripts are to reach both.
    manager.Methods<Overload<std::string_view, bool>(&M::InterruptAI), Overload<float>(&M::InterruptAI)>()
        .Methods<&M::StopRunningTarget, &M::StopAI, &M::StopAutoAI, &M::StopAutoAIBySkill, &M::IsAutoQuest,
                 &M::IsTrustee, &M::IsTrusteeWaiting, &M::IsFollowLeader, &M::IsMarch, &M::IsAutoPick,
                 &M::IsAutoContinueAttack, &M::IsAutoTalkNpc, &M::IsAutoBattle, &M::IsAttackingTarget,
                 &M::IsAutoBattleTarget, &M::IsAutoTalkNpcTarget, &M::IsRunning, &M::IsRunnable,
                 &M::SleepAITime, &M::ClearAISleepTime, &M::SleepAutoBattle, &M::GetSleepAutoBattleState,
                 &M::CheckInterrupts, &M::OnEntityDisappear, &M::ShowAutoTip, &M::GetBehaviorTree,
                 &M::OnEnterGame, &M::OnLeaveGame, &M::OnSceneFinished, &M::OnSceneUnloaded,
                 &M::OnSceneLoaded>()
        .TakesNil();
}

namespace {

using Record = const VoskStaticDataQuestEle*;
using Step = TraceQuest::QuestStep;

// Turns the manager's borrowed pointer into shared ownership, so a script that keeps the quest can
// go on reading it after ClearCurTraceQuest has dropped the manager's own reference.
// shared_from_this requires that a shared_ptr already owns the object; the manager meets this by
// creating its quests with make_shared. Null gives an empty pointer.
std::shared_ptr<TraceQuest> Shared(TraceQuest* quest) {
    return quest ? quest->shared_from_this() : nullptr;
}

// Splits the manager's optional result into a flag and a vector for the scripts. Failure returns
// false with zero3, so the caller must look at the flag before using the place. For example "5;10"
// has two pieces where three are needed, and gives false.
std::tuple<bool, engine::Vec3> GetToDoPositionDest(const QuestManager& quests,
                                                   std::optional<std::string_view> questDestStr) {
    const auto position = quests.GetToDoPositionDest(questDestStr.value_or(""));
    return {position.has_value(), position.value_or(engine::zero3)};
}

}  // namespace

// Registers TraceQuest as a class that scripts can create, then the QuestManager singleton.
// Lambdas stand where a C++ signature needs adapting: raw pointers become shared ones, and
// optional arguments get a default before the method is called.
void BindQuests(Binder& binder) {
    using Q = TraceQuest;
    binder.Class<Q>("TraceQuest")
        .Factory([](Record record, Step step, int executiveStep) {
            // Creation must go through make_shared, because Shared later calls shared_from_this on
            // such objects, which throws for one that no shared_ptr owns.
            return std::make_shared<Q>(record, step, executiveStep);
        })
        .Fields<&Q::staticData, &Q::TraceQuestStep, &Q::ExecutiveStep>()
        .Methods<Overload<Record, Step, int>(&Q::InitTraceQuest), Overload<Step, int>(&Q::InitTraceQuest)>()
        .TakesNil();
    using M = QuestManager;
    auto manager = BindSingleton<M>(binder);
    // Both traced quests pass through Shared, since their getters return raw pointers that carry
    // no ownership. After TraceTrunkQuest the two properties yield the same object.
    manager.Property("CurTraceQuest", [](const M& self) { return Shared(self.CurTraceQuest()); })
        .Property("CurrentTrunkTrackQuest",
                  [](const M& self) { return Shared(self.CurrentTrunkTrackQuest()); })
        .Property<&M::ActiveQuestMap, &M::SetActiveQuestMap>()
        .Method("GetToDoPositionDest", &GetToDoPositionDest)
        .Method("GetToDoPositionDestScene",
                [](const M& self, std::optional<std::string_view> positionStr) {
                    // The method takes a plain view, so an absent argument has to be replaced
                    // before the call.
                    return self.GetToDoPositionDestScene(positionStr.value_or(""));
                })
        .Method("IsUnderQuest",
                [](const M& self, bool showCondition, const std::optional<std::vector<int>>& quests) {
                    // An absent list counts as an empty one. No quest in it can be active, so the
                    // answer then equals showCondition: true gives true and false gives false. The
                    // lambda also fixes the template's Ids type to a vector.
                    return self.IsUnderQuest(showCondition, quests.value_or(std::vector<int>()));
                })
        .Method("HasQuestOnGoing",
                [](const M& self, const std::vector<int>& quests) { return self.HasQuestOnGoing(quests); })
        .Methods<&M::InitCurTraceQuest, &M::ClearCurTraceQuest, &M::GetCurTraceQuestId,
                 &M::UpdateCurrentTrunkTrackQuest, &M::TraceTrunkQuest, &M::IsInActiveQuestMap,
                 &M::CanBreakAutoQuestAI, &M::CheckTargetIdIsInActiveQuestTodo, &M::GetNpcQuestAction,
                 &M::UpdateQuests, &M::AddQuestHandleDoodad, &M::ReduceQuestHandleDoodad,
                 &M::IsQuestHandleDoodad, &M::ShowQuestPointEffect, &M::HideQuestPointEffect,
                 &M::PushHangUpAIQuestList, &M::RemoveHangUpAIQuestList, &M::ClearHangUpAIQuestList,
                 &M::GetHangUpAIQuest>()
        .TakesNil();
    // These let scripts drive the game flow of the quests. Of the five, OnLeaveGame is the one
    // with work to do: it hides the mark and drops both traced quests.
    manager.Methods<&M::OnEnterGame, &M::OnLeaveGame, &M::OnSceneFinished, &M::OnSceneUnloaded,
                    &M::OnSceneLoaded>();
}

// Registers the team records with constructors, so that scripts can build and fill them, and then
// the two singletons that deal with the team and with role information.
void BindTeam(Binder& binder) {
    using D = TeamMemberDynamicInfo;
    binder.Class<D>("TeamMemberDynamicInfo")
        .Constructor<>()
        .Fields<&D::role_id, &D::role_hp, &D::role_max_hp, &D::scene_template_id, &D::x, &D::y, &D::is_online,
                &D::scene_id>();
    binder.Class<TeamMemberInfo>("TeamMemberInfo")
        .Constructor<>()
        .Fields<&TeamMemberInfo::role_id, &TeamMemberInfo::guild_id, &TeamMemberInfo::dynamicInfo>();
    using M = TeamManager;
    // The leader's last target and attack time are exposed as properties, while changes to the
    // leader go through the Sync methods and ClearLeaderInfo.
    BindSingleton<M>(binder)
        .Properties<&M::LeaderLastTarget, &M::LeaderLastAttackTime>()
        .Methods<&M::SyncLeaderId, &M::SyncLeaderInfo, &M::GetLeaderId, &M::GetLeaderSceneId,
                 &M::GetLeaderSceneSubId, &M::GetIsLeaderOnline, &M::GetLeaderPos, &M::IsTeamLeaderAvailable,
                 &M::ClearLeaderInfo, &M::SyncLeaderTarget, &M::IsTeammember, &M::OnTeamAddMember,
                 &M::OnTeamRemoveMember, &M::OnTeamLeave, &M::OnTeamMemberRawDynamicInfo,
                 &M::OnTeamMemberDynamicInfo, &M::GetTeamMemberInfoDic, &M::CheckSameGuild,
                 &M::SyncTeamMemberGuild>();
    using R = RoleInfo;
    binder.Class<R>("RoleInfo")
        .Constructor<>()
        .Fields<&R::roleId, &R::roleName, &R::roleClass, &R::roleFace, &R::roleHair, &R::roleLevel,
                &R::wingLevel>();
    BindSingleton<RoleInfoManager>(binder)
        .Fields<&RoleInfoManager::roleList>()
        .Methods<&RoleInfoManager::AddRole, &RoleInfoManager::ClearList>();
}

void BindItems(Binder& binder) {
    using M = ItemManager;
    // PickItem and SetDropType do real work here. AddDropItemToQueue ignores its argument,
    // CheckIsGift answers true for any id, and the five flow handlers have empty bodies, so
    // scripts may call them without effect. Update is not bound.
    BindSingleton<M>(binder)
        .Fields<&M::isAutoPick, &M::detectRadius>()
        .Methods<&M::PickItem, &M::AddDropItemToQueue, &M::SetDropType, &M::CheckIsGift, &M::OnEnterGame,
                 &M::OnLeaveGame, &M::OnSceneFinished, &M::OnSceneUnloaded, &M::OnSceneLoaded>()
        .TakesNil()
        .StaticMethod("GetItemTypeWithId", &GetItemTypeWithId)
        .StaticMethod("FinItemByType", &FinItemByType)
        .StaticMethod("GetItemDataWithId", [](int id) -> const VoskStaticData* {
            // The tables may not be there yet, so the pointer is tested before it is dereferenced,
            // and a script gets null instead. Otherwise the id is used twice: first to find the
            // item's type, then to find its row among the items of that type.
            const VoskStaticDataCenter* tables = game::Data();
            return tables ? FinItemByType(*tables, GetItemTypeWithId(id), id) : nullptr;
        });
}
