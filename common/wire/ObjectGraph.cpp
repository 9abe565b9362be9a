#include "common/wire/ObjectGraph.h"

#include "common/wire/ObjectGraphReader.h"
#include "common/wire/ObjectGraphWriter.h"
#include "engine/base/Log.h"

#include <bit>

namespace game::graph {

using engine::Concat;
using engine::Fault;

// ---- how types are described

static_assert(std::endian::native == std::endian::little, "the format's byte order is taken from memory");

namespace {
template <class T> void Append(std::string& out, const T& value) {
    out.append(reinterpret_cast<const char*>(&value), sizeof value);
}
// The length comes first, with seven bits in each byte. The eighth is set if another byte follows.
void AppendString(std::string& out, std::string_view text) {
    std::size_t size = text.size();
    for (; size >= 0x80; size >>= 7) out += char(size | 0x80);
    out += char(size);
    out += text;
}
// What follows the kind of a type.
void AppendTypeDetail(std::string& out, const MemberType& type, std::int32_t library) {
    if (type.primitive != Primitive::None) Append(out, type.primitive);
    if (!type.className.empty()) AppendString(out, type.className);
    if (type.kind == TypeKind::Class) Append(out, library);
}

// What stands before the length of an array that isn't primitive: it is a plain one, of one dimension.
constexpr char kOneDimension[] = {0, 1, 0, 0, 0};

// The first object of a graph, as it is written.
struct Header {
    std::int32_t root;                 // the id of the record
    std::int32_t call = -1;            // it is no method call
    std::int32_t major = 1, minor = 0; // of the format
};
static_assert(sizeof(Header) == 16);
}

std::string Describe(const ClassInfo& info, std::int32_t library) {
    std::string out;
    AppendString(out, info.name);
    Append(out, std::int32_t(info.members.size()));
    for (const auto& member : info.members) AppendString(out, member.name);
    for (const auto& member : info.members) Append(out, member.type.kind);
    for (const auto& member : info.members) AppendTypeDetail(out, member.type, library);
    if (!info.isSystem) Append(out, library);
    return out;
}

std::string DescribeElement(const MemberType& type, std::int32_t library) {
    std::string out;
    if (type.kind != TypeKind::Primitive) Append(out, type.kind);
    AppendTypeDetail(out, type, library);
    return out;
}

// ---- the writer

void Writer::Put(const void* data, std::size_t size) { out.append(static_cast<const char*>(data), size); }

void Writer::Begin() {
    Type(RecordType::Header);
    Append(out, Header{kRootId});
    Type(RecordType::Library);
    Value(kLibraryId);
    AppendString(out, kGameLibrary);
}

void Writer::Finish() {
    while (!waiting.empty()) {
        waiting.front()(); // may add others at the end
        waiting.pop_front();
    }
    Type(RecordType::End);
}

void Writer::Later(std::function<void(std::int32_t id)> write) {
    const std::int32_t id = ++lastId;
    Type(RecordType::Reference);
    Value(id);
    waiting.push_back([id, write = std::move(write)] { write(id); });
}

void Writer::ClassHead(std::int32_t id, const ClassInfo& info) {
    const auto [describedBy, isNew] = described.try_emplace(&info, id);
    if (!isNew) {
        Type(RecordType::ClassWithId);
        Value(id);
        return Value(describedBy->second);
    }
    Type(info.isSystem ? RecordType::SystemClass : RecordType::Class);
    Value(id);
    out += Describe(info, kLibraryId);
}

void Writer::ArrayHead(std::int32_t id, std::size_t size, const MemberType& element) {
    const bool isPrimitive = element.kind == TypeKind::Primitive;
    Type(isPrimitive ? RecordType::PrimitiveArray : RecordType::Array);
    Value(id);
    if (!isPrimitive) Append(out, kOneDimension);
    Value(std::int32_t(size));
    out += DescribeElement(element, kLibraryId);
}

void Writer::Value(const std::string& value) {
    Type(RecordType::String);
    Value(++lastId);
    AppendString(out, value);
}

// ---- the reader

std::string_view Reader::Take(std::size_t size) {
    if (size > rest.size()) throw Fault("the data ends too early");
    const std::string_view taken = rest.substr(0, size);
    rest.remove_prefix(size);
    return taken;
}

std::string_view Reader::TakeString() {
    std::uint32_t size = 0;
    for (int shift = 0;; shift += 7) {
        const auto part = Raw<std::uint8_t>();
        if (shift == 28 && part > 7) throw Fault("a text is too long");
        size |= std::uint32_t(part & 0x7f) << shift;
        if (part < 0x80) return Take(size);
    }
}

void Reader::Skip(std::string_view wanted, std::string_view what) {
    if (Take(std::min(wanted.size(), rest.size())) != wanted) throw Fault(Concat("not the expected ", what));
}

std::int32_t Reader::Begin() {
    if (Raw<RecordType>() != RecordType::Header) throw Fault("not an object graph");
    const auto header = Raw<Header>();
    if (header.call != -1 || header.major != 1 || header.minor != 0) throw Fault("an unknown kind of graph");
    if (Raw<RecordType>() != RecordType::Library) throw Fault("no library is named");
    library = Raw<std::int32_t>();
    if (TakeString() != kGameLibrary) throw Fault("an unknown library");
    return header.root;
}

void Reader::Finish() {
    for (auto type = Raw<RecordType>(); type != RecordType::End; type = Raw<RecordType>()) {
        const auto id = Raw<std::int32_t>();
        const auto object = expected.extract(id);
        if (!object) throw Fault(Concat("nothing refers to object ", id));
        object.mapped()(type, id);
    }
    if (!expected.empty()) throw Fault("objects are missing");
    if (!rest.empty()) throw Fault("more data than the graph");
}

void Reader::Expect(std::int32_t id, ReadObject read) {
    if (++objects > kMaxObjects) throw Fault("too many objects");
    if (!expected.emplace(id, std::move(read)).second) throw Fault(Concat("object ", id, " is shared"));
}

std::optional<std::int32_t> Reader::Reference() {
    switch (Raw<RecordType>()) {
    case RecordType::Null:
        return {};
    case RecordType::Reference:
        return Raw<std::int32_t>();
    default:
        throw Fault("not a reference");
    }
}

void Reader::ClassHead(RecordType type, std::int32_t id, const ClassInfo& info) {
    if (type == RecordType::ClassWithId) {
        const auto known = described.find(Raw<std::int32_t>());
        if (known == described.end() || known->second != &info) throw Fault("not a " + info.name);
        return;
    }
    if (type != (info.isSystem ? RecordType::SystemClass : RecordType::Class))
        throw Fault("not a " + info.name);
    Skip(Describe(info, library), info.name);
    described[id] = &info;
}

std::int32_t Reader::ArrayHead(RecordType type, const MemberType& element) {
    const bool isPrimitive = element.kind == TypeKind::Primitive;
    if (type != (isPrimitive ? RecordType::PrimitiveArray : RecordType::Array)) throw Fault("not an array");
    if (!isPrimitive) Skip({kOneDimension, sizeof kOneDimension}, "array");
    const auto length = Raw<std::int32_t>();
    if (length < 0 || length > kMaxLength) throw Fault(Concat("an array of ", length));
    Skip(DescribeElement(element, library), "array");
    return length;
}

void Reader::Slots(std::int32_t length,
                   const std::function<void(std::int32_t index, std::int32_t id)>& used) {
    std::int32_t i = 0;
    while (i < length) {
        std::int32_t nulls = 1;
        switch (Raw<RecordType>()) {
        case RecordType::Reference:
            used(i, Raw<std::int32_t>());
            i++;
            continue;
        case RecordType::Null:
            break;
        case RecordType::Nulls256:
            nulls = Raw<std::uint8_t>();
            break;
        case RecordType::Nulls:
            nulls = Raw<std::int32_t>();
            break;
        default:
            throw Fault("not an element of an array");
        }
        if (nulls < 1 || nulls > length - i) throw Fault("a wrong number of nulls");
        i += nulls;
    }
}

void Reader::Value(bool& value) {
    const auto byte = Raw<std::uint8_t>();
    if (byte > 1) throw Fault("neither true nor false");
    value = byte == 1;
}

void Reader::Value(float& value) {
    constexpr float kMost = 1e9f; // nothing that is computed from such numbers overflows
    value = Raw<float>();
    const bool isInRange = std::abs(value) < kMost; // false for what is no number
    if (!isInRange) throw Fault("a number out of range");
}

void Reader::Value(std::string& value) {
    switch (Raw<RecordType>()) {
    case RecordType::Null:
        return;
    case RecordType::String: {
        const auto id = Raw<std::int32_t>();
        value = strings[id] = TakeString();
        return;
    }
    case RecordType::Reference: {
        const auto known = strings.find(Raw<std::int32_t>());
        if (known == strings.end()) throw Fault("not a text");
        value = known->second;
        return;
    }
    default:
        throw Fault("not a text");
    }
}

}
