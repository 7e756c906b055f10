// The variable store, behind the host's check for access.

#include "pathway/base/pathway_object.h"

// The getters below go through here, so reading a variable requires the object to be open for
// read. The check covers this moment only; a reference kept after the object is closed bypasses
// it.
const QVar2& ZIRNPathwayObject::variables() const {
    assertReadEnabled();
    return variables_;
}

// The host's check also records undo and marks the object as modified. This happens before the
// store is touched, so the object counts as modified even when a setter then returns false.
QVar2& ZIRNPathwayObject::writableVariables() {
    assertWriteEnabled();
    return variables_;
}

// Despite its name this stores a whole byte, so values other than 0 and 1 are passed on as they
// are.
bool ZIRNPathwayObject::setVariableBool(std::int32_t id, std::uint8_t value) {
    return writableVariables().setByte(id, value);
}

bool ZIRNPathwayObject::setVariableShort(std::int32_t id, std::int16_t value) {
    return writableVariables().setInt16(id, value);
}

bool ZIRNPathwayObject::setVariableInt(std::int32_t id, std::int32_t value) {
    return writableVariables().setInt32(id, value);
}

bool ZIRNPathwayObject::setVariableFloat(std::int32_t id, float value) {
    return writableVariables().setFloat(id, value);
}

bool ZIRNPathwayObject::setVariableDouble(std::int32_t id, double value) {
    return writableVariables().setDouble(id, value);
}

// Taken by value and moved on, so a caller that hands over a temporary pays for no copy.
bool ZIRNPathwayObject::setVariableString(std::int32_t id, ustr text) {
    return writableVariables().setString(id, std::move(text));
}

bool ZIRNPathwayObject::setVariablePoint(std::int32_t id, const AcGePoint3d& point) {
    return writableVariables().setPoint(id, point);
}

bool ZIRNPathwayObject::setVariableVector(std::int32_t id, const AcGeVector3d& vector) {
    return writableVariables().setVector(id, vector);
}

// The length is in bytes, and data must be readable for that many.
bool ZIRNPathwayObject::setVariableBlob(std::int32_t id, const void* data, std::size_t length) {
    return writableVariables().setBytes(id, data, length);
}

bool ZIRNPathwayObject::setVariableGeometryModel(std::int32_t id, const gm_model& model) {
    return writableVariables().setGeometryRecords(id, model);
}

// In the host's terms a soft pointer does not keep its target from being purged, while a hard
// pointer does. Choose between this and setVariableHardPointer by whether the object can do
// without the target.
bool ZIRNPathwayObject::setVariableSoftPointer(std::int32_t id, AcDbObjectId target) {
    return writableVariables().setSoftPointerId(id, target);
}

bool ZIRNPathwayObject::setVariableHardPointer(std::int32_t id, AcDbObjectId target) {
    return writableVariables().setHardPointerId(id, target);
}

bool ZIRNPathwayObject::setVariableHardPointerArray(std::int32_t id,
                                                    std::vector<AcDbObjectId> targets) {
    return writableVariables().setHardPointerIdArray(id, std::move(targets));
}

// The result tells whether the store delivered a value. Most getters do not reset the output
// first, so set a default beforehand or check the result.
bool ZIRNPathwayObject::getVariableBool(std::int32_t id, std::uint8_t& value) const {
    return variables().getByte(id, value);
}

bool ZIRNPathwayObject::getVariableShort(std::int32_t id, std::int16_t& value) const {
    return variables().getInt16(id, value);
}

bool ZIRNPathwayObject::getVariableInt(std::int32_t id, std::int32_t& value) const {
    return variables().getInt32(id, value);
}

bool ZIRNPathwayObject::getVariableFloat(std::int32_t id, float& value) const {
    return variables().getFloat(id, value);
}

bool ZIRNPathwayObject::getVariableDouble(std::int32_t id, double& value) const {
    return variables().getDouble(id, value);
}

// The span carries the size of the caller's buffer, so the store knows how much room there is. Use
// getVariableUstr when the length is not known beforehand.
bool ZIRNPathwayObject::getVariableString(std::int32_t id, std::span<char16_t> buffer) const {
    return variables().getStringBuffer(id, buffer);
}

bool ZIRNPathwayObject::getVariableUstr(std::int32_t id, ustr& text) const {
    return variables().getString(id, text);
}

bool ZIRNPathwayObject::getVariablePoint(std::int32_t id, AcGePoint3d& point) const {
    return variables().getPoint(id, point);
}

bool ZIRNPathwayObject::getVariableVector(std::int32_t id, AcGeVector3d& vector) const {
    return variables().getVector(id, vector);
}

bool ZIRNPathwayObject::getVariableBlob(std::int32_t id, void* buffer, std::size_t size) const {
    // Zeroed first, so that bytes which the store does not fill read as 0 rather than as
    // leftovers. The buffer must be writable for the full size.
    std::fill_n(static_cast<std::uint8_t*>(buffer), size, 0);
    return variables().getBytes(id, buffer, size);
}

bool ZIRNPathwayObject::getVariableGeometryModel(std::int32_t id, gm_model& model) const {
    // The model loses its former contents even when the variable turns out to be absent.
    gm_empty(model);
    return variables().getGeometryRecords(id, model);
}

bool ZIRNPathwayObject::getVariableSoftPointer(std::int32_t id, AcDbObjectId& target) const {
    return variables().getSoftPointerId(id, target);
}

bool ZIRNPathwayObject::getVariableHardPointer(std::int32_t id, AcDbObjectId& target) const {
    return variables().getHardPointerId(id, target);
}

bool ZIRNPathwayObject::getVariableHardPointerArray(std::int32_t id,
                                                    std::vector<AcDbObjectId>& targets) const {
    return variables().getHardPointerIdArray(id, targets);
}

// Lets a caller size the buffer before calling getVariableBlob.
int ZIRNPathwayObject::getVariableBlobLength(std::int32_t id) const {
    return variables().getBytesLength(id);
}

// Counts as a write, and does not report whether the variable was there.
void ZIRNPathwayObject::removeVariable(std::int32_t id) {
    writableVariables().erase(id);
}
