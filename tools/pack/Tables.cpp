#include "pack/Tables.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <fstream>
#include <map>
#include <set>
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

struct Line {
    std::string where;  // file and row
    std::vector<std::string> cells;
};
struct Sheet {
    std::vector<std::string> columns;
    std::vector<Line> lines;
    std::set<std::string> keys;  // the cells of the first column
    bool hasAllKeys = true;      // false if keys are missing because of an error
    bool isValid = true;         // all rows are valid

    size_t Column(std::string_view name) const {
        return std::find(columns.begin(), columns.end(), name) - columns.begin();
    }
};

// Quoted cells may contain commas, line breaks and doubled quotes.
std::vector<std::vector<std::string>> ReadCsv(std::string_view text) {
    if (text.starts_with("\xef\xbb\xbf")) text.remove_prefix(3);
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
            else
                quoted = false;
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
    if (quoted) throw ContentError(Join("row ", rows.size(), ": a quote is never closed"));
    return rows;
}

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

template <class T>
T Number(std::string_view cell, const char* kind) {
    T number{};
    if (cell.empty()) return number;
    auto [end, error] = std::from_chars(cell.data(), cell.data() + cell.size(), number);
    if (error != std::errc() || end != cell.data() + cell.size())
        throw ContentError(Join('"' + std::string(cell), "\" is no ", kind));
    return number;
}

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

// Converts a cell to the type of its column. Throws Unfit if it can't.
void Parse(std::string_view cell, int32_t& value) { value = Number<int32_t>(cell, "whole number"); }
void Parse(std::string_view cell, int64_t& value) { value = Number<int64_t>(cell, "whole number"); }
void Parse(std::string_view cell, float& value) { value = Number<float>(cell, "number"); }
void Parse(std::string_view cell, std::string& value) { value = cell; }
void Parse(std::string_view cell, bool& value) {
    value = cell == "1" || cell == "TRUE";
    if (!value && !cell.empty() && cell != "0" && cell != "FALSE")
        throw ContentError('"' + std::string(cell) + "\" is neither 1 nor 0");
}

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
    if (bytes.size() > 8192) throw ContentError("is too long: a list may take 8192 bytes");

    static constexpr char digits[] = "0123456789abcdef";
    std::string literal = "x'";
    for (unsigned char byte : bytes) (literal += digits[byte >> 4]) += digits[byte & 15];
    return literal += '\'';
}

// Only the first column, the id, can be negative.
template <class T>
void RefuseNegative(std::string_view cell, const T&) {
    if constexpr (std::is_integral_v<T> || std::is_same_v<T, std::vector<int32_t>> ||
                  std::is_same_v<T, std::vector<int64_t>>)
        if (cell.starts_with('-') || cell.find(";-") != cell.npos)
            throw ContentError('"' + std::string(cell) + "\" is below 0");
}

template <class T>
constexpr const char* storageClass = std::is_same_v<T, std::string> ? "text"
                                     : std::is_same_v<T, float>     ? "real"
                                     : std::is_integral_v<T>        ? "integer"
                                                                    : "blob";

using Errors = std::vector<std::string>;

