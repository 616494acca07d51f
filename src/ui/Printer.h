#pragma once
class QPrinter;

/// The printer with the paper that the user has chosen, for the whole run of the program.
QPrinter& ChosenPrinter();
