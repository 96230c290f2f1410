# Lists the ids of the wire messages for the compiler, or with paths=1 their paths on the server. No two messages
# may share an id or a path.
function once(kind, value) {
    if ((kind, value) in owner) {
        printf "%s: %s: the %s %s belongs to %s already\n", FILENAME, name, kind, value, owner[kind, value] >"/dev/stderr"
        exit 1
    }
    owner[kind, value] = name
}
$1 == "message" { name = $2; sub(/{.*/, "", name) }
/\(serverTarget\)/ {
    split($0, part, "\"")
    once("path", part[2])
    if (paths) print "inline constexpr const char* " name " = \"" part[2] "\";"
}
/\(messageId\)/ {
    split($0, part, "=")
    id = part[2] + 0
    once("id", id)
    if (!paths) print name " = " id ","
}
