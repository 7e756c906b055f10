// A library needs a source file, even one that is only there to be loaded.
