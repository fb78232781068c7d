/**
 * Functions of the interface that are NOT BUILT YET, each with just what the rest asks of it. They show nothing and
 * answer nothing. Whoever builds one takes it out of here.
 */

/** What the simulated company shows at a demonstration, in place of its plain sample data. */
export const demoData: readonly unknown[] = [];
