// Converts the game's tables from CSV files, the "sheets", to a database, and checks their content.
//
// Words of the game: the story consists of cases (table Chapter), and a case of tasks. In a search, the
// player looks for hidden objects in a scene. Officers help with their skills, and so do props: the things
// that the player owns, such as tools, food and tickets. Searches and other games "drop" props as rewards.
#include "pack/Tables.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <fstream>
#include <map>
#include <set>
#include <span>
#include <sstream>

#include "config/tables/AllTables.h"
#include "pack/Rules.h"
#include "platform/system/Device.h"
#include "platform/system/Format.h"

using namespace QuarinGame;
using Platform::Join;

namespace Pack {

namespace {

// An error in a cell or in a file; the message says what is wrong.
struct ContentError : std::runtime_error {
    using runtime_error::runtime_error;
};

struct Row {
    std::string where;  // file and row number, for error messages
    std::vector<std::string> cells;
};
// A table, as written in its CSV files.
struct Sheet {
    std::vector<std::string> columns;  // their names
    std::vector<Row> rows;
    std::set<std::string> keys;  // the cells of the first column
    bool hasAllKeys = true;      // false if keys are missing because of an error
    bool isValid = true;         // no errors were found while reading it

    size_t Column(std::string_view name) const {
        return std::find(columns.begin(), columns.end(), name) - columns.begin();
    }
};

// Whether the list, one of those in Rules.h, has "TABLE.COLUMN".
bool IsListed(std::span<const std::string_view> list, const std::string& table, const std::string& column) {
    return std::find(list.begin(), list.end(), table + "." + column) != list.end();
}

// Returns the cells of each row. Quoted cells may contain commas, line breaks and doubled quotes.
std::vector<std::vector<std::string>> ReadCsv(std::string_view text) {
    if (text.starts_with("\xef\xbb\xbf")) text.remove_prefix(3);  // byte order mark
    std::vector<std::vector<std::string>> rows;
    bool quoted = false, newRow = true;
    for (size_t i = 0; i < text.size(); ++i) {
        char c = text[i];
        if (newRow) rows.emplace_back(1);
        newRow = false;
        auto& cell = rows.back().back();
        if (quoted) {
            if (c != '"')
                cell += c;
            else if (i + 1 < text.size() && text[i + 1] == '"')
                cell += text[++i];
            else if (i + 1 == text.size() || std::strchr(",\r\n", text[i + 1]))
                quoted = false;
            else  // Reading on would report some later row.
                throw ContentError(Join("a quote is missing or not doubled in row ", rows.size()));
        } else if (c == '"') {
            quoted = true;
        } else if (c == ',') {
            rows.back().emplace_back();
        } else if (c == '\n') {
            newRow = true;
        } else if (c != '\r') {
            cell += c;
        }
    }
    if (quoted) throw ContentError(Join("missing closing quote in row ", rows.size()));
    return rows;
}

// Splits a text at any of the separators, and removes spaces around the parts.
std::vector<std::string> Split(std::string_view text, std::string_view separators) {
    std::vector<std::string> parts;
    while (true) {
        size_t end = text.find_first_of(separators);
        auto part = text.substr(0, end);
        part.remove_prefix(std::min(part.find_first_not_of(' '), part.size()));
        part = part.substr(0, part.find_last_not_of(' ') + 1);
        parts.emplace_back(part);
        if (end == text.npos) return parts;
        text.remove_prefix(end + 1);
    }
}

// kind: what the cell must be, for the error message.
template <class T>
T Number(std::string_view cell, const char* kind) {
    T number{};
    if (cell.empty()) return number;
    auto [end, error] = std::from_chars(cell.data(), cell.data() + cell.size(), number);
    if (error != std::errc() || end != cell.data() + cell.size())
        throw ContentError(Join('"' + std::string(cell), "\" is not a ", kind));
    return number;
}

// Appends an item of a list in the format of the database. Numbers are stored as in memory. Before a text
// comes its length, with 7 bits in each byte, the lowest first; the 8th bit is set if another byte follows.
template <class T>
void Append(std::string& bytes, T value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}
void Append(std::string& bytes, const std::string& text) {
    size_t length = text.size();
    for (; length > 0x7f; length >>= 7) bytes += static_cast<char>(length | 0x80);
    bytes += static_cast<char>(length);
    bytes += text;
}

// Converts a cell to the type of its column. Throws a ContentError if it can't.
void Parse(std::string_view cell, int32_t& value) { value = Number<int32_t>(cell, "whole number"); }
void Parse(std::string_view cell, int64_t& value) { value = Number<int64_t>(cell, "whole number"); }
void Parse(std::string_view cell, float& value) { value = Number<float>(cell, "number"); }
void Parse(std::string_view cell, std::string& value) { value = cell; }
void Parse(std::string_view cell, bool& value) {
    value = cell == "1" || cell == "TRUE";
    if (!value && !cell.empty() && cell != "0" && cell != "FALSE")
        throw ContentError('"' + std::string(cell) + "\" is not 1 or 0");
}

// Converts a cell to an SQL literal. The second argument only gives the type of the column.
template <class T>
std::string Literal(std::string_view cell, const T&) {
    T value;
    Parse(cell, value);
    if constexpr (std::is_same_v<T, std::string>)
        return SqlLiteral(value);
    else
        return Join(value);
}
std::string Literal(std::string_view cell, const bool&) {
    bool value;
    Parse(cell, value);
    return value ? "1" : "0";
}
// A list becomes a blob with the number of items, then the items.
template <class T>
std::string Literal(std::string_view cell, const std::vector<T>&) {
    auto items = cell.empty() ? std::vector<std::string>() : Split(cell, ";");
    std::string bytes;
    Append(bytes, static_cast<int32_t>(items.size()));
    for (auto& item : items) {
        T value;
        Parse(item, value);
        Append(bytes, value);
    }
    if (bytes.size() > 8192) throw ContentError("the list is too long: it takes more than 8192 bytes");

    static constexpr char digits[] = "0123456789abcdef";
    std::string literal = "x'";
    for (unsigned char byte : bytes) (literal += digits[byte >> 4]) += digits[byte & 15];
    return literal += '\'';
}

// Throws a ContentError if a whole number, or one in a list, is below 0. Accepts cells of other types.
template <class T>
void CheckNotNegative(std::string_view cell, const T&) {
    if constexpr (std::is_integral_v<T> || std::is_same_v<T, std::vector<int32_t>> ||
                  std::is_same_v<T, std::vector<int64_t>>)
        if (cell.starts_with('-') || cell.find(";-") != cell.npos)
            throw ContentError('"' + std::string(cell) + "\" is below 0");
}

template <class T>
constexpr const char* sqlType = std::is_same_v<T, std::string> ? "text"
                                : std::is_same_v<T, float>     ? "real"
                                : std::is_integral_v<T>        ? "integer"
                                                               : "blob";

using Errors = std::vector<std::string>;

// Reads the CSV files of a table. The language table may have further columns, each named after a language.
Sheet ReadSheet(const std::filesystem::path& folder, const char* table, const char* columnNames,
                Errors& errors) {
    Sheet sheet;
    sheet.columns = Split(columnNames, ",");
    const auto requiredColumns = sheet.columns;  // sheet.columns also gets the further languages
    std::set<std::filesystem::path> files;
    if (std::filesystem::is_directory(folder / table))
        for (auto& entry : std::filesystem::directory_iterator(folder / table)) {
            // Skips files that spreadsheets and editors keep beside an open one, such as ".~lock.story.csv#".
            if (entry.is_regular_file() && entry.path().extension() == ".csv") files.insert(entry.path());
        }
    else
        files.insert((folder / table).concat(".csv"));

    for (auto& file : files) {
        auto name = file.lexically_relative(folder).string();
        try {
            std::ifstream stream(file, std::ios::binary);
            if (!stream) throw ContentError("the file is missing");
            std::stringstream text;
            text << stream.rdbuf();
            if (Platform::ToUtf8(Platform::ToCodePoints(text.str())) != text.str())
                throw ContentError("must be saved as UTF-8");
            auto firstLine = text.str().substr(0, text.str().find('\n'));
            if (firstLine.find_first_of(";\t") != std::string::npos)
                throw ContentError("the cells must be separated by commas");
            auto rows = ReadCsv(text.str());
            if (rows.empty()) throw ContentError("the file is empty; row 1 must have the column names");

            auto& names = rows[0];
            std::vector<size_t> indices;  // for each column of the file, its index in sheet.columns
            for (size_t i = 0; i < std::max(names.size(), requiredColumns.size()); ++i) {
                if (i >= names.size()) throw ContentError(Join("column ", requiredColumns[i], " is missing"));
                if (i < requiredColumns.size() && names[i] != requiredColumns[i])
                    throw ContentError(
                        Join("column ", i + 1, " must be ", requiredColumns[i], " instead of ", names[i]));
                if (i >= requiredColumns.size()) {
                    if (table != std::string_view(ConfLanguage::shortName))
                        throw ContentError(Join("unknown column ", names[i]));
                    if (!Platform::DeviceInfo::IsTranslationLanguage(names[i]))
                        throw ContentError(
                            Join("column ", names[i], " is no language that the game supports"));
                }
                indices.push_back(sheet.Column(names[i]));
                if (indices.back() == sheet.columns.size()) sheet.columns.push_back(names[i]);
            }
            for (size_t i = 1; i < rows.size(); ++i) {
                std::string where = Join(name, ", row ", i + 1);
                if (rows[i].size() != names.size()) {
                    errors.push_back(
                        Join(where, ": has ", rows[i].size(), " cells instead of ", names.size()));
                    sheet.keys.insert(rows[i][0]);  // so that references to this row aren't reported, too
                    continue;
                }
                std::vector<std::string> cells(sheet.columns.size());
                for (size_t cell = 0; cell < indices.size(); ++cell)
                    cells[indices[cell]] = std::move(rows[i][cell]);
                sheet.rows.push_back({where, std::move(cells)});
            }
        } catch (const ContentError& error) {
            errors.push_back(Join(name, ": ", error.what()));
            sheet.hasAllKeys = false;
        }
    }
    for (auto& row : sheet.rows) row.cells.resize(sheet.columns.size());
    return sheet;
}

// Writes the CSV files to a database, then checks their content with the rules in Rules.h and its own checks.
class DatabaseBuilder {
public:
    DatabaseBuilder(std::filesystem::path folder, const std::filesystem::path& file)
        : m_folder(std::move(folder)), m_database(file.string()) {
        m_database.Open();
        m_database.ExecuteScript("begin");
    }

