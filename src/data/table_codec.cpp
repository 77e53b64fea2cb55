/*
 * Packs a StaticDataAsset into one byte string and fills a fresh one from it. Encoding turns the
 * rows of each object, then its own fields, into columns, and gathers the texts of all objects in
 * one pool that goes ahead of them. Decoding unpacks that pool into the asset's memory, unpacks
 * one object at a time into a reused buffer, and writes the cells straight into rows and fields by
 * their offsets. Both sides walk records and lists in the same order, so a change to one needs its
 * mirror in the other. On both, rows_ holds the current object's rows, from which links are
 * numbered.
 */
#include "data/table_codec.h"

#include <cstring>
#include <lz4.h>
#include <lz4hc.h>

#include "data/static_data_asset.h"
#include "engine/base/format.h"

// File:   magic, text pool block, number of objects, objects (centre field name, block)
// Block:  size, packed size, LZ4 bytes
// Object: class name, number of rows, row columns, columns of its own fields
// Column: name, values. Values begin with a mark of their kind; then come all cells of that kind.

namespace {

using engine::FieldInfo;
using engine::TypeInfo;
using engine::ValueKind;
using engine::ValueType;

constexpr std::string_view magic = "TSD1";

// The mark of each kind in files, in the order of ValueKind.
constexpr char kindMarks[] = "bcChHiIlLfdte234qpR[oa@";
constexpr size_t packedAtMost = 255;  // an LZ4 byte never stands for more

using Places = std::vector<char*>;

// Leans on the order of ValueKind: a kind placed before Text, or between Text and Record, is
// written as its raw bytes.
bool IsPlain(ValueKind kind) {
    return kind < ValueKind::Text || (kind > ValueKind::Text && kind < ValueKind::Record);
}

// The kind is the index into kindMarks, so a new kind needs its mark at the same position.
char MarkOf(const ValueType& type) {
    return kindMarks[static_cast<size_t>(type.kind)];
}

// Without resize or setText there is no call to fill the value through; the decoder then writes a
// PoolListData or PoolText into it directly.
bool IsPooled(const ValueType& type) {
    return type.kind == ValueKind::List ? !type.resize : !type.setText;
}

// Writing

class Writer {
  public:
    // Takes four bytes in the machine's own byte order, which Reader::Number copies back
    // unchanged.
    void Number(size_t value) {
        const uint32_t number = static_cast<uint32_t>(value);
        bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
    }
    void Name(std::string_view name) {
        Number(name.size());
        bytes += name;
    }
    void Block(const std::string& content) {
        // Room for the worst case, since LZ4 may enlarge content that doesn't pack; the resize
        // below cuts it to the bytes really written.
        std::string packed(static_cast<size_t>(LZ4_compressBound(static_cast<int>(content.size()))), 0);
        packed.resize(static_cast<size_t>(
            LZ4_compress_HC(content.data(), packed.data(), static_cast<int>(content.size()),
                            static_cast<int>(packed.size()), LZ4HC_CLEVEL_DEFAULT)));
        // An LZ4 block doesn't tell its unpacked size, so both sizes go ahead of it for Unpack.
        Number(content.size());
        Number(packed.size());
        bytes += packed;
    }

    std::string bytes;
};

class Encoder {
  public:
    std::string Encode(const StaticDataAsset& data) {
        // Objects are encoded first and kept aside: encoding them is what fills texts_, which has
        // to be complete before it is written ahead of them.
        std::vector<std::pair<std::string, std::string>> objects;
        for (const auto& [field, object] : data.objects) {
            objects.emplace_back(field, EncodeObject(*object));
        }
        Writer file;
        file.bytes = magic;
        file.Block(texts_);
        file.Number(objects.size());
        for (const auto& [field, content] : objects) {
            file.Name(field);
            file.Block(content);
        }
        return std::move(file.bytes);
    }

