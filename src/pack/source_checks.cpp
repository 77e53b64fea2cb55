/*
 * Judges sources and names without changing them. Each function returns a text about the first
 * fault it settles on, or an empty one, which callers test with empty(). Fonts, protocols, sounds
 * and pictures are handed to a real reader, while texts, nesting, shaders and names are scanned
 * here. The functions share no state: libraries and parsers live for one call.
 */
#include "pack/source_checks.h"

#include <algorithm>
#include <ft2build.h>
#include <google/protobuf/compiler/parser.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/io/tokenizer.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>

#include FT_FREETYPE_H

#include "engine/audio/sound_file.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/gfx/picture.h"

std::string FindTextFault(std::string_view text) {
    constexpr char32_t unreadable = 0xFFFD;
    constexpr std::string_view written = "\uFFFD";  // somebody may have meant it
    for (size_t at = 0, line = 1; at < text.size();) {
        const size_t begin = at;
        const char32_t character = engine::ReadCharacter(text, at);
        // A broken byte and a properly written U+FFFD both come back as the same character; only
        // the bytes at its beginning tell them apart.
        if (character == unreadable && !text.substr(begin).starts_with(written)) {
            return engine::Format("line {0} isn't UTF-8: save the file in that encoding", line);
        }
        line += character == '\n';
    }
    return "";
}

std::string FindNestingFault(std::string_view json) {
    // Level 500 still passes, 501 doesn't. Only the depth is checked: "[}" counts as balanced
    // here, and its syntax is left to others.
    constexpr int deepest = 500;
    int depth = 0;
    bool isInText = false;
    for (size_t i = 0; i < json.size(); ++i) {
        const char c = json[i];
        if (isInText && c == '\\') {
            // Skips the escaped character, so that the quote in "a\"{" doesn't end the text and
            // the brace isn't counted.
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
            // Later errors often follow from the first, so only that one is kept. The parser
            // counts lines from 0.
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
    // A rough test that doesn't compile anything: either word anywhere in the text is enough, even
    // in a remark.
    const bool isShader = text.find("main") != text.npos || text.find("#pragma") != text.npos;
    return isShader ? "" : "it is no shader: it has neither main() nor a #pragma";
}

std::string FindFontFault(std::span<const uint8_t> bytes) {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    if (FT_Init_FreeType(&library) != 0) return "fonts can't be read here";
    // FreeType doesn't copy the bytes, so they must stay in place until the library is closed.
    // Only the first face of the file is tried.
    const bool isFont =
        FT_New_Memory_Face(library, bytes.data(), static_cast<FT_Long>(bytes.size()), 0, &face) == 0;
    FT_Done_FreeType(library);  // and the face with it
    return isFont ? "" : "it is no font that the client can read";
}

std::string FindSoundFault(std::span<const uint8_t> bytes) {
    return engine::SoundLength(bytes, true) ? "" : "it is no sound that the client can play";
}

std::string FindPictureFault(std::span<const uint8_t> bytes) {
    int width = 0, height = 0;
    const bool isPicture =
        engine::ReadPictureSize(bytes, width, height) && !engine::DecodePicture(bytes).pixels.empty();
    // The size is judged before isPicture, so a picture that is too large is reported as such even
    // when it couldn't be decoded.
    if (std::max(width, height) > engine::largestPictureSide) {
        return engine::Format("it is {0} by {1} pixels large, and clients take {2} a side at most", width,
                              height, engine::largestPictureSide);
    }
    return isPicture ? "" : "it is no picture that the client can read";
}

std::string FindNameFault(std::string_view path) {
    constexpr size_t longest = 230;  // disks take 255 bytes, and a file on its way has a longer name
    for (const char c : path) {
        // Without the cast, bytes of UTF-8 letters could be negative where char is signed and
        // would pass for control characters.
        if (c == '|' || static_cast<unsigned char>(c) < ' ') {
            return "its name holds a character that the lists of files can't take";
        }
    }
    for (const std::string_view part : engine::Split(path, '/')) {
        // The limit holds for each folder and file name, not for the whole path: 230 bytes pass,
        // 231 don't.
        if (part.size() > longest) return engine::Format("its name is longer than {0} bytes", longest);
    }
    return "";
}