    Errors Build(const ExtraCheck& extraCheck) {
        ForEachTable([this]<class R>() { AddTable<R>(); });
        for (auto& key : foreignKeys) CheckForeignKey(key);
        for (auto& [table, columns] : assetColumns) CheckEmptyCells(table, columns);
        for (auto& rule : reachabilities) CheckReachability(rule);
        for (auto& rule : invalidRowRules) ReportInvalidRows(rule);
        CheckBuildingsOfTasks();
        CheckOrderOfTasks();
        CheckClues();
        CheckIntros();
        CheckSkills();
        CheckSettings();
        CheckChances();
        CheckBenefits();
        CheckTranslations();
        CheckAnswers();
        CheckOrderOfGuideSteps();
        CheckGuides();
        CheckTickets();
        m_database.ExecuteScript("commit");
        std::set<std::string> invalidTables;
        for (auto& [table, sheet] : m_sheets)
            if (!sheet.isValid) invalidTables.insert(table);
        if (extraCheck) extraCheck(m_database, invalidTables);
        return std::move(m_errors);
    }

private:
    template <class... Parts>
    void ReportError(const Parts&... parts) {
        m_errors.push_back(Join(parts...));
    }

    // R: the struct for the table's rows, from src/config/tables/.
    template <class R>
    void AddTable() {
        size_t errorsBefore = m_errors.size();
        Sheet& sheet = m_sheets[R::shortName] = ReadSheet(m_folder, R::shortName, R::columnNames, m_errors);

        R record{};
        auto fields = record.Columns();
        std::string sqlTable = R::tableName, columns;  // such as conf_Prop for the sheet Prop
        std::apply(
            [&](auto&... field) {
                size_t i = 0;
                ((columns += Join(i ? ", " : "", '"' + sheet.columns[i], "\" ",
                                  sqlType<std::remove_reference_t<decltype(field)>>),
                  ++i),
                 ...);
            },
            fields);
        constexpr size_t fieldCount = std::tuple_size_v<decltype(fields)>;
        for (size_t i = fieldCount; i < sheet.columns.size(); ++i)
            columns += ", " + sheet.columns[i] + " text";
        m_database.ExecuteScript("create table " + sqlTable + " (" + columns + ")");
        // Not a primary key: that would sort the rows, but the game relies on their order.
        m_database.ExecuteScript("create index " + sqlTable + "_key on " + sqlTable + " (" +
                                 sheet.columns[0] + ")");

        for (auto& row : sheet.rows) {
            std::string values;
            size_t i = 0;  // Column 0 is the key, often an id.
            auto add = [&](auto& field) {
                try {
                    if (i && !IsListed(mayBeNegative, R::shortName, sheet.columns[i]))
                        CheckNotNegative(row.cells[i], field);
                    values += (i ? ", " : "") + Literal(row.cells[i], field);
                } catch (const ContentError& error) {
                    ReportError(row.where, ", ", sheet.columns[i], ": ", error.what());
                    // Later checks treat the cell as empty, so that they don't report it again.
                    values += i ? ", 0" : "0";
                    if (i)
                        row.cells[i].clear();
                    else
                        sheet.hasAllKeys = false;
                }
                ++i;
            };
            std::apply([&](auto&... field) { (add(field), ...); }, fields);
            for (i = fieldCount; i < sheet.columns.size(); ++i) values += ", " + SqlLiteral(row.cells[i]);
            m_database.ExecuteScript("insert into " + sqlTable + " values (" + values + ")");

            if (row.cells[0].empty()) ReportError(row.where, ", ", sheet.columns[0], ": is empty");
            if (!sheet.keys.insert(row.cells[0]).second && sheet.columns[0] == "id")
                ReportError(row.where, ", id: ", row.cells[0], " is used twice");
        }
        sheet.isValid = errorsBefore == m_errors.size();
    }

