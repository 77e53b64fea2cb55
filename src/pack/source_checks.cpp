#include "pack/source_checks.h"

#include <algorithm>
#include <ft2build.h>
#include <google/protobuf/compiler/parser.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/io/tokenizer.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>

#include FT_FREETYPE_H

#include "engine/base/bytes.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/gfx/picture.h"

namespace {

// The pages of an Ogg file follow each other without gaps, and the last one says that it is.
std::string FindOggFault(std::string_view bytes) {
    constexpr size_t headSize = 27, flagsPlace = 5, countPlace = 26;
    constexpr char lastPage = 4;
    char flags = 0;
    for (size_t at = 0; at < bytes.size();) {
        const std::string_view page = bytes.substr(at);
        if (page.size() < headSize || !page.starts_with("OggS")) return "it is damaged";
        const auto count = static_cast<uint8_t>(page[countPlace]);
        if (page.size() < headSize + count) return "it is cut off";
        size_t size = headSize + count;
        for (const char part : page.substr(headSize, count)) size += static_cast<uint8_t>(part);
        if (page.size() < size) return "it is cut off";
        flags = page[flagsPlace];
        at += size;
    }
    return flags & lastPage ? "" : "it is cut off";
}

std::string FindWaveFault(std::string_view bytes) {
    constexpr size_t headSize = 12, chunkHead = 8;
    bool hasFormat = false;
    for (size_t at = headSize; at + chunkHead <= bytes.size();) {
        const std::string_view name = bytes.substr(at, 4);
        const size_t size =
            engine::GetLittle<uint32_t>(reinterpret_cast<const uint8_t*>(bytes.data()) + at + 4);
        if (size > bytes.size() - at - chunkHead) return "it is cut off";
        if (name == "data") return hasFormat ? "" : "it doesn't say how its sound is stored";
        hasFormat |= name == "fmt ";
        at += chunkHead + size + size % 2;
    }
    return "it holds no sound";
}

}  // namespace

std::string FindTextFault(std::string_view text) {
    constexpr char32_t unreadable = 0xFFFD;
    constexpr std::string_view written = "\uFFFD";  // somebody may have meant it
    for (size_t at = 0, line = 1; at < text.size();) {
        const size_t begin = at;
        const char32_t character = engine::ReadCharacter(text, at);
        if (character == unreadable && !text.substr(begin).starts_with(written)) {
            return engine::Format("line {0} isn't UTF-8: save the file in that encoding", line);
        }
        line += character == '\n';
    }
    return "";
}

std::string FindNestingFault(std::string_view json) {
    constexpr int deepest = 500;
    int depth = 0;
    bool isInText = false;
    for (size_t i = 0; i < json.size(); ++i) {
        const char c = json[i];
        if (isInText && c == '\\') {
            ++i;
        } else if (c == '"') {
            isInText = !isInText;
        } else if (!isInText && (c == '{' || c == '[')) {
            if (++depth > deepest) return "it is nested too deeply";
        } else if (!isInText && (c == '}' || c == ']')) {
            --depth;
        }
    }
    return "";
}

std::string FindProtoFault(std::string_view text) {
    namespace pb = google::protobuf;
    struct Errors : pb::io::ErrorCollector {
        void AddError(int line, int, const std::string& message) override {
            if (first.empty()) first = engine::Format("line {0}: {1}", line + 1, message);
        }
        std::string first;
    } errors;
    pb::io::ArrayInputStream input(text.data(), static_cast<int>(text.size()));
    pb::io::Tokenizer tokens(&input, &errors);
    pb::compiler::Parser parser;
    parser.RecordErrorsTo(&errors);
    pb::FileDescriptorProto file;
    if (parser.Parse(&tokens, &file) && errors.first.empty()) return "";
    return errors.first.empty() ? "it describes no messages" : errors.first;
}

std::string FindShaderFault(std::string_view text) {
    if (std::string fault = FindTextFault(text); !fault.empty()) return fault;
    const bool isShader = text.find("main") != text.npos || text.find("#pragma") != text.npos;
    return isShader ? "" : "it is no shader: it has neither main() nor a #pragma";
}

std::string FindFontFault(std::span<const uint8_t> bytes) {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    if (FT_Init_FreeType(&library) != 0) return "fonts can't be read here";
    const bool isFont =
        FT_New_Memory_Face(library, bytes.data(), static_cast<FT_Long>(bytes.size()), 0, &face) == 0;
    FT_Done_FreeType(library);  // and the face with it
    return isFont ? "" : "it is no font that the client can read";
}

std::string FindSoundFault(std::span<const uint8_t> bytes) {
    const std::string_view text = engine::AsText(bytes);
    if (text.starts_with("OggS")) return FindOggFault(text);
    if (text.starts_with("RIFF") && text.substr(8).starts_with("WAVE")) return FindWaveFault(text);
    return "it is no sound that the client can read";
}

std::string FindPictureFault(std::span<const uint8_t> bytes) {
    int width = 0, height = 0;
    const bool isSound =
        engine::ReadPictureSize(bytes, width, height) && !engine::DecodePicture(bytes).pixels.empty();
    return isSound ? "" : "it is no picture that the client can read";
}

std::string FindNameFault(std::string_view path) {
    constexpr size_t longest = 230;  // disks take 255 bytes, and a file on its way has a longer name
    for (const char c : path) {
        if (c == '|' || static_cast<unsigned char>(c) < ' ') {
            return "its name holds a character that the lists of files can't take";
        }
    }
    for (const std::string_view part : engine::Split(path, '/')) {
        if (part.size() > longest) return engine::Format("its name is longer than {0} bytes", longest);
    }
    return "";
}
