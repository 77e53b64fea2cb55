#include "engine/script/protobuf_module.h"

#include <google/protobuf/compiler/parser.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/tokenizer.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <google/protobuf/wire_format.h>

#include "engine/base/console.h"
#include "engine/script/handles.h"

namespace pb = google::protobuf;

namespace engine::script {

namespace {

constexpr int deepest = 100;  // messages within messages, as the library limits them when it reads
// The library calls itself for each block within a block of a text, and for each message that another one leads to.
constexpr int mostBlocks = 1000;
constexpr size_t mostReached = 10000;

struct MessagePlan;

// What is needed of a field in each call, looked up once.
struct FieldPlan {
    const pb::FieldDescriptor* field;
    pb::FieldDescriptor::CppType type;
    int name;  // the registry's key of the name as a script text
    bool isMap, isRepeated, isAlwaysThere;
    MessagePlan* message = nullptr;  // of a message field
};

struct MessagePlan {
    const pb::Descriptor* descriptor;
    bool isAlwaysComplete;                 // it can't hold a required field
    std::unique_ptr<pb::Message> message;  // used again by every call
    std::vector<FieldPlan> fields;
    int places;  // the registry's key of a table from a field's name to its place in `fields`
};

// Puts the field in front of what an error inside of it says: "Game.Login.role.id: number expected".
template <class F>
void InField(const pb::FieldDescriptor* field, F&& run) {
    try {
        run();
    } catch (const WrongKind& error) {
        throw ScriptError(field->name() + ": " + std::string(error.Message()));
    } catch (const ScriptError& error) {
        throw ScriptError(field->name() + "." + std::string(error.Message()));
    }
}

struct NoErrors : pb::io::ErrorCollector {
    void AddError(int, int, const std::string&) override {}
};

void CheckBlocks(std::string_view text) {
    NoErrors errors;
    pb::io::ArrayInputStream input(text.data(), static_cast<int>(text.size()));
    pb::io::Tokenizer tokens(&input, &errors);
    for (int depth = 0; tokens.Next();) {
        const std::string& token = tokens.current().text;
        if (token == "{" && ++depth > mostBlocks) throw ScriptError("blocks are nested too deeply");
        if (token == "}" && depth > 0) --depth;
    }
}

// An option's value is a text of its own.
void CheckOptions(const pb::Message& message) {
    if (const auto* option = dynamic_cast<const pb::UninterpretedOption*>(&message)) {
        const auto opens = [](char c) { return c == '{' || c == '<'; };
        if (std::ranges::count_if(option->aggregate_value(), opens) > mostBlocks)
            throw ScriptError("an option is too long");
    }
    const pb::Reflection& reflection = *message.GetReflection();
    std::vector<const pb::FieldDescriptor*> fields;
    reflection.ListFields(message, &fields);
    for (const pb::FieldDescriptor* field : fields) {
        if (field->cpp_type() != pb::FieldDescriptor::CPPTYPE_MESSAGE) continue;
        if (!field->is_repeated()) {
            CheckOptions(reflection.GetMessage(message, field));
            continue;
        }
        for (int i = 0; i < reflection.FieldSize(message, field); ++i)
            CheckOptions(reflection.GetRepeatedMessage(message, field, i));
    }
}

void CheckReach(const pb::Descriptor* first) {
    std::vector<const pb::Descriptor*> reached{first};
    std::unordered_set<const pb::Descriptor*> known{first};
    for (size_t at = 0; at < reached.size(); ++at) {
        for (int i = 0; i < reached[at]->field_count(); ++i) {
            const pb::Descriptor* type = reached[at]->field(i)->message_type();
            if (type && known.insert(type).second) reached.push_back(type);
        }
        if (reached.size() > mostReached)
            throw ScriptError(first->full_name() + " leads to too many messages");
    }
}

}  // namespace

class ProtobufCodec {
  public:
    void Load(std::string_view bytes);
    void Parse(std::string_view text, const std::string& name);
    MessagePlan& Find(lua_State* L, std::string_view name);

    std::string buffer;

  private:
    void Build(const pb::FileDescriptorProto& file);
    using Descriptors = std::vector<const pb::Descriptor*>;
    MessagePlan& PlanOf(lua_State* L, const pb::Descriptor* descriptor, Descriptors& halfDone);

