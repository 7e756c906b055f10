#pragma once

// ZirnSer: the systems, series, insulations, layers and product lists of the open project.
// Numbers are the ordinals; where there are two, the first serves ducts and the second pipes.
// A text function answers the empty text for what is unknown. Rows stay valid until the project
// changes.

#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "platform/libraries/catalogue/rows.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/product_records.h"

struct DimensionTextFormat;
struct dwptype;
struct vyllayerinfotype;

// System types, with or without their offset.

SerieKind ser_kindOfSystemType(int systemType);    // 82
bool ser_isPipeSystemType(int systemType);         ///< Sewers too.
Discipline ser_groupOfSystemType(int systemType);  // 197
/// The type of the system that runs of this type belong to: return gives flow, hot water cold.
int ser_baseSystemType(int systemType);
ustr ser_groupName(Discipline group);
ustr vylsystemtype_get_name(int systemType);
/// The name of a type in the programming interface, such as "SUPPLY_AIR". Of ductwork the
/// secondary type counts when there is one.
astr syli_typeID_to_szID_COM(int systemType, int secondaryType);
int syli_typeID_from_szID(std::string_view name);  ///< -1 when unknown.

// Systems.

int ser_systemCount(Discipline discipline);                          // 40
const SystemRow* ser_systemAt(Discipline discipline, int position);  // 41
const SystemRow* ser_findSystem(int systemId);
const SystemRow* ser_defaultSystem(SerieKind kind);
/// These four answer -1 for what is unknown.
int ser_systemType(int systemId);  // 43
int ser_secondarySystemType(int systemId);
int ser_indexOfSystemName(std::string_view name);  // 63
int ser_serieIndexOfSystem(int systemId);          // 240
ustr ser_systemName(int systemId);                 // 35
ustr ser_systemUserCode(int systemId);
ustr ser_systemDescription(int systemId);
/// Whether a part that is put into the system stays of the type that it has.
bool ser_partKeepsOwnType(int systemId);
/// The power in W that a flow in l/s carries between the system's two temperatures. Nothing for a
/// system without a medium.
std::optional<double> vyl_qvcalc_part_power(int systemId, double flow);

// Series of ducts and pipes, by the product code of their runs.

const SerieRow* ser_findSerie(SerieKind kind, std::string_view code);
int ser_indexOfSerie(SerieKind kind, std::string_view code);             // 106; -1 when unknown
std::optional<ustr> ser_serieId(SerieKind kind, std::string_view code);  // 79, 80
ustr ser_serieName(SerieKind kind, std::string_view code);
ustr ser_productText(SerieKind kind, std::string_view code);  // 214, 222
/// Such as "Bend, Spiral duct".
ustr ser_fittingText(SerieKind kind, std::string_view code, char partType);  // 216, 224
ustr ser_descriptionText(SerieKind kind, std::string_view code);
int ser_continuousFlag(SerieKind kind, std::string_view code);       // 186, 180
int ser_serieDeviceIdFormat(SerieKind kind, std::string_view code);  ///< 0 for none.

/// All of these take the next larger row for a size outside the series, and answer 0 for an
/// unknown code.
double ser_innerDiameter(SerieKind kind, std::string_view code, int firstDimension);  // 137
double ser_outerDiameter(SerieKind kind, std::string_view code, int firstDimension);  // 139
int ser_nominalSize(SerieKind kind, std::string_view code, int firstDimension);       // 140
int vyl_serie_get_min_len(SerieKind kind, std::string_view code, SizeTriple size, int lockFlags);
/// The cross-section of a duct of exactly that size, in mm²; 0 for an unknown code.
double ser_ductArea(std::string_view code, SizeTriple size);
ustr zptube_userfield1(int systemType, std::string_view code, int firstDimension);

/// Fills in the missing second value of a round size: a duct's diameter, a pipe's outer diameter.
SizeTriple ser_completeSize(SerieKind kind, std::string_view code, SizeTriple size);

// Insulation. A key without thickness names none.

struct InsulationStyle {
    ustr linetype;
    int lineweight = 0;
    int colour = 0;
};

std::optional<ustr> ser_insulationName(SerieKind kind, const SerieKey& key);  // 84
ustr ser_insulationProductText(SerieKind kind, const SerieKey& key);          // 217
ustr ser_insulationNationalCode(SerieKind kind, const SerieKey& key);
ustr ser_insulationMaterial(SerieKind kind, const SerieKey& key);
ustr ser_insulationUserCode(SerieKind kind, const SerieKey& key);
std::optional<InsulationStyle> zpinsu_find_STB(SerieKind kind, const SerieKey& key);
/// The key of an insulation with the thickness that it has at a size; all zero when the project
/// has no such insulation for this kind.
SerieKey ser_insulationKey(SerieKind kind, int insulationId, SizeTriple size);
/// The same for the insulation that a key names, whatever its thickness was.
SerieKey ser_completeInsulationKey(SerieKind kind, SizeTriple size, const SerieKey& key);

