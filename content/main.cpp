// Creates the content pack, with everything that the game loads:   pack SOURCE FOLDER
// Checks that it contains everything that code and layouts name:   pack SOURCE FOLDER check [CLASSES]
// CLASSES is a file from tools/classes.cpp, by which it also checks the classes and properties in layouts.
// Each machine is a short file in machines/. Tables and layouts are in tables/, in one folder for each
// bundle.
#include "base/Json.h"
#include "content/Check.h"
#include "content/Figures.h"
#include "content/Machine.h"
#include "content/Materials.h"
#include "content/Music.h"
#include "content/Source.h"
#include "content/Things.h"
#include "content/art.h"
#include "content/levels.h"
#include "content/sounds.h"
#include "datas/SlotSetting.h"
#include "definition/CommandId.h"
#include "definition/MachineNames.h"

#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <regex>
#include <set>
#include <sstream>
#include <stdexcept>

namespace dunmire::content {

namespace {

std::vector<std::filesystem::path> jsonFiles(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() == ".json") files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    return files;
}

/// Resolves {"_like": "other", "old words": "new words"}: a copy of another table with some texts replaced.
Value likeAnother(const Value& setting, const std::map<std::string, Value>& tables) {
    std::string text = toJson(tables.at(setting["_like"].text()));
    for (const auto& [from, to] : setting.entries()) {
        for (size_t at = 0; from != "_like" && (at = text.find(from, at)) != text.npos; at += to.text().size())
            text.replace(at, from.size(), to.text());
    }
    return *parseJson(text);
}

/// Reads the tables of a folder. A table can be spread over several files: "ui_common.machine.json" has rows of
/// "ui_common".
std::map<std::string, Value> readTables(const std::filesystem::path& folder) {
    std::map<std::string, Value> tables;
    if (!std::filesystem::exists(folder)) return tables;
    for (const auto& file : jsonFiles(folder)) {
        const std::string name = file.stem(), table = name.substr(0, name.find('.'));
        if (Value rows = readJson(file); tables.contains(table)) {
            for (const auto& [row, content] : rows.entries()) {
                if (tables[table].has(row))
                    throw std::runtime_error(fmt::format(
                        "{}: another file of the table also has the row \"{}\"", file.string(), row));
                tables[table].set(row, content);
            }
        } else {
            tables[table] = rows;
        }
    }
    for (auto& [name, table] : tables)
        if (table.has("_like")) table = likeAnother(table, tables);
    return tables;
}

/// Paints the pictures that a folder describes, see Things.h. If the name ends like a file name, the picture
/// becomes a file.
void addThings(const Value& things, Pack& pack, Pack::Bundle& bundle) {
    const std::string folder = Pack::LOAD_PATH + std::string("things/");
    Value inAtlases = Value::object(), files = Value::object();
    std::set<std::string> atlases;
    for (const auto& [name, thing] : things.entries()) {
        const bool isFile = name.ends_with(".png");
        (isFile ? files : inAtlases).set(name, thing);
        if (!isFile) atlases.insert(name.substr(0, name.find("::")));
    }
    for (const std::string& atlas : atlases) bundle.link(atlas, folder + atlas + ".ta");
    pack.paint("things " + *atlases.begin(), toJson(things), [=, &pack] {
        for (const auto& [name, atlas] : paintThings(inAtlases))
            pack.write(folder + name + ".ta", atlas.pack(name));
        for (const auto& [name, thing] : files.entries()) pack.write(folder + name, paintThing(thing).png());
    });
}

/// Adds a jackpot symbol to a machine that shows a jackpot. Its symbols come in stacks of three, because
/// otherwise five of them would never appear together; it takes little room on the reels.
Value withJackpot(Value machine) {
    const bool hasMeter = machine["hall"].text() != "quest" && machine["hall"].text() != "vip" &&
                          machine["row"].get<int>("mode", 1) < SlotSetting::QUEST;
    Value symbols = machine["symbols"];
    if (symbols.empty() || !hasMeter) return machine;
    for (const Value& symbol : symbols.items()) {
        if (symbol["role"].text() == "jackpot") return machine;
    }
    // two symbols with the same picture would look like one
    for (const char* icon : {"👑", "🏆"}) {
        const bool isTaken = std::ranges::any_of(
            symbols.items(), [&](const Value& other) { return other["icon"].text() == icon; });
        if (isTaken) continue;
        symbols.push(Value::object({{"icon", icon}, {"role", "jackpot"}, {"often", 0.035}, {"stack", 3}}));
        break;
    }
    return machine;
}

/// Sets the level at which each machine opens, unless its file names a level.
void openByLevel(std::vector<Machine*> hall) {
    std::ranges::stable_sort(hall, {}, &Machine::place);
    for (int place = 0; place < int(hall.size()); ++place)
        if (const int level = levelThatOpens(place)) hall[size_t(place)]->askForLevel(level);
}

using Bundles = std::map<std::string, Pack::Bundle>;
constexpr const char* HALLS[] = {"online", "quest", "vip"}; ///< halls whose machines share a bundle
/// Folder of tables -> bundle.
const std::map<std::string, std::string> BUNDLES{{"preload", "bundle/preload.bundle"},
                                                 {"main", "bundle/main.bundle"},
                                                 {"lobby", "bundle/casino.bundle"},
                                                 {"online", "bundle/slots/online_slots.bundle"},
                                                 {"quest", "bundle/slots/quest_slots.bundle"},
                                                 {"vip", "bundle/slots/vip_slots.bundle"}};

using Keys = std::map<std::string_view, std::string_view>; ///< what each key must be, in the words of kindOf()

/// The valid keys of a machine's file, which machines/README.md explains.
const Keys MACHINE_KEYS{{"board", "an object"},     {"bonus", "a list or an object"},
                        {"cabinet", "a text"},      {"colors", "an object"},
                        {"figures", "an object"},   {"fonts", "an object"},
                        {"freeSpinRule", "a text"}, {"friend", "a text"},
                        {"hall", "a text"},         {"hero", "a text"},
                        {"id", "a number"},         {"index", "a number"},
                        {"level", "a number"},      {"lines", "a number"},
                        {"moon", "true or false"},  {"music", "an object"},
                        {"name", "a text"},         {"paytable", "an object"},
                        {"places", "an object"},    {"prizes", "an object"},
                        {"puzzle", "an object"},    {"reels", "an object"},
                        {"row", "an object"},       {"scene", "a text"},
                        {"scenery", "a list"},      {"sounds", "an object"},
                        {"symbols", "a list"},      {"tables", "an object"},
                        {"things", "an object"},    {"title", "a text"}};
constexpr const char* NEEDED_KEYS[] = {"friend", "hero", "id", "index", "title"};
const Keys COLOR_KEYS{{"glow", "a text"}, {"ground", "a text"},  {"sky", "a text"},
                      {"tile", "a text"}, {"special", "a text"}, {"trim", "a text"}};
const Keys MUSIC_KEYS{{"key", "a text"}, {"motif", "a text"}, {"pace", "a number"}, {"style", "a text"}};
const Keys SYMBOL_KEYS{{"ball", "a text"},   {"explained", "a number"}, {"icon", "a text"},
                       {"letter", "a text"}, {"often", "a number"},     {"pays", "a list"},
                       {"role", "a text"},   {"stack", "a number"},     {"tile", "a text"},
                       {"word", "a text"}};
const Keys PAYTABLE_KEYS{{"any_link", "a list"},
                         {"bonus_effect", "a number"},
                         {"cols", "a number"},
                         {"free_spin_reel_symbols", "a list"},
                         {"iconId2EffectType", "an object"},
                         {"reel_symbols", "a list"},
                         {"rows", "a number"},
                         {"scatter_mode_base", "a number"},
                         {"special_bingo_condition", "an object"}};
/// Columns of the slot list that a machine's file may replace, if they are not texts.
const Keys ROW_KINDS{{"betMultiplier", "a number"}, {"bet_level", "a list"},     {"level", "a number"},
                     {"mode", "a number"},          {"parent_slot", "a number"}, {"payouts", "a list"},
                     {"quest", "a list"},           {"round_bet", "a number"},   {"slot", "a number"},
                     {"type", "a number"},          {"vip_level", "a number"},   {"win_weight", "a list"}};

std::string_view kindOf(const Value& value) {
    switch (value.kind()) {
    case Value::Kind::boolean: return "true or false";
    case Value::Kind::number: return "a number";
    case Value::Kind::text: return "a text";
    case Value::Kind::list: return "a list";
    case Value::Kind::object: return "an object";
    default: return "nothing";
    }
}

void checkKinds(const std::string& where, const Value& object, const Keys& keys) {
    for (const auto& [key, value] : object.entries())
        if (const auto its = keys.find(key);
            its != keys.end() && its->second.find(kindOf(value)) == its->second.npos)
            throw std::runtime_error(fmt::format("\"{}\"{} must be {}", key, where, its->second));
}

void checkKeys(const std::string& where, const Value& object, const Keys& keys) {
    for (const auto& [key, value] : object.entries())
        if (!keys.contains(key)) throw std::runtime_error(fmt::format("unknown key \"{}\"{}", key, where));
    checkKinds(where, object, keys);
}

/// The window has five columns and three rows on every machine, because its pictures and paylines are made for
/// them.
void checkPayTable(const Value& payTable, size_t symbols) {
    constexpr int COLUMNS = 5, ROWS = 3;
    const std::string where = " of \"paytable\"";
    checkKeys(where, payTable, PAYTABLE_KEYS);
    for (const auto& [key, right] : {std::pair("cols", COLUMNS), std::pair("rows", ROWS)})
        if (const int its = payTable.get<int>(key, right); its != right)
            throw std::runtime_error(
                fmt::format("\"{}\"{} is {}, but every window has {}", key, where, its, right));
    for (const char* key : {"reel_symbols", "free_spin_reel_symbols"}) {
        const Value& strips = payTable[key];
        if (!strips.isNone() && strips.size() != COLUMNS)
            throw std::runtime_error(
                fmt::format("\"{}\"{} has {} strips for {} reels", key, where, strips.size(), COLUMNS));
        for (const Value& strip : strips.items()) {
            if (strip.empty()) throw std::runtime_error(fmt::format("\"{}\"{} has an empty strip", key, where));
            for (const Value& symbol : strip.items())
                if (symbol.kind() != Value::Kind::number || symbol.number() < 0 ||
                    symbol.number() > double(symbols))
                    throw std::runtime_error(
                        fmt::format("\"{}\"{} has the symbol {}, but the machine has 1 to {}", key, where,
                                    toJson(symbol), symbols));
        }
    }
}

/// Without the downloaded figures a font paints the emoji, and a box for what it doesn't know.
void checkFigure(const Value& emoji) {
    const std::string& text = emoji.text();
    if (text.size() != 1 && !figures::version().empty() && !figures::find(text))
        throw std::runtime_error(fmt::format("there is no figure for the emoji \"{}\"", text));
}

void checkSymbol(const Value& symbol) {
    checkKeys(" of a symbol", symbol, SYMBOL_KEYS);
    const std::string& role = symbol["role"].text();
    const std::string picture = symbol["icon"].text() + symbol["letter"].text();
    if (!symbol.has("letter") && !symbol.has("ball")) checkFigure(symbol["icon"]);
    const bool isPaid = role.empty() || role == "scatter" || role == "lucky" || role == "prize";
    if (isPaid && symbol.get<double>("often", 1) > 0 && symbol["pays"].size() < 3)
        throw std::runtime_error(
            fmt::format("the symbol \"{}\" needs \"pays\" for three, four and five of them", picture));
    for (const Value& price : symbol["pays"].items())
        if (price.kind() != Value::Kind::number)
            throw std::runtime_error(fmt::format("\"pays\" of the symbol \"{}\" must be numbers", picture));
}

/// Calls `work`. An error in it names the machine's file.
void forMachine(const std::string& name, const std::function<void()>& work) {
    try {
        work();
    } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("content/machines/{}.json: {}", name, error.what()));
    }
}

