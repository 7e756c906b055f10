#pragma once

/// The user's language; English unless the registry names another.
int Reg_GetActiveLanguageID();

/// The usual fall of new pipes, in per mille.
double Reg_GetSewerFall();
double Reg_GetSprinklerFall();