// Layers and styles. The first three answer 0, or -1 with a cleared record.

/// The class codes that no part's type leads to.
namespace LayerClass {
inline constexpr char kPropertyLine = '2';
inline constexpr char kVoidProvisionText = '.';
inline constexpr char kLabel = 'L';
inline constexpr char kRevisionMark = '3';
inline constexpr char kSectionMark = '5';
inline constexpr char kSection = 'y';
inline constexpr char kSectionElectricalPart = '0';
inline constexpr char kSectionProductPart = '9';
inline constexpr char kSectionOtherPart = 'x';
}  // namespace LayerClass

int ser_layerOfPart(char classCode, const dwptype& part, vyllayerinfotype& out);          // 207
int ser_layerOfClass(char classCode, int systemId, double level, vyllayerinfotype& out);  // 30
int vyllayer_get_layer_rv(char classCode, int systemId, double level,
                          std::u16string_view revisionVariable, vyllayerinfotype& out);
/// Under which code a status keeps its style for line kind 0, 1 or 2.
int ser_statusLineCode(int systemType, int lineKind);
/// Which of a sprinkler system's two colours a pipe takes: 0 for branch pipes, 1 for mains.
int ser_sprinklerColourChoice(std::string_view code, SizeTriple size);
/// Linetype, colour, text style and text height; null while no project is open.
const DrawingDefaultsRow* ser_drawingDefaults();  // 33, 7

// Products. A product index is the number of a product class.

/// The key of the family that is listed under `serieId` and holds the product.
astr ser_composeProductCode(int productIndex, std::string_view productKey,
                            std::u16string_view serieId);
/// From 0; nothing behind the last.
std::optional<ProductListEntry> ser_productListEntry(int productIndex, int position);
/// The family's entry under that serie id, else its first one.
std::optional<ProductListEntry> ser_findProductListEntry(int productIndex,
                                                         std::string_view productCode,
                                                         std::u16string_view serieId);
/// The position in the list; negative when there is no such entry.
int zppg_find_index_nmb(int productIndex, std::u16string_view userCode, std::string_view familyKey);
astr ser_productTableName(int productIndex);  // 93: the class id
std::optional<ProductRecord> ser_findProduct(int productIndex, std::string_view tableName,  // 203
                                             std::u16string_view serieId,
                                             std::string_view productKey);
/// What `ZpkProductQuery::open` takes.
astr ser_productTableKey(std::string_view classId, std::string_view productCode);
/// "CC", "NC" or "F": cold water only. "CW" or "NW": hot water only.
astr ser_connectionSide(std::string_view productKey);
astr zpkb_zpkclassfromclearname(std::u16string_view clearName);
ustr zpkb_zpkclassclearname(std::string_view classId);
int ser_productClassNumber(std::string_view classId);  ///< Negative when unknown.
/// While set, reading products is logged as an error.
void zpkb_assertIfZpkUsed(bool forbid);

/// The symbol model of that name; null when there is none.
const SymbolRow* sym2D_getGmmodelFromZPK(std::string_view name);
/// Brings a product's shape values to the form that ZirnA2D draws: the collar of an air terminal
/// takes the diameter of the record's size.
void sym2D_convertShape(dwptype& part);

// The project's list of drawings.

int ser_currentDrawingId();  ///< 0 for none.
bool ser_deleteDrawing(int drawingId);

// Dimension texts.

/// Tests on a format's first field, which ends at ';'.
bool ser_isFlowBalanceFormat(std::u16string_view format);         // 192
bool ser_isSignedFormat(std::u16string_view format);              // 191
bool ser_isSlashFormat(std::u16string_view format);               // 194
bool ser_isCubicMetresPerHourFormat(std::u16string_view format);  // 193
/// The two letters of a numbered property; null when it has none.
const char* ser_propertyCodeText(int propertyCode);  // 188

/// Each drawing keeps its active formats itself. The main module sets these back to null before
/// it unloads.
using SetActiveDimFormatCallback = bool (*)(const DimensionTextFormat& item);
using GetActiveDimFormatCallback = bool (*)(int kind, DimensionTextFormat& item);
void setSer_SetActiveDimFormatToDwgCallback(SetActiveDimFormatCallback callback);
void setSer_GetActiveDimFormatFromDwgCallback(GetActiveDimFormatCallback callback);
/// Through those callbacks; false without one.
bool ser_storeActiveDimFormat(const DimensionTextFormat& item);
bool ser_readActiveDimFormat(int kind, DimensionTextFormat& item);

/// The drawing's text styles, for the library's dialogs to offer.
void vyltxtstyle_release_stylelist();
void ser_addTextStyle(std::u16string_view name);  // 163
std::span<const ustr> ser_textStyles();
