export const CONTROLS = "a[href], button, input, select, textarea, [tabindex='0']";

/** An entry may be one itself, as a row that opens something. */
export const controlsIn = (entry: Element | undefined): HTMLElement[] =>
  entry
    ? [entry as HTMLElement, ...entry.querySelectorAll<HTMLElement>(CONTROLS)].filter((it) => it.matches(CONTROLS))
    : [];

export const canFocus = (control: HTMLElement) =>
  !control.matches(":disabled") && control.checkVisibility({ visibilityProperty: true });
export const isPressable = (control: HTMLElement) => control.isConnected && control.tabIndex >= 0 && canFocus(control);
