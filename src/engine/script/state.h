#pragma once
// One interpreter with its scripts. Making it gives the scripts their standard library, the native modules on
// demand and the per-frame lists and routines (a Looper drives those); Bind shows them C++ classes. A
// script's error leaves every call as ScriptError. Main thread only.
//
//     script::State state;
//     state.Bind(script::BindFound<EngineClasses>);  // binder.h
//     state.RunFile("Refactoring/Core/main");
//     state.FindFunction("Game.OnUpdate").Call(seconds);

#include "engine/script/handles.h"

namespace engine::script {

class Binder;
using BindFunction = void (*)(Binder& binder);

class State {
  public:
    State();
    ~State() { Dispose(); }
    State(const State&) = delete;
    State& operator=(const State&) = delete;

    // Shows the scripts what the function binds. The function itself runs once in a process, however many
    // states use it.
    void Bind(BindFunction bind);

    // A script by name, through FileLoader: "Game/Fight" or "Game/Fight.lua". It is read and compiled once
    // and runs anew each time; ForgetFile makes the next run, or require, read it again.
    template <class R = void>
    R RunFile(std::string_view name) {
        return LoadFile(name).template Call<R>();
    }
    Function LoadFile(std::string_view name);
    void ForgetFile(std::string_view name);

    template <class R = void>
    R RunText(std::string_view text, std::string_view chunkName) {
        return LoadText(text, chunkName).template Call<R>();
    }
    Function LoadText(std::string_view text, std::string_view chunkName);

    // By its path through global tables: "Game.Fight.OnDie". A missing one is logged and gives none, another
    // kind of value is a ScriptError.
    Function FindFunction(std::string_view path);
    Table Globals();
    Table NewTable();

    // Which functions are running, from the inmost one. It runs no script, so errors may carry it at any time.
    std::string Trace() const;

    void CollectGarbage();  // all of it
    // Ends the interpreter; handles into it do nothing from now on. Within a call from one of its scripts
    // this waits until that has returned.
    void Dispose();

    // What the Looper calls in each frame.
    enum Step { stepUpdate, stepLateUpdate, stepFixedUpdate, stepRoutines, stepCount };
    const Function& StepFunction(Step step) const { return steps_[step]; }

  private:
    void RunPrelude();
    Function TakeLoaded(bool isFunction);

    std::shared_ptr<Core> core_;
    std::array<Function, stepCount> steps_;
    HashMap<std::string, Function> found_;  // by path
};

}  // namespace engine::script
