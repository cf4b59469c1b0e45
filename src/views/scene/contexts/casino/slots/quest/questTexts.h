#pragma once
#include <string>

namespace dunmire {

class QuestData;

namespace kit {
class ImageLoader;
}

/// How quests are told, on the machine and in their window.
namespace questTexts {

std::string amount(double value); ///< whole, with commas
/// What is to be done, with how far it has come as long as it isn't done: "12/40".
std::string description(const QuestData& quest);
/// The symbol to collect, or the picture of such quests.
void showIcon(kit::ImageLoader& icon, const QuestData& quest);
bool isOfSymbol(const QuestData& quest);

}

}