  private:
    std::string EncodeObject(StaticDataObject& object) {
        Writer out;
        out.Name(object.Type().name);
        auto* table = engine::As<voskStaticDataTableBase>(&object);
        // Set before any column is written, because RowNumber measures links from these rows. An
        // object that is no table gets empty rows and writes a count of 0.
        rows_ = table ? table->AllRows() : voskStaticDataTableBase::Rows();
        out.Number(rows_.count);
        // Without rows not even a number of columns is written; DecodeObject skips the same part
        // when the count is 0.
        if (rows_.count) {
            Places places(rows_.count);
            for (size_t i = 0; i < places.size(); ++i) places[i] = static_cast<char*>(rows_.At(i));
            WriteRecords(out, *rows_.type, places, true);
        }
        // The object itself serves as a single record, and its stored fields are written even when
        // they hold fresh values.
        WriteRecords(out, object.Type(), {reinterpret_cast<char*>(&object)}, false);
        return std::move(out.bytes);
    }

    // Writes one column for each stored field, over all places. With `leaveOutFresh`, a field that
    // holds its freshly constructed value in each place is dropped, and the decoder's rows keep
    // what construction gave them.
    void WriteRecords(Writer& out, const TypeInfo& type, const Places& places, bool leaveOutFresh) {
        std::vector<std::max_align_t> freshMemory;
        Places fresh;
        if (leaveOutFresh) {
            // Units of max_align_t keep the record aligned, and the extra one covers the
            // remainder: with units of 16 bytes, a type of 40 bytes gets 40 / 16 + 1 = 3 units, or
            // 48 bytes.
            freshMemory.resize(type.size / sizeof(std::max_align_t) + 1);
            type.construct(freshMemory.data());
            // Each place points to the one fresh record, so that its column has as many cells as
            // the real one and the two can be compared whole.
            fresh.assign(places.size(), reinterpret_cast<char*>(freshMemory.data()));
        }
        // Kept apart from `out`, because the number of columns goes first and is known only after
        // the fresh ones are dropped.
        Writer columns;
        size_t count = 0;
        for (const FieldInfo* field : type.AllFields()) {
            if (!field->IsStored()) continue;
            Writer column;
            WriteValues(column, *field->type, At(places, *field));
            if (leaveOutFresh) {
                // Encoded cells are compared, not memory: equal texts have the same pool place,
                // and lists are matched by their counts and entries instead of by their pointers.
                Writer same;
                WriteValues(same, *field->type, At(fresh, *field));
                if (same.bytes == column.bytes) continue;
            }
            columns.Name(field->name);
            columns.bytes += column.bytes;
            ++count;
        }
        // Only after the loop, since the places in `fresh` point into this record.
        if (leaveOutFresh) type.destruct(freshMemory.data());
        out.Number(count);
        out.bytes += columns.bytes;
    }

    // Works on its own copy of the places, so the caller's list still points at the record starts
    // for the next field.
    static Places At(Places places, const FieldInfo& field) {
        for (char*& place : places) place += field.offset;
        return places;
    }

    void WriteValues(Writer& out, const ValueType& type, const Places& places) {
        out.bytes += MarkOf(type);
        if (IsPlain(type.kind)) {
            for (const char* place : places) out.bytes.append(place, type.size);
            return;
        }
        switch (type.kind) {
            case ValueKind::Text:
                for (const char* place : places) out.Number(TextPlace(type.getText(place)));
                break;
            case ValueKind::Asset:
                for (const char* place : places) {
                    const auto* asset = reinterpret_cast<const engine::PoolAssetBase*>(place);
                    out.Number(TextPlace(asset->Path()));
                }
                break;
            case ValueKind::Link:
                for (const char* place : places) out.Number(RowNumber(place));
                break;
            case ValueKind::Record:
                // A nested record writes its own number of columns and their names, once for all
                // places, and leaves no stored field out.
                WriteRecords(out, *type.type(), places, false);
                break;
            // The counts of all lists come first, then the entries of all lists as one column. The
            // lists {5, 6}, {} and {7} give the counts 2, 0, 1 and then the cells 5, 6, 7.
            case ValueKind::List: {
                Places elements;
                for (char* place : places) {
                    out.Number(type.count(place));
                    for (size_t i = 0; i < type.count(place); ++i) {
                        elements.push_back(static_cast<char*>(type.at(place, i)));
                    }
                }
                WriteValues(out, *type.element(), elements);
                break;
            }
            default:
                break;
        }
    }