Value readMachine(const std::filesystem::path& file) {
    constexpr int MOST_LINES = 25, ALL_WAYS = 243;
    const Value machine = readJson(file);
    forMachine(file.stem(), [&] {
        checkKeys("", machine, MACHINE_KEYS);
        for (const char* key : NEEDED_KEYS)
            if (!machine.has(key)) throw std::runtime_error(fmt::format("\"{}\" is missing", key));
        // so no two machines have the same name, and every message about a machine leads to its file
        if (machine["name"] != Value(file.stem().string()))
            throw std::runtime_error(fmt::format("its name is \"{}\", but must be the file's, \"{}\"",
                                                 machine["name"].text(), file.stem().string()));
        checkKeys(" of \"music\"", machine["music"], MUSIC_KEYS);
        checkKeys(" of \"colors\"", machine["colors"], COLOR_KEYS);
        for (const auto& [name, color] : machine["colors"].entries())
            if (!color.text().starts_with("0x"))
                throw std::runtime_error(fmt::format("\"{}\" of \"colors\" must look like \"0x24405A\"", name));
        cabinetPath(machine.get<std::string>("cabinet", "gold"));
        const int lines = machine.get<int>("lines", MOST_LINES);
        if (lines < 1 || (lines > MOST_LINES && lines != ALL_WAYS))
            throw std::runtime_error(fmt::format("it has {} lines, but must have 1 to 25, or 243", lines));
        for (const char* key : {"hero", "friend"}) checkFigure(machine[key]);
        for (const Value& emoji : machine["scenery"].items()) checkFigure(emoji);
        for (const Value& symbol : machine["symbols"].items()) checkSymbol(symbol);
    });
    return machine;
}

