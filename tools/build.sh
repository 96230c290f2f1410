# Installs missing packages and builds. Sourced by ./play and ./test.

project=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd -P)

install_missing_packages() {
    # On systems other than Debian, CMake reports missing libraries.
    command -v dpkg-query >/dev/null || return 0
    local wanted installed missing
    wanted=$(sort -u "$project/tools/packages.txt")
    installed=$(dpkg-query -W -f '${db:Status-Abbrev}${Package}\n' 2>/dev/null | sed -n 's/^.i //p' | sort -u)
    missing=$(comm -23 <(echo "$wanted") <(echo "$installed") | tr '\n' ' ')
    [ -n "${missing// /}" ] || return 0

    local as_root=()
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    if [ "$(id -u)" = 0 ] || command -v sudo >/dev/null; then
        echo "Installing: $missing"
        # Waits up to 600 s if another program, such as the automatic updates, is installing packages.
        # shellcheck disable=SC2086 # one word for each package
        "${as_root[@]}" apt-get update -qq &&
            "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
                apt-get install -y --no-install-recommends -o DPkg::Lock::Timeout=600 $missing >/dev/null && return
    fi
    echo "Some packages are missing. As root, run this, then try again:" >&2
    echo "  apt-get update && apt-get install -y --no-install-recommends $missing" >&2
    exit 1
}

# Shows the progress of builds with at least 20 steps: on a terminal in one updated line, elsewhere in a line for each
# 10 %. Compiler messages are printed unchanged.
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
    if [[ $project == *[][\":\;\#\<\>\|\*\?\\]* ]]; then
        echo "Can't build in $project" >&2
        echo "The path must not contain any of these characters: [ ] \" : ; # < > | * ? \\" >&2
        exit 1
    fi
    install_missing_packages
    # Without write access, use the existing build.
    if [ ! -w "$folder" ] && [ -x "$folder/$target" ]; then
        [ -z "$(find "$project"/{CMakeLists.txt,content,server,src,tools} -newer "$folder/.ninja_log" -type f -print -quit)" ] ||
            echo "Warning: the build is older than the source code, and you have no write access to $folder" >&2
        return 0
    fi
    if ! mkdir -p "$project/build" 2>/dev/null || [ ! -w "$project/build" ]; then
        echo "Can't build: you have no write access to $project/build" >&2
        echo "Copy the folder. To play without a copy, ask the owner to run ./play once." >&2
        exit 1
    fi
    exec 9>"$folder.lock"
    # Exit code 1 means that another process has the lock. Other codes mean that the file system has no locks.
    flock -n 9 || [ $? != 1 ] || { echo "Waiting for another build."; flock 9; }
    # ccache expands variables in its settings, so a path with a "$" must be given as a variable itself.
    export project CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_BASEDIR="\$project" CCACHE_NOHASHDIR=1
    # If the project was copied or moved, the build folder still refers to the old path. Delete it then. CMake
    # quotes paths that end with a space.
    grep -qsxF -e "CMAKE_HOME_DIRECTORY:INTERNAL=$project" -e "CMAKE_HOME_DIRECTORY:INTERNAL='$project'" \
        "$folder/CMakeCache.txt" || rm -rf "$folder"
    if [ ! -f "$folder/build.ninja" ]; then
        echo "The first build takes some minutes. Later ones only compile changed files."
        # CMake prefers $PWD, which may contain a symbolic link.
        PWD=$project cmake -S "$project" -B "$folder" -G Ninja "$@" >"$folder.log" 2>&1 ||
            { cat "$folder.log" >&2; rm -rf "$folder"; exit 1; }
    fi
    # ccache identifies a precompiled header by the old one if that still exists, and then may return the messages of
    # another branch.
    find "$folder" -name '*.gch' ! -newer "$project/src/protocol/msg.proto" -delete
    # Each compiler process needs up to 0.9 GB of memory.
    local jobs
    jobs=$(awk -v jobs="$(nproc)" '/^MemAvailable/ { limit = int($2 / 900000) + 1; if (limit < jobs) jobs = limit }
                                   END { print jobs }' /proc/meminfo)
    NINJA_STATUS="[%f/%t] " cmake --build "$folder" --target "$target" \
        --parallel "$jobs" 2>&1 | show_progress
    exec 9>&-
}