    // Each id or text key in key.columns must have a row in one of the tables key.targets.
    void CheckForeignKey(const ForeignKey& key) {
        const Sheet& sheet = m_sheets[key.table];
        auto targets = Split(key.targets, " ");
        std::string targetNames = key.targets;
        std::replace(targetNames.begin(), targetNames.end(), ' ', '/');
        bool refersToTexts = targets[0] == "Language";  // by their keys, not by ids
        if (refersToTexts) CheckEmptyCells(key.table, key.columns);
        // Don't report references to keys that are missing because of an earlier error.
        if (!std::all_of(targets.begin(), targets.end(), [&](auto& t) { return m_sheets[t].hasAllKeys; }))
            return;
        for (auto& column : Split(key.columns, " "))
            for (auto& row : sheet.rows)
                for (auto& item : ReferencesIn(row.cells[sheet.Column(column)], refersToTexts ? Names : Ids))
                    if (std::none_of(targets.begin(), targets.end(),
                                     [&](auto& target) { return m_sheets[target].keys.contains(item); }))
                        ReportError(row.where, ", ", column, ": ",
                                    refersToTexts ? "there is no text " : "there is no id ", item, " in ",
                                    targetNames);
    }

    void CheckEmptyCells(const std::string& table, const char* columns) {
        const Sheet& sheet = m_sheets[table];
        for (auto& column : Split(columns, " "))
            if (!IsListed(mayBeEmpty, table, column))
                for (auto& row : sheet.rows)
                    if (row.cells[sheet.Column(column)].empty())
                        ReportError(row.where, ", ", column, ": is empty");
    }