    // 0 for none, else one more than its place among the object's rows.
    size_t RowNumber(const char* place) const {
        // The link has to point into the rows of the object being encoded. With rows of 48 bytes,
        // one that lies 96 bytes after the first gives 96 / 48 + 1 = 3, which the decoder turns
        // back into index 2.
        const char* row = *reinterpret_cast<const char* const*>(place);
        return row ? static_cast<size_t>(row - rows_.first) / rows_.type->size + 1 : 0;
    }

    size_t TextPlace(std::string_view text) {
        // The place is the pool's size before the text is added; a known text keeps its earlier
        // place, also across objects. In a new pool "ab" gets place 1 and, with its closing zero,
        // grows the pool to 4 bytes, so the next new text gets 4.
        auto [place, isNew] = textPlaces_.emplace(text, texts_.size());
        if (isNew) texts_.append(text).push_back(0);
        return place->second;
    }

    // The first byte is there from the start, so the pool ends in a zero even when no text is
    // added, as Decode demands.
    std::string texts_ = std::string(1, '\0');
    engine::HashMap<std::string, size_t> textPlaces_{{"", 0}};
    voskStaticDataTableBase::Rows rows_;
};

// Reading. A failure is remembered with its cause, and everything after it reads as zeros.

class Reader {
  public:
    // Only a view: the bytes must outlive the reader and the names it gives out.
    explicit Reader(std::string_view bytes) : bytes_(bytes) {}

    // Gives all of the bytes asked for or none, so one check covers a whole column.
    const char* Take(size_t size) {
        if (size > bytes_.size()) {
            Fail("is cut off");
            return nullptr;
        }
        const char* taken = bytes_.data();
        bytes_.remove_prefix(size);
        return taken;
    }
    uint32_t Number() {
        uint32_t number = 0;
        if (const char* taken = Take(sizeof number)) std::memcpy(&number, taken, sizeof number);
        return number;
    }
    // A number of things that take at least `size` bytes each.
    size_t Count(size_t size) {
        // Checked before the count drives a loop or a read: a name of 500 bytes with only 10 left
        // fails here.
        const size_t count = Number();
        if (count * size <= bytes_.size()) return count;
        Fail("is cut off");
        return 0;
    }
    std::string_view Name() {
        const size_t size = Count(1);
        const char* taken = Take(size);
        return taken ? std::string_view(taken, size) : std::string_view();
    }

    bool Holds(size_t size) const { return size <= bytes_.size(); }

    void Fail(std::string cause) {
        // The first cause stays. Dropping the remaining bytes makes later reads fail as well, and
        // their "is cut off" would otherwise hide it.
        if (error.empty()) error = std::move(cause);
        bytes_ = {};
    }
    bool IsGood() const { return error.empty(); }

    std::string error;

  private:
    std::string_view bytes_;
};

class Decoder {
  public:
    explicit Decoder(StaticDataAsset& data) : data_(data) {}

    std::string Decode(std::string_view bytes) {
        Reader file(bytes);
        const char* start = file.Take(magic.size());
        if (!start || std::string_view(start, magic.size()) != magic) return "is no table file";
        // Goes into the asset's own memory, not into buffer_, because the decoded cells go on
        // pointing into the pool.
        texts_ =
            Unpack(file, [this](size_t size) { return static_cast<char*>(data_.memory->Allocate(size, 1)); });
        // TextAt hands on a bare pointer, so this last zero is what ends a text, wherever in the
        // pool its place lies.
        if (texts_.empty() || texts_.back() != 0) file.Fail("has a damaged text pool");
        const size_t count = file.Count(1);
        for (size_t i = 0; i < count && file.IsGood(); ++i) {
            const std::string field(file.Name());
            std::string error = DecodeObject(file, field);
            if (!error.empty()) file.Fail(engine::Format("{0} {1}", field, error));
        }
        return file.error;
    }

  private:
    template <class Allocate>
    std::string_view Unpack(Reader& file, Allocate allocate) {
        const size_t size = file.Number();
        const size_t packedSize = file.Number();
        const char* packed = file.Take(packedSize);
        // Also null when one of the sizes couldn't be read: the failure has emptied the view, so
        // even taking 0 bytes gives null.
        if (!packed) return {};
        // Tested before allocating, so a false size can't ask for huge memory: 10 packed bytes
        // stand for at most 2550, and a claim of 3000 is refused. LZ4 takes its sizes as int,
        // hence the other limit.
        if (size > packedSize * packedAtMost || size > INT32_MAX) {
            file.Fail("has a block of an impossible size");
            return {};
        }
        char* content = allocate(size);
        const int unpacked =
            LZ4_decompress_safe(packed, content, static_cast<int>(packedSize), static_cast<int>(size));
        // LZ4 answers a negative number for malformed input; content shorter than announced is
        // refused too.
        if (unpacked != static_cast<int>(size)) {
            file.Fail("has a damaged block");
            return {};
        }
        return {content, size};
    }

