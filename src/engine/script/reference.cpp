/*
 * Writes what scripts may call as two texts side by side, a Markdown guide and annotated Lua
 * stubs. MakeReference runs the bindings on a Binder and hands what they registered to one Writer,
 * whose Add methods append to both texts at once, so the order of those calls is the order of the
 * output. Kinds travel as plain words such as "list of number": the guide shows them as they are,
 * and Annotated turns them into the stubs' notation. The Writer remembers which names already have
 * a table, so that outer tables and enumerations aren't written twice.
 */
#include "engine/script/reference.h"

#include <deque>
#include <regex>
#include <set>

#include "engine/script/binder.h"
#include "engine/script/prelude.h"

namespace engine::script {

namespace {

// Lists recurse into their element, so a list of lists of numbers becomes "list of list of
// number". The words have to stay those that Annotated looks for. A type without a name ends as
// "object", which the stubs show as "any".
std::string KindOf(const ValueType& type) {
    switch (type.kind) {
        case ValueKind::Bool:
            return "boolean";
        case ValueKind::Text:
            return "string";
        case ValueKind::Vec2:
            return VectorName(VectorKind::Vector2);
        case ValueKind::Vec3:
            return VectorName(VectorKind::Vector3);
        case ValueKind::Vec4:
            return VectorName(VectorKind::Vector4);
        case ValueKind::Quat:
            return VectorName(VectorKind::Quaternion);
        case ValueKind::Color:
            return VectorName(VectorKind::Color);
        case ValueKind::List:
            return "list of " + KindOf(*type.element());
        case ValueKind::Record:
        case ValueKind::Link:
        case ValueKind::Object:
        case ValueKind::Asset: {
            const TypeInfo* of = type.type ? type.type() : nullptr;
            return of && !of->name.empty() ? of->name : "object";
        }
        case ValueKind::Enum:
            if (type.enumeration) return std::string(type.enumeration()->name);
            return "number";
        default:
            return "number";
    }
}

// A kind as the annotations write it: "list of Text or nil" is "list<Text>?".
std::string Annotated(std::string kind) {
    // The ending has to be taken off before the beginning is looked at. The other way round, "list
    // of Text or nil" would become "list<Text?>", a list with holes, instead of a list that may be
    // missing.
    if (kind.ends_with(" or nil")) return Annotated(kind.substr(0, kind.size() - 7)) + "?";
    if (kind.starts_with("list of ")) return "list<" + Annotated(kind.substr(8)) + ">";
    if (kind == "any value" || kind == "object" || kind == "...") return "any";
    if (kind == "class") return "table|string";
    return kind;
}

struct Parameter {
    std::string kind;
    bool mayBeLeftOut;
};

// For a method the first argument is the object itself, which the caller writes before the name,
// so the list starts at index 1. The index still counts it, as form.needed does: with three
// arguments of which two are needed, index 1 must be given and index 2 may be left out.
std::vector<Parameter> ParametersOf(const BoundFunction& form, bool isMethod) {
    std::vector<Parameter> list;
    for (size_t i = isMethod; i < form.arguments.size(); ++i) {
        const ArgumentKind& argument = form.arguments[i];
        const bool mayBeNil = i >= form.needed || (argument.refusesNil && form.takesNil);
        // Open arguments may be empty anyway, so "..." gets no question mark.
        list.push_back({argument.name(), mayBeNil && argument.name() != "..."});
    }
    return list;
}

std::string Join(const std::vector<std::string>& parts) {
    std::string text;
    for (const std::string& part : parts) text += (text.empty() ? "" : ", ") + part;
    return text;
}

std::vector<std::string> ResultsOf(const BoundFunction& form) {
    std::vector<std::string> results;
    for (const NameFunction name : form.results) results.push_back(name());
    return results;
}

class Writer {
  public:
    void AddClass(const ClassBinding& binding);
    void AddEnum(const std::string& name, const std::vector<std::pair<std::string, int64_t>>& members);
    void AddFunction(const Member& member) { AddCall(member.name, member, false); }
    void AddPrelude();

    ScriptReference result;

  private:
    void AddCall(const std::string& name, const Member& member, bool isMethod);
    // limit: what a script can't do with it, such as ", read-only".
    void AddValue(const std::string& name, const std::string& kind, std::string_view limit, bool classWide);
    // The tables around a dotted name.
    void Open(const std::string& name);

