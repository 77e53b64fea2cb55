/*
 * Runs an actor's commands one after another. PushCommand only marks the older ones and queues the
 * new one; the next UpdateCommand ends what is discarded, starts the oldest command left and
 * updates it. Every way out of the queue or the active slot goes through Release, which waits
 * while a command's hook is on the stack. Code that drops a command must also clear latestCommand
 * if it points there, since the state queries follow that pointer.
 */
#include "entity/components/command_com.h"

#include "combat/skills/skill_move_commands.h"
#include "combat/timeline/skill_timeline_request.h"
#include "engine/base/guard.h"
#include "entity/commands/die_command.h"
#include "entity/commands/move_active_command.h"
#include "entity/commands/move_passive_command.h"
#include "entity/model/entity.h"
#include "entity/proxies/entity_proxy.h"

namespace {

template <class T>
bool IsExactly(const Command* command) {
    // Compares the dynamic type, so a class derived from T doesn't count, which dynamic_cast would
    // let through. Null gives false.
    return command && typeid(*command) == typeid(T);
}

// Picks the flag to set: this class acts on Discarded alone, while NeedDiscard leaves a blocking
// command running until it lets itself be ended.
void GiveWay(Command& command) {
    (command.IsBlocking() ? command.NeedDiscard : command.Discarded) = true;
}

const SkillXContext* CastOf(const SkillCommand* command) {
    return command && command->data ? command->data->SkillContex() : nullptr;
}

// Counts a call that is under way, also when it ends with an exception.
class UnderWay {
  public:
    explicit UnderWay(int& count) : count_(count) { ++count_; }
    ~UnderWay() { --count_; }
    UnderWay(const UnderWay&) = delete;

  private:
    int& count_;
};

}  // namespace

// An actor is reset without its commands being told; what they hold goes back all the same.
void CommandCom::OnResetImp() {
    // The queue is emptied before the loop, so an OnDeconstruct that pushes or clears commands
    // can't disturb the iteration.
    for (Command* command : std::exchange(cmdQueue, {})) Release(command);
    latestCommand = nullptr;
    Command* running = std::exchange(activeCommand, nullptr);
    if (!running) return;
    if (EntityProxy* proxy = Entity->EntityProxy()) proxy->SetRunningCommand(nullptr);
    Release(running);
}

void CommandCom::Release(Command* command) {
    // At a depth above 0 a hook is still executing, perhaps one of this very command, and
    // recycling it would pull the object from under its caller. It is parked instead, and
    // UpdateCommand gives it back at depth 0.
    if (depth_ > 0) {
        released_.push_back(command);
        return;
    }
    command->OnDeconstruct();
    command->RecycleMe();
}

void CommandCom::PushCommand(Command* cmd) {
    // Marking comes before the push, so the new command isn't told to give way to itself. With A
    // running and B waiting, neither of them blocking, pushing C discards both: the next update
    // ends A, drops B unstarted and starts C.
    if (activeCommand) GiveWay(*activeCommand);
    for (Command* command : cmdQueue) GiveWay(*command);
    cmdQueue.push_back(cmd);
    latestCommand = cmd;
}

Command* CommandCom::PopCommand() {
    while (!cmdQueue.empty()) {
        Command* command = cmdQueue.front();
        cmdQueue.erase(cmdQueue.begin());
        // Discarded commands in the queue are released without OnStart or OnFinished.
        if (!command->Discarded) return command;
        // Otherwise the state queries would read a command that has been given back.
        if (latestCommand == command) latestCommand = nullptr;
        Release(command);
    }
    return nullptr;
}

bool CommandCom::UpdateCommand(::Entity* actor) {
    const bool stopped = RunCommands(actor);
    // An update called from within a hook still sees a depth above 0 and leaves this to the
    // outermost one. Each command is taken out before its release, because OnDeconstruct may call
    // back into this component.
    while (depth_ == 0 && !released_.empty()) {
        Command* command = released_.front();
        released_.erase(released_.begin());
        Release(command);
    }
    return stopped;
}