// Reads the CSV files of a table. The language table may have further columns, each named after a language.
Sheet ReadSheet(const std::filesystem::path& folder, const char* table, const char* columnNames,
                Errors& errors) {
    Sheet sheet;
    sheet.columns = Split(columnNames, ",");
    const auto columns = sheet.columns;
    std::set<std::filesystem::path> files;
    if (std::filesystem::is_directory(folder / table))
        for (auto& entry : std::filesystem::directory_iterator(folder / table)) files.insert(entry.path());
    else
        files.insert((folder / table).concat(".csv"));

    for (auto& file : files) {
        auto name = file.lexically_relative(folder).string();
        try {
            std::ifstream stream(file, std::ios::binary);
            if (!stream) throw ContentError("the table is missing");
            std::stringstream text;
            text << stream.rdbuf();
            if (Platform::ToUtf8(Platform::ToCodePoints(text.str())) != text.str())
                throw ContentError("must be saved as UTF-8");
            auto rows = ReadCsv(text.str());
            if (rows.empty()) throw ContentError("has no row with the names of the columns");

            auto& names = rows[0];
            std::vector<size_t> places;  // for each column of the file, its index in sheet.columns
            for (size_t i = 0; i < std::max(names.size(), columns.size()); ++i) {
                if (i >= names.size()) throw ContentError(Join("row 1: column ", columns[i], " is missing"));
                if (i < columns.size() && names[i] != columns[i])
                    throw ContentError(
                        Join("row 1: column ", columns[i], " is missing, ", names[i], " stands there"));
                if (i >= columns.size()) {
                    if (table != std::string_view(ConfLanguage::table))
                        throw ContentError(Join("row 1: column ", names[i], " is one too many"));
                    if (!Platform::DeviceInfo::IsLanguage(names[i]))
                        throw ContentError(Join("row 1: no language that can be shown is called ", names[i]));
                }
                places.push_back(sheet.Column(names[i]));
                if (places.back() == sheet.columns.size()) sheet.columns.push_back(names[i]);
            }
            for (size_t i = 1; i < rows.size(); ++i) {
                std::string where = Join(name, ", row ", i + 1);
                if (rows[i].size() != names.size()) {
                    errors.push_back(
                        Join(where, ": has ", rows[i].size(), " cells in place of ", names.size()));
                    sheet.keys.insert(rows[i][0]);
                    continue;
                }
                std::vector<std::string> cells(sheet.columns.size());
                for (size_t cell = 0; cell < places.size(); ++cell)
                    cells[places[cell]] = std::move(rows[i][cell]);
                sheet.lines.push_back({where, std::move(cells)});
            }
        } catch (const ContentError& error) {
            errors.push_back(Join(name, ", ", error.what()));
            sheet.hasAllKeys = false;
        }
    }
    for (auto& line : sheet.lines) line.cells.resize(sheet.columns.size());
    return sheet;
}

class Maker {
public:
    Maker(std::filesystem::path folder, const std::filesystem::path& file)
        : m_folder(std::move(folder)), m_database(file.string()) {
        m_database.Open();
        m_database.ExecuteScript("begin");
    }

    Errors Make(const ExtraCheck& examine) {
        ForEachTable([this]<class R>() { AddTable<R>(); });
        for (auto& link : links) CheckLink(link);
        for (auto& [table, columns] : assetColumns) CheckEmptyCells(table, columns);
        for (auto& rule : reachabilities) CheckReachability(rule);
        for (auto& flaw : flaws) Find(flaw);
        CheckHousesOfTasks();
        CheckOrderOfTasks();
        CheckClues();
        CheckIntros();
        CheckSkills();
        CheckSettings();
        CheckChances();
        CheckBenefits();
        CheckTranslations();
        CheckAnswers();
        CheckTickets();
        m_database.ExecuteScript("commit");
        std::set<std::string> broken;
        for (auto& [table, sheet] : m_sheets)
            if (!sheet.isValid) broken.insert(table);
        if (examine) examine(m_database, broken);
        return std::move(m_errors);
    }

private:
    template <class... Parts>
    void ReportError(const Parts&... parts) {
        m_errors.push_back(Join(parts...));
    }