    pb::DescriptorPool pool_;
    pb::DynamicMessageFactory factory_{&pool_};
    HashMap<std::string, MessagePlan*> byName_;
    std::unordered_map<const pb::Descriptor*, MessagePlan> plans_;
};

void ProtobufCodec::Load(std::string_view bytes) {
    pb::FileDescriptorSet files;
    if (!files.ParsePartialFromArray(bytes.data(), static_cast<int>(bytes.size())) ||
        files.file_size() == 0) {
        throw ScriptError("these bytes are no descriptor set");
    }
    for (const pb::FileDescriptorProto& file : files.file()) Build(file);
}

void ProtobufCodec::Parse(std::string_view text, const std::string& name) {
    struct Errors : pb::io::ErrorCollector {
        void AddError(int line, int column, const std::string& message) override {
            if (first.empty()) first = std::to_string(line + 1) + ": " + message;
        }
        std::string first;
    } errors;
    CheckBlocks(text);
    pb::io::ArrayInputStream input(text.data(), static_cast<int>(text.size()));
    pb::io::Tokenizer tokens(&input, &errors);
    pb::compiler::Parser parser;
    parser.RecordErrorsTo(&errors);
    pb::FileDescriptorProto file;
    if (!parser.Parse(&tokens, &file)) throw ScriptError(name + ":" + errors.first);
    file.set_name(name);
    Build(file);
}

void ProtobufCodec::Build(const pb::FileDescriptorProto& file) {
    struct Errors : pb::DescriptorPool::ErrorCollector {
        void AddError(const std::string&, const std::string& element, const pb::Message*, ErrorLocation,
                      const std::string& message) override {
            if (first.empty()) first = element + ": " + message;
        }
        std::string first;
    } errors;
    CheckOptions(file);
    if (!pool_.BuildFileCollectingErrors(file, &errors)) throw ScriptError(file.name() + ": " + errors.first);
}

MessagePlan& ProtobufCodec::Find(lua_State* L, std::string_view name) {
    if (const auto found = byName_.find(name); found != byName_.end()) return *found->second;
    const pb::Descriptor* descriptor = pool_.FindMessageTypeByName(std::string(name));
    if (!descriptor) throw ScriptError("there is no message " + std::string(name));
    CheckReach(descriptor);
    struct Undo {  // plans that an error leaves half done; the others may be in use
        ProtobufCodec& codec;
        Descriptors halfDone;
        ~Undo() {
            for (const pb::Descriptor* made : halfDone) codec.plans_.erase(made);
        }
    } undo{*this, {}};
    MessagePlan& plan = PlanOf(L, descriptor, undo.halfDone);
    undo.halfDone.clear();
    byName_.emplace(name, &plan);
    return plan;
}

MessagePlan& ProtobufCodec::PlanOf(lua_State* L, const pb::Descriptor* descriptor, Descriptors& halfDone) {
    if (const auto found = plans_.find(descriptor); found != plans_.end()) return found->second;
    halfDone.push_back(descriptor);
    MessagePlan& plan = plans_[descriptor];
    plan.descriptor = descriptor;
    plan.isAlwaysComplete = descriptor->file()->syntax() == pb::FileDescriptor::SYNTAX_PROTO3 &&
                            descriptor->file()->dependency_count() == 0;
    plan.message.reset(factory_.GetPrototype(descriptor)->New());
    if (!lua_checkstack(L, 8)) throw ScriptError("messages are nested too deeply");
    lua_createtable(L, 0, descriptor->field_count());
    for (int i = 0; i < descriptor->field_count(); ++i) {
        const pb::FieldDescriptor* field = descriptor->field(i);
        Convert<std::string>::Push(L, field->name());
        lua_pushvalue(L, -1);
        lua_pushinteger(L, i);
        lua_rawset(L, -4);
        FieldPlan& added = plan.fields.emplace_back();
        added.field = field;
        added.type = field->cpp_type();
        added.name = luaL_ref(L, LUA_REGISTRYINDEX);
        added.isMap = field->is_map();
        added.isRepeated = field->is_repeated();
        added.isAlwaysThere = !field->has_presence();
    }
    plan.places = luaL_ref(L, LUA_REGISTRYINDEX);
    for (FieldPlan& field : plan.fields) {
        if (field.type == pb::FieldDescriptor::CPPTYPE_MESSAGE) {
            field.message = &PlanOf(L, field.field->message_type(), halfDone);
        }
    }
    return plan;
}

namespace {

// Tables to messages -------------------------------------------------------------------------------------

void Fill(lua_State* L, const MessagePlan& plan, pb::Message& message, int table, int depth);

int EnumAt(lua_State* L, const pb::EnumDescriptor* type, int index) {
    if (lua_type(L, index) == LUA_TSTRING) {
        const std::string name(GetText(L, index));
        if (const pb::EnumValueDescriptor* value = type->FindValueByName(name)) return value->number();
        throw WrongKind(type->full_name() + " has no member '" + name + "'", index);
    }
    const int number = Convert<int>::Get(L, index);
    const bool isOpen = type->file()->syntax() == pb::FileDescriptor::SYNTAX_PROTO3;
    if (isOpen || type->FindValueByNumber(number)) return number;
    throw WrongKind(type->full_name() + " has no member " + std::to_string(number), index);
}

// Sets the field, or adds an entry to a repeated one.
void SetValue(lua_State* L, const FieldPlan& plan, pb::Message& message, int index, int depth) {
    using F = pb::FieldDescriptor;
    const pb::Reflection& reflection = *message.GetReflection();
    const F* field = plan.field;
    const auto set = [&](auto setOne, auto addOne, const auto& value) {
        plan.isRepeated ? (reflection.*addOne)(&message, field, value)
                        : (reflection.*setOne)(&message, field, value);
    };
    using R = pb::Reflection;
    switch (plan.type) {
        case F::CPPTYPE_INT32:
            return set(&R::SetInt32, &R::AddInt32, Convert<int32_t>::Get(L, index));
        case F::CPPTYPE_INT64:
            return set(&R::SetInt64, &R::AddInt64, Convert<int64_t>::Get(L, index));
        case F::CPPTYPE_UINT32:
            return set(&R::SetUInt32, &R::AddUInt32, Convert<uint32_t>::Get(L, index));
        case F::CPPTYPE_UINT64:
            return set(&R::SetUInt64, &R::AddUInt64, Convert<uint64_t>::Get(L, index));
        case F::CPPTYPE_DOUBLE:
            return set(&R::SetDouble, &R::AddDouble, Convert<double>::Get(L, index));
        case F::CPPTYPE_FLOAT:
            return set(&R::SetFloat, &R::AddFloat, Convert<float>::Get(L, index));
        case F::CPPTYPE_BOOL:
            return set(&R::SetBool, &R::AddBool, Convert<bool>::Get(L, index));
        case F::CPPTYPE_ENUM:
            return set(&R::SetEnumValue, &R::AddEnumValue, EnumAt(L, field->enum_type(), index));
        case F::CPPTYPE_STRING: {
            std::string text(GetText(L, index));
            plan.isRepeated ? reflection.AddString(&message, field, std::move(text))
                            : reflection.SetString(&message, field, std::move(text));
            return;
        }
        case F::CPPTYPE_MESSAGE: {
            pb::Message* inner = plan.isRepeated ? reflection.AddMessage(&message, field)
                                                 : reflection.MutableMessage(&message, field);
            return Fill(L, *plan.message, *inner, index, depth + 1);
        }
    }
}

void FillMap(lua_State* L, const FieldPlan& plan, pb::Message& message, int table, int depth) {
    const FieldPlan& key = plan.message->fields[0];
    const FieldPlan& value = plan.message->fields[1];
    for (lua_pushnil(L); lua_next(L, table); lua_pop(L, 1)) {
        const int at = lua_gettop(L);
        pb::Message& entry = *message.GetReflection()->AddMessage(&message, plan.field);
        lua_pushvalue(L, at - 1);  // reading a number as a text would change the key that the walk needs
        SetValue(L, key, entry, at + 1, depth);
        lua_pop(L, 1);
        SetValue(L, value, entry, at, depth);
    }
}

void SetField(lua_State* L, const FieldPlan& plan, pb::Message& message, int index, int depth) {
    if (!plan.isRepeated) return SetValue(L, plan, message, index, depth);
    if (lua_type(L, index) != LUA_TTABLE) ThrowWrongKind(L, index, "table");
    if (plan.isMap) return FillMap(L, plan, message, index, depth);
    const int count = static_cast<int>(lua_objlen(L, index));
    for (int i = 1; i <= count; ++i) {
        lua_rawgeti(L, index, i);
        SetValue(L, plan, message, index + 1, depth);
        lua_pop(L, 1);
    }
}

void Fill(lua_State* L, const MessagePlan& plan, pb::Message& message, int table, int depth) {
    if (lua_type(L, table) != LUA_TTABLE) ThrowWrongKind(L, table, "table");
    if (depth > deepest || !lua_checkstack(L, 10)) throw WrongKind("tables are nested too deeply", table);
    for (lua_pushnil(L); lua_next(L, table); lua_pop(L, 1)) {
        const int value = lua_gettop(L);
        lua_rawgeti(L, LUA_REGISTRYINDEX, plan.places);
        lua_pushvalue(L, value - 1);
        lua_rawget(L, -2);
        if (lua_type(L, -1) != LUA_TNUMBER) {
            throw WrongKind(plan.descriptor->full_name() + " has no field '" + KeyText(L, value - 1) + "'",
                            table);
        }
        const FieldPlan& field = plan.fields[static_cast<size_t>(lua_tointeger(L, -1))];
        lua_pop(L, 2);
        InField(field.field, [&] { SetField(L, field, message, value, depth); });
    }
}

// Messages to tables -------------------------------------------------------------------------------------

void PushMessage(lua_State* L, const MessagePlan& plan, const pb::Message& message);

// The field's value, or its entry `at` where it is repeated.
void PushValue(lua_State* L, const FieldPlan& plan, const pb::Message& message, int at) {
    using F = pb::FieldDescriptor;
    const pb::Reflection& reflection = *message.GetReflection();
    const F* field = plan.field;
    const auto get = [&](auto getOne, auto getEntry) {
        return at < 0 ? (reflection.*getOne)(message, field) : (reflection.*getEntry)(message, field, at);
    };
    using R = pb::Reflection;
    switch (plan.type) {
        case F::CPPTYPE_INT32:
            return lua_pushnumber(L, get(&R::GetInt32, &R::GetRepeatedInt32));
        case F::CPPTYPE_INT64:
            return PushWholeNumber(L, static_cast<int64_t>(get(&R::GetInt64, &R::GetRepeatedInt64)));
        case F::CPPTYPE_UINT32:
            return lua_pushnumber(L, get(&R::GetUInt32, &R::GetRepeatedUInt32));
        case F::CPPTYPE_UINT64:
            return PushWholeNumber(L, static_cast<uint64_t>(get(&R::GetUInt64, &R::GetRepeatedUInt64)));
        case F::CPPTYPE_DOUBLE:
            return lua_pushnumber(L, get(&R::GetDouble, &R::GetRepeatedDouble));
        case F::CPPTYPE_FLOAT:
            return lua_pushnumber(L, static_cast<lua_Number>(get(&R::GetFloat, &R::GetRepeatedFloat)));
        case F::CPPTYPE_BOOL:
            return lua_pushboolean(L, get(&R::GetBool, &R::GetRepeatedBool));
        case F::CPPTYPE_ENUM:
            return lua_pushnumber(L, get(&R::GetEnumValue, &R::GetRepeatedEnumValue));
        case F::CPPTYPE_STRING: {
            std::string scratch;
            const std::string& text =
                at < 0 ? reflection.GetStringReference(message, field, &scratch)
                       : reflection.GetRepeatedStringReference(message, field, at, &scratch);
            return Convert<std::string>::Push(L, text);
        }
        case F::CPPTYPE_MESSAGE:
            return PushMessage(L, *plan.message,
                               at < 0 ? reflection.GetMessage(message, field)
                                      : reflection.GetRepeatedMessage(message, field, at));
    }
}

void PushField(lua_State* L, const FieldPlan& plan, const pb::Message& message) {
    if (!plan.isRepeated) return PushValue(L, plan, message, -1);
    const int count = message.GetReflection()->FieldSize(message, plan.field);
    lua_createtable(L, plan.isMap ? 0 : count, plan.isMap ? count : 0);
    for (int i = 0; i < count; ++i) {
        if (plan.isMap) {
            const pb::Message& entry = message.GetReflection()->GetRepeatedMessage(message, plan.field, i);
            PushValue(L, plan.message->fields[0], entry, -1);
            PushValue(L, plan.message->fields[1], entry, -1);
            lua_rawset(L, -3);
        } else {
            PushValue(L, plan, message, i);
            lua_rawseti(L, -2, i + 1);
        }
    }
}

void PushMessage(lua_State* L, const MessagePlan& plan, const pb::Message& message) {
    if (!lua_checkstack(L, 10)) throw ScriptError("the message is nested too deeply");
    const pb::Reflection& reflection = *message.GetReflection();
    lua_createtable(L, 0, static_cast<int>(plan.fields.size()));
    for (const FieldPlan& field : plan.fields) {
        if (!field.isAlwaysThere && !reflection.HasField(message, field.field)) continue;
        lua_rawgeti(L, LUA_REGISTRYINDEX, field.name);
        PushField(L, field, message);
        lua_rawset(L, -3);
    }
}

// The module ---------------------------------------------------------------------------------------------

// Message::Clear makes a list of the fields that are set each time.
void Clear(const MessagePlan& plan) {
    pb::Message& message = *plan.message;
    const pb::Reflection& reflection = *message.GetReflection();
    for (const FieldPlan& field : plan.fields) reflection.ClearField(&message, field.field);
    if (!reflection.GetUnknownFields(message).empty()) reflection.MutableUnknownFields(&message)->Clear();
}

void CheckComplete(const MessagePlan& plan) {
    if (plan.isAlwaysComplete || plan.message->IsInitialized()) return;
    throw ScriptError(plan.descriptor->full_name() + " lacks " + plan.message->InitializationErrorString());
}

// The message's own way asks for memory each time, to list the fields that are set.
void Write(const MessagePlan& plan, std::string& bytes) {
    using pb::internal::WireFormat;
    const pb::Message& message = *plan.message;
    const pb::Reflection& reflection = *message.GetReflection();
    const auto isSet = [&](const FieldPlan& field) {
        return field.isRepeated ? reflection.FieldSize(message, field.field) > 0
                                : reflection.HasField(message, field.field);
    };
    size_t size = 0;
    for (const FieldPlan& field : plan.fields)
        if (isSet(field)) size += WireFormat::FieldByteSize(field.field, message);
    if (size > INT_MAX) throw ScriptError(plan.descriptor->full_name() + " gets too long");
    bytes.resize(size);
    auto* end = reinterpret_cast<uint8_t*>(bytes.data());
    pb::io::EpsCopyOutputStream stream(end, static_cast<int>(size), false);
    for (const FieldPlan& field : plan.fields)
        if (isSet(field)) end = WireFormat::InternalSerializeField(field.field, message, end, &stream);
}

int Load(lua_State* L, const BoundFunction&) {
    CoreOf(L).protobuf->Load(GetText(L, 1));
    return 0;
}

int Parse(lua_State* L, const BoundFunction&) {
    CoreOf(L).protobuf->Parse(GetText(L, 1), std::string(GetText(L, 2)));
    return 0;
}

int Encode(lua_State* L, const BoundFunction&) {
    ProtobufCodec& codec = *CoreOf(L).protobuf;
    const MessagePlan& plan = codec.Find(L, GetText(L, 1));
    Clear(plan);
    if (lua_type(L, 2) != LUA_TTABLE) ThrowWrongKind(L, 2, "table");
    try {
        Fill(L, plan, *plan.message, 2, 1);
    } catch (const WrongKind&) {
        throw;
    } catch (const ScriptError& error) {
        throw ScriptError(plan.descriptor->full_name() + "." + std::string(error.Message()));
    }
    CheckComplete(plan);
    Write(plan, codec.buffer);
    Convert<std::string>::Push(L, codec.buffer);
    return 1;
}

int Decode(lua_State* L, const BoundFunction&) {
    const MessagePlan& plan = CoreOf(L).protobuf->Find(L, GetText(L, 1));
    const std::string_view bytes = GetText(L, 2);
    Clear(plan);
    const auto read = [&] {
        pb::io::CodedInputStream input(reinterpret_cast<const uint8_t*>(bytes.data()),
                                       static_cast<int>(bytes.size()));
        return plan.message->MergePartialFromCodedStream(&input) && input.ConsumedEntireMessage();
    };
    if (bytes.size() > INT_MAX || !read()) {
        throw ScriptError("these bytes are no " + plan.descriptor->full_name());
    }
    CheckComplete(plan);
    PushMessage(L, plan, *plan.message);
    return 1;
}

}  // namespace

// What the library itself finds strange, such as a text that isn't UTF-8, is told where all else is.
static void TakeWarning(google::protobuf::LogLevel, const char*, int, const std::string& message) {
    LogWarning("{0}", message);
}

int OpenProtobuf(lua_State* L) {
    google::protobuf::SetLogHandler(TakeWarning);
    static const std::array<Member, 4> functions = {
        NativeMember("pb.parse", Parse), NativeMember("pb.load", Load), NativeMember("pb.encode", Encode),
        NativeMember("pb.decode", Decode)};
    Core& core = CoreOf(L);
    if (!core.protobuf) core.protobuf = std::make_shared<ProtobufCodec>();
    lua_newtable(L);
    for (const Member& function : functions) {
        PushFunction(L, core, function);
        lua_setfield(L, -2, function.name.c_str() + 3);
    }
    return 1;
}

}  // namespace engine::script
