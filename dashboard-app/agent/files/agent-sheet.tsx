/*
 * Draws one sheet as a table in which one cell at a time can become an input. The texts shown are
 * the sheet's own with the caller's edits laid over them; no copy of the data is kept here, only
 * the place being edited. A finished input goes through commit, which passes a new list of edits
 * up and then moves to the next cell or closes.
 */
import { useState } from "react";
import type { AgentCellEdit, AgentFilePreview } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { AgentSheetCellInput, type CellMove } from "./agent-sheet-cell-input";

type Sheet = AgentFilePreview["table"]["sheets"][number];
type Place = { row: number; column: number };

type AgentSheetProps = {
  sheet: Sheet;
  edits: readonly AgentCellEdit[];
  onEditsChange: (edits: readonly AgentCellEdit[]) => void;
};

/**
 * The sheet name is part of the test, since the same row and column can be edited on several
 * sheets.
 */
const isAt = (edit: AgentCellEdit, sheet: string, { row, column }: Place) =>
  edit.sheet === sheet && edit.row === row && edit.column === column;

/** The changes of a file after one more; what reads as before is none. */
export function withCellEdit(
  edits: readonly AgentCellEdit[],
  edit: AgentCellEdit,
  original: string,
): readonly AgentCellEdit[] {
  // Dropping the old entry first leaves one edit per cell. If a cell reads "12", typing "15" adds
  // an entry, typing "18" replaces it, and typing "12" again removes it.
  const others = edits.filter((entry) => !isAt(entry, edit.sheet, edit));
  return edit.value === original ? others : [...others, edit];
}

/** One sheet of a table, to read and to put right. */
export function AgentSheet({ sheet, edits, onEditsChange }: AgentSheetProps) {
  const t = useTranslations("fleetDispatch.aiAgent.viewer");
  // A click on another cell blurs the open input first, which commits it and sets this to null;
  // the click then opens the new place.
  const [place, setPlace] = useState<Place | null>(null);
  // Columns count from 1, so three columns give 1, 2, 3 and the cell of column 3 is cells[2].
  const columns = Array.from({ length: sheet.columnCount }, (_, index) => index + 1);

  // Looks the row up by its own number, not by its index in the list, and ignores edits, so
  // withCellEdit compares with the text of the file. A cell that is missing counts as empty.
  const originalAt = ({ row, column }: Place) =>
    sheet.rows.find((entry) => entry.row === row)?.cells[column - 1]?.text ?? "";
  const change = (at: Place, value: string) =>
    onEditsChange(withCellEdit(edits, { sheet: sheet.name, ...at, value }, originalAt(at)));
  // The change is passed up in any case, even if there is no cell to go to. From row 4, column 2,
  // Enter leads to row 5, column 2, and Tab to row 4, column 3. A blur brings no move and just
  // closes the input.
  const commit = (at: Place, value: string, move?: CellMove) => {
    change(at, value);
    const next = move && { row: at.row + move.row, column: at.column + move.column };
    const cell = next && sheet.rows.find(({ row }) => row === next.row)?.cells[next.column - 1];
    // Read-only cells are not skipped; meeting one ends the editing, as does the edge of the
    // table. Shift+Tab in column 1 asks for column 0, which is cells[-1] and so undefined.
    setPlace(next && cell && !cell.readOnly ? next : null);
  };

  return (
    <table className="border-separate border-spacing-0 text-sm">
      <tbody>
        {sheet.rows.map(({ row, cells }) => (
          <tr key={row}>
            <th
              scope="row"
              className="sticky start-0 z-1 border-trovela-creme border-e border-b bg-trovela-surface px-2 text-end font-normal text-trovela-grey text-xs tabular-nums"
            >
              {row}
            </th>
            {columns.map((column) => {
              // Undefined where a row has fewer cells than the sheet has columns. Such a place is
              // drawn as a disabled button, which keeps the grid even.
              const cell = cells[column - 1];
              const at = { row, column };
              const edit = edits.find((entry) => isAt(entry, sheet.name, at));
              // An edit that empties the cell must win over the original text. ?? lets the empty
              // string stand, where || would bring the old text back.
              const text = edit?.value ?? cell?.text ?? "";
              const label = t("cell", { row, column });
              const isNumber = cell?.kind === "number";
              return (
                <td
                  key={column}
                  className={cn("relative border-trovela-creme border-e border-b p-0", edit && "bg-amber-surface")}
                >
                  {place?.row === row && place.column === column ? (
                    <AgentSheetCellInput
                      initial={text}
                      label={label}
                      onCommit={(value, move) => commit(at, value, move)}
                      onCancel={() => setPlace(null)}
                      onUnmount={(value) => change(at, value)}
                    />
                  ) : (
                    <button
                      type="button"
                      disabled={!cell || cell.readOnly}
                      aria-label={`${label}: ${text}`}
                      onClick={() => setPlace(at)}
                      className={cn(
                        "block h-8 min-w-16 max-w-72 truncate px-2 text-start enabled:cursor-text",
                        "focus-visible:outline-2 focus-visible:outline-trovela-blue",
                        isNumber && "w-full text-end tabular-nums",
                      )}
                    >
                      {text}
                    </button>
                  )}
                </td>
              );
            })}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
