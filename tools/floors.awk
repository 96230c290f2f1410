# Names each #include of src/ that leads to a floor above its own, or to a room of src/game/ above its own.
# -v floors="platform;events;..." -v rooms="common;scenes;...", both from below.
function learn(list, under,    names, i) {
    for (i = split(list, names, ";"); i > 0; --i) height[under names[i]] = i
}
function complain(what) {
    print FILENAME ":" FNR ": " what
    found = 1
}
function check(own, other) {
    if (height[other] > height[own]) complain(own " lies below " other ", and can't include it")
}
BEGIN {
    learn(floors, "")
    learn(rooms, "game/")
}
FNR == 1 { split(FILENAME, here, "/") }
match($0, /^[ \t]*#[ \t]*include[ \t]*"/) {
    split(substr($0, RLENGTH + 1), there, "/")
    if (there[1] ~ /^\.+$/) complain("a path begins with its floor, not with \"" there[1] "/\"")
    check(here[2], there[1])
    if (here[2] == there[1]) check(here[2] "/" here[3], there[1] "/" there[2])
}
END { exit found }
