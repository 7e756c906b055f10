# Shared by ./run, ./check and bench/run, which set $root and then source this file.

install_missing_packages() {
    local package missing=() as_root=()
    for package in $(grep -v '^#' "$root/tools/packages.txt"); do
        if [[ $(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null) != installed ]]; then
            missing+=("$package")
        fi
    done
    if ((${#missing[@]} == 0)); then
        return
    fi
    if ((EUID != 0)); then
        as_root=(sudo)
    fi
    echo "Installing ${missing[*]}" >&2
    "${as_root[@]}" apt-get update -qq >&2
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends "${missing[@]}" >&2
}

# build PRESET TARGET: builds into build/PRESET. The presets stand in CMakePresets.json.
build() {
    # With paths relative to the checkout, all checkouts on a machine share one compiler cache.
    export CCACHE_BASEDIR=$root CCACHE_NOHASHDIR=1
    (cd "$root" && cmake --preset "$1" --log-level=WARNING >/dev/null)
    cmake --build "$root/build/$1" --target "$2" --parallel "$(nproc)" >&2
}

# run_tests PRESET PATTERN: runs the tests that have PATTERN in their names, and counts them.
run_tests() {
    local results=$root/build/$1/test-results status=0
    rm -rf "$results"
    GTEST_FILTER="*$2*" ctest --test-dir "$root/build/$1" --parallel "$(nproc)" \
        --output-on-failure --no-tests=error || status=$?
    python3 "$root/tools/count_tests.py" "$results" || status=$?
    return "$status"
}
