# Shared by ./run, ./check and bench/run, which set $root and then source this file.

# Keeps one line of the terminal up to date with the count at the head of Ninja's lines.
show_progress() {
    local line
    while IFS= read -r line; do
        if [[ -t 2 && $line =~ ^\[([0-9]+)/([0-9]+)\] ]]; then
            printf '\r\e[K%s of %s files' "${BASH_REMATCH[1]}" "${BASH_REMATCH[2]}" >&2
        fi
    done
    if [[ -t 2 ]]; then
        printf '\r\e[K' >&2
    fi
}

# logged NAME COMMAND...: what the command prints goes to build/NAME.log, and is shown if it fails.
logged() {
    local log=$root/build/$1.log
    mkdir -p "$root/build"
    if ! "${@:2}" 2>&1 | tee "$log" | show_progress; then
        grep -v '^\[[0-9]*/[0-9]*\] ' "$log" >&2
        echo "That failed. The whole output is in $log" >&2
        return 1
    fi
}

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
    logged install "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive sh -c \
        'apt-get update && apt-get install -y --no-install-recommends "$@"' install "${missing[@]}"
}

# build PRESET TARGET: builds into build/PRESET. The presets stand in CMakePresets.json.
build() {
    echo "Building in build/$1" >&2
    logged "configure-$1" env -C "$root" cmake --preset "$1"
    logged "build-$1" cmake --build "$root/build/$1" --target "$2" --parallel "$(nproc)"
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
