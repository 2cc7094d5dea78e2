/*
 * Writes tooltip content as DOM nodes with inline styles. A string becomes the element's text;
 * structured content becomes an optional title and a list of rows, built completely before they
 * replace the old children. Elements are created from the target's own document.
 */
import type { TooltipContent, TooltipRow } from "./tooltip-types";

type Style = Readonly<Record<string, string>>;

/**
 * Strings are appended as text nodes, so markup in a label or value shows up as written. Styles go
 * through `setProperty`, which is why their names are hyphenated.
 */
function create(document: Document, className: string, style: Style, ...children: (Node | string)[]): HTMLElement {
  const element = document.createElement("div");
  if (className) element.className = className;
  for (const [name, value] of Object.entries(style)) element.style.setProperty(name, value);
  element.append(...children);
  return element;
}

/**
 * Without a colour the element is still made but has no look, because a row needs something in its
 * first grid column; otherwise label and value would each move one column to the left.
 */
function swatch(document: Document, color: string | undefined): HTMLElement {
  const look: Style = color ? { width: "0.55rem", height: "0.55rem", "border-radius": "50%", background: color } : {};
  const element = create(document, "", { "flex-shrink": "0", ...look });
  element.setAttribute("aria-hidden", "true");
  return element;
}

/** Writes what a tooltip says into its element. */
export function writeTooltipBody(element: HTMLElement, content: TooltipContent): void {
  if (typeof content === "string") {
    element.textContent = content;
    return;
  }
  const document = element.ownerDocument;
  const { title, color, rows } = content;
  const parts: HTMLElement[] = [];
  if (title) {
    const style = {
      display: "flex",
      "align-items": "center",
      gap: "0.4rem",
      "font-weight": "650",
      "margin-bottom": rows.length > 0 ? "0.3rem" : "0",
    };
    parts.push(create(document, "ts-chart-tooltip__title", style, ...(color ? [swatch(document, color)] : []), title));
  }
  if (rows.length > 0) {
    const list = create(document, "ts-chart-tooltip__rows", {}, ...rows.map((row) => rowElement(document, row)));
    // Assistive technology skips the rows, as the tooltip element carries the same content in its
    // label.
    list.setAttribute("aria-hidden", "true");
    parts.push(list);
  }
  // Replaces everything at once, including a body that a host drew in earlier. Content without
  // title and rows leaves the element empty.
  element.replaceChildren(...parts);
}

/**
 * Each property reads a custom property first, so a page can restyle the active row despite the
 * inline styles.
 */
const ACTIVE_ROW: Style = {
  "font-weight": "var(--ts-chart-tooltip-active-row-font-weight, 700)",
  background: "var(--ts-chart-tooltip-active-row-background, color-mix(in srgb, currentColor 12%, transparent))",
  "border-radius": "var(--ts-chart-tooltip-active-row-border-radius, 0.2rem)",
  "box-shadow":
    "var(--ts-chart-tooltip-active-row-shadow, 0 0 0 2px color-mix(in srgb, currentColor 12%, transparent))",
};

function rowElement(document: Document, { label, value, color, active = false }: TooltipRow): HTMLElement {
  const grid = {
    display: "grid",
    "grid-template-columns": "0.55rem minmax(0, 1fr) auto",
    gap: "0.4rem",
    "align-items": "center",
    ...(active && ACTIVE_ROW),
  };
  // Digits of equal width, aligned to the end, let the amounts of several rows line up.
  const amount = { "text-align": "end", "font-variant-numeric": "tabular-nums", "white-space": "nowrap" };
  const row = create(
    document,
    "ts-chart-tooltip__row",
    grid,
    swatch(document, color),
    create(document, "", {}, label),
    create(document, "", amount, value),
  );
  // Written as "true" or "false" on each row, so style sheets can select either state.
  row.dataset.active = String(active);
  return row;
}