    enum ReferenceKind { Ids, Names };  // Names are text keys or assets.
    // Returns the ids or the names in a cell. They are separated by semicolons, and ids in some columns by
    // commas. Ids of 0 and below mean none. In a list of drops, such as [{count:1,rate:100,value:7}], only
    // the values are ids.
    static std::vector<std::string> ReferencesIn(const std::string& cell, ReferenceKind kind) {
        std::vector<std::string> items;
        if (cell.starts_with('[')) {
            for (size_t at = 0; (at = cell.find("value:", at)) != cell.npos;) {
                at += std::strlen("value:");
                items.push_back(cell.substr(at, cell.find('}', at) - at));
            }
        } else {
            items = Split(cell, kind == Names ? ";" : ";,");
        }
        std::erase_if(items, [&](auto& item) {
            return item.empty() || (kind == Ids && (item == "0" || item.starts_with('-')));
        });
        return items;
    }

    // Reports the rows of rule.table to which none of rule.columns refers, except those that match the SQL
    // condition rule.exceptions.
    void CheckReachability(const Reachability& rule) {
        std::set<std::string> reachable;
        for (auto& name : Split(rule.columns, " ")) {
            auto dot = name.find('.');
            const Sheet& sheet = m_sheets[name.substr(0, dot)];
            if (!sheet.isValid) return;
            for (auto& row : sheet.rows)
                reachable.merge(SetOf(ReferencesIn(row.cells[sheet.Column(name.substr(dot + 1))], Ids)));
        }
        if (*rule.exceptions) {
            auto rows =
                m_database.ExecuteQuery(Join("select id from conf_", rule.table, " where ", rule.exceptions));
            while (rows.Read()) reachable.insert(Join(rows.Get<int64_t>(0)));
        }
        const Sheet& sheet = m_sheets[rule.table];
        for (auto& row : sheet.rows)
            if (sheet.isValid && !reachable.contains(row.cells[0]))
                ReportError(row.where, ", id: ", rule.error);
    }

