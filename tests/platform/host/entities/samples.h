#pragma once

#include <string>
#include <vector>

#include "platform/host/database/entity.h"

struct Sample {
    std::string name;
    std::unique_ptr<AcDbEntity> entity;
};

/// One entity of every class, none with default values, most of them in a tilted plane. The block
/// that the references show is made in the working database.
std::vector<Sample> sampleEntities();