    template <class R>
    void AddTable() {
        size_t errors = m_errors.size();
        Sheet& sheet = m_sheets[R::table] = ReadSheet(m_folder, R::table, R::columnNames, m_errors);

        R record{};
        auto fields = record.Columns();
        std::string table = R::fullName, columns;
        std::apply(
            [&](auto&... field) {
                size_t i = 0;
                ((columns += Join(i ? ", " : "", '"' + sheet.columns[i], "\" ",
                                  storageClass<std::remove_reference_t<decltype(field)>>),
                  ++i),
                 ...);
            },
            fields);
        constexpr size_t own = std::tuple_size_v<decltype(fields)>;
        for (size_t i = own; i < sheet.columns.size(); ++i) columns += ", " + sheet.columns[i] + " text";
        m_database.ExecuteScript("create table " + table + " (" + columns + ")");
        // Not a primary key: that would sort the rows, but the game relies on their order.
        m_database.ExecuteScript("create index " + table + "_key on " + table + " (" + sheet.columns[0] +
                                 ")");

        for (auto& line : sheet.lines) {
            std::string values;
            size_t i = 0;
            auto add = [&](auto& field) {
                try {
                    if (i) RefuseNegative(line.cells[i], field);
                    values += (i ? ", " : "") + Literal(line.cells[i], field);
                } catch (const ContentError& error) {
                    ReportError(line.where, ", ", sheet.columns[i], ": ", error.what());
                    values += i ? ", 0" : "0";
                    if (i)
                        line.cells[i].clear();
                    else
                        sheet.hasAllKeys = false;
                }
                ++i;
            };
            std::apply([&](auto&... field) { (add(field), ...); }, fields);
            for (i = own; i < sheet.columns.size(); ++i) values += ", " + SqlLiteral(line.cells[i]);
            m_database.ExecuteScript("insert into " + table + " values (" + values + ")");

            if (line.cells[0].empty()) ReportError(line.where, ", ", sheet.columns[0], ": is empty");
            if (!sheet.keys.insert(line.cells[0]).second && sheet.columns[0] == "id")
                ReportError(line.where, ", id: ", line.cells[0], " is there already");
        }
        sheet.isValid = errors == m_errors.size();
    }

    void CheckLink(const Link& link) {
        const Sheet& sheet = m_sheets[link.table];
        auto targets = Split(link.targets, " ");
        bool texts = targets[0] == "Language";
        if (texts) CheckEmptyCells(link.table, link.columns);
        // If keys are missing because of an earlier error, references to them are no further errors.
        if (!std::all_of(targets.begin(), targets.end(), [&](auto& t) { return m_sheets[t].hasAllKeys; }))
            return;
        for (auto& column : Split(link.columns, " "))
            for (auto& line : sheet.lines)
                for (auto& item : ReferencesIn(line.cells[sheet.Column(column)], texts))
                    if (std::none_of(targets.begin(), targets.end(),
                                     [&](auto& target) { return m_sheets[target].keys.contains(item); }))
                        ReportError(line.where, ", ", column, ": ",
                                    texts ? "there is no text for " : "there is no such row: ", item);
    }

    void CheckEmptyCells(const std::string& table, const char* columns) {
        const Sheet& sheet = m_sheets[table];
        for (auto& column : Split(columns, " "))
            if (std::find(std::begin(mayBeEmpty), std::end(mayBeEmpty), table + "." + column) ==
                std::end(mayBeEmpty))
                for (auto& line : sheet.lines)
                    if (line.cells[sheet.Column(column)].empty())
                        ReportError(line.where, ", ", column, ": is empty");
    }

    // Returns the ids or text keys in a cell. Ids of 0 and below mean none. In a drop list such as
    // [{count:1,rate:100,value:7}], only the values are ids.
    static std::vector<std::string> ReferencesIn(const std::string& cell, bool texts) {
        std::vector<std::string> items;
        if (cell.starts_with('[')) {
            for (size_t at = 0; (at = cell.find("value:", at)) != cell.npos;) {
                at += 6;
                items.push_back(cell.substr(at, cell.find('}', at) - at));
            }
        } else {
            items = Split(cell, texts ? ";" : ";,");
        }
        std::erase_if(items, [&](auto& item) {
            return item.empty() || (!texts && (item == "0" || item.starts_with('-')));
        });
        return items;
    }