    // A task must not need a building that the game doesn't offer yet, which means that accessibles is 0.
    void CheckBuildingsOfTasks() {
        const Sheet &tasks = m_sheets["Task"], &buildings = m_sheets["Building"];
        std::set<std::string> closed;  // ids of buildings
        for (auto& building : buildings.rows)
            if (auto& accessibles = building.cells[buildings.Column("accessibles")];
                accessibles.empty() || accessibles == "0")
                closed.insert(building.cells[0]);
        for (auto& task : tasks.rows)
            for (auto& building : ReferencesIn(task.cells[tasks.Column("building")], Ids))
                if (closed.contains(building))
                    ReportError(task.where, ", building: building ", building,
                                " can't be unlocked, because its accessibles is 0");
    }

    // Simulates playing all tasks. Reports a task that can never start, but not the tasks that wait for it.
    void CheckOrderOfTasks() {
        const Sheet &tasks = m_sheets["Task"], &buildings = m_sheets["Building"];
        if (!tasks.isValid || !buildings.isValid) return;
        auto unlockTaskOf = [&](const std::string& id) {
            for (auto& building : buildings.rows)
                if (building.cells[0] == id) return building.cells[buildings.Column("unlockTask")];
            return std::string();
        };
        std::set<std::string> done;
        // Returns the column with the condition that isn't met yet; null if the task can start.
        auto unmetCondition = [&](const Row& task) -> const char* {
            constexpr auto byTask = "2";  // TaskTriggerMode::TriggerByCompleteTask; triggerValue is the task
            if (task.cells[tasks.Column("triggerKey")] == byTask &&
                !done.contains(task.cells[tasks.Column("triggerValue")]))
                return "triggerValue";
            for (auto& building : ReferencesIn(task.cells[tasks.Column("building")], Ids))
                for (auto& unlockTask : ReferencesIn(unlockTaskOf(building), Ids))
                    if (!done.contains(unlockTask)) return "building";
            return nullptr;
        };
        std::vector<const Row*> waiting;
        for (auto& row : tasks.rows) waiting.push_back(&row);
        while (!waiting.empty()) {
            auto next = std::find_if(waiting.begin(), waiting.end(),
                                     [&](auto* task) { return !unmetCondition(*task); });
            if (next == waiting.end()) {
                next = waiting.begin();
                ReportError(
                    (*next)->where, ", ", unmetCondition(**next),
                    ": the task can never start, because it waits for a task that can't be done before");
            }
            done.insert((*next)->cells[0]);
            waiting.erase(next);
        }
    }

    // Players can only solve a case with all its clues, so its own tasks must unlock them.
    void CheckClues() {
        const Sheet& sheet = m_sheets["Chapter"];
        if (!sheet.isValid || !m_sheets["Language"].hasAllKeys) return;
        for (auto& row : sheet.rows) {
            auto tasks = SetOf(ReferencesIn(row.cells[sheet.Column("taskIds")], Ids));
            for (auto& task : ReferencesIn(row.cells[sheet.Column("clueUnlockTaskIds")], Ids))
                if (!tasks.contains(task))
                    ReportError(row.where, ", clueUnlockTaskIds: task ", task, " isn't in taskIds");
            for (auto& clue : ReferencesIn(row.cells[sheet.Column("clueIds")], Names))
                if (!m_sheets["Language"].keys.contains(ClueNameKey(clue)))
                    ReportError(row.where, ", clueIds: there is no text ", ClueNameKey(clue), " in Language");
        }
    }

    // One of the tasks of a case must show its intro, a comic. Players can also open the intro in the window
    // about the case, but few would look there.
    void CheckIntros() {
        const Sheet &cases = m_sheets["Chapter"], &tasks = m_sheets["Task"];
        if (!cases.isValid || !tasks.isValid) return;
        for (auto& row : cases.rows) {
            auto taskIds = SetOf(ReferencesIn(row.cells[cases.Column("taskIds")], Ids));
            auto& intro = row.cells[cases.Column("startSceneId")];
            if (std::none_of(tasks.rows.begin(), tasks.rows.end(), [&](auto& task) {
                    return taskIds.contains(task.cells[0]) &&
                           task.cells[tasks.Column("conditionSceneId")] == intro;
                }))
                ReportError(row.where,
                            ", startSceneId: no task of this case has its intro as conditionSceneId");
        }
    }

