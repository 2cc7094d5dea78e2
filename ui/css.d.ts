/**
 * Lets style sheets be imported, without types for what they export.
 */
declare module "*.css";
