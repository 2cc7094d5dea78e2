import { createLazyClientComponent } from "#app/runtime";
import type { TourGroupHeaderProps } from "./tour-group-header";

/** Tours are drawn when the orders stand; until then their place is kept free. */
const LateTourGroupHeader = createLazyClientComponent(
  async () => (await import("./tour-group-header")).TourGroupHeader,
  { fallback: () => <div className="min-h-10" /> },
);

export function TourGroupHeaderRow(props: TourGroupHeaderProps) {
  return (
    <tr className="border-trovela-creme border-b bg-trovela-surface">
      {/* Columns come and go with the width of the window; this cell takes all that there are. */}
      <td colSpan={100} className="px-4 py-1.5">
        <LateTourGroupHeader {...props} />
      </td>
    </tr>
  );
}

/** The same above the cards of narrow windows. */
export function TourGroupHeaderCard(props: TourGroupHeaderProps) {
  return (
    <div className="rounded-xl border border-trovela-creme bg-white px-3 py-2">
      <LateTourGroupHeader {...props} />
    </div>
  );
}

/** An order's place on its tour, in the row of the order. */
export const LateOrderTourCell = createLazyClientComponent(
  async () => (await import("./order-tour-cell")).OrderTourCell,
);
