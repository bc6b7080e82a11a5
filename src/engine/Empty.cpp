// Holds the place of a library whose folders have no sources yet.