/// A theme's row with the name of a symbol's clip would cover that symbol whenever it wins.
void checkClips(const std::filesystem::path& file, const Value& rows, size_t symbols) {
    for (size_t symbol = 1; symbol <= symbols; ++symbol)
        if (const std::string clip = names::symbolClip(int(symbol)); rows.has(clip))
            throw std::runtime_error(
                fmt::format("{}: its row \"{}\" replaces the clip of symbol {}", file.string(), clip, symbol));
}

/// True if the name consists of these texts, such as "slots." + "games." + "zombie.ZombieGame".
bool isMadeOf(std::string_view name, const std::set<std::string>& texts) {
    return name.empty() || std::ranges::any_of(texts, [&](const std::string& text) {
               return !text.empty() && name.starts_with(text) && isMadeOf(name.substr(text.size()), texts);
           });
}

/// The texts in a file of code; none if only the content is there.
std::set<std::string> textsIn(const std::filesystem::path& code) {
    std::set<std::string> texts;
    std::ifstream file(code);
    for (std::string part; std::getline(file, part, '"') && std::getline(file, part, '"');) texts.insert(part);
    return texts;
}

/// Two names for one number would give a machine the rules of another.
void checkIds(const std::filesystem::path& header) {
    std::stringstream text;
    text << std::ifstream(header).rdbuf();
    const std::string code = text.str();
    const std::regex assignment(R"((\w+) = (\d+))");
    std::map<std::string, std::string> names;
    for (std::sregex_iterator found(code.begin(), code.end(), assignment), end; found != end; ++found) {
        const auto [first, isFree] = names.emplace((*found)[2], (*found)[1]);
        if (!isFree)
            throw std::runtime_error(fmt::format("{}: {} and {} have the same number, {}", header.string(),
                                                 first->second, (*found)[1].str(), first->first));
    }
}