    std::string DecodeObject(Reader& file, const std::string& field) {
        const std::string_view content = Unpack(file, [this](size_t size) {
            // Only ever grows. Bytes of a larger earlier object may remain at the end, but the
            // returned view stops at `size`.
            buffer_.resize(std::max(size, buffer_.size()));
            return buffer_.data();
        });
        if (!file.IsGood()) return file.error;
        StaticDataObject* object = data_.Find(field);
        if (!object) return "is unknown";

        Reader in(content);
        const std::string_view className = in.Name();
        if (in.IsGood() && className != object->Type().name) return "has another class";
        const size_t count = in.Count(1);
        auto* table = engine::As<voskStaticDataTableBase>(object);
        if (count && !table) in.Fail("has rows");
        // Cleared so that a link in an object without rows can't reach those of the object before
        // it.
        rows_ = {};
        // All rows are made before the first cell is read, so a link can take the address of a row
        // whose own cells come later.
        if (table && in.IsGood()) rows_ = table->MakeRows(data_.memory, count);
        if (rows_.count) {
            Places places(rows_.count);
            for (size_t i = 0; i < places.size(); ++i) places[i] = static_cast<char*>(rows_.At(i));
            ReadRecords(in, *rows_.type, places, 0);
        }
        ReadRecords(in, object->Type(), {reinterpret_cast<char*>(object)}, 0);
        return in.error;
    }

    // Columns are found by name and may come in any order; a field without a column keeps what its
    // record already holds. Where the encoder shifts a list of places, this adds up offsets: a
    // field at 8 in a record at 16 is written at place + 24.
    void ReadRecords(Reader& in, const TypeInfo& type, const Places& places, size_t offset) {
        const size_t columns = in.Count(1);
        for (size_t i = 0; i < columns && in.IsGood(); ++i) {
            const std::string_view name = in.Name();
            const FieldInfo* field = type.FindField(name);
            if (!field || !field->IsStored()) {
                return in.Fail(engine::Format("has the unknown column {0}", name));
            }
            ReadValues(in, *field->type, places, offset + field->offset);
            // Each level adds its column on the way out, so a fault in column b of a record in
            // column a reads "is cut off, column b, column a".
            if (!in.IsGood()) in.error = engine::Format("{0}, column {1}", in.error, name);
        }
    }

    void ReadValues(Reader& in, const ValueType& type, const Places& places, size_t offset) {
        const char* mark = in.Take(1);
        if (!mark) return;
        if (*mark != MarkOf(type)) return in.Fail("holds another kind of value");
        switch (type.kind) {
            case ValueKind::Text:
                return ReadNumbers(in, places, [&](char* place, uint32_t number) {
                    if (IsPooled(type)) {
                        *reinterpret_cast<engine::PoolText*>(place + offset) = TextAt(in, number);
                    } else {
                        type.setText(place + offset, TextAt(in, number));
                    }
                });
            case ValueKind::Asset:
                return ReadNumbers(in, places, [&](char* place, uint32_t number) {
                    reinterpret_cast<engine::PoolAssetBase*>(place + offset)
                        ->SetSlot(data_.memory->AddAsset(TextAt(in, number)));
                });
            case ValueKind::Link:
                return ReadNumbers(in, places, [&](char* place, uint32_t number) {
                    // Numbers are one more than the index, so the count itself is still valid:
                    // with 3 rows, 3 is the last row and 4 fails.
                    if (number > rows_.count) return in.Fail("refers to a missing row");
                    const void* row = number ? rows_.At(number - 1) : nullptr;
                    *reinterpret_cast<const void**>(place + offset) = row;
                });
            case ValueKind::Record:
                return ReadRecords(in, *type.type(), places, offset);
            case ValueKind::List:
                return ReadLists(in, type, places, offset);
            default:
                return ReadPlain(in, type, places, offset);
        }
    }

