// Built twice with different starts, for the tests of loaded libraries: their symbols have the same names.
int counter = START;

extern "C" int Next() { return ++counter; }
