/*
 * Draws one bar segment and one circle per tier, with the amounts in a second row below. It relies
 * on the ascending order that missionView gives the tiers, since the last one sets the end of the
 * bar and each segment starts where the previous tier ended.
 */
import { Check } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { type MissionView, tierFills } from "../rules/mission-view";

/** How far it is to each reward of a mission. */
export function MissionProgress({ view }: { view: MissionView }) {
  const t = useTranslations("missions");
  const { tiers, qualified, target } = view;
  // The bar spans all tiers, while the label names the next target. With no tiers the end is 0.
  const last = tiers.at(-1)?.orderCount ?? 0;
  // Tiers at 5, 10 and 20 with 7 orders give widths of 100%, 40% and 0%.
  const fills = tierFills(tiers, qualified);
  // This is -1 once all tiers are reached; no index matches it, so no circle gets the ring.
  const next = tiers.findIndex(({ reached }) => !reached);
  // The current value is capped at the last tier, because 25 orders of 20 would exceed
  // aria-valuemax.
  return (
    <div className="flex flex-col gap-1.5">
      <div
        role="progressbar"
        aria-label={t("progress", { current: qualified, target })}
        aria-valuemin={0}
        aria-valuemax={last}
        aria-valuenow={Math.min(qualified, last)}
        className="flex items-center"
      >
        {tiers.map(({ id, orderCount, reached }, index) => (
          <span key={id} className="flex flex-1 items-center">
            <span className="h-2 flex-1 overflow-hidden bg-trovela-creme first-of-type:rounded-s-full">
              <span
                className="block h-full bg-trovela-navy transition-[width] duration-(--motion-panel)"
                style={{ width: `${(fills[index] ?? 0) * 100}%` }}
              />
            </span>
            <span
              className={cn(
                "flex size-8 shrink-0 items-center justify-center rounded-full font-semibold text-xs tabular-nums",
                reached ? "bg-trovela-navy text-white" : "bg-trovela-creme text-trovela-navy",
                index === next && "bg-white ring-2 ring-trovela-navy ring-inset",
              )}
            >
              {reached ? <Check aria-hidden="true" className="size-4" /> : orderCount}
            </span>
          </span>
        ))}
      </div>
      <ul className="flex">
        {tiers.map(({ id, amount, orderCount }) => (
          <li key={id} className="flex-1 text-end text-sm tabular-nums">
            <span className="sr-only">
              {t(orderCount === 1 ? "orders_one" : "orders_other", { count: orderCount })}:{" "}
            </span>
            {amount}
          </li>
        ))}
      </ul>
    </div>
  );
}
