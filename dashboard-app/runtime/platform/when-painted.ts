const HIDDEN_WINDOW_MS = 500;

/** Resolves once people see what was rendered last, for code that the first screen does not need. */
export function whenPainted(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    // A hidden window paints nothing.
    setTimeout(resolve, HIDDEN_WINDOW_MS);
  });
}
