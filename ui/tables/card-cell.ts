import type { ReactNode } from "react";

/** Marks the column with the buttons of its rows, by its id `actions`: it stays in sight beside a wide table. */
export const actionsMark = (id: string) => ({ "data-actions": id === "actions" ? "" : undefined });

/** Some browsers forget what a row and its cells are once they are shown as a card. */
export const CARD_ROW = { role: "row" } as const;

/** What `record-cards.css` reads at a cell: also its column's name. */
export function cardCell(id: string, header: ReactNode) {
  const mark = actionsMark(id);
  const name = typeof header === "string" && header ? header : undefined;
  return { role: "cell", ...mark, "data-column": mark["data-actions"] === undefined ? name : undefined } as const;
}
