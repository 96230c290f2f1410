# Reports each text key that the code uses and no language table has. The tables come first, then the sources.
FNR == 1 { isSheet = FILENAME ~ /\.csv$/ }
isSheet {
    sub(/,.*/, "")
    gsub(/"/, "")
    isText[$0] = 1
    next
}
/^[ \t]*(#|\/\/)/ { next }
# Keys are arguments of GetString, texts of dialogs and mails, or strings in the form of a key: "shop.closed". Keys
# that the code puts together from parts aren't checked.
{
    line = openCall $0
    gsub(/\(\)/, "", line)
    while (match(line, /"[^"]*"/)) {
        before = substr(line, 1, RSTART - 1)
        key = substr(line, RSTART + 1, RLENGTH - 2)
        line = substr(line, RSTART + RLENGTH)
        isArgument = before ~ /(GetString\([^)]*|\.(content|title|text) = )$/ && key ~ /^[A-Za-z0-9_]+(\.[A-Za-z0-9_]+)*$/
        hasFormOfKey = key ~ /^[a-z]+(\.[a-z0-9_]+)+$/ && key !~ /\.(png|prefab|mat|mp3|bundle|db)$/
        if ((isArgument || hasFormOfKey) && !(key in isText) && line !~ /^ *\+/) {
            print FILENAME ":" FNR ": there is no text " key " in content/tables/Language"
            found = 1
        }
        if (isArgument) line = "GetString(" line
    }
    openCall = line ~ /GetString\([^)]*$/ ? "GetString(" : ""
}
END { exit found }
