#pragma once

#include <string>
#include <vector>

class Site;

/// One thing that can be seen of a drawing. Numbers are apart, since they match only nearly.
struct Fact {
    std::string text;
    std::vector<double> numbers = {};
};
using Facts = std::vector<Fact>;

/// The plan of model space and the attributes of its parts, in floor coordinates.
Facts lookAt(const Site& site);
/// The streams of the product's entities and of its project in the saved drawing.
Facts savedBytes();

/// The first few facts that differ, side by side; empty when none does.
std::string differences(const Facts& expected, const Facts& found);
