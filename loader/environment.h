#pragma once

/// The host that the loader finds itself in.
struct Environment {
    /// What the host knows beyond plain drafting. An enabler only shows that product's objects.
    enum class Flavour { kPlain, kArchitecture, kMep, kArchitectureEnabler, kMepEnabler };

    static constexpr int kUnknown = 0;

    int code = kUnknown;  ///< The release: 172 is R17.2.
    Flavour flavour = Flavour::kPlain;

    bool isKnown() const { return code != kUnknown; }
    bool isPlain() const { return flavour == Flavour::kPlain; }
};

/// From the host's product key and the modules that it has loaded.
Environment detectEnvironment();

void printEnvironment(const Environment& environment, bool enablerMode);
