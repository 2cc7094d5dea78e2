import type { KeyboardEvent } from "react";

/**
 * Escape closes the list of a field, then the dialog around it. By itself, a field without an open list would also be emptied, and
 * the dialog would find nothing changed.
 */
export function keepOnEscape(event: KeyboardEvent<HTMLElement> & { preventBaseUIHandler: () => void }): void {
  if (event.key === "Escape" && event.currentTarget.ariaExpanded !== "true") event.preventBaseUIHandler();
}
