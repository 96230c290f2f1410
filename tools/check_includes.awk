# Reports each #include in src/ that leads to a higher layer, or from one module of src/game/ to a higher one.
# Both lists begin with the lowest: -v layers="platform;events;..." -v game_modules="common;scenes;..."
function read_levels(list, prefix,    names, i) {
    for (i = split(list, names, ";"); i > 0; --i) level[prefix names[i]] = i
}
function report(error) {
    print FILENAME ":" FNR ": " error
    found = 1
}
function check(own, other) {
    if (level[other] > level[own]) report(own " can't include " other ", which is a higher layer")
}
BEGIN {
    read_levels(layers, "")
    read_levels(game_modules, "game/")
}
FNR == 1 { split(FILENAME, here, "/") }
match($0, /^[ \t]*#[ \t]*include[ \t]*"/) {
    split(substr($0, RLENGTH + 1), there, "/")
    if (there[1] ~ /^\.+$/) report("the path must be relative to src/, not start with \"" there[1] "/\"")
    check(here[2], there[1])
    if (here[2] == there[1]) check(here[2] "/" here[3], there[1] "/" there[2])
}
END { exit found }
