/*
 * Answers each request for the native side with StandIn's one instance.
 */
#include "services/native/NativeSide.h"
#include "services/native/StandIn.h"

Korvo::NativeSide& Korvo::TheNativeSide() { return StandIn::Instance(); }
