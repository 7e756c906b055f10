#pragma once

/// Each from 0 to 1.
struct UnitRgb {
    double red = 0;
    double green = 0;
    double blue = 0;
};

/// A numbered colour on white paper, where 0 and 7 are black. White for what is not in the palette.
UnitRgb paletteColor(int index);
