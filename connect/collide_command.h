#pragma once

/// ZIRNCOLLIDE asks for a marker layer and its colour, runs the collision check, and prints what
/// that answers.
void collideCommand();
