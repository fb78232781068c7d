// A plain browser.
void import("../../ui/main");