/// Finds mistakes that would otherwise show only after minutes of painting, or in the game.
void checkMachines(const std::vector<Machine>& machines, const std::filesystem::path& code) {
    const std::set<std::string> classes = textsIn(code / "RegisterClass.cpp");
    std::set<std::string> columns = textsIn(code / "datas/SlotSetting.h");
    columns.merge(textsIn(code / "datas/SlotSetting.cpp"));
    std::map<std::string, std::string> owners;
    auto claim = [&owners](const Machine& machine, const std::string& what) {
        const auto [owner, isFree] = owners.emplace(what, machine.name());
        if (!isFree) throw std::runtime_error(fmt::format("has the same {} as {}.json", what, owner->second));
    };
    for (const Machine& machine : machines)
        forMachine(machine.name(), [&] {
            if (std::ranges::find(HALLS, machine.hall()) == std::end(HALLS) && machine.hall() != "classic")
                throw std::runtime_error(fmt::format("there is no hall \"{}\"", machine.hall()));
            claim(machine, fmt::format("\"id\" {}", machine.id()));
            claim(machine, fmt::format("\"index\" {} in the hall \"{}\"", machine.place(), machine.hall()));
            if (machine.symbolCount() == 0) return;
            claim(machine, fmt::format("music \"{}\"", machine.music()["style"].text()));
            compose(machine.music(), Dress::everyday);
            machine.payTableRow();
            machine.layouts();
            // the game would replace missing classes by the usual ones
            const Value row = machine.listRow();
            for (const auto& [column, value] : row.entries())
                if (!columns.empty() && !columns.contains(column))
                    throw std::runtime_error(fmt::format("unknown key \"{}\" of \"row\"", column));
            checkKinds(" of \"row\"", row, ROW_KINDS);
            for (const char* column : {"slotClass", "bonusClass", "effectClass"})
                if (const std::string& name = row[column].text(); !classes.empty() && !isMadeOf(name, classes))
                    throw std::runtime_error(
                        fmt::format("its \"{}\" {} is not registered in src/RegisterClass.cpp", column, name));
        });
}

