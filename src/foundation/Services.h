#pragma once
// The services are namespaces of functions; most have no state. These two start and end those that have some: on
// the main thread, before and after all other threads.

void CreateServices();  // a second call does nothing
void FreeServices();
