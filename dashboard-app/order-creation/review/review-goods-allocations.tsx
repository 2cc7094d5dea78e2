/*
 * Lets the user switch a split of the goods by stop on and off and edit it in a grid.
 * `reviewAllocationBasis` derives lines, waypoints and the current split from the draft, and each
 * change is written back to `goodsAllocations`, so the component keeps no copy.
 */
import { useId } from "react";
import { GoodsAllocationsGrid, useGoodsUnitLabel, useWaypointLabel } from "#app/orders/goods";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { ReviewCard } from "../components/frame/review-card";
import { reviewAllocationBasis } from "../payment/review-allocations";
import type { OrderDraft } from "../rules/order-draft";

export const GOODS_ALLOCATIONS_ID = "order-goods-per-stop";

type ReviewGoodsAllocationsProps = {
  draft: Pick<OrderDraft, "stops" | "shipmentDetails" | "goodsAllocations">;
  onChange: (change: Pick<OrderDraft, "goodsAllocations">) => void;
  /** The order was to be sent with a split that does not add up. */
  showsIssues: boolean;
  disabled: boolean;
};

/** Splits the goods of a new order over stops that load and unload. Shown where there are such stops. */
export function ReviewGoodsAllocations({ draft, onChange, showsIssues, disabled }: ReviewGoodsAllocationsProps) {
  const t = useTranslations("goodsAllocations");
  const labelOf = useWaypointLabel();
  const unitOf = useGoodsUnitLabel();
  const titleId = useId();
  // Worked out on each render, so the grid follows changes of stops and goods. No basis means
  // nothing to split, and the card disappears; the hooks stand above that return.
  const basis = reviewAllocationBasis(draft);
  if (!basis) return null;
  // The fingerprint is written back with each edit, because the stored value pairs it with the
  // split.
  const { lines, waypoints, fingerprint, split } = basis;
  // Whether a split exists is the switch's only state: on stores what `begin()` gives, off stores
  // undefined and so discards the amounts entered. The label gets the number of stops between
  // first and last, which is 2 for four stops.
  return (
    <ReviewCard id={GOODS_ALLOCATIONS_ID} aria-labelledby={titleId}>
      <div className="flex items-center justify-between gap-4">
        <div>
          <h3 id={titleId} className="font-medium text-[15px]">
            {t("title")}
          </h3>
          <p className="text-sm text-trovela-grey">{t(split ? "splitHint" : "default")}</p>
        </div>
        <Switch
          aria-labelledby={titleId}
          checked={split !== undefined}
          disabled={disabled}
          onCheckedChange={(isOn) => onChange({ goodsAllocations: isOn ? basis.begin() : undefined })}
        />
      </div>
      {split && (
        <div className="mt-4 flex flex-col gap-3">
          <GoodsAllocationsGrid
            lines={lines.map((line) => ({ ...line, unit: unitOf(line) }))}
            waypoints={waypoints.map((waypoint) => ({
              ...waypoint,
              label: labelOf(waypoint, draft.stops.length - 2, draft.stops[waypoint.index]?.address),
            }))}
            value={split}
            onChange={(changed) => onChange({ goodsAllocations: { fingerprint, draft: changed } })}
            disabled={disabled}
          />
          {showsIssues && (
            <p role="alert" className="text-destructive text-sm">
              {t("fixIssues")}
            </p>
          )}
        </div>
      )}
    </ReviewCard>
  );
}
