# Sets up what is missing on this machine and builds. Sourced by ./play and ./test.

house=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

install_missing_packages() {
    local wanted installed missing
    wanted=$(sort -u "$house/tools/packages.txt")
    installed=$(dpkg-query -W -f '${db:Status-Abbrev}${Package}\n' 2>/dev/null | sed -n 's/^ii //p' | sort -u)
    missing=$(comm -23 <(echo "$wanted") <(echo "$installed") | tr '\n' ' ')
    [ -n "${missing// /}" ] || return 0

    local as_root=()
    if [ "$(id -u)" != 0 ]; then
        if ! command -v sudo >/dev/null; then
            echo "Some packages are missing. As root, run this, then try again:" >&2
            echo "  apt-get update && apt-get install -y --no-install-recommends $missing" >&2
            exit 1
        fi
        as_root=(sudo)
    fi
    echo "Installing: $missing"
    "${as_root[@]}" apt-get update -qq
    # shellcheck disable=SC2086 # one word for each package
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $missing >/dev/null
}

# Tells how far a long build is: on a terminal in one line that moves on, elsewhere in a line for each tenth.
# What the compiler says is shown as it comes.
show_progress() {
    local line tenth=0
    while IFS= read -r line; do
        if [[ $line =~ ^\[([0-9]+)/([0-9]+)\] ]]; then
            local done=${BASH_REMATCH[1]} all=${BASH_REMATCH[2]}
            [ "$all" -ge 20 ] || continue
            if [ -t 1 ]; then
                printf '\r\033[KBuilding: %d of %d' "$done" "$all"
            elif [ $((done * 10 / all)) -gt $tenth ]; then
                tenth=$((done * 10 / all))
                echo "Building: ${tenth}0 %"
            fi
        elif [[ $line != "-- "* ]]; then
            [ ! -t 1 ] || printf '\r\033[K'
            printf '%s\n' "$line"
        fi
    done
    [ ! -t 1 ] || printf '\r\033[K'
}

# build FOLDER TARGET [CMAKE-OPTION...]
build() {
    local folder=$1 target=$2
    shift 2
    install_missing_packages
    mkdir -p "$house/build"
    export CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_BASEDIR=$house CCACHE_NOHASHDIR=1
    # One that came along when the house was copied or moved builds the old house.
    grep -qsx "CMAKE_HOME_DIRECTORY:INTERNAL=$house" "$folder/CMakeCache.txt" || rm -rf "$folder"
    if [ ! -f "$folder/build.ninja" ]; then
        echo "The first build takes some minutes, the next ones only what changed."
        cmake -S "$house" -B "$folder" -G Ninja "$@" >"$folder.log" 2>&1 ||
            { cat "$folder.log" >&2; rm -rf "$folder"; exit 1; }
    fi
    NINJA_STATUS="[%f/%t] " cmake --build "$folder" --target "$target" 2>&1 | show_progress
}