    template <class Set>
    void ReadNumbers(Reader& in, const Places& places, Set set) {
        // Takes the numbers of all cells at once. A Fail within `set` therefore doesn't end the
        // loop; ReadRecords notices it after the column.
        const char* numbers = in.Take(places.size() * sizeof(uint32_t));
        if (!numbers) return;
        for (char* place : places) {
            uint32_t number;
            // Copied bytewise, as columns follow names of any length and the numbers may lie
            // unaligned.
            std::memcpy(&number, numbers, sizeof number);
            numbers += sizeof number;
            set(place, number);
        }
    }

    void ReadPlain(Reader& in, const ValueType& type, const Places& places, size_t offset) {
        const char* values = in.Take(places.size() * type.size);
        if (!values) return;
        if (type.size == 4) {
            for (char* place : places) std::memcpy(place + offset, values, 4), values += 4;
        } else if (type.kind == ValueKind::Bool) {
            // Any byte other than 0 becomes 1, since a bool must hold no other value.
            for (char* place : places) place[offset] = *values++ != 0;
        } else {
            for (char* place : places) std::memcpy(place + offset, values, type.size), values += type.size;
        }
    }

    void ReadLists(Reader& in, const ValueType& type, const Places& places, size_t offset) {
        std::vector<uint32_t> counts;
        counts.reserve(places.size());
        size_t total = 0;
        // The counts of all lists are read first, because their sum sizes the memory for the
        // entries.
        ReadNumbers(in, places, [&](char*, uint32_t count) {
            counts.push_back(count);
            total += count;
        });
        // Each entry takes at least a byte, so that a wrong count can't ask for more memory than the file is
        // worth.
        if (!in.IsGood() || !in.Holds(total)) return in.Fail("is cut off");
        const ValueType& element = *type.element();
        Places elements;
        elements.reserve(total);
        if (IsPooled(type)) {
            // One allocation serves all the lists, which follow each other in it. The counts 2, 0,
            // 1 make them start at entries 0, 2 and 2; the empty one has a pointer but a count of
            // 0.
            char* items = MakeItems(element, total);
            for (size_t i = 0; i < total; ++i) elements.push_back(items + i * element.size);
            for (size_t i = 0; i < places.size(); ++i) {
                *reinterpret_cast<engine::PoolListData*>(places[i] + offset) = {items, counts[i]};
                items += counts[i] * element.size;
            }
        } else {
            for (size_t i = 0; i < places.size(); ++i) {
                // Resized before the addresses of its entries are taken, as resizing could move
                // them.
                type.resize(places[i] + offset, counts[i]);
                for (size_t k = 0; k < counts[i]; ++k) {
                    elements.push_back(static_cast<char*>(type.at(places[i] + offset, k)));
                }
            }
        }
        // The offset is 0 because these places already are the entries themselves.
        ReadValues(in, element, elements, 0);
    }

    // Entries that ReadValues fills completely, except for records, whose columns may be missing.
    char* MakeItems(const ValueType& element, size_t count) {
        char* items = static_cast<char*>(data_.memory->Allocate(count * element.size));
        if (element.kind == ValueKind::Record) {
            for (size_t i = 0; i < count; ++i) element.type()->construct(items + i * element.size);
        }
        return items;
    }

    // The text isn't copied; it points into the pool and lives as long as the asset's memory.
    engine::PoolText TextAt(Reader& in, uint32_t place) {
        if (place < texts_.size()) return engine::PoolText(texts_.data() + place);
        in.Fail("refers to a missing text");
        return {};
    }

    StaticDataAsset& data_;
    std::string_view texts_;
    // Holds the unpacked bytes of one object and is overwritten by the next, so nothing in `data_`
    // may point into it.
    std::string buffer_;
    voskStaticDataTableBase::Rows rows_;
};

}  // namespace

// A new Encoder for each file, so that its pool starts out without the texts of another.
std::string EncodeStaticData(const StaticDataAsset& data) {
    return Encoder().Encode(data);
}

std::string DecodeStaticData(std::string_view bytes, StaticDataAsset& data) {
    return Decoder(data).Decode(bytes);
}