    // Skills of some types have no effect: using them only starts their cool-down. Officers may have them,
    // but not props, because players would waste these. The column phase tells who or what has the skill.
    void CheckSkills() {
        auto skills = m_database.ExecuteQuery("select type, gain, phase from conf_Skill");
        for (auto& row : m_sheets["Skill"].rows) {
            if (!skills.Read()) return;
            auto type = skills.Get<int32_t>(0);
            auto use = ConfSkill::UseOf(type);
            bool isOfOfficer = skills.Get<int32_t>(2) == ConfSkill::OfAnOfficer;
            bool needsGain = use != ConfSkill::Use::OnlyCoolsDown && type != ConfSkill::FullEnergy &&
                             type != ConfSkill::EndlessEnergy;
            if (use == ConfSkill::Use::None || (use == ConfSkill::Use::OnlyCoolsDown && !isOfOfficer))
                ReportError(row.where, ", type: this type has no effect");
            else if (needsGain && skills.Get<int32_t>(1) <= 0)
                ReportError(row.where, ", gain: must be above 0");
        }
    }

    // The code finds settings by row id, so each row must have the expected name.
    void CheckSettings() {
        const Sheet& sheet = m_sheets["ServiceConfig"];
        if (!sheet.isValid) return;
        std::map<std::string, std::string> nameOfId;
#define QUARIN_SETTING(name, row) nameOfId[#row] = #name;
        QUARIN_SETTINGS(QUARIN_SETTING)
#undef QUARIN_SETTING
        for (auto& row : sheet.rows) {
            auto setting = nameOfId.extract(row.cells[0]);
            auto &name = row.cells[sheet.Column("fieldName")], &value = row.cells[sheet.Column("fieldValue")];
            if (!setting)
                ReportError(row.where, ", id: unknown setting");
            else if (name != setting.mapped())
                ReportError(row.where, ", fieldName: must be ", setting.mapped(), " for this id");
            if (value.empty() || value.find_first_not_of("0123456789") != value.npos)
                ReportError(row.where, ", fieldValue: \"", value, "\" is not a whole number");
        }
        for (auto& [id, name] : nameOfId)
            ReportError("ServiceConfig.csv: the row of ", name, ", with the id ", id, ", is missing");
    }

    // Chances are given in thousandths. In DropOut2, the column fixed2 has the props that always drop. Others
    // are drawn from those in the column merge. numRate tells how many: 1:700,2:300 means one with a chance
    // of 70 %, or else two.
    void CheckChances() {
        const Sheet &dropTables = m_sheets["DropOut2"], &activityDrops = m_sheets["ActiveDrop"];
        for (auto& row : dropTables.rows)
            for (std::string column : {"numRate", "merge", "fixed2"}) {
                auto& cell = row.cells[dropTables.Column(column)];
                bool isNumRate = column == "numRate";
                auto drops = isNumRate ? ParseDraws(cell) : CommonHelper::ParseDropOut(cell);
                auto expectedCount = std::count(cell.begin(), cell.end(), isNumRate ? ':' : '{');
                int32_t sum = 0;
                for (auto& drop : drops) sum += drop.Rate;
                if (static_cast<ptrdiff_t>(drops.size()) != expectedCount ||
                    std::any_of(drops.begin(), drops.end(),
                                [](auto& drop) { return drop.Count < 1 || drop.Rate < 1; }))
                    ReportError(row.where, ", ", column, ": must look like ",
                                isNumRate ? "1:700,2:300" : "[{count:1,rate:1000,value:401}]");
                else if (sum != 1000 && expectedCount && column != "fixed2")
                    ReportError(row.where, ", ", column, ": the chances add up to ", sum, " instead of 1000");
            }
        for (auto& row : activityDrops.rows)
            for (auto& rate : Split(row.cells[activityDrops.Column("rate")], ";"))
                if (Platform::ParseIntegerOrZero(rate) > 1000)
                    ReportError(row.where, ", rate: ", rate, " is more than 1000, which means always");
    }

    // A title gives its player benefits, such as more time for searches.
    void CheckBenefits() {
        const Sheet& sheet = m_sheets["Title"];
        for (auto& row : sheet.rows) {
            auto& cell = row.cells[sheet.Column("benefit")];
            auto benefits = PlayerTitleHelper::GetRandData(cell);
            if (static_cast<ptrdiff_t>(benefits.size()) != std::count(cell.begin(), cell.end(), '{') ||
                std::any_of(benefits.begin(), benefits.end(), [](auto& benefit) {
                    return benefit.type < ConfTitle::Seconds || benefit.type > ConfTitle::ExperiencePerCent ||
                           benefit.value < 1;
                }))
                ReportError(row.where, ", benefit: must look like {type:1,value:5}, with a type from 1 to 3");
        }
    }

