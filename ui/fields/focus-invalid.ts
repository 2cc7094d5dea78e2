/** Leads to the first field below `root` that is marked as wrong, once the form shows what a submission has found. */
export function focusInvalid(root: ParentNode | null): void {
  requestAnimationFrame(() => root?.querySelector<HTMLElement>("[aria-invalid=true]")?.focus());
}
