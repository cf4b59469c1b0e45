#pragma once
#include "content/Machine.h"

#include <map>

namespace dunmire::content {

/// Arguments of the functions that paint screens: the pack, the machines, and the bundles by the name of their
/// folder.
struct Art {
    Pack& pack;
    const std::vector<Machine>& machines;
    std::map<std::string, Pack::Bundle>& bundles;
};

/// Paints the pictures of all screens. Each screen has a function in a file of its own, and a line here.
void drawAll(Art art);
void drawFonts(Art& art);
void drawLoading(Art& art);
void drawLogin(Art& art);
void drawCommon(Art& art);
void drawPeople(Art& art);
void drawMachineParts(Art& art);
void drawScenery(Art& art);
void drawWins(Art& art);
void drawBars(Art& art);
void drawLobby(Art& art);
void drawLevelUp(Art& art);
void drawHoldSpin(Art& art);
void drawCollections(Art& art);
void drawTournament(Art& art);
void drawVipRoom(Art& art);
void drawBingoRoom(Art& art);
void drawStore(Art& art);
void drawOffers(Art& art);
void drawShare(Art& art);
void drawMissions(Art& art);
void drawRewards(Art& art);
void drawSocial(Art& art);

}
