// Carries the precompiled headers that all layers share.
