#pragma once
#include <string>

namespace dunmire {

class QuestData;

namespace kit {
class ImageLoader;
}

/// Texts and pictures of quests, for the machine and the quest screen.
namespace questTexts {

std::string amount(double value); ///< a whole number with commas
/// What the player has to do, with the progress as long as the quest isn't completed: "12/40".
std::string description(const QuestData& quest);
/// Shows the symbol that is to be collected, or the picture for this type of quest.
void showIcon(kit::ImageLoader& icon, const QuestData& quest);
bool isOfSymbol(const QuestData& quest);

}

}
