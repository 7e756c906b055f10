/*
 * Keeps the saved content of an object whose class cannot take it, and hands that content back
 * when the drawing is written. Both kinds of proxy hold it through AcDbProxy and pass it through
 * the filer after the fields of their own base class. Opening for anything but reading is refused
 * in subOpen. The entity kind also takes its common properties from the content and replays the
 * saved graphics.
 */
#include "platform/host/database/proxy.h"

#include "platform/host/database/file/file_filer.h"
#include "platform/host/database/file/proxy_content.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/graphics/proxy_graphics.h"

ACRX_DEFINE_HOST_CLASS(AcDbProxyObject, AcDbObject, "ACAD_PROXY_OBJECT");
ACRX_DEFINE_HOST_CLASS(AcDbProxyEntity, AcDbEntity, "ACAD_PROXY_ENTITY");

namespace {

Acad::ErrorStatus allowReadingOnly(AcDb::OpenMode mode) {
    return mode == AcDb::kForRead ? Acad::eOk : Acad::eNotApplicable;
}

}  // namespace

// Even a new proxy has a content, so the other members use content_ without a null check.
AcDbProxy::AcDbProxy() : content_(std::make_unique<ProxyContent>()) {}

AcDbProxy::AcDbProxy(ProxyContent content)
    : content_(std::make_unique<ProxyContent>(std::move(content))) {}

// Defined here because the header only declares ProxyContent, and unique_ptr needs the whole type
// to delete it.
AcDbProxy::~AcDbProxy() = default;

// AcDbProxy does not derive from AcDbObject, so only a dynamic_cast can cross from one base to the
// other.
const AcDbProxy* AcDbProxy::of(const AcDbObject* object) {
    return object && object->isAProxy() ? dynamic_cast<const AcDbProxy*>(object) : nullptr;
}

const std::string& AcDbProxy::originalClassName() const {
    return content_->storedClass.name;
}

const std::string& AcDbProxy::applicationDescription() const {
    return content_->storedClass.applicationName;
}

AcDbProxyObject::AcDbProxyObject(ProxyContent content) : AcDbProxy(std::move(content)) {}

Acad::ErrorStatus AcDbProxyObject::dwgOutFields(AcDbDwgFiler& filer) const {
    // The result of the base fields goes to the filer, because the return value is that of the
    // content.
    filer.setFilerStatus(AcDbObject::dwgOutFields(filer));
    return content_->dwgOut(filer);
}

Acad::ErrorStatus AcDbProxyObject::dwgInFields(AcDbDwgFiler& filer) {
    filer.setFilerStatus(AcDbObject::dwgInFields(filer));
    return content_->dwgIn(filer);
}

Acad::ErrorStatus AcDbProxyObject::dxfOutFields(AcDbDxfFiler&) const {
    return Acad::eInvalidResBuf;
}

Acad::ErrorStatus AcDbProxyObject::subOpen(AcDb::OpenMode mode) {
    return allowReadingOnly(mode);
}

AcDbProxyEntity::AcDbProxyEntity(ProxyContent content, const AcDbDatabase& database)
    : AcDbProxy(std::move(content)) {
    // The fields of every entity begin with the common data. Where even those cannot be read, the
    // proxy shows on layer "0"; its bytes are safe either way.
    FileInFiler filer(database, content_->fields);
    // The base version is named on purpose: the override would go on to read a content as well.
    if (AcDbEntity::dwgInFields(filer) != Acad::eOk) {
        // Replaces what a read that broke off may already have set.
        setPropertiesFrom(AcDbProxyEntity());
    }
}

bool AcDbProxyEntity::worldDraw(AcGiWorldDraw& draw) {
    assertReadEnabled();
    if (!content_->graphics.empty()) {
        replayProxyGraphics(std::as_bytes(std::span(content_->graphics)), draw, database());
    }
    return true;
}

Acad::ErrorStatus AcDbProxyEntity::transformBy(const AcGeMatrix3d&) {
    return Acad::eNotApplicable;
}

void AcDbProxyEntity::list() const {
    AcDbEntity::list();
    printLine("Stands for " + originalClassName() + " of " + applicationDescription());
}

Acad::ErrorStatus AcDbProxyEntity::dwgOutFields(AcDbDwgFiler& filer) const {
    filer.setFilerStatus(AcDbEntity::dwgOutFields(filer));
    return content_->dwgOut(filer);
}

Acad::ErrorStatus AcDbProxyEntity::dwgInFields(AcDbDwgFiler& filer) {
    filer.setFilerStatus(AcDbEntity::dwgInFields(filer));
    return content_->dwgIn(filer);
}

Acad::ErrorStatus AcDbProxyEntity::dxfOutFields(AcDbDxfFiler&) const {
    return Acad::eInvalidResBuf;
}

Acad::ErrorStatus AcDbProxyEntity::subOpen(AcDb::OpenMode mode) {
    return allowReadingOnly(mode);
}
