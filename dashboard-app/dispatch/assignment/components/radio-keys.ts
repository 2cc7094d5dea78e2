import type { KeyboardEvent } from "react";
import { arrowStep } from "#ui/foundation";

/** Arrows move through a group of radio buttons and choose the one they reach, as in native ones. */
export function moveInRadioGroup(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key] ?? arrowStep(event);
  if (!step) return;
  const options = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=radio]:not([disabled])")];
  const position = options.indexOf(document.activeElement as HTMLElement);
  const next = options[(position + step + options.length) % options.length];
  if (position === -1 || !next) return;
  event.preventDefault();
  next.focus();
  next.click();
}
