# Names each #include of src/ that leads to a floor above its own. -v floors="platform;events;...", from below.
BEGIN { for (i = split(floors, names, ";"); i > 0; --i) height[names[i]] = i }
FNR == 1 { split(FILENAME, path, "/"); own = height[path[2]] }
match($0, /^#include "[a-z]+\//) {
    floor = substr($0, 11, RLENGTH - 11)
    if (height[floor] > own) {
        print FILENAME ":" FNR ": " path[2] " lies below " floor ", and can't include it"
        found = 1
    }
}
END { exit found }
