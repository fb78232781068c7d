/** All in-app tests: a run loads this module, and whoever is imported here has registered his tests. */
export {};
