#pragma once
class QPrinter;

/// The default printer of this moment, with the paper that the user has chosen for the whole run of the program. Documents
/// have their own paper, and do not ask it.
QPrinter& ChosenPrinter();