    std::string fields_;  // of the class at hand, as annotations
    // Names that have a table in the stubs by now: outer tables, classes and enumerations.
    std::set<std::string> open_;
};

// For "Game.UI.Panel" this writes "Game = Game or {}" and "Game.UI = Game.UI or {}", each at most
// once. The last part is left to the caller, and a name without a dot writes nothing.
void Writer::Open(const std::string& name) {
    for (size_t dot = name.find('.'); dot != std::string::npos; dot = name.find('.', dot + 1)) {
        const std::string outer = name.substr(0, dot);
        if (open_.insert(outer).second) result.stubs += outer + " = " + outer + " or {}\n";
    }
}

// The forms of a function hang together by next. Each gets a line of its own in the guide, but Lua
// can declare the function only once: the first form becomes the declaration and the others become
// overload annotations above it. A form that takes a number and an optional Text is "(number,
// Text?)" in the guide, and "a1" and "a2?" in the stubs.
void Writer::AddCall(const std::string& name, const Member& member, bool isMethod) {
    std::string overloads, first;
    for (const BoundFunction* form = member.call; form; form = form->next) {
        std::vector<std::string> shown, names, annotated;
        std::string annotations;
        int number = 0;
        for (const Parameter& parameter : ParametersOf(*form, isMethod)) {
            const bool isOpen = parameter.kind == "...";
            // Bindings know the kinds of their arguments but not their names, so they are
            // numbered. The open ones have to keep "...", and use up no number.
            const std::string own = isOpen ? "..." : "a" + std::to_string(++number);
            const std::string optional = parameter.mayBeLeftOut ? "?" : "";
            shown.push_back(parameter.kind + optional);
            names.push_back(own);
            annotated.push_back(own + optional + ": " + Annotated(parameter.kind));
            annotations += "---@param " + own + optional + " " + Annotated(parameter.kind) + "\n";
        }
        const std::vector<std::string> results = ResultsOf(*form);
        std::vector<std::string> returned;
        for (const std::string& kind : results) returned.push_back(Annotated(kind));
        result.guide +=
            "    " + name + "(" + Join(shown) + ")" + (results.empty() ? "" : " -> " + Join(results)) + "\n";
        if (form == member.call) {
            first = annotations + (returned.empty() ? "" : "---@return " + Join(returned) + "\n") +
                    "function " + name + "(" + Join(names) + ") end\n";
        } else {
            // An overload is written as a plain function type, which implies no object, so a
            // method's has to name self as its first parameter.
            if (isMethod) annotated.insert(annotated.begin(), "self: " + member.owner->name);
            overloads += "---@overload fun(" + Join(annotated) + ")" +
                         (returned.empty() ? "" : ": " + Join(returned)) + "\n";
        }
    }
    result.stubs += overloads + first;
}

// The guide gets its line at once. The annotation waits in fields_, because field lines must stand
// right below the class line, which AddClass writes only when all values are known.
void Writer::AddValue(const std::string& name, const std::string& kind, std::string_view limit,
                      bool classWide) {
    result.guide +=
        "    " + name + ": " + kind + std::string(limit) + (classWide ? ", of the class" : "") + "\n";
    fields_ += "---@field " + name + " " + Annotated(kind) + "\n";
}

// Values come first, from the type's fields and then from bound getters and setters; after them
// the stubs' table, the constructor and the functions. The functions have to follow the table,
// since each is declared as a part of it.
void Writer::AddClass(const ClassBinding& binding) {
    const std::string base = binding.base ? binding.base->name : "";
    result.guide += "\n## " + binding.name + "\n\n" + (base.empty() ? "" : "Is a " + base + ".\n\n");
    fields_.clear();
    std::set<std::string_view> described;
    if (binding.type) {
        for (const FieldInfo& field : binding.type->fields) {
            // A getter of the same name that tells its result takes the field's place. The field
            // is left out here and not noted in described, so the loop over the members writes it
            // with the getter's kind.
            const auto own = binding.members.find(field.name);
            if (own != binding.members.end() && own->second.get && !own->second.get->results.empty())
                continue;
            // A bound setter makes a field writable even where its flag or the whole class says
            // read-only.
            const bool hasSetter = own != binding.members.end() && own->second.set;
            const bool isReadOnly = (field.flags & fieldReadOnly) || binding.IsReadOnly();
            AddValue(std::string(field.name), KindOf(*field.type),
                     isReadOnly && !hasSetter ? ", read-only" : "", false);
            described.insert(field.name);
        }
    }
    // Sorted by name, so that the text doesn't depend on the order in which the binding keeps its
    // members.
    std::map<std::string_view, const Member*> own, ofClass;
    for (const auto& [name, member] : binding.members) own.emplace(name, &member);
    for (const auto& [name, member] : binding.classMembers) ofClass.emplace(name, &member);
    for (const auto* members : {&own, &ofClass}) {
        for (const auto& [name, member] : *members) {
            if (described.contains(name)) continue;
            if (member->get) {
                const std::vector<std::string> kinds = ResultsOf(*member->get);
                AddValue(std::string(name), kinds.empty() ? "any value" : kinds[0],
                         member->set ? "" : ", read-only", member->classWide);
            } else if (member->set) {
                // The value to be set is the setter's last argument, whether or not an object
                // stands before it.
                AddValue(std::string(name), member->set->arguments.back().name(), ", write-only",
                         member->classWide);
            }
        }
    }
    Open(binding.name);
    // Noted so that a class or enumeration inside this one doesn't open its table again, and an
    // enumeration of the same name is passed over.
    open_.insert(binding.name);
    result.stubs += "\n---@class " + binding.name + (base.empty() ? "" : ": " + base) + "\n" + fields_ +
                    binding.name + " = " + binding.name + " or {}\n";
    if (binding.constructor.call) {
        AddCall(binding.name, binding.constructor, false);
        // AddCall has just declared the constructor as "function Fight(", which would put a
        // function in the place of the class's table. The last such text is the one just added;
        // its "function " (9 characters) and the name are replaced, which gives "function
        // Fight.__call(".
        const size_t at = result.stubs.rfind("function " + binding.name + "(");
        result.stubs.replace(at, 9 + binding.name.size(), "function " + binding.name + ".__call");
    }
    for (const auto* members : {&own, &ofClass}) {
        for (const auto& [name, member] : *members) {
            if (member->call && name != callName) AddCall(member->DisplayName(), *member, !member->classWide);
        }
    }
}

void Writer::AddEnum(const std::string& name, const std::vector<std::pair<std::string, int64_t>>& members) {
    // An enumeration whose name already has a table is left out of both texts. Its own name is
    // entered before Open, which looks after the outer names only.
    if (!open_.insert(name).second) return;
    Open(name);
    result.guide += "\n## " + name + "\n\n";
    result.stubs += "\n---@enum " + name + "\n" + name + " = {\n";
    for (const auto& [member, value] : members) {
        result.guide += "    " + member + " = " + std::to_string(value) + "\n";
        result.stubs += "    " + member + " = " + std::to_string(value) + ",\n";
    }
    result.stubs += "}\n";
}

// The functions that are written in Lua, with the comment above each.
void Writer::AddPrelude() {
    // Both patterns must match a whole line from its first character, so indented and local
    // functions are passed over. "V = Class(function(_, x, y)" followed by anything gives the name
    // "V" and the parts "x, y".
    static const std::regex function("function (\\w+)\\((.*?)\\).*"),
        plainValue("(\\w+) = Class\\(function\\(_, (.*?)\\).*");
    std::istringstream lines{std::string(preludeText)};
    std::string comment;
    for (std::string line; std::getline(lines, line);) {
        std::smatch found;
        // Comment lines pile up until the function below takes them. Lines that end in dashes are
        // headings and count as any other line: they drop what was gathered, as an empty line
        // does. So a comment only counts if it stands directly above.
        if (line.starts_with("-- ") && !line.ends_with("---")) {
            comment += line + "\n";
            continue;
        }
        if (std::regex_match(line, found, function)) {
            result.stubs += "\n" + comment + "function " + found.str(1) + "(" + found.str(2) + ") end\n";
            result.guide += "    " + found.str(1) + "(" + found.str(2) + ")\n";
        } else if (std::regex_match(line, found, plainValue)) {
            result.stubs += "\n---@class " + found.str(1) + "\n";
            std::istringstream parts(found.str(2));
            // Splits "x, y, z" at the commas and skips the blank after each, so the fields are
            // "x", "y" and "z".
            for (std::string part; std::getline(parts >> std::ws, part, ',');) {
                result.stubs += "---@field " + part + " number\n";
            }
            result.stubs +=
                "---@overload fun(" + found.str(2) + "): " + found.str(1) + "\n" + found.str(1) + " = {}\n";
            result.guide += "    " + found.str(1) + "(" + found.str(2) + ")\n";
        }
        comment.clear();
    }
}

}  // namespace

ScriptReference MakeReference(const std::vector<BindFunction>& bindings) {
    Writer writer;
    writer.result.guide =
        "# What scripts may call\n\nWritten by the build. The guide tells how to use it. `?` marks what may "
        "be left out or nil.\n\n## Functions\n\n";
    // The annotations refer to list<T>, so the stubs have to declare it themselves, as they do for
    // event and map.
    writer.result.stubs =
        "---@meta\n-- What scripts may call, for editors. Written by the build.\n\n"
        "---@class list<T>: { [integer]: T, Count: integer }\n---@class event\n"
        "---@class map: { [any]: any, Count: integer }\n";
    // The prelude's functions and the bound ones share the heading "Functions" that was just
    // written, so both must come before the first class opens a heading of its own.
    writer.AddPrelude();
    // What it binds lasts as long as the program, so it has to be kept, too.
    static auto& kept = *new std::deque<Binder>;
    Binder& all = kept.emplace_back();
    for (const BindFunction bind : bindings) bind(all);
    for (const Member& member : all.functions_) writer.AddFunction(member);
    // Sorting also puts an outer class before those inside it, "Game" before "Game.Fight", so that
    // Open finds its table already there. Of two classes with one name the first stays.
    std::map<std::string_view, const ClassBinding*> classes;
    for (const ClassBinding* binding : all.classes_) classes.emplace(binding->name, binding);
    for (const auto& [name, binding] : classes) writer.AddClass(*binding);
    for (const Binder::EnumTable& list : all.enums_) writer.AddEnum(list.name, list.members);
    // The result is a member of a local object, which a plain return would copy; hence the
    // explicit move.
    return std::move(writer.result);
}

}  // namespace engine::script
