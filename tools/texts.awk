# Names each text that the code asks for and no sheet has. The sheets of texts come first, then the sources.
FNR == 1 { isSheet = FILENAME ~ /\.csv$/ }
isSheet {
    sub(/,.*/, "")
    gsub(/"/, "")
    isText[$0] = 1
    next
}
/^[ \t]*(#|\/\/)/ { next }
# The code asks for them by GetString, hands them to a dialog or a mail, or has names that nothing else looks like:
# "shop.closed". Where a name is put together, only its parts stand here.
{
    line = asked $0
    gsub(/\(\)/, "", line)
    while (match(line, /"[^"]*"/)) {
        before = substr(line, 1, RSTART - 1)
        key = substr(line, RSTART + 1, RLENGTH - 2)
        line = substr(line, RSTART + RLENGTH)
        isAsked = before ~ /(GetString\([^)]*|\.(content|title|text) = )$/ && key ~ /^[A-Za-z0-9_]+(\.[A-Za-z0-9_]+)*$/
        isNamedSo = key ~ /^[a-z]+(\.[a-z0-9_]+)+$/ && key !~ /\.(png|prefab|mat|mp3|bundle|db)$/
        if ((isAsked || isNamedSo) && !(key in isText) && line !~ /^ *\+/) {
            print FILENAME ":" FNR ": there is no text for " key
            found = 1
        }
        if (isAsked) line = "GetString(" line
    }
    asked = line ~ /GetString\([^)]*$/ ? "GetString(" : ""
}
END { exit found }
