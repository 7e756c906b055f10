#pragma once

#include <memory>
#include <vector>

class AcDbDatabase;

/// Owns drawings that the product reads from files without opening them in the editor.
class ZIRNExternalDbArray {
public:
    ZIRNExternalDbArray();
    ~ZIRNExternalDbArray();

    /// An empty database, ready for `readDwgFile`. It lives until `clear`; never delete it.
    AcDbDatabase* newDatabase();
    void clear();

    const std::vector<std::unique_ptr<AcDbDatabase>>& databases() const { return databases_; }

private:
    std::vector<std::unique_ptr<AcDbDatabase>> databases_;
};

/// The module's one array. It is cleared at the start of every command, and at unloading.
ZIRNExternalDbArray& externalDatabases();