    void CheckReachability(const Reachability& rule) {
        std::set<std::string> offered;
        for (auto& name : Split(rule.columns, " ")) {
            auto dot = name.find('.');
            const Sheet& sheet = m_sheets[name.substr(0, dot)];
            if (!sheet.isValid) return;
            for (auto& line : sheet.lines)
                offered.merge(SetOf(ReferencesIn(line.cells[sheet.Column(name.substr(dot + 1))], false)));
        }
        if (*rule.condition) {
            auto rows =
                m_database.ExecuteQuery(Join("select id from conf_", rule.table, " where ", rule.condition));
            while (rows.Read()) offered.insert(Join(rows.Get<int64_t>(0)));
        }
        const Sheet& sheet = m_sheets[rule.table];
        for (auto& line : sheet.lines)
            if (sheet.isValid && !offered.contains(line.cells[0]))
                ReportError(line.where, ", id: ", rule.error);
    }

    void CheckHousesOfTasks() {
        const Sheet &tasks = m_sheets["Task"], &houses = m_sheets["Building"];
        std::set<std::string> closed;
        for (auto& house : houses.lines)
            if (ReferencesIn(house.cells[houses.Column("accessibles")], false).empty())
                closed.insert(house.cells[0]);
        for (auto& task : tasks.lines)
            for (auto& house : ReferencesIn(task.cells[tasks.Column("building")], false))
                if (closed.contains(house))
                    ReportError(task.where, ", building: nobody can open house ", house, " yet");
    }

    // Simulates playing all tasks. A task that can never begin is reported once, and those after it aren't.
    void CheckOrderOfTasks() {
        const Sheet &tasks = m_sheets["Task"], &houses = m_sheets["Building"];
        if (!tasks.isValid || !houses.isValid) return;
        auto taskOfHouse = [&](const std::string& id) {
            for (auto& house : houses.lines)
                if (house.cells[0] == id) return house.cells[houses.Column("unlockTask")];
            return std::string();
        };
        std::set<std::string> done;
        auto obstacle = [&](const Line& task) -> const char* {
            constexpr auto byTask = "2";
            if (task.cells[tasks.Column("triggerKey")] == byTask &&
                !done.contains(task.cells[tasks.Column("triggerValue")]))
                return "triggerValue";
            for (auto& house : ReferencesIn(task.cells[tasks.Column("building")], false))
                for (auto& first : ReferencesIn(taskOfHouse(house), false))
                    if (!done.contains(first)) return "building";
            return nullptr;
        };
        std::vector<const Line*> left;
        for (auto& line : tasks.lines) left.push_back(&line);
        while (!left.empty()) {
            auto next = std::find_if(left.begin(), left.end(), [&](auto* task) { return !obstacle(*task); });
            if (next == left.end()) {
                next = left.begin();
                ReportError((*next)->where, ", ", obstacle(**next),
                            ": waits for a task that never comes before this one");
            }
            done.insert((*next)->cells[0]);
            left.erase(next);
        }
    }

    // The player needs all clues to close a case, so tasks of the same case must unlock them.
    void CheckClues() {
        const Sheet& sheet = m_sheets["Chapter"];
        if (!sheet.isValid || !m_sheets["Language"].hasAllKeys) return;
        for (auto& line : sheet.lines) {
            auto own = SetOf(ReferencesIn(line.cells[sheet.Column("taskIds")], false));
            for (auto& task : ReferencesIn(line.cells[sheet.Column("clueUnlockTaskIds")], false))
                if (!own.contains(task))
                    ReportError(line.where, ", clueUnlockTaskIds: ", task, " is no task of this case");
            for (auto& clue : ReferencesIn(line.cells[sheet.Column("clueIds")], true))
                if (!m_sheets["Language"].keys.contains(ClueNameKey(clue)))
                    ReportError(line.where, ", clueIds: there is no text for ", ClueNameKey(clue));
        }
    }