    // The Chinese text and each translation must have the same placeholders as the English text.
    void CheckTranslations() {
        const Sheet& sheet = m_sheets["Language"];
        size_t english = sheet.Column("English");
        for (auto& row : sheet.rows)
            for (size_t i = sheet.Column("Chinese"); i < row.cells.size(); ++i) {
                auto differs = [&](const char* placeholder) {
                    auto has = [&](size_t column) {
                        return row.cells[column].find(placeholder) != std::string::npos;
                    };
                    return has(i) != has(english);
                };
                if (!row.cells[i].empty() && (differs("{0") || differs("{1") || differs("<policename>")))
                    ReportError(row.where, ", ", sheet.columns[i],
                                ": must have the same {0}, {1} and <policename> as the English text");
            }
    }

    static std::set<std::string> SetOf(const std::vector<std::string>& items) {
        return {items.begin(), items.end()};
    }

    // Reports the rows that match rule.condition. Skips the rule if the condition reads an invalid table.
    void ReportInvalidRows(const InvalidRowRule& rule) {
        for (auto& [table, sheet] : m_sheets)
            if (!sheet.isValid && std::strstr(rule.condition, ("conf_" + table).c_str())) return;
        auto rows =
            m_database.ExecuteQuery(Join("select rowid from conf_", rule.table, " where ", rule.condition));
        while (rows.Read())
            // rowid counts from 1, in the order of the sheet.
            ReportError(m_sheets[rule.table].rows[rows.Get<int64_t>(0) - 1].where, ", ", rule.column, ": ",
                        rule.error);
    }

    // A line can be a question to the player: jumpcontens has the answers, and jumpids the line that replies
    // to each. The replies must directly follow the question, so that the dialogue can skip those that
    // weren't chosen. If some of them are questions, too, their own replies come next.
    void CheckAnswers() {
        const Sheet& sheet = m_sheets["ChatItem"];
        auto& lines = sheet.rows;
        auto cell = [&](size_t i, const char* column) { return lines[i].cells[sheet.Column(column)]; };
        size_t firstQuestion = 0;       // the last question that is no reply itself
        std::set<std::string> replies;  // ids of all replies to it, and to its replies
        for (size_t i = 0; i < lines.size(); ++i) {
            auto& where = lines[i].where;
            if (cell(i, "jumpcontens").empty()) continue;
            // Answers of type 1 are pictures.
            if (cell(i, "jumptype") == "2" && m_sheets["Language"].hasAllKeys)
                for (auto& text : ReferencesIn(cell(i, "jumpcontens"), Names))
                    if (!m_sheets["Language"].keys.contains(text))
                        ReportError(where, ", jumpcontens: there is no text ", text, " in Language");
            if (!replies.contains(lines[i].cells[0])) {
                firstQuestion = i;
                replies.clear();
            }
            for (auto& reply : ReferencesIn(cell(i, "jumpids"), Ids)) {
                if (!replies.insert(reply).second) continue;  // Several answers can have the same reply.
                size_t expectedRow = firstQuestion + replies.size();
                if (expectedRow < lines.size() && lines[expectedRow].cells[0] == reply) continue;
                ReportError(where, ", jumpids: line ", reply,
                            " isn't where it must be: below the question, in the order of the answers");
                break;
            }
        }
    }

    // The client creates each step of a guide together with all steps that follow it, so they can't form a
    // loop.
    void CheckOrderOfGuideSteps() {
        const Sheet& steps = m_sheets["GuidNewFunction"];
        std::map<std::string, std::vector<std::string>> nextSteps;
        for (auto& row : steps.rows)
            nextSteps[row.cells[0]] = ReferencesIn(row.cells[steps.Column("nextFuncID")], Ids);
        for (auto& row : steps.rows) {
            std::set<std::string> followers;
            for (auto toVisit = nextSteps[row.cells[0]]; !toVisit.empty();) {
                auto step = toVisit.back();
                toVisit.pop_back();
                if (!followers.insert(step).second) continue;
                auto& next = nextSteps[step];
                toVisit.insert(toVisit.end(), next.begin(), next.end());
            }
            if (!followers.contains(row.cells[0])) continue;
            ReportError(row.where, ", nextFuncID: the step would follow itself");
            nextSteps[row.cells[0]].clear();  // so that the other steps of this loop aren't reported, too
        }
    }

