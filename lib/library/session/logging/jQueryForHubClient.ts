import jQuery from "jquery";

// The hub client looks for it here while it loads.
Object.assign(globalThis, { jQuery });
