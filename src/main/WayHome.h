#pragma once

namespace QuarinGame {

class AutoPlayer;

// By taps alone, from the start of the client or from wherever an evening has led, to the main screen with
// nothing over it. Takes presents, agrees to celebrations, hears a talk to its end, and tries a lost line again.
// A search is not left in the middle. Throws when there is no way.
void GoHome(AutoPlayer& player);

}  // namespace QuarinGame
