#pragma once

class AcDbEntity;

/// For the end of an entity's `dwgInFields`: whether it must answer `eMakeMeProxy`, because it lies
/// in an external reference and the working drawing shows those as they were saved.
bool staysProxyInOtherDrawing(const AcDbEntity& entity);
