#pragma once

#include <memory>
#include <string>

#include "platform/host/database/entity.h"

// A proxy stands for an object whose class is absent or could not read it. It keeps the object's
// bytes, is saved with them unchanged and refuses every edit (`eNotApplicable`). It turns into the
// real object when `acrxBuildClassHierarchy` brings a class that reads it.

struct ProxyContent;

/// What both kinds of proxy have.
class AcDbProxy {
public:
    /// Null for anything but a proxy.
    static const AcDbProxy* of(const AcDbObject* object);

    const std::string& originalClassName() const;
    const std::string& applicationDescription() const;

    /// For the host's files and clones.
    const ProxyContent& content() const { return *content_; }

protected:
    AcDbProxy();
    explicit AcDbProxy(ProxyContent content);
    ~AcDbProxy();

    std::unique_ptr<ProxyContent> content_;
};

class AcDbProxyObject : public AcDbObject, public AcDbProxy {
public:
    ACRX_DECLARE_MEMBERS(AcDbProxyObject)

    AcDbProxyObject() = default;
    explicit AcDbProxyObject(ProxyContent content);

    bool isAProxy() const override { return true; }

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;

protected:
    Acad::ErrorStatus subOpen(AcDb::OpenMode mode) override;
};

/// Has the layer and the look of its entity, and draws the picture that was saved with it.
class AcDbProxyEntity : public AcDbEntity, public AcDbProxy {
public:
    ACRX_DECLARE_MEMBERS(AcDbProxyEntity)

    AcDbProxyEntity() = default;
    /// The handles in the content are those of `database`.
    AcDbProxyEntity(ProxyContent content, const AcDbDatabase& database);

    bool isAProxy() const override { return true; }

    bool worldDraw(AcGiWorldDraw& draw) override;
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    void list() const override;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;

protected:
    Acad::ErrorStatus subOpen(AcDb::OpenMode mode) override;
};
