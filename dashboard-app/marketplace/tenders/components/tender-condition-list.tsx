/*
 * Lays out prepared rows as a definition list, in one column on a page and in two in a drawer from
 * the sm width up, where a row marked wide takes both columns.
 */
import { cn } from "#ui/foundation";
import type { ConditionRow } from "../data/use-tender-conditions";

/** The conditions of a tender; in the drawer two beside each other. */
export function TenderConditionList({ rows, variant }: { rows: readonly ConditionRow[]; variant: "page" | "drawer" }) {
  const isDrawer = variant === "drawer";
  return (
    <dl className={cn("grid gap-x-6 gap-y-3", isDrawer && "sm:grid-cols-2")}>
      {rows.map(({ key, label, value, wide }) => (
        <div key={key} className={cn(isDrawer && wide && "sm:col-span-2")}>
          <dt className="text-trovela-grey text-xs">{label}</dt>
          <dd className="whitespace-pre-line">{value}</dd>
        </div>
      ))}
    </dl>
  );
}