bool CommandCom::RunCommands(::Entity* actor) {
    // Held for the whole loop, so whatever is released in it stays allocated until the loop has
    // returned.
    const UnderWay update(depth_);
    bool stopped = false;
    for (;;) {
        // Runs until a command wants another frame or the queue is empty. One call can therefore
        // end a command, start the next and update it, without an idle frame between them.
        if (activeCommand && activeCommand->Discarded) {
            Stop(actor, false, nullptr);
            stopped = true;
        }
        if (!activeCommand) {
            Command* next = PopCommand();
            if (!next) return stopped;
            activeCommand = next;
            if (EntityProxy* proxy = actor->EntityProxy()) proxy->SetRunningCommand(next);
            next->OnStart(actor);
        }
        // Any call above may have stopped it, or the whole queue.
        Command* running = activeCommand;
        // OnStart may have stopped the new command; the next turn then looks for another.
        if (!running) continue;
        if (running->Discarded) continue;
        const bool finished = running->IsFinishedOnUpdate(actor);
        // The update hook may have stopped or replaced the command, and then its result no longer
        // matters. Comparing pointers is enough: the old command isn't recycled before the loop
        // ends, so a new one can't have its address.
        if (running != activeCommand) continue;
        if (!finished) return stopped;
        // A finished command takes the same way out as a discarded one: the next turn stops it,
        // and the result becomes true.
        running->Discarded = true;
    }
}

void CommandCom::Stop(::Entity* actor, bool force, const float* delay) {
    // Cleared before OnFinished is called, so a hook that stops the current command again finds
    // none and the command isn't ended twice.
    Command* command = std::exchange(activeCommand, nullptr);
    if (!command) return;
    if (latestCommand == command) latestCommand = nullptr;
    if (EntityProxy* proxy = actor->EntityProxy()) proxy->SetRunningCommand(nullptr);
    engine::CallGuarded("The end of a command", [&] {
        // This count ends before the Release below. A stop from outside any hook thus gives the
        // command back at once, while one during an update still parks it.
        const UnderWay end(depth_);
        // A null delay picks the overload of OnFinished that takes none.
        delay ? command->OnFinished(actor, force, *delay) : command->OnFinished(actor, force);
    });
    Release(command);
}

void CommandCom::StopCurrentCommand(::Entity* actor, bool force) {
    Stop(actor, force, nullptr);
}

void CommandCom::StopCurrentCommand(::Entity* actor, bool force, float delay) {
    Stop(actor, force, &delay);
}

// Also those that the end of the running one pushes.
void CommandCom::StopAllCommands(::Entity* actor, bool force) {
    Stop(actor, force, nullptr);
    latestCommand = nullptr;
    // Waiting commands were never started here, so they get no OnFinished.
    for (Command* command : std::exchange(cmdQueue, {})) Release(command);
}

// --- What the server tells

std::vector<Command*> CommandCom::NewestFirst() const {
    // Pushes go to the back, so the queue is read in reverse and the running command, the oldest,
    // comes last: A running with B and C waiting gives C, B, A. It is a copy, so a hook that
    // pushes can't invalidate a caller's loop.
    std::vector<Command*> all(cmdQueue.rbegin(), cmdQueue.rend());
    if (activeCommand) all.push_back(activeCommand);
    return all;
}

SkillCommand* CommandCom::LatestSkill() const {
    for (Command* command : NewestFirst()) {
        if (auto* skill = dynamic_cast<SkillCommand*>(command)) return skill;
    }
    return nullptr;
}

