// The web app: a browser over https, installable on the home screen.
void import("../../ui/main");
