/*
 * Offers two tables with the same rows and columns, one on the bare library and one from the
 * interface kit, and a function that times either of them. The benchmark calls that function from
 * outside through window. Data, columns and elements are made once at module level, so a
 * measurement covers rendering and scrolling but not their preparation.
 */
import { type ColumnDef, tableFeatures, useTable } from "@tanstack/react-table";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { DataTable, type DataTableColumn } from "#ui/tables";

type Shipment = Record<(typeof fields)[number], string>;

const fields = ["status", "pickup", "route", "driver", "vehicle", "goods", "weight", "total"] as const;

/**
 * Since 37 and 100 share no divisor, the 100 rows get 100 different numbers, out of order: 0, 37,
 * 74, 11 and so on.
 */
const shipments = Array.from({ length: 100 }, (_, row) =>
  Object.fromEntries(fields.map((field) => [field, `${field} ${(row * 37) % 100}`])),
) as Shipment[];

const columns = fields.map((field) => ({ accessorKey: field, header: field }));

/**
 * One constant outside the component, so the table gets the same object at each render. It is
 * empty, which leaves the library's core alone.
 */
const plainFeatures = tableFeatures({});
const plainColumns: ColumnDef<typeof plainFeatures, Shipment>[] = columns;

/** What the table library costs by itself. */
function PlainTable() {
  const table = useTable({ features: plainFeatures, columns: plainColumns, data: shipments });
  return (
    <table>
      <thead>
        {table.getHeaderGroups().map((group) => (
          <tr key={group.id}>
            {group.headers.map((header) => (
              <th key={header.id}>
                <table.FlexRender header={header} />
              </th>
            ))}
          </tr>
        ))}
      </thead>
      <tbody>
        {table.getRowModel().rows.map((row) => (
          <tr key={row.id}>
            {row.getAllCells().map((cell) => (
              <td key={cell.id}>
                <table.FlexRender cell={cell} />
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/**
 * The elements can be used again for each run, because every run mounts them in a new root and so
 * starts with fresh state.
 */
const tables = {
  plain: <PlainTable />,
  kit: (
    <DataTable
      columns={columns as DataTableColumn<Shipment>[]}
      data={shipments}
      appearance="administration"
      enableSorting
      onRowActivate={() => {}}
    />
  ),
};

export type MeasuredTable = keyof typeof tables;

/** Builds the table anew and scrolls through it; tells how long it took to stand, and the longest frame. */
async function measure(kind: MeasuredTable): Promise<{ standsMs: number; longestFrameMs: number }> {
  const frame = document.createElement("div");
  frame.style.cssText = "height: 600px; overflow: auto";
  // Takes the frame of the previous run out of the page, so that only one table is laid out at a
  // time.
  document.getElementById("root")?.replaceChildren(frame);
  const root = createRoot(frame);

  const begin = performance.now();
  // Without flushSync, React would schedule the rendering for later, and the time would be taken
  // before any row exists.
  flushSync(() => root.render(tables[kind]));
  // Reading a size makes the browser lay out the page now.
  const height = frame.scrollHeight;
  const standsMs = performance.now() - begin;

  let longestFrameMs = 0;
  let last = await nextFrame();
  // Moves 120 pixels per frame: a height of 3000 gives 25 steps, from 0 to 2880. The browser stops
  // at the lowest possible position, so the last steps no longer move anything.
  for (let top = 0; top < height; top += 120) {
    frame.scrollTop = top;
    const now = await nextFrame();
    longestFrameMs = Math.max(longestFrameMs, now - last);
    last = now;
  }
  root.unmount();
  return { standsMs, longestFrameMs };
}

/**
 * Resolves with the timestamp of the frame, so the difference of two results is the time between
 * frames.
 */
const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));

// Names within a module cannot be reached from outside, and the benchmark evaluates its call in
// the global scope.
Object.assign(window, { measure });
