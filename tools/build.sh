# Sets up what is missing on this machine and builds. Sourced by ./play and ./test.

house=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd -P)

install_missing_packages() {
    # Elsewhere than on Debian the build itself says what it lacks.
    command -v dpkg-query >/dev/null || return 0
    local wanted installed missing
    wanted=$(sort -u "$house/tools/packages.txt")
    installed=$(dpkg-query -W -f '${db:Status-Abbrev}${Package}\n' 2>/dev/null | sed -n 's/^.i //p' | sort -u)
    missing=$(comm -23 <(echo "$wanted") <(echo "$installed") | tr '\n' ' ')
    [ -n "${missing// /}" ] || return 0

    local as_root=()
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    if [ "$(id -u)" = 0 ] || command -v sudo >/dev/null; then
        echo "Installing: $missing"
        # shellcheck disable=SC2086 # one word for each package
        "${as_root[@]}" apt-get update -qq &&
            "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
                apt-get install -y --no-install-recommends $missing >/dev/null && return
    fi
    echo "Some packages are missing. As root, run this, then try again:" >&2
    echo "  apt-get update && apt-get install -y --no-install-recommends $missing" >&2
    exit 1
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
    if [[ $house == *[][\":\;\#\<\>\|\*\?\\]* ]]; then
        echo "The game can't be built in $house" >&2
        echo "while a name in it has one of these: [ ] \" : ; # < > | * ? \\  Give the folder another one." >&2
        exit 1
    fi
    install_missing_packages
    # Who may only read the house plays what was built.
    if [ ! -w "$folder" ] && [ -x "$folder/$target" ]; then
        [ -z "$(find "$house"/{CMakeLists.txt,content,server,src,tools} -newer "$folder/.ninja_log" -type f -print -quit)" ] ||
            echo "This was built before the last changes, and you may not write to $folder" >&2
        return 0
    fi
    if ! mkdir -p "$house/build" 2>/dev/null || [ ! -w "$house/build" ]; then
        echo "The game isn't built yet, and you may not write to $house/build" >&2
        echo "Let its owner start ./play once, or take a copy of your own." >&2
        exit 1
    fi
    exec 9>"$folder.lock"
    # Some file systems lock nothing: 1 says that somebody else has it.
    flock -n 9 || [ $? != 1 ] || { echo "Another build is under way."; flock 9; }
    # It would take a "$" in the name of the house for a variable.
    export house CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_BASEDIR="\$house" CCACHE_NOHASHDIR=1
    # One that came along when the house was copied or moved builds the old house.
    # CMake puts a name that ends with a space in quotes.
    grep -qsxF -e "CMAKE_HOME_DIRECTORY:INTERNAL=$house" -e "CMAKE_HOME_DIRECTORY:INTERNAL='$house'" \
        "$folder/CMakeCache.txt" || rm -rf "$folder"
    if [ ! -f "$folder/build.ninja" ]; then
        echo "The first build takes some minutes, the next ones only what changed."
        # It would name the house as the shell does, which may have come by a link.
        PWD=$house cmake -S "$house" -B "$folder" -G Ninja "$@" >"$folder.log" 2>&1 ||
            { cat "$folder.log" >&2; rm -rf "$folder"; exit 1; }
    fi
    # As many compilers as the memory holds: each takes up to 0.9 GB.
    local jobs
    jobs=$(awk -v jobs="$(nproc)" '/^MemAvailable/ { held = int($2 / 900000) + 1; if (held < jobs) jobs = held }
                                   END { print jobs }' /proc/meminfo)
    NINJA_STATUS="[%f/%t] " cmake --build "$folder" --target "$target" \
        --parallel "$jobs" 2>&1 | show_progress
    exec 9>&-
}
