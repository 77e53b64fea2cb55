// Entities, their flags and their commands, without a scene.

#include "entity/model/entity.h"

#include <gtest/gtest.h>

#include "appearance/animation/animator_helper_com.h"
#include "entity/components/command_com.h"
#include "entity/components/operation_com.h"

namespace {

// The three pointers outlive a use: OnResetImp adds a component only while its pointer is still
// null, so a creature that comes back from the pool has the same three, and tests can compare them
// by address.
struct Creature : Entity {
    CommandCom* commands = nullptr;
    OperationCom* flags = nullptr;
    AnimatorHelperCom* animations = nullptr;
    void OnResetImp() override {
        Entity::OnResetImp();
        if (!commands) commands = AddCom<CommandCom>();
        if (!flags) flags = AddCom<OperationCom>();
        if (!animations) animations = AddCom<AnimatorHelperCom>();
    }
};

Creature* Spawn() {
    return SelfRecycleObjectPool<Creature>::Instance()->SpawnObject();
}

// Writes down what happens to it.
struct Step : Command {
    std::string name;
    std::string* log = nullptr;
    int updates = 0;  // until it is over
    std::function<void(Entity*)> atTheEnd;

    // Counts down before it compares, so 0 ends the command at its first update, while 9 lasts
    // through nine updates and ends at the tenth.
    bool IsFinishedOnUpdate(Entity*) override { return --updates < 0; }
    void OnStart(Entity*) override { *log += "+" + name; }
    using Command::OnFinished;
    // Logs before it runs atTheEnd, so the end is on record even when that function throws.
    void OnFinished(Entity* entity, bool) override {
        *log += "-" + name;
        if (atTheEnd) atTheEnd(entity);
    }
};

// Steps come from a pool and may carry values of an earlier use, so each field is set again; an
// old atTheEnd would otherwise run in the wrong test. The log is only pointed to and has to
// outlive the step. Commands start in UpdateCommand, not here, so a caller can still set atTheEnd
// on the returned step.
Step* Push(Creature& creature, std::string name, std::string& log, int updates) {
    Step* step = SelfRecycleObjectPool<Step>::Instance()->SpawnObject();
    step->name = std::move(name);
    step->log = &log;
    step->updates = updates;
    step->atTheEnd = {};
    creature.commands->PushCommand(step);
    return step;
}

TEST(CommandComTest, ANewCommandEndsThoseThatDontBlock) {
    Creature* creature = Spawn();
    std::string log;
    Push(*creature, "a", log, 9);
    EXPECT_FALSE(creature->commands->UpdateCommand(creature));
    Push(*creature, "b", log, 9);
    Push(*creature, "c", log, 0);
    // The new command finishes in the very update that starts it, as its count goes from 0 to -1.
    // "b" was replaced before any update, so it logs neither a start nor an end.
    EXPECT_TRUE(creature->commands->UpdateCommand(creature));
    EXPECT_EQ(log, "+a-a+c-c");
    EXPECT_TRUE(creature->commands->IsIdle());
    creature->RecycleMe();
}

TEST(CommandComTest, StoppingAllLeavesNothingThatAnEndHasPushed) {
    Creature* creature = Spawn();
    std::string log;
    // Pushes while StopAllCommands is still at work, which is when a new command could slip in
    // behind the clearing.
    Push(*creature, "a", log, 9)->atTheEnd = [&](Entity*) { Push(*creature, "late", log, 9); };
    creature->commands->UpdateCommand(creature);
    creature->commands->StopAllCommands(creature, true);
    EXPECT_TRUE(creature->commands->IsIdle());
    // A "late" that had survived would start here and add "+late" to the log.
    creature->commands->UpdateCommand(creature);
    EXPECT_EQ(log, "+a-a");
    creature->RecycleMe();
}

TEST(CommandComTest, AFailingEndHoldsNobodyUp) {
    Creature* creature = Spawn();
    std::string log;
    Push(*creature, "a", log, 0)->atTheEnd = [](Entity*) { throw std::runtime_error("on purpose"); };
    creature->commands->UpdateCommand(creature);
    Push(*creature, "b", log, 0);
    // "b" can only run if the exception stayed inside the update before and "a" left the queue all
    // the same.
    creature->commands->UpdateCommand(creature);
    EXPECT_EQ(log, "+a-a+b-b");
    creature->RecycleMe();
}

// Captured creatures stay in the world for a while after they were deleted.
TEST(EntityTest, FlagsThatCameAfterTheDeleteDontReachTheNextUse) {
    Creature* creature = Spawn();
    // Kept as a number, because the same object gets a new id at its next use.
    const int use = creature->EntityId();
    creature->OnDelete(1.0f);
    creature->flags->AddCtrlFlag(CHAR_CONTROL_FLAG::ccfStun, true);
    creature->animations->IsXPGState = true;
    creature->OnDelete(0.0f);
    creature->RecycleMe();
    // The checks below mean something only if the pool hands back the same object, so the test
    // stops here if it doesn't.
    ASSERT_EQ(Spawn(), creature);
    EXPECT_GT(creature->EntityId(), use);
    EXPECT_FALSE(creature->flags->CheckOperation(OperationType::NoMove));
    EXPECT_FALSE(creature->animations->IsXPGState);
    creature->RecycleMe();
}

// Its class goes on working with it, and so does the next use.
TEST(EntityTest, AComponentThatWasRemovedServesNobodyElse) {
    Creature* creature = Spawn();
    creature->flags->AddCtrlFlag(CHAR_CONTROL_FLAG::ccfStun, true);
    creature->RemoveCom(EntityComType::Operation);
    EXPECT_THROW(creature->GetCom(EntityComType::Operation), std::invalid_argument);
    EXPECT_FALSE(creature->flags->CheckOperation(OperationType::NoMove));
    Creature* other = Spawn();
    // Had the removed component gone back for others to take, this second creature could have got
    // it, and both would share their flags.
    EXPECT_NE(other->flags, creature->flags);
    other->RecycleMe();
    creature->RecycleMe();
    // Counts on the pool giving out first what came back last: creature was recycled after other,
    // so this is creature again, with its old component in place.
    EXPECT_EQ(Spawn()->GetCom(EntityComType::Operation), creature->flags);
    creature->RecycleMe();
}

TEST(OperationComTest, EachFlagCountsAndUnknownOnesAreIgnored) {
    Creature* creature = Spawn();
    OperationCom& flags = *creature->flags;
    flags.AddCtrlFlag(CHAR_CONTROL_FLAG::ccfStun, true);
    flags.AddCtrlFlag(CHAR_CONTROL_FLAG::ccfFear, true);
    flags.ReleaseCtrlFlag(CHAR_CONTROL_FLAG::ccfStun);
    EXPECT_TRUE(flags.CheckOperation(OperationType::NoMove));
    // Must neither push the stun count below zero nor use up the fear, which still forbids moving.
    flags.ReleaseCtrlFlag(CHAR_CONTROL_FLAG::ccfStun);  // never added
    EXPECT_TRUE(flags.CheckOperation(OperationType::NoMove));
    flags.ReleaseCtrlFlag(CHAR_CONTROL_FLAG::ccfFear);
    for (const int unknown : {-1, 98, 99}) flags.AddCtrlFlag(static_cast<CHAR_CONTROL_FLAG>(unknown), true);
    // Goes through every operation, so a count left over from stun or fear shows up as well as an
    // effect of the unknown numbers.
    for (int i = 0; i < static_cast<int>(OperationType::Count); ++i)
        EXPECT_FALSE(flags.CheckOperation(static_cast<OperationType>(i))) << i;
    creature->RecycleMe();
}

}  // namespace