bool CommandCom::GoTo(const ServerMove& move) {
    // Only the latest command is asked to take the move; when it refuses or there is none, the
    // caller has to push a command.
    const bool isTaken = latestCommand && latestCommand->GoTo(move);
    // A walk that still runs before it is over where this one begins.
    auto* walk = dynamic_cast<MovePassiveCommand*>(activeCommand);
    if (walk && walk != latestCommand && !walk->IsEnding()) walk->SetFinishPos(move.src, -1);
    return isTaken;
}

// It is for the last walk and for all that waits behind it.
void CommandCom::SetFinishPos(engine::Vec3 pos, int angle) {
    for (Command* command : NewestFirst()) {
        command->SetFinishPos(pos, angle);
        // Whatever is older than this walk keeps its own end. If there is no such walk, every
        // command is told.
        if (IsExactly<MovePassiveCommand>(command)) return;
    }
}

void CommandCom::RefreshAttribute(::Entity* actor) {
    for (Command* command : NewestFirst()) command->RefreshAttribute(actor);
}

bool CommandCom::SyncAttackDamage(uint32_t series_id, DamageInfo* damage, bool ignoreSeriesId) {
    const auto isOfSeries = [&](const SkillCommand* skill) {
        const SkillXContext* cast = CastOf(skill);
        return cast && cast->SeriesId() == series_id;
    };
    auto* running = dynamic_cast<SkillCommand*>(activeCommand);
    // ignoreSeriesId helps only the running skill; a waiting one must match the series. The first
    // match decides, even if it returns false.
    if (running && (ignoreSeriesId || isOfSeries(running))) return running->SyncAttackDamage(damage);
    for (Command* command : cmdQueue) {
        auto* skill = dynamic_cast<SkillCommand*>(command);
        if (isOfSeries(skill)) return skill->SyncAttackDamage(damage);
    }
    return false;
}

// --- What the actor is about

bool CommandCom::IsActiveMoving() const {
    return IsExactly<MoveActiveCommand>(latestCommand);
}
bool CommandCom::IsPassiveMoving() const {
    return IsExactly<MovePassiveCommand>(latestCommand);
}
bool CommandCom::IsAttacking() const {
    // True for any skill command, also for the hit reactions that IsHurting tells apart by their
    // genre.
    return dynamic_cast<const SkillCommand*>(latestCommand);
}
bool CommandCom::IsActiveMoveAttacking() const {
    return IsExactly<SkillMoveActiveCommand>(latestCommand);
}
bool CommandCom::IsPassiveMoveAttacking() const {
    return IsExactly<SkillMovePassiveCommand>(latestCommand);
}
bool CommandCom::IsCommandBlocking() const {
    return latestCommand && latestCommand->IsBlocking();
}
bool CommandCom::IsPreparing() const {
    const auto* skill = dynamic_cast<const SkillCommand*>(latestCommand);
    return skill && skill->GetActionGenre() == ActionGenre::Prepare;
}
bool CommandCom::IsCasting() const {
    const auto* skill = dynamic_cast<const SkillCommand*>(latestCommand);
    return skill &&
           (skill->GetActionGenre() == ActionGenre::Prepare || skill->GetActionGenre() == ActionGenre::Guide);
}
bool CommandCom::IsNormalAttack() const {
    const auto* skill = dynamic_cast<const SkillCommand*>(latestCommand);
    return skill && skill->IsNormalAttack();
}
bool CommandCom::IsHurting() const {
    const auto* skill = dynamic_cast<const SkillCommand*>(latestCommand);
    return skill &&
           (skill->GetActionGenre() == ActionGenre::Hit || skill->GetActionGenre() == ActionGenre::HitBadly);
}
bool CommandCom::IsCollecting() const {
    // Looks at the running command, unlike the queries around it, so one pushed since doesn't hide
    // the collecting.
    const SkillXContext* cast = CastOf(dynamic_cast<const SkillCommand*>(activeCommand));
    return cast && cast->SpellId() == 0;
}
bool CommandCom::IsDying() const {
    return IsExactly<DieCommand>(latestCommand);
}