    // The step LoadTalk of a guide has the parameters delay;text;...
    void CheckGuides() {
        const Sheet &steps = m_sheets["GuidNewFunction"], &texts = m_sheets["Language"];
        if (!texts.hasAllKeys) return;
        for (auto& row : steps.rows) {
            if (row.cells[steps.Column("funcName")] != "LoadTalk") continue;
            auto parameters = Split(row.cells[steps.Column("funcParams")], ";");
            if (parameters.size() < 2 || !texts.keys.contains(parameters[1]))
                ReportError(row.where, ", funcParams: there is no text ",
                            parameters.size() < 2 ? "" : parameters[1], " in Language");
        }
    }

    // Starting a jigsaw costs a ticket, the prop in costPropIds. The story may need the jigsaw, so players
    // who lose must be able to try again: searches must drop tickets, and players must not be able to sell
    // them.
    void CheckTickets() {
        const Sheet& sheet = m_sheets["JigsawScene"];
        if (!sheet.isValid) return;
        std::set<std::string> checked;
        for (auto& row : sheet.rows)
            for (auto& ticket : ReferencesIn(row.cells[sheet.Column("costPropIds")], Ids)) {
                if (!checked.insert(ticket).second) continue;
                auto drops = m_database.ExecuteQuery(Join(
                    "select 1 from conf_Prop prop, conf_Scene, conf_DropOut2 drops where prop.id = ", ticket,
                    " and tradeLimit & ", int32_t{ConfProp::noSale},
                    " and drops.id = dropId and merge like '%value:", ticket, "}%'"));
                if (!drops.Read())
                    ReportError(row.where, ", costPropIds: a search must drop the ticket ", ticket,
                                ", and its tradeLimit must forbid selling it");
            }
    }

    std::filesystem::path m_folder;
    SqliteDatabase m_database;
    std::map<std::string, Sheet> m_sheets;
    Errors m_errors;
};

}  // namespace

std::vector<std::string> MakeTables(const std::filesystem::path& sheets,
                                    const std::filesystem::path& database, const ExtraCheck& extraCheck) {
    std::filesystem::remove(database);
    auto errors = DatabaseBuilder(sheets, database).Build(extraCheck);
    if (!errors.empty()) std::filesystem::remove(database);
    return errors;
}

std::vector<std::string> TextsLeftToTranslate(const std::filesystem::path& folder) {
    Errors errors;  // ignored: MakeTables reports them
    Sheet sheet = ReadSheet(folder, ConfLanguage::shortName, ConfLanguage::columnNames, errors);
    std::vector<std::string> notes;
    for (size_t i = sheet.Column("English") + 1; i < sheet.columns.size(); ++i) {  // all further languages
        std::map<std::string, std::string> rows;  // row numbers by file, such as "2-7, 9"
        // Combines consecutive rows without a translation, from `first` to before `next`.
        for (size_t first = 0, next; first < sheet.rows.size(); first = next) {
            auto fileAndRow = [&](size_t index) {
                auto& where = sheet.rows[index].where;
                auto comma = where.find(", row ");
                return std::pair(where.substr(0, comma), where.substr(comma + std::strlen(", row ")));
            };
            auto [file, row] = fileAndRow(first);
            next = first + 1;
            if (!sheet.rows[first].cells[i].empty()) continue;
            while (next < sheet.rows.size() && fileAndRow(next).first == file &&
                   sheet.rows[next].cells[i].empty())
                ++next;
            auto last = fileAndRow(next - 1).second;
            rows[file] += (rows[file].empty() ? "" : ", ") + row + (last == row ? "" : "-" + last);
        }
        for (auto& [file, numbers] : rows)
            notes.push_back(Join(file, ", rows ", numbers, ": not translated to ", sheet.columns[i], " yet"));
    }
    return notes;
}

std::vector<NamedAsset> AssetsNamedIn(const std::filesystem::path& folder) {
    std::vector<NamedAsset> assets;
    Errors errors;  // ignored: MakeTables reports them
    ForEachTable([&]<class R>() {
        auto found = std::find_if(std::begin(assetColumns), std::end(assetColumns), [](auto& columns) {
            return columns.table == std::string_view(R::shortName);
        });
        if (found == std::end(assetColumns)) return;
        Sheet sheet = ReadSheet(folder, R::shortName, R::columnNames, errors);
        for (auto& column : Split(found->columns, " "))
            for (auto& row : sheet.rows)
                // Items are separated by semicolons, but in ActivityBase.targetPrefab by commas.
                for (auto& asset : Split(row.cells[sheet.Column(column)], ";,"))
                    if (!asset.empty()) assets.push_back({asset, row.where + ", " + column});
    });
    return assets;
}

}  // namespace Pack
