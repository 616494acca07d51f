#pragma once
struct LuaModule;

/// The part of the module ini that gives scripts the paper, margins, fonts and logos of the reports.
const LuaModule& SettingsModule();
