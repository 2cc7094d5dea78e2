/*
 * Draws one job as a card that a driver can open and, where `onAccept` is given, accept. The order
 * supplies the pickup timing, the vehicle type and the pay, the dispatch context the distance, and
 * the shared card frame lays them out. Selection, progress and the current time all come in as
 * props, so the caller decides when a card changes.
 */
import { DispatchOrderCardFrame, OrderCardStops } from "#app/dispatch/board/components";
import { vehicleTypeIconSrc } from "#app/fleet/vehicle-types";
import { useVehicleTypeCard } from "#app/order-detail/components";
import {
  formatOrderReference,
  pickupTimingBucket,
  pickupTimingPresentation,
  pickupToneClasses,
  resolveOfferEarnings,
} from "#app/orders";
import { formatMoneyValue } from "#app/runtime";
import type { RichOrder } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";

type DriverJobCardProps = {
  /**
   * The caller has to sort out jobs without an `order` beforehand; the card reads the order
   * without checking.
   */
  job: RichOrder & { order: NonNullable<RichOrder["order"]> };
  /**
   * Milliseconds, as `Date` takes them. The pickup timing moves on only when the caller passes a
   * newer value.
   */
  nowMs: number;
  time: string;
  isSelected: boolean;
  /** Missing where the driver may only look. */
  onAccept?: (() => void) | undefined;
  isAccepting: boolean;
  /**
   * Disables the accept button without showing it as pending.
   */
  isBlocked: boolean;
  onOpen: () => void;
};

/** A job as a driver weighs it: when, where, how far, and what it pays. */
export function DriverJobCard({
  job: { order, dispatchContext },
  nowMs,
  time,
  isSelected,
  onAccept,
  isAccepting,
  isBlocked,
  onOpen,
}: DriverJobCardProps) {
  const t = useTranslations("driverJobs");
  const tScreen = useTranslations("driverJobsScreen");
  const tPickup = useTranslations("orderSheet.marketplaceOffer.status");
  const tBoard = useTranslations("marketplaceBoard");
  const locale = useLocale();
  const vehicleType = useVehicleTypeCard(order.vehicleTypeId);
  // The strip's colour and the header's text both come from this one result, so they cannot
  // contradict each other.
  const pickup = pickupTimingPresentation(pickupTimingBucket(order, new Date(nowMs)));
  // A missing or zero distance leaves the line out. Others are rounded to a tenth of a kilometre:
  // 12,340 metres become 123.4, then 123, and are shown as 12.3.
  const meters = dispatchContext?.distanceToPickupMeters;
  // Without an amount the card shows no value at all, rather than a zero.
  const { amount } = resolveOfferEarnings(order);
  return (
    <DispatchOrderCardFrame
      isSelected={isSelected}
      strip
      stripClassName={pickupToneClasses[pickup.state].toneClass}
      activateLabel={tScreen("open", { reference: formatOrderReference(order.id) })}
      onActivate={onOpen}
      header={
        <>
          <span className="truncate font-semibold text-xs">{tPickup(pickup.labelToken)}</span>
          <span className="ms-auto shrink-0 font-semibold text-xs tabular-nums">{time}</span>
        </>
      }
      vehicle={vehicleType && { iconSrc: vehicleTypeIconSrc(vehicleType), name: vehicleType.name }}
      value={amount && { label: formatMoneyValue(amount, locale) }}
      action={
        onAccept && {
          label: t("accept"),
          pendingLabel: (
            <>
              <Spinner className="size-3" />
              {t("accepting")}
            </>
          ),
          isPending: isAccepting,
          disabled: isBlocked,
          onClick: onAccept,
        }
      }
    >
      <OrderCardStops order={order} />
      {meters ? (
        <p className="text-trovela-grey text-xs">{tBoard("toPickup", { km: Math.round(meters / 100) / 10 })}</p>
      ) : null}
    </DispatchOrderCardFrame>
  );
}