/// Reads all machines. Those without symbols are shown as "coming soon".
std::vector<Machine> readMachines(const std::filesystem::path& source) {
    std::vector<Machine> all;
    for (const auto& file : jsonFiles(source / "machines")) {
        const Value machine = withJackpot(readMachine(file));
        all.emplace_back(machine);
        forMachine(file.stem(), [&] { checkPayTable(machine["paytable"], all.back().symbolCount()); });
        checkClips(file, machine["tables"]["ui_slot"], all.back().symbolCount());
    }
    checkMachines(all, source.parent_path() / "src");
    checkIds(source.parent_path() / "src/definition/SlotId.h");
    std::vector<Machine*> mainHall;
    for (Machine& machine : all) {
        if (machine.hall() == "online" && machine.symbolCount() > 0) mainHall.push_back(&machine);
    }
    openByLevel(std::move(mainHall));
    return all;
}

/// Adds the texts of the machine's pay table, in which the number of symbols that win is written out.
void explainSymbols(const Machine& machine, Value texts) {
    constexpr const char* NUMBERS[] = {"no",  "one",   "two",   "three", "four", "five",
                                       "six", "seven", "eight", "nine",  "ten"};
    for (size_t symbol = 0; symbol < machine.symbolCount(); ++symbol) {
        if (!machine.isSpecial(symbol)) continue;
        const Machine::Explanation its = machine.explanation(symbol);
        std::string text = texts[std::to_string(its.text)]["text"].text();
        if (text.empty())
            throw std::runtime_error(
                fmt::format("the text {} of \"explained\" is not in string.json", its.text));
        if (const size_t place = text.find("{0}"); place != text.npos) {
            const bool isWord = its.symbols < int(std::size(NUMBERS));
            text.replace(place, 3, isWord ? NUMBERS[its.symbols] : std::to_string(its.symbols));
            if (place == 0) text[0] = char(std::toupper(text[0]));
        }
        texts.set(std::to_string(its.row()), Value::object({{"text", text}}));
    }
}

