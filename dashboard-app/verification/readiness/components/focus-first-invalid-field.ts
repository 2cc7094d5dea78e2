const CONTROLS = [
  "input:not([type=hidden]):not([tabindex='-1'])",
  "textarea",
  "button",
  "[role=checkbox]",
  "[role=radio]",
  "[role=combobox]",
].join();

/** Brings the first field that needs something into view. Fields carry their name in `data-field`. */
export function focusFirstInvalidField(fields: ReadonlySet<string>): void {
  const marked = [...document.querySelectorAll<HTMLElement>("[data-field]")];
  const field = marked.find((element) => fields.has(element.dataset.field ?? ""));
  const control = field?.matches(CONTROLS) ? field : field?.querySelector<HTMLElement>(CONTROLS);
  control?.focus({ preventScroll: true });
  control?.scrollIntoView({ block: "center" });
}