    // A task must show the intro of its case. The case file has it too, but few players would look there.
    void CheckIntros() {
        const Sheet &cases = m_sheets["Chapter"], &tasks = m_sheets["Task"];
        if (!cases.isValid || !tasks.isValid) return;
        for (auto& line : cases.lines) {
            auto own = SetOf(ReferencesIn(line.cells[cases.Column("taskIds")], false));
            auto& intro = line.cells[cases.Column("startSceneId")];
            if (std::none_of(tasks.lines.begin(), tasks.lines.end(), [&](auto& task) {
                    return own.contains(task.cells[0]) &&
                           task.cells[tasks.Column("conditionSceneId")] == intro;
                }))
                ReportError(line.where, ", startSceneId: no task of this case shows its intro");
        }
    }

    void CheckSkills() {
        auto rows = m_database.ExecuteQuery("select type, gain, phase from conf_Skill");
        for (auto& line : m_sheets["Skill"].lines) {
            if (!rows.Read()) return;
            auto type = rows.Get<int32_t>(0);
            auto use = ConfSkill::UseOf(type);
            bool isOfOfficer = rows.Get<int32_t>(2) == ConfSkill::OfAnOfficer;
            bool needsGain = use != ConfSkill::Use::OnlyCoolsDown && type != ConfSkill::FullEnergy &&
                             type != ConfSkill::EndlessEnergy;
            if (use == ConfSkill::Use::None || (use == ConfSkill::Use::OnlyCoolsDown && !isOfOfficer))
                ReportError(line.where, ", type: does nothing");
            else if (needsGain && rows.Get<int32_t>(1) <= 0)
                ReportError(line.where, ", gain: must be above 0");
        }
    }

    // The code finds settings by row id, so each row must have the expected name.
    void CheckSettings() {
        const Sheet& sheet = m_sheets["ServiceConfig"];
        if (!sheet.isValid) return;
        std::map<std::string, std::string> wanted;
#define QUARIN_SETTING(name, row) wanted[#row] = #name;
        QUARIN_SETTINGS(QUARIN_SETTING)
#undef QUARIN_SETTING
        for (auto& line : sheet.lines) {
            auto setting = wanted.extract(line.cells[0]);
            auto &name = line.cells[sheet.Column("fieldName")],
                 &value = line.cells[sheet.Column("fieldValue")];
            if (!setting)
                ReportError(line.where, ", id: nobody reads this setting");
            else if (name != setting.mapped())
                ReportError(line.where, ", fieldName: this row is ", setting.mapped());
            if (value.empty() || value.find_first_not_of("0123456789") != value.npos)
                ReportError(line.where, ", fieldValue: \"", value, "\" is no whole number");
        }
        for (auto& [row, name] : wanted) ReportError("ServiceConfig.csv: row ", row, " is missing, ", name);
    }

    // Chances are given in thousandths.
    void CheckChances() {
        const Sheet &drops = m_sheets["DropOut2"], &collections = m_sheets["ActiveDrop"];
        for (auto& line : drops.lines)
            for (std::string column : {"numRate", "merge", "fixed2"}) {
                auto& cell = line.cells[drops.Column(column)];
                bool areDraws = column == "numRate";
                auto lots = areDraws ? ParseDraws(cell) : CommonHelper::ParseDropOut(cell);
                auto written = std::count(cell.begin(), cell.end(), areDraws ? ':' : '{');
                int32_t sum = 0;
                for (auto& lot : lots) sum += lot.Rate;
                if (static_cast<ptrdiff_t>(lots.size()) != written ||
                    std::any_of(lots.begin(), lots.end(),
                                [](auto& lot) { return lot.Count < 1 || lot.Rate < 1; }))
                    ReportError(line.where, ", ", column, ": must look like ",
                                areDraws ? "1:700,2:300" : "[{count:1,rate:1000,value:401}]");
                else if (sum != 1000 && written && column != "fixed2")
                    ReportError(line.where, ", ", column, ": the chances sum up to ", sum,
                                " and not to 1000");
            }
        for (auto& line : collections.lines)
            for (auto& rate : ReferencesIn(line.cells[collections.Column("rate")], false))
                if (Platform::ParseIntegerOrZero(rate) > 1000)
                    ReportError(line.where, ", rate: ", rate, " is more than 1000, which is always");
    }