/// Completes the answers of the game without a server: every machine is in its hall and open.
void addOfflineLobby(Value answers, const std::vector<Machine>& machines) {
    Value lobby = Value::object(), player = answers[std::to_string(CommandId::QUERY_USER_DATA)];
    player.set("exp", levels()[std::to_string(player.get<int>("level"))]["exp"]);
    const Value jackpot = answers[std::to_string(CommandId::QUERY_JACKPOT)]["jp"];
    for (const Machine& machine : machines) {
        const Value row = machine.listRow(), &items = row["jp_items"];
        Value status = Value::object({{"type", row["type"]}});
        if (machine.hall() == "quest")
            status.set("index", row["quest"].size() + 1); // all quests of the chain are done
        else
            status.set("jp", jackpot), status.set("jp_id", items.empty() ? Value(0) : items[0]);
        if (!lobby.has(machine.hall())) lobby.set(machine.hall(), Value::object());
        Value(lobby[machine.hall()]).set(std::to_string(machine.id()), status);
    }
    answers.set(std::to_string(CommandId::ENTER_LOBBY), lobby);
}

/// Creates a bundle from each folder of tables. All halls share the machines' layouts, and a hall can have
/// additional rows.
Bundles writeTables(const std::filesystem::path& source, const std::vector<Machine>& machines, Pack& pack) {
    std::map<std::string, Value> shared = readTables(source / "tables" / "slots");
    std::map<std::string, std::map<std::string, Value>> own;
    Bundles bundles;
    for (const auto& [folder, path] : BUNDLES) {
        auto& bundle = bundles.emplace(folder, pack.bundle(path)).first->second;
        for (auto& [name, table] : readTables(source / "tables" / folder)) {
            if (shared.contains(name)) {
                own[folder][name] = table;
                continue;
            }
            // add the machines' names to the table of texts
            if (name == "string") {
                for (const Machine& machine : machines) {
                    table.set(std::to_string(5000 + machine.id()), Value::object({{"text", machine.title()}}));
                    forMachine(machine.name(), [&] { explainSymbols(machine, table); });
                }
            }
            if (name == "offline") addOfflineLobby(table, machines);
            bundle.table(name, table);
        }
    }
    for (auto& [name, table] : shared) {
        if (name == "ui_slot_common") addCommonLayouts(table);
        for (const char* hall : HALLS) {
            Value rows = Value::object();
            for (const Value& part : {table, own[hall][name]})
                for (const auto& [row, content] : part.entries()) rows.set(row, content);
            bundles.at(hall).table(name, rows);
        }
    }
    return bundles;
}

/// Adds the tables that the game needs before it loads a machine.
void listMachines(const std::vector<Machine>& machines, Bundles& bundles) {
    std::map<std::string, Value> lists;
    for (const char* hall : {"online", "quest", "vip", "classic"}) lists[hall] = Value::object();
    Value payTables, symbols, lines, treasures;
    for (const Machine& machine : machines) {
        const std::string id = std::to_string(machine.id());
        lists.at(machine.hall()).set(id, machine.listRow());
        if (machine.symbolCount() == 0) continue;
        payTables.set(std::to_string(machine.payTableId()), machine.payTableRow());
        symbols.set(id, machine.symbolConfigRow());
        const Value collection = machine.jackpotItems();
        for (const auto& [item, row] : collection.entries()) treasures.set(item, row);
        lines.set(std::to_string(machine.lines()) + "53",
                  Value::object({{"bingo_lines", paylines(machine.lines())}}));
    }
    // the newest quest machine, which has the highest id, is open to all players and has a badge
    constexpr int NEW_OPEN = 2;
    if (const auto quests = lists.at("quest").entries(); !quests.empty())
        Value(std::ranges::max(quests, {}, [](const auto& row) { return row.value.template get<int>("id"); })
                  .value)
            .set("type", NEW_OPEN);
    for (const auto& [hall, rows] : lists) bundles.at("preload").table("slotlist_" + hall, rows);
    bundles.at("main").table("jackpot_item", treasures);
    for (const char* hall : HALLS) {
        bundles.at(hall).table("paytable_list", payTables);
        bundles.at(hall).table("symbolConfig", symbols);
        bundles.at(hall).table("bingo_lines", lines);
    }
}

