/** Under this name, the window of a page that ends while it saves something holds a promise that is kept once it is saved. */
export const SAVED_PROMISE = "trovelaSaved";