    void CheckBenefits() {
        const Sheet& sheet = m_sheets["Title"];
        for (auto& line : sheet.lines) {
            auto& cell = line.cells[sheet.Column("benefit")];
            auto benefits = PlayerTitleHelper::GetRandData(cell);
            if (static_cast<ptrdiff_t>(benefits.size()) != std::count(cell.begin(), cell.end(), '{') ||
                std::any_of(benefits.begin(), benefits.end(), [](auto& benefit) {
                    return benefit.type < ConfTitle::Seconds || benefit.type > ConfTitle::ExperiencePerCent ||
                           benefit.value < 1;
                }))
                ReportError(line.where,
                            ", benefit: must look like {type:1,value:5}, with a type from 1 to 3");
        }
    }

    // Each translation must have the same placeholders as the English text.
    void CheckTranslations() {
        const Sheet& sheet = m_sheets["Language"];
        size_t english = sheet.Column("English");
        for (auto& line : sheet.lines)
            for (size_t i = english + 1; i < line.cells.size(); ++i) {
                auto differs = [&](const char* mark) {
                    auto has = [&](size_t column) {
                        return line.cells[column].find(mark) != std::string::npos;
                    };
                    return has(i) != has(english);
                };
                if (!line.cells[i].empty() && (differs("{0}") || differs("{1}")))
                    ReportError(line.where, ", ", sheet.columns[i],
                                ": must say the same as the English text");
            }
    }

    static std::set<std::string> SetOf(const std::vector<std::string>& items) {
        return {items.begin(), items.end()};
    }

    void Find(const InvalidRows& flaw) {
        for (auto& [table, sheet] : m_sheets)
            if (!sheet.isValid && std::strstr(flaw.condition, ("conf_" + table).c_str())) return;
        auto rows =
            m_database.ExecuteQuery(Join("select rowid from conf_", flaw.table, " where ", flaw.condition));
        while (rows.Read())
            ReportError(m_sheets[flaw.table].lines[rows.Get<int64_t>(0) - 1].where, ", ", flaw.column, ": ",
                        flaw.error);
    }

    // After a plain line, the talk continues with the next line that no answer leads to. So the lines to
    // which the answers of a question lead must follow it. If one of them is a question itself, its own
    // follow them.
    void CheckAnswers() {
        const Sheet& sheet = m_sheets["ChatItem"];
        auto& lines = sheet.lines;
        auto cell = [&](size_t i, const char* column) { return lines[i].cells[sheet.Column(column)]; };
        size_t first = 0;               // the last question that no answer leads to
        std::set<std::string> replies;  // all lines that can be reached from there by answers alone
        for (size_t i = 0; i < lines.size(); ++i) {
            auto& where = lines[i].where;
            if (cell(i, "jumpcontens").empty()) continue;
            if (cell(i, "jumptype") == "2")  // answers of type 1 are pictures
                for (auto& text : ReferencesIn(cell(i, "jumpcontens"), true))
                    if (!m_sheets["Language"].keys.contains(text))
                        ReportError(where, ", jumpcontens: there is no text for ", text);
            if (!replies.contains(lines[i].cells[0])) {
                first = i;
                replies.clear();
            }
            for (auto& target : ReferencesIn(cell(i, "jumpids"), false)) {
                if (!replies.insert(target).second) continue;
                size_t place = first + replies.size();
                bool isThere = place < lines.size() && lines[place].cells[0] == target;
                if (isThere) continue;
                ReportError(where, ", jumpids: line ", target,
                            " must stand below the question, in the order of the answers");
                break;
            }
        }
    }

