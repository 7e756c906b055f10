/*
 * Answers queries about products, product lists and product classes from the current catalogue.
 * The lookups find a row and hand out the part of it that is asked for, converting between the
 * catalogue's UTF-8 and the callers' wide text where needed. A row that is not found becomes an
 * empty text, an empty optional or -1, so callers need no error handling beyond that test. Two
 * functions do other work: one passes on a ban on product reads, and one derives a part's shape.
 */
#include "platform/libraries/ser/zirn_ser.h"

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/zpk/zpk124.h"
#include "platform/records/part_record.h"
#include "platform/windows/code_pages.h"

namespace {

// The row's product code goes to text1 and its text to text2. Family, symbol and device id format
// are taken over without conversion.
ProductListEntry recordOf(const ProductListRow& row) {
    ProductListEntry entry;
    entry.userCode = utf82TCHAR(row.userCode);
    entry.familyKey = row.family;
    entry.text1 = utf82TCHAR(row.productCode);
    entry.text2 = utf82TCHAR(row.text);
    entry.productVariable1 = utf82TCHAR(row.productVariable1);
    entry.nationalCode = utf82TCHAR(row.nationalCode);
    entry.manufacturer = utf82TCHAR(row.manufacturer);
    entry.symbolName = row.symbol;
    entry.deviceIdFormat = row.deviceIdFormat;
    return entry;
}

}  // namespace

// Composes nothing: the answer is the family key of the list entry under which the product is
// found, or empty when there is none.
astr ser_composeProductCode(int productIndex, std::string_view productKey,
                            std::u16string_view serieId) {
    const ListedProduct listed =
        Catalogue::current().product(productIndex, TCHAR2utf8(serieId), productKey);
    return listed ? listed.entry->family : std::string();
}

// Valid positions run from 0 to one less than the length of the list. An unknown class and a
// position outside the list both give an empty optional.
std::optional<ProductListEntry> ser_productListEntry(int productIndex, int position) {
    const ProductClassRow* productClass = Catalogue::current().productClass(productIndex);
    if (!productClass || position < 0 || position >= std::ssize(productClass->list)) {
        return std::nullopt;
    }
    return recordOf(productClass->list[position]);
}

std::optional<ProductListEntry> ser_findProductListEntry(int productIndex,
                                                         std::string_view productCode,
                                                         std::u16string_view serieId) {
    const Catalogue& catalogue = Catalogue::current();
    const ProductListRow* row = catalogue.listEntry(productIndex, TCHAR2utf8(serieId), productCode);
    // When no entry has both the serie id and the code, the first entry with the code alone is
    // taken. The record can therefore carry another user code than the one asked for.
    if (!row) {
        row = catalogue.firstListEntry(productIndex, productCode);
    }
    return row ? std::optional(recordOf(*row)) : std::nullopt;
}

// Unlike ser_findProductListEntry, this accepts no entry with another user code.
int zppg_find_index_nmb(int productIndex, std::u16string_view userCode,
                        std::string_view familyKey) {
    const Catalogue& catalogue = Catalogue::current();
    const ProductListRow* row = catalogue.listEntry(productIndex, TCHAR2utf8(userCode), familyKey);
    // The position is the row's distance from the start of its class list, so the third entry
    // gives 2. The class needs no test of its own, because a row was found in it. The number fits
    // ser_productListEntry until the list changes.
    return row ? static_cast<int>(row - catalogue.productClass(productIndex)->list.data()) : -1;
}

astr ser_productTableName(int productIndex) {
    const ProductClassRow* productClass = Catalogue::current().productClass(productIndex);
    return productClass ? productClass->id : std::string();
}

std::optional<ProductRecord> ser_findProduct(int productIndex, std::string_view tableName,
                                             std::u16string_view serieId,
                                             std::string_view productKey) {
    const ListedProduct listed =
        Catalogue::current().product(productIndex, TCHAR2utf8(serieId), productKey);
    // The product alone is not enough: the table name must also be the id of the same class, in
    // any case.
    if (!listed || !win::equalsIgnoringCase(tableName, ser_productTableName(productIndex))) {
        return std::nullopt;
    }
    return zpk_productRecord(*listed.product);
}

astr ser_productTableKey(std::string_view classId, std::string_view productCode) {
    const FamilyRow* family = Catalogue::current().family(classId, productCode);
    // The key is made from the stored class and family key, so its spelling is the project's and
    // not the caller's.
    return family ? zpk_tableKey(family->productClass, family->key) : std::string();
}

// The key is looked up without class or family. An empty answer can mean an unknown product as
// well as one without a connection side.
astr ser_connectionSide(std::string_view productKey) {
    const ProductRow* product = Catalogue::current().productWithKey(productKey);
    return product ? product->connectionSide : std::string();
}

// The reverse of zpkb_zpkclassclearname: from the name that is shown to the id. Both answer an
// empty text for an unknown class.
astr zpkb_zpkclassfromclearname(std::u16string_view clearName) {
    const ProductClassRow* productClass =
        Catalogue::current().productClassNamed(TCHAR2utf8(clearName));
    return productClass ? productClass->id : std::string();
}

ustr zpkb_zpkclassclearname(std::string_view classId) {
    const ProductClassRow* productClass = Catalogue::current().productClassWithId(classId);
    return productClass ? utf82TCHAR(productClass->name) : ustr();
}

// Test for -1 before using the answer as a product index.
int ser_productClassNumber(std::string_view classId) {
    const ProductClassRow* productClass = Catalogue::current().productClassWithId(classId);
    return productClass ? productClass->number : -1;
}

void zpkb_assertIfZpkUsed(bool forbid) {
    CallLog::enter("ZirnSer", __func__);
    // This is a static call, so the flag is set without asking for the current catalogue.
    Catalogue::forbidProductReads(forbid);
}

// Hands out the catalogue's own row and not a copy, so it must not be kept across a change of the
// project.
const SymbolRow* sym2D_getGmmodelFromZPK(std::string_view name) {
    return Catalogue::current().symbol(name);
}

// Works from part.size, which must be set before the call.
void sym2D_convertShape(dwptype& part) {
    zpk_shapeFromSize(part.shape, part.shapeCount, part.size);
}
