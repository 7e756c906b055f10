#include "platform/host/database/database.h"

#include <algorithm>

#include "platform/host/database/block_record.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/internal/database_state.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/host_context.h"

namespace {

bool isLivingRecordOf(AcDbObjectId table, AcDbObjectId id) {
    const AcDbObject* record = ObjectTable::peek(id);
    return record && !record->isErased() && record->ownerId() == table;
}

bool isKnownTo(const HostContext* context, const AcDbDatabase* database) {
    return context &&
           std::count(context->databases.begin(), context->databases.end(), database) > 0;
}

}  // namespace

AcDbDatabase::AcDbDatabase(bool buildDefaultDrawing, bool /*noDocument*/)
    : state_(std::make_unique<State>(*this)) {
    if (buildDefaultDrawing) {
        buildDefaultContent();
        modified_ = false;
    }
    if (HostContext* context = HostContext::current()) {
        context->databases.push_back(this);
    }
}

AcDbDatabase::~AcDbDatabase() {
    HostContext* context = HostContext::current();
    if (isKnownTo(context, this)) {
        context->observers.notify(
            [&](HostObserver& observer) { observer.databaseToBeDestroyed(*this); });
        std::erase(context->databases, this);
    }
    objects().reactors().removeIf([](const AcDbDatabaseReactor&) { return true; });
    objects().clear();
    if (context && context->workingDatabase == this) {
        context->workingDatabase = nullptr;
    }
}

AcDbObjectId AcDbDatabase::layoutDictionaryId() const {
    const AcDbObjectPointer<AcDbDictionary> namedObjects(roots_.namedObjects);
    return namedObjects ? namedObjects->idOf(kLayoutDictionaryName) : AcDbObjectId();
}

Acad::ErrorStatus AcDbDatabase::getBlockTable(AcDbBlockTable*& table, AcDb::OpenMode mode) const {
    return acdbOpenObject(table, roots_.blockTable, mode);
}

Acad::ErrorStatus AcDbDatabase::addAcDbObject(AcDbObjectId& id, AcDbObject* object,
                                              AcDbObjectId owner) {
    id.setNull();
    const Acad::ErrorStatus status = objects().add(object, owner);
    if (status == Acad::eOk) {
        id = object->objectId();
        objects().announceAppended(*object);
    }
    return status;
}

AcDbObjectId AcDbDatabase::idOfHandle(AcDbHandle handle) const {
    return objects().idOfHandle(handle);
}

Acad::ErrorStatus AcDbDatabase::getAcDbObjectId(AcDbObjectId& id, AcDbHandle handle) const {
    id = idOfHandle(handle);
    return id.isNull() ? Acad::eUnknownHandle : Acad::eOk;
}

Acad::ErrorStatus AcDbDatabase::setHeader(const HeaderValues& values) {
    if (values == header_) {
        return Acad::eOk;
    }
    if (const Acad::ErrorStatus status = checkWritable(); status != Acad::eOk) {
        return status;
    }
    state_->log.rememberHeader();
    header_ = values;
    modified_ = true;
    return Acad::eOk;
}

template <class Value>
Acad::ErrorStatus AcDbDatabase::setHeaderValue(Value HeaderValues::*field, const Value& value) {
    HeaderValues values = header_;
    values.*field = value;
    return setHeader(values);
}

Acad::ErrorStatus AcDbDatabase::setClayer(AcDbObjectId layer) {
    return isLivingRecordOf(roots_.layerTable, layer)
               ? setHeaderValue(&HeaderValues::currentLayer, layer)
               : Acad::eInvalidInput;
}

Acad::ErrorStatus AcDbDatabase::setCeltype(AcDbObjectId linetype) {
    return isLivingRecordOf(roots_.linetypeTable, linetype)
               ? setHeaderValue(&HeaderValues::currentLinetype, linetype)
               : Acad::eInvalidInput;
}

