// Describes the client in a JSON file for the packer: its component classes with their fields, its built-in
// assets, the widgets that the settings window must have for the player's switches, and the steps and
// preconditions that the tutorial's guides can have.
#include <cstdio>
#include <fstream>

#include "config/local/PlayerSwitch.h"
#include "game/guide/GuidNewFunctionFactory.h"
#include "platform/assets/Bundle.h"
#include "platform/assets/Prefab.h"

using Platform::SourceJson;

int main(int count, char** arguments) {
    if (count != 2) return std::fprintf(stderr, "Usage: describe FILE\n"), 1;
    auto text = [](const std::string& name) {
        return SourceJson{.kind = SourceJson::Kind::Text, .text = name};
    };
    SourceJson assets{.kind = SourceJson::Kind::List}, switches = assets, steps = assets, conditions = assets;
    for (auto& [name, asset] : Platform::BuiltIns()) assets.items.push_back(text(name));
    for (auto* playerSwitch : QuarinGame::PlayerSwitch::All())
        switches.items.push_back(text(playerSwitch->WidgetName()));
    using namespace QuarinGame::GuidNewFunctionFactory;
    for (auto& name : StepNames()) steps.items.push_back(text(name));
    for (auto& name : ConditionNames()) conditions.items.push_back(text(name));

    SourceJson client{.kind = SourceJson::Kind::Object};
    client["components"] = Platform::DescribeComponents();
    client["assets"] = assets;
    client["switches"] = switches;
    client["guideSteps"] = steps;
    client["guideConditions"] = conditions;
    std::ofstream(arguments[1]) << client.Write();
}
