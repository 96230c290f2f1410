#pragma once
#include "game/meta/lottery/SlotValue.h"

namespace QuarinGame {

// One spin of the lottery wheel: a light runs around the cells for m_totalTime, and then on until it reaches
// the prize.
class SlotSpin {
public:
    static constexpr int ITEMMAXSIZE = 14;  // number of cells

    void Start(int prizeCell) {
        *this = SlotSpin();
        m_chooseItemIndex = prizeCell;
        m_isRunning = true;
    }
    void Stop() { m_isRunning = false; }
    bool IsRunning() const { return m_isRunning; }
    int LitCell() const { return m_litCell; }

    // Call every frame, with the seconds since the last one. Returns true if the light has moved to the next
    // cell.
    bool Step(const SlotValue& settings, float seconds) {
        bool isTimeOver = m_elapsed >= settings.m_totalTime;
        m_elapsed += seconds;
        if (!isTimeOver && m_elapsed >= settings.m_totalTime) {
            // There can be more prizes than cells. If the prize has no cell, the light stops here.
            m_isRunning = m_chooseItemIndex < ITEMMAXSIZE;
            return false;
        }
        m_sinceMove += seconds;
        // Despite its name, m_speedCure has the seconds for a full turn, not the speed.
        float secondsPerCell = settings.m_speedCure.At(m_elapsed / settings.m_totalTime) / ITEMMAXSIZE;
        if (m_sinceMove < secondsPerCell) return false;
        m_sinceMove = 0;
        m_litCell = (m_litCell + 1) % ITEMMAXSIZE;
        if (isTimeOver && m_litCell == m_chooseItemIndex) m_isRunning = false;
        return true;
    }

private:
    int m_chooseItemIndex = 0, m_litCell = 0;  // the prize's cell, and the one with the light
    bool m_isRunning = false;
    float m_elapsed = 0, m_sinceMove = 0;  // in seconds
};

}  // namespace QuarinGame
