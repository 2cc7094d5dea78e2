/*
 * Renders one facility booking as a list row: its start time, its order and status, the truck's
 * details, the dock and the next steps. Which steps there are is decided by
 * `facilityBookingActions`; the row only lays them out and reports clicks through its callbacks.
 * It keeps no state of its own, so a new dock or status shows once the parent passes in a changed
 * booking. Times are given in the facility's time zone, not the viewer's.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Ellipsis, Link2 } from "lucide-react";
import { formatOrderReference } from "#app/orders";
import {
  bookingStart,
  type FacilityAction,
  facilityBookingActions,
  facilityBookingStatusKey,
} from "#app/orders/facilities";
import { formatZonedTime } from "#app/runtime";
import type { Facility, FacilityBooking } from "#sdk/gen/facilities/v1/facilities_pb";
import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "#ui/fields";
import { Badge, Button } from "#ui/foundation";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "#ui/overlays";

export type BookingRowActions = {
  onAction: (booking: FacilityBooking, action: FacilityAction) => void;
  /**
   * An empty `resourceId` takes the booking off its dock.
   */
  onAssignDock: (booking: FacilityBooking, resourceId: string) => void;
  onOpenLink: (booking: FacilityBooking) => void;
  /** Nothing for who may not see orders. */
  onOpenOrder?: ((orderId: string) => void) | undefined;
};

type FacilityBookingRowProps = BookingRowActions & {
  booking: FacilityBooking;
  facility: Facility;
  /**
   * Goes into the choice of actions together with the facility's grace period, so the steps
   * offered can change as time passes, once the parent passes a later `now`.
   */
  now: Date;
  /**
   * Locks the dock choice and the action buttons, so no second change starts from this row while
   * one is under way. The order's reference can still be opened.
   */
  isBusy: boolean;
};

/**
 * Stands in the select for the empty `resourceId` of a booking without a dock. It is translated
 * both ways: an empty id is shown as `none`, and choosing `none` reports an empty string.
 */
const NO_DOCK = "none";

/** A truck with its time at the dock, and what comes next. */
export function FacilityBookingRow({
  booking,
  facility,
  now,
  isBusy,
  onAction,
  onAssignDock,
  onOpenLink,
  onOpenOrder,
}: FacilityBookingRowProps) {
  const t = useTranslations("facilityOperations");
  const { timeZone } = facility;
  // May be missing; the time cell then stays empty but keeps its width, so the rows still line up.
  const start = bookingStart(booking);
  const { primary, menu, arrivalLink } = facilityBookingActions(booking, now, facility.arrivalGraceMinutes);
  // With no step left the booking is finished for this row: the dock becomes plain text and the
  // buttons go, the one for the arrival link included.
  const isOver = primary.length === 0 && menu.length === 0;
  // A booking without a reference is named by its order's id.
  const reference = formatOrderReference(booking.orderReference || booking.orderId);
  // Only docks of the booking's own capacity pool are offered. If the pool is not found, the list
  // is empty and the row falls back to plain text for the dock.
  const docks = facility.capacityPools.find(({ id }) => id === booking.capacityPoolId)?.resources ?? [];
  // The facility's current name for the dock comes first; the name stored with the booking helps
  // when the dock is no longer in the pool.
  const dockName = docks.find(({ id }) => id === booking.resourceId)?.name ?? booking.resourceName;
  // Inactive docks cannot be newly chosen, but the one the booking already has stays in the list,
  // or the select would hold a value without an entry. With A active, B and C inactive and the
  // booking on B, the choices are A and B.
  const choices = docks.filter(({ id, active }) => active || id === booking.resourceId);

  // The first primary action is the filled button, and the others are outlined. `noShow` is
  // outlined even in first place, so it is never put forward as the expected step. The order's
  // reference is a button only if there is both a handler and an order id; otherwise the same text
  // stands there plain.
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 border-trovela-creme px-4 py-3 text-sm not-last:border-b">
      <span className="w-12 font-semibold tabular-nums">{start && formatZonedTime(start, timeZone)}</span>
      <div className="min-w-44 flex-1">
        <span className="flex items-center gap-2">
          {onOpenOrder && booking.orderId ? (
            <button
              type="button"
              className="rounded-sm font-medium underline-offset-2 outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
              onClick={() => onOpenOrder(booking.orderId)}
            >
              {reference}
            </button>
          ) : (
            <span className="font-medium">{reference}</span>
          )}
          <Badge variant="secondary">{t(`status.${facilityBookingStatusKey(booking.status)}`)}</Badge>
        </span>
        <span className="flex flex-wrap gap-x-3 text-trovela-grey text-xs">
          {booking.carrierName && <span>{booking.carrierName}</span>}
          {booking.licensePlate && <span title={t("licensePlate")}>{booking.licensePlate}</span>}
          {booking.checkedInAt && (
            <span>{t("checkedInAt", { time: formatZonedTime(timestampDate(booking.checkedInAt), timeZone) })}</span>
          )}
        </span>
      </div>
      {isOver || choices.length === 0 ? (
        dockName && <span className="text-trovela-grey">{dockName}</span>
      ) : (
        <Select
          value={booking.resourceId || NO_DOCK}
          disabled={isBusy}
          onValueChange={(id: string | null) => onAssignDock(booking, !id || id === NO_DOCK ? "" : id)}
        >
          <SelectTrigger size="sm" className="w-36" aria-label={`${t("resource")} ${reference}`}>
            <SelectValue>{dockName || t("noResource")}</SelectValue>
          </SelectTrigger>
          <SelectContent>
            <SelectItem value={NO_DOCK}>{t("noResource")}</SelectItem>
            {choices.map(({ id, name }) => (
              <SelectItem key={id} value={id}>
                {name}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      )}
      {!isOver && (
        <div className="flex items-center gap-2">
          {primary.map((action, index) => (
            <Button
              key={action}
              size="chat"
              variant={index === 0 && action !== "noShow" ? "default" : "outline"}
              disabled={isBusy}
              onClick={() => onAction(booking, action)}
            >
              {t(`actions.${action}`)}
            </Button>
          ))}
          {arrivalLink && (
            <Button size="chat" variant="outline" disabled={isBusy} onClick={() => onOpenLink(booking)}>
              <Link2 aria-hidden="true" />
              {t("arrivalLink")}
            </Button>
          )}
          {menu.length > 0 && (
            <DropdownMenu>
              <DropdownMenuTrigger
                disabled={isBusy}
                aria-label={t("more")}
                render={<Button size="chat" variant="ghost" className="px-2" />}
              >
                <Ellipsis aria-hidden="true" />
              </DropdownMenuTrigger>
              <DropdownMenuContent align="end">
                {menu.map((action) => (
                  <DropdownMenuItem key={action} onClick={() => onAction(booking, action)}>
                    {t(`actions.${action}`)}
                  </DropdownMenuItem>
                ))}
              </DropdownMenuContent>
            </DropdownMenu>
          )}
        </div>
      )}
    </li>
  );
}