    // A player who loses a jigsaw also loses its ticket, and the story may need the jigsaw. So the player
    // must be able to get tickets again, and unable to sell them.
    void CheckTickets() {
        const Sheet& sheet = m_sheets["JigsawScene"];
        if (!sheet.isValid) return;
        std::set<std::string> checked;
        for (auto& line : sheet.lines)
            for (auto& ticket : ReferencesIn(line.cells[sheet.Column("costPropIds")], false)) {
                if (!checked.insert(ticket).second) continue;
                auto searches = m_database.ExecuteQuery(Join(
                    "select 1 from conf_Prop prop, conf_Scene, conf_DropOut2 drops where prop.id = ", ticket,
                    " and tradeLimit & ", int32_t{ConfProp::noSale},
                    " and drops.id = dropId and merge like '%value:", ticket, "}%'"));
                if (!searches.Read())
                    ReportError(line.where, ", costPropIds: searches must drop ", ticket,
                                ", and nobody may sell it");
            }
    }

    std::filesystem::path m_folder;
    SqliteDatabase m_database;
    std::map<std::string, Sheet> m_sheets;
    Errors m_errors;
};

}  // namespace

std::vector<std::string> MakeTables(const std::filesystem::path& sheets,
                                    const std::filesystem::path& database, const ExtraCheck& examine) {
    std::filesystem::remove(database);
    auto errors = Maker(sheets, database).Make(examine);
    if (!errors.empty()) std::filesystem::remove(database);
    return errors;
}

std::vector<std::string> TextsLeftToTranslate(const std::filesystem::path& folder) {
    Errors errors;  // ignored: MakeTables reports them
    Sheet sheet = ReadSheet(folder, ConfLanguage::table, ConfLanguage::columnNames, errors);
    std::vector<std::string> notes;
    for (size_t i = sheet.Column("English") + 1; i < sheet.columns.size(); ++i) {
        std::map<std::string, std::string> rows;  // row numbers by file, such as "2-7, 9"
        for (size_t first = 0, next; first < sheet.lines.size(); first = next) {
            auto fileAndRow = [&](size_t line) {
                auto& where = sheet.lines[line].where;
                auto comma = where.find(", row ");
                return std::pair(where.substr(0, comma), where.substr(comma + 6));
            };
            auto [file, row] = fileAndRow(first);
            next = first + 1;
            if (!sheet.lines[first].cells[i].empty()) continue;
            while (next < sheet.lines.size() && fileAndRow(next).first == file &&
                   sheet.lines[next].cells[i].empty())
                ++next;
            auto last = fileAndRow(next - 1).second;
            rows[file] += (rows[file].empty() ? "" : ", ") + row + (last == row ? "" : "-" + last);
        }
        for (auto& [file, left] : rows)
            notes.push_back(Join(file, ", rows ", left, ": not in ", sheet.columns[i], " yet"));
    }
    return notes;
}

std::vector<NamedAsset> AssetsNamedIn(const std::filesystem::path& folder) {
    std::vector<NamedAsset> assets;
    Errors errors;  // ignored: MakeTables reports them
    ForEachTable([&]<class R>() {
        auto found = std::find_if(std::begin(assetColumns), std::end(assetColumns),
                                  [](auto& columns) { return columns.table == std::string_view(R::table); });
        if (found == std::end(assetColumns)) return;
        Sheet sheet = ReadSheet(folder, R::table, R::columnNames, errors);
        for (auto& column : Split(found->columns, " "))
            for (auto& line : sheet.lines)
                for (auto& asset : Split(line.cells[sheet.Column(column)], ";,"))
                    if (!asset.empty()) assets.push_back({asset, line.where + ", " + column});
    });
    return assets;
}

}  // namespace Pack
