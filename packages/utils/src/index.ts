/**
 * Marks this as a module, so that TypeScript doesn't take it for a global script.
 */
export {};
