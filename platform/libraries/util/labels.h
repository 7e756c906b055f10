#pragma once

// What the product knows about an entity of the host that is none of its own.

#include "platform/libraries/util/strings.h"

/// The numbers are filed in extended data.
enum class LabelKind { kLabeledObject = 0, kRevisionMark = 1, kRevisionCloud = 2 };

class CQmLabel {
public:
    virtual ~CQmLabel() = default;

    virtual LabelKind kind() const = 0;
    bool isValid() const { return systemTypeId >= 0 && systemId >= 0; }

    int systemTypeId = -1;
    int subsystemTypeId = -1;
    int systemId = -1;
};

class CQmLabeledObject : public CQmLabel {
public:
    LabelKind kind() const override { return LabelKind::kLabeledObject; }

    int getStatusID() const { return statusId; }
    void setStatusID(int id) { statusId = id; }

    ustr userCode;
    ustr productCode;
    ustr nationalCode;
    ustr description;
    ustr userVariable1;
    ustr userVariable2;
    ustr ifcGuid;
    int floorId = 0;
    int statusId = 0;
};

class CQmRevisionObject : public CQmLabel {
public:
    ustr systemTypeName;
    ustr systemName;
    ustr revisionVariable;  ///< The text shown in a mark.
};

class CQmRevisionMark : public CQmRevisionObject {
public:
    LabelKind kind() const override { return LabelKind::kRevisionMark; }

    int markType = 0;
    double textHeight = 175.0;
    ustr textStyle = u"Standard";
};

class CQmRevisionCloud : public CQmRevisionObject {
public:
    LabelKind kind() const override { return LabelKind::kRevisionCloud; }
};
