/*
 * Draws a marketplace order as a card in the frame shared with the dispatch board. The row decides
 * the colour of the strip, the pickup label and the line below the stops, while time, total and
 * the main action arrive finished from the parent. Selecting the card, opening its details and
 * assigning a driver are separate callbacks, so the card keeps no selection of its own.
 */
import { PanelRightOpen, Zap } from "lucide-react";
import type { ReactNode } from "react";
import { DispatchOrderCardFrame, type OrderCardAction, OrderCardStops } from "#app/dispatch/board/components";
import { vehicleTypeIconSrc } from "#app/fleet/vehicle-types";
import { useVehicleTypeCard } from "#app/order-detail/components";
import { formatOrderReference, pickupToneClasses } from "#app/orders";
import { type OrderBoardRow, useClaimDeadlineCountdown } from "#app/orders/carriers";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Hint } from "#ui/overlays";

type MarketOrderCardProps = {
  row: OrderBoardRow;
  isSelected: boolean;
  time: string;
  total: string | undefined;
  /**
   * May be undefined, like the total; the card then goes without that part.
   */
  action: OrderCardAction | undefined;
  onSelect: () => void;
  onOpenDetail: () => void;
  /** Lets the platform choose the driver. */
  onAssignBest?: (() => void) | undefined;
  /**
   * Disables the assign button while an assignment is running. It has no effect without
   * onAssignBest, since the button is then absent.
   */
  isAssigningBest?: boolean;
};

/** An order of the marketplace: how soon it is due, where it goes, what it pays, and how to get it. */
export function MarketOrderCard({
  row: { order, pickup, role, dispatchContext },
  isSelected,
  time,
  total,
  action,
  onSelect,
  onOpenDetail,
  onAssignBest,
  isAssigningBest = false,
}: MarketOrderCardProps) {
  const t = useTranslations("marketplaceBoard");
  const tPickup = useTranslations("orderSheet.marketplaceOffer.status");
  const vehicleType = useVehicleTypeCard(order.vehicleTypeId);
  // The countdown is asked for only on captured orders. When there is one, it takes the place of
  // the distance line.
  const countdown = useClaimDeadlineCountdown(order, role === "captured");
  // Only available orders show a distance. Missing and zero both become undefined and leave the
  // line out. The metres are rounded to a tenth of a kilometre: 12,345 divided by 100 rounds to
  // 123, which gives 12.3.
  const distance = (role === "available" && dispatchContext?.distanceToPickupMeters) || undefined;
  return (
    <DispatchOrderCardFrame
      isSelected={isSelected}
      strip
      stripClassName={pickupToneClasses[pickup.state].toneClass}
      activateLabel={t("showOrder", { reference: formatOrderReference(order.id) })}
      onActivate={onSelect}
      header={
        <>
          <span className="min-w-0 truncate font-semibold text-xs">{tPickup(pickup.labelToken)}</span>
          <span className="ms-auto shrink-0 font-semibold text-xs tabular-nums">{time}</span>
          {onAssignBest && (
            <StripButton label={t("assignBest")} disabled={isAssigningBest} onClick={onAssignBest}>
              <Zap aria-hidden="true" />
            </StripButton>
          )}
          <StripButton label={t("details")} onClick={onOpenDetail}>
            <PanelRightOpen aria-hidden="true" />
          </StripButton>
        </>
      }
      vehicle={vehicleType && { iconSrc: vehicleTypeIconSrc(vehicleType), name: vehicleType.name }}
      value={total ? { label: total } : undefined}
      action={action}
    >
      <OrderCardStops order={order} />
      {countdown ? (
        <p className={cn("text-xs", countdown.variant === "default" ? "text-trovela-grey" : "text-amber-text")}>
          {countdown.expired ? t("assignOverdue") : t("assignWithin", { time: countdown.label })}
        </p>
      ) : (
        distance && (
          <p className="text-trovela-grey text-xs">{t("toPickup", { km: Math.round(distance / 100) / 10 })}</p>
        )
      )}
    </DispatchOrderCardFrame>
  );
}

type StripButtonProps = { label: string; disabled?: boolean; onClick: () => void; children: ReactNode };

/**
 * A small icon button for the coloured strip. The icons passed in are hidden from screen readers,
 * so the label serves both as the visible hint and as the button's accessible name.
 */
function StripButton({ label, disabled = false, onClick, children }: StripButtonProps) {
  return (
    <span data-card-control className="flex">
      <Hint
        label={label}
        className="inline-flex size-6 items-center justify-center rounded-md outline-none hover:bg-white/20 focus-visible:ring-2 focus-visible:ring-white disabled:opacity-50 [&_svg]:size-4"
        render={<button type="button" aria-label={label} disabled={disabled} onClick={onClick} />}
      >
        {children}
      </Hint>
    </span>
  );
}
