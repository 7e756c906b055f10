// Extended data stays encoded in its object, as a run of groups: a 16-bit code, then a text with
// its terminator, a point, a double or an integer. Each application's run begins with its name.

#include <vector>

#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/memory_filer.h"
#include "platform/host/database/symbol_table.h"

namespace {

constexpr int kFirstGroup = 1000;
constexpr int kLastGroup = 1071;

/// One application's groups, its name first.
using ApplicationData = std::vector<const resbuf*>;

ResultKind kindOfGroup(int code) {
    // The range is tested first, so a code that means something elsewhere in a result chain still
    // counts as None here.
    return code >= kFirstGroup && code <= kLastGroup ? resultKindOf(code) : ResultKind::None;
}

std::string_view textOf(const resbuf& group) {
    // A null text is encoded as an empty one.
    return group.resval.rstring ? group.resval.rstring : "";
}

std::string foldedNameOf(const ApplicationData& data) {
    // Needs at least one group, which byApplication() ensures by starting each run with its name.
    return acdbFoldedName(textOf(*data.front()));
}

bool isExtendedData(const resbuf* chain) {
    for (const resbuf* group = chain; group; group = group->rbnext) {
        if (kindOfGroup(group->restype) == ResultKind::None) {
            return false;
        }
    }
    // An empty chain is refused, and so is one whose first group is not an application name,
    // because its values would belong to nobody.
    return chain && chain->restype == AcDb::kDxfRegAppName;
}

std::vector<ApplicationData> byApplication(const resbuf* chain) {
    std::vector<ApplicationData> applications;
    for (const resbuf* group = chain; group; group = group->rbnext) {
        if (group->restype == AcDb::kDxfRegAppName) {
            applications.emplace_back();
        }
        // Relies on the chain starting with a name; otherwise there is no run yet to append to.
        // The pointers are borrowed, so the chain has to outlive the result.
        applications.back().push_back(group);
    }
    return applications;
}

/// For all kinds but text, whose size varies.
std::size_t valueSize(ResultKind kind) {
    switch (kind) {
        case ResultKind::Point:
            return sizeof(ads_point);
        case ResultKind::Real:
            return sizeof(double);
        case ResultKind::Long:
            return sizeof(std::int32_t);
        default:
            return sizeof(std::int16_t);
    }
}

void encode(const ApplicationData& data, AcDbDwgFiler& filer) {
    for (const resbuf* group : data) {
        const ResultKind kind = kindOfGroup(group->restype);
        filer.writeInt16(group->restype);
        if (kind == ResultKind::Text) {
            filer.writeString(textOf(*group));
        } else {
            // Copied from the start of the union, where decode() puts the same number of bytes
            // back.
            filer.writeBytes(&group->resval, valueSize(kind));
        }
    }
}

/// Null for bytes that are damaged, and for none.
ResultChain decode(std::string_view bytes) {
    AcDbMemoryFiler filer(AcDb::kCopyFiler, std::string(bytes));
    ResultChainBuilder builder;
    std::string text;
    while (filer.bytesLeft() > 0 && filer.filerStatus() == Acad::eOk) {
        std::int16_t code = 0;
        filer.readInt16(code);
        const ResultKind kind = kindOfGroup(code);
        if (kind == ResultKind::None) {
            return nullptr;
        }
        resbuf& group = builder.addEmpty(code);
        if (kind == ResultKind::Text) {
            filer.readString(text);
            // Each group needs a text of its own, because `text` is reused for the next one.
            group.resval.rstring = acutNewString(text);
        } else {
            filer.readBytes(&group.resval, valueSize(kind));
        }
    }
    ResultChain chain = builder.take();
    // A read that failed halfway drops the whole chain, so callers never get part of the data.
    return filer.filerStatus() == Acad::eOk && isExtendedData(chain.get()) ? std::move(chain)
                                                                           : nullptr;
}

void replaceOrAppend(std::vector<ApplicationData>& applications, const ApplicationData& data) {
    for (ApplicationData& each : applications) {
        if (foldedNameOf(each) == foldedNameOf(data)) {
            // The run keeps its place among the others. When one chain names an application twice,
            // the later run replaces the earlier.
            each = data;
            return;
        }
    }
    applications.push_back(data);
}

}  // namespace

ResultChain AcDbObject::xData(std::string_view application) const {
    assertReadEnabled();
    ResultChain all = xData_ ? decode(*xData_) : nullptr;
    if (!all || application.empty()) {
        return all;
    }
    const std::string wanted = acdbFoldedName(application);
    for (const ApplicationData& data : byApplication(all.get())) {
        if (foldedNameOf(data) == wanted) {
            AcDbMemoryFiler filer;
            encode(data, filer);
            // Encoding and decoding again makes a chain of its own; the pointers in `data` end
            // with `all`.
            return decode(filer.bytes());
        }
    }
    return nullptr;
}

Acad::ErrorStatus AcDbObject::setXData(const resbuf* chain) {
    if (!isWriteEnabled()) {
        return Acad::eNotOpenForWrite;
    }
    if (!isExtendedData(chain)) {
        return Acad::eInvalidResBuf;
    }
    // Has to stay alive until the encoding below, as `applications` points into it.
    const ResultChain present = xData();
    std::vector<ApplicationData> applications = byApplication(present.get());
    for (const ApplicationData& data : byApplication(chain)) {
        const AcDbDatabase* home = database();
        // Outside a database there is no table to check the name against. An unregistered name
        // refuses the whole call, with nothing stored yet.
        if (home && acdbSymbolId(home->regAppTableId(), textOf(*data.front())).isNull()) {
            return Acad::eRegappIdNotFound;
        }
        replaceOrAppend(applications, data);
    }

    AcDbMemoryFiler filer;
    for (const ApplicationData& data : applications) {
        // A name without values removes that application's data. With A and B present, a chain of
        // just A's name leaves B; if nothing is left, the empty bytes clear the field.
        if (data.size() > 1) {
            encode(data, filer);
        }
    }
    assertWriteEnabled();
    return ObjectTable::setXDataBytes(*this, filer.bytes());
}

std::string_view ObjectTable::xDataBytes(const AcDbObject& object) {
    // A view into the object's own string, which the next change of its extended data invalidates.
    return object.xData_ ? std::string_view(*object.xData_) : std::string_view();
}

Acad::ErrorStatus ObjectTable::setXDataBytes(AcDbObject& object, std::string_view bytes) {
    if (bytes.empty()) {
        object.xData_.reset();
    } else if (decode(bytes)) {
        // Stored only after a trial decoding, so damaged bytes leave the former data in place.
        object.xData_ = std::make_unique<std::string>(bytes);
    } else {
        return Acad::eDamagedData;
    }
    return Acad::eOk;
}
