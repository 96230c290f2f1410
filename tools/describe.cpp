// Describes the client in a JSON file for the packer: its component classes with their fields, its built-in
// assets, and the widgets that the settings window must have for the player's switches.
#include <cstdio>
#include <fstream>

#include "config/local/PlayerSwitch.h"
#include "platform/assets/Bundle.h"
#include "platform/assets/Prefab.h"

using Platform::SourceJson;

int main(int count, char** arguments) {
    if (count != 2) return std::fprintf(stderr, "Usage: describe FILE\n"), 1;
    auto text = [](const std::string& name) {
        return SourceJson{.kind = SourceJson::Kind::Text, .text = name};
    };
    SourceJson assets{.kind = SourceJson::Kind::List}, switches = assets;
    for (auto& [name, asset] : Platform::BuiltIns()) assets.items.push_back(text(name));
    for (auto* playerSwitch : QuarinGame::PlayerSwitch::All())
        switches.items.push_back(text(playerSwitch->WidgetName()));

    SourceJson client{.kind = SourceJson::Kind::Object};
    client["components"] = Platform::DescribeComponents();
    client["assets"] = assets;
    client["switches"] = switches;
    std::ofstream(arguments[1]) << client.Write();
}
