#pragma once
// The scripts' modules "pb" and "protobuf_c", which are one codec for protobuf messages:
//     pb.parse(text, "game.proto")  the text of a .proto file; others may import it by that name
//     pb.load(bytes)                a compiled descriptor set
//                                   (protoc --include_imports --descriptor_set_out=FILE)
//     pb.encode("Game.Login", t)    a table as the message's bytes
//     pb.decode("Game.Login", b)    bytes as a table
// Unset fields are nil where the message can tell, else their default; repeated ones and maps always a table.
// Enumerations are numbers; encoding takes their names, too.

struct lua_State;

namespace engine::script {

int OpenProtobuf(lua_State* L);

}  // namespace engine::script
