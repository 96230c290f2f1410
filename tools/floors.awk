# Names each #include of src/ that leads to a floor above its own, or to a room of src/game/ above its own.
# -v floors="platform;events;..." -v rooms="common;scenes;...", both from below.
function learn(list, under,    names, i) {
    for (i = split(list, names, ";"); i > 0; --i) height[under names[i]] = i
}
function check(own, other) {
    if (height[other] <= height[own]) return
    print FILENAME ":" FNR ": " own " lies below " other ", and can't include it"
    found = 1
}
BEGIN {
    learn(floors, "")
    learn(rooms, "game/")
}
FNR == 1 { split(FILENAME, here, "/") }
match($0, /^#include "[a-z]+\//) {
    split(substr($0, 11), there, "/")
    check(here[2], there[1])
    if (here[2] == there[1]) check(here[2] "/" here[3], there[1] "/" there[2])
}
END { exit found }
