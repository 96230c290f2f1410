# Prints the ids of the protocol messages as C++ code, or with paths=1 their paths on the server. Fails if two
# messages share an id or a path.
function check_unique(kind, value) {
    if ((kind, value) in owner) {
        printf "%s: %s has the same %s as %s: %s\n", FILENAME, name, kind, owner[kind, value], value >"/dev/stderr"
        exit 1
    }
    owner[kind, value] = name
}
$1 == "message" { name = $2; sub(/{.*/, "", name) }
/\(serverTarget\)/ {
    split($0, part, "\"")
    check_unique("path", part[2])
    if (paths) print "inline constexpr const char* " name " = \"" part[2] "\";"
}
/\(messageId\)/ {
    split($0, part, "=")
    id = part[2] + 0
    check_unique("id", id)
    if (!paths) print name " = " id ","
}