Acad::ErrorStatus AcDbDatabase::setTextstyle(AcDbObjectId style) {
    return isLivingRecordOf(roots_.textStyleTable, style)
               ? setHeaderValue(&HeaderValues::currentTextStyle, style)
               : Acad::eInvalidInput;
}

Acad::ErrorStatus AcDbDatabase::setElevation(double elevation) {
    return setHeaderValue(&HeaderValues::elevation, elevation);
}

Acad::ErrorStatus AcDbDatabase::setAngbase(double angle) {
    return setHeaderValue(&HeaderValues::angleBase, angle);
}

Acad::ErrorStatus AcDbDatabase::setAngdir(bool clockwise) {
    return setHeaderValue(&HeaderValues::anglesClockwise, clockwise);
}

Acad::ErrorStatus AcDbDatabase::setLimcheck(bool check) {
    return setHeaderValue(&HeaderValues::limitsCheck, check);
}

Acad::ErrorStatus AcDbDatabase::setDragmode(std::int16_t mode) {
    return setHeaderValue(&HeaderValues::dragMode, mode);
}

Acad::ErrorStatus AcDbDatabase::setTilemode(bool tiled) {
    const UnaskedChange look(*this);
    return setHeaderValue(&HeaderValues::tileMode, tiled);
}

Acad::ErrorStatus AcDbDatabase::setSaveproxygraphics(bool save) {
    return setHeaderValue(&HeaderValues::savesProxyGraphics, save);
}

Acad::ErrorStatus AcDbDatabase::setUcs(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                                       const AcGeVector3d& yAxis) {
    HeaderValues values = header_;
    values.ucsOrigin = origin;
    values.ucsXAxis = xAxis.normal();
    values.ucsYAxis = yAxis.normal();
    if (values.ucsXAxis.crossProduct(values.ucsYAxis).isZeroLength()) {
        return Acad::eDegenerateGeometry;
    }
    return setHeader(values);
}

AcDbTransactionManager* AcDbDatabase::transactionManager() const {
    return &state_->transactions;
}

UndoHistory& AcDbDatabase::undoHistory() const {
    return state_->log.history();
}

ObjectTable& AcDbDatabase::objects() const {
    return state_->objects;
}

Acad::ErrorStatus AcDbDatabase::addReactor(AcDbDatabaseReactor* reactor) {
    objects().reactors().add(reactor);
    return reactor ? Acad::eOk : Acad::eNullObjectPointer;
}

Acad::ErrorStatus AcDbDatabase::removeReactor(AcDbDatabaseReactor* reactor) {
    return objects().reactors().remove(reactor) ? Acad::eOk : Acad::eKeyNotFound;
}

DatabaseAttachment& AcDbDatabase::attach(std::unique_ptr<DatabaseAttachment> attachment) {
    return *state_->attachments.emplace_back(std::move(attachment));
}

const std::vector<std::unique_ptr<DatabaseAttachment>>& AcDbDatabase::attachments() const {
    return state_->attachments;
}

DatabaseAttachment* AcDbDatabase::attachmentOfType(const std::type_info& type) const {
    for (const auto& attachment : attachments()) {
        if (DatabaseAttachment& each = *attachment; typeid(each) == type) {
            return &each;
        }
    }
    return nullptr;
}

AcDbDatabase* acdbWorkingDatabase() {
    const HostContext* context = HostContext::current();
    return context ? context->workingDatabase : nullptr;
}

void acdbSetWorkingDatabase(AcDbDatabase* database) {
    hostContext().workingDatabase = database;
}

WorkingDatabaseScope::WorkingDatabaseScope(AcDbDatabase* database)
    : previous_(acdbWorkingDatabase()) {
    acdbSetWorkingDatabase(database);
}

WorkingDatabaseScope::~WorkingDatabaseScope() {
    // The previous one may have been deleted meanwhile.
    if (HostContext* context = HostContext::current()) {
        context->workingDatabase = isKnownTo(context, previous_) ? previous_ : nullptr;
    }
}
