// The web view of the native app.
void import("../../ui/main");
