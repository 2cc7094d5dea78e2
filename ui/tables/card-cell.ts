import type { ReactNode } from "react";

/** The id of the column that holds the buttons of its rows. It stays in sight beside a wide table. */
const ACTIONS = "actions";

/** Some browsers forget what a row and its cells are once they are shown as a card. */
export const CARD_ROW = { role: "row" } as const;

/** What `record-cards.css` reads at a cell: its column's name, and whether it holds the row's buttons. */
export function cardCell(id: string, header: ReactNode) {
  return {
    role: "cell",
    "data-actions": id === ACTIONS ? "" : undefined,
    "data-column": id !== ACTIONS && typeof header === "string" && header ? header : undefined,
  } as const;
}
