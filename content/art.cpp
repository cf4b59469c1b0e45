/*
 * Runs a fixed list of painting functions through their pointers, in the order written, and hands
 * them all the same Art by reference.
 */
#include "content/art.h"

namespace dunmire::content {

void drawAll(Art art) {
    for (auto* draw :
         {drawFonts,       drawLoading,    drawLogin,   drawCommon,    drawPeople,  drawMachineParts,
          drawScenery,     drawWins,       drawBars,    drawLobby,     drawLevelUp, drawHoldSpin,
          drawCollections, drawTournament, drawVipRoom, drawBingoRoom, drawStore,   drawOffers,
          drawShare,       drawMissions,   drawRewards, drawSocial})
        draw(art);
}

}