/// The folders with the code of a machine's theme.
std::set<std::string> codeFolders(const Machine& machine) {
    std::set<std::string> folders;
    for (const char* key : {"bonusClass", "effectClass"}) {
        std::string path = machine.listRow()[key].text();
        std::ranges::replace(path, '.', '/');
        if (!path.empty()) folders.insert(path.substr(0, path.rfind('/')));
    }
    return folders;
}

std::vector<Machine> playable(const std::vector<Machine>& machines) {
    std::vector<Machine> open;
    std::ranges::copy_if(machines, std::back_inserter(open),
                         [](const Machine& each) { return each.symbolCount() > 0; });
    return open;
}

/// Checks that everything named in code and layouts is in the bundles that are loaded there.
void checkScreens(const std::filesystem::path& source, const std::string& folder, const Value& classes) {
    Check check(folder, classes);
    auto bundle = [](const std::string& name) { return Pack::LOAD_PATH + BUNDLES.at(name); };
    const std::filesystem::path code = source.parent_path() / "src";
    const std::string preload = bundle("preload"), main = bundle("main");
    check.screen({preload});
    check.screen({preload, main, bundle("lobby")});
    for (const Machine& machine : playable(readMachines(source))) {
        const std::string hall = machine.hall() == "classic" ? "online" : machine.hall();
        check.screen({preload, main, bundle(hall), Pack::LOAD_PATH + machine.bundlePath()});
        check.machine(machine.name(), machine.listRow(), machine.payTableRow());
        for (const std::string& folder : codeFolders(machine)) check.theme(machine.name(), code / folder);
    }
    check.code(code);
    check.needs(readJson(source / "needs.json"));
    check.finish();
}

void build(const std::filesystem::path& source, Pack& pack) {
    const std::vector<Machine> machines = readMachines(source), open = playable(machines);
    // after an error, painters still read the machines
    struct Painters {
        Pack& pack;
        ~Painters() {
            try {
                pack.awaitPaint();
            } catch (const std::exception&) { // the first error is told
            }
        }
    } painters{pack};
    Bundles bundles = writeTables(source, machines, pack);
    listMachines(machines, bundles);
    bundles.at("main").table("level", levels());
    bundles.at("preload").table("sound", writeSounds(pack, open));
    for (auto& [name, bundle] : bundles) {
        if (const auto file = source / "things" / (name + ".json"); std::filesystem::exists(file))
            addThings(readJson(file), pack, bundle);
    }
    // machines are written in parallel, because each takes seconds
    for (const Machine& machine : machines)
        pack.paint("machine " + machine.name(), machine.source(),
                   [&machine, &pack] { forMachine(machine.name(), [&] { machine.write(pack); }); });
    drawAll({pack, machines, bundles});
    pack.awaitPaint();
    for (auto& [name, bundle] : bundles) pack.finish(bundle);
    std::cout << pack.bytes() / 1000000 << " MB" << std::endl;
}

}

}

int main(int count, char** arguments) {
    const bool isCheck = (count == 4 || count == 5) && std::string_view(arguments[3]) == "check";
    if (count != 3 && !isCheck) {
        std::cerr << "pack SOURCE FOLDER [check [CLASSES]]" << std::endl;
        return 2;
    }
    try {
        if (isCheck) {
            using namespace dunmire;
            content::checkScreens(arguments[1], arguments[2],
                                  count == 5 ? content::readJson(arguments[4]) : Value());
            return 0;
        }
        // the folder into which ./play downloads the figures; it may be missing
        dunmire::content::figures::open(arguments[1] + std::string("/../build/figures"));
        dunmire::content::Pack pack(arguments[2], arguments[1]);
        dunmire::content::build(arguments[1], pack);
    } catch (const std::exception& error) {
        std::cerr << (isCheck ? "The content pack lacks what the game asks for: "
                              : "The content pack was not built: ")
                  << error.what() << std::endl;
        return 1;
    }
}
