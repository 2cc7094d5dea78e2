/**
 * Lets the type checker accept imports of style sheets.
 */
declare module "*.css";
