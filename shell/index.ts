/**
 * Marks an otherwise empty file as a module; nothing runs.
 */
export {};
