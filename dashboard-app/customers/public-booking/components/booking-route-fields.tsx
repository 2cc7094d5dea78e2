/*
 * Edits the stops and the pickup time of a booking whose state lives in the object handed in.
 * Moved rows, added stops and edited contacts all go through handleStopsChange, so the booking
 * sees each change to the list in one place. Kept here is only which contact is open. The switch
 * for the fastest order appears from three stops on, and the pickup time only if the booking page
 * allows scheduled orders.
 */
import { Plus } from "lucide-react";
import { useId, useState } from "react";
import { insertStop } from "#app/order-creation";
import {
  type EditedContact,
  focusStopAddress,
  OrderStopList,
  PickupSchedulePicker,
  StopContactEditor,
} from "#app/order-creation/components";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { buttonVariants, cn } from "#ui/foundation";
import type { PublicBooking } from "../data/use-public-booking-form";
import { customerTimeZone, fromIsoDate, toIsoDate } from "../rules/public-booking-form";

/** Where the transport goes, and when it begins. */
export function BookingRouteFields({ booking }: { booking: PublicBooking }) {
  const t = useTranslations("fleetBookingPage.public.route");
  const { stops, handleStopsChange, schedule, setSchedule, bookingPage } = booking;
  // The contact being edited, with its place in the list; undefined means that the editor, which
  // stays mounted, has nothing to edit.
  const [contact, setContact] = useState<EditedContact>();

  function addStop(): void {
    // Made here because both the insertion and the focus call need the same id.
    const id = crypto.randomUUID();
    handleStopsChange(insertStop(stops, id));
    focusStopAddress(id);
  }

  return (
    <div className="flex flex-col gap-4">
      <div>
        <OrderStopList
          stops={stops}
          onChange={handleStopsChange}
          onPlaceOnMap={booking.openStopPin}
          onEditContact={(index, row) => setContact({ index, row })}
        />
        <button
          type="button"
          onClick={addStop}
          className={cn(buttonVariants({ variant: "ghost" }), "ms-7 mt-2 h-9 gap-1.5 px-2 text-sm")}
        >
          <Plus aria-hidden="true" />
          {t("addStop")}
        </button>
      </div>
      {stops.length > 2 && <RouteOptimizationSwitch booking={booking} />}
      {bookingPage?.allowScheduledOrders && (
        <div className="@container">
          <PickupSchedulePicker
            timeZone={customerTimeZone()}
            schedule={{ date: fromIsoDate(schedule.scheduledDate), time: schedule.selectedTime }}
            onChange={({ date, time }) => setSchedule({ scheduledDate: toIsoDate(date), selectedTime: time })}
          />
        </div>
      )}
      <StopContactEditor
        edited={contact}
        activities={false}
        emailField
        stops={stops}
        onChange={handleStopsChange}
        onClose={() => setContact(undefined)}
      />
    </div>
  );
}

/**
 * Leaves out "idle", which shows no text, and "unreachable", whose text needs the stop numbers. A
 * new status needs an entry here or a case of its own below.
 */
const STATUS_TEXTS = {
  optimizing: "optimizingRoute",
  reordered: "routeReordered",
  unchanged: "routeAlreadyOptimal",
  nothing_to_reorder: "routeNothingToReorder",
  unavailable: "routeOptimizationUnavailable",
  failed: "routeOptimizationFailed",
} as const;

/** Lets the platform keep the stops in the fastest order. */
function RouteOptimizationSwitch({ booking }: { booking: PublicBooking }) {
  const t = useTranslations("dashboardPlaceOrder");
  const id = useId();
  const { status, unreachableStopIds } = booking.routeOptimization;
  // Turns stop ids into the positions a customer can count, starting at 1. With stops a, b, c, d
  // and b and d unreachable, this gives [2, 4] and the text names "2, 4". Ids of stops no longer
  // in the list drop out.
  const numbers = booking.stops.flatMap((stop, index) => (unreachableStopIds.includes(stop.id) ? [index + 1] : []));
  // These two are announced as alerts in the warning colour; "unavailable" stays an ordinary
  // status.
  const isProblem = status === "unreachable" || status === "failed";
  // Becomes false when idle, which removes both the paragraph and the aria-describedby that would
  // point to it.
  const text =
    status === "unreachable"
      ? t("routeStopsUnreachable", { count: numbers.length, stops: numbers.join(", ") })
      : status !== "idle" && t(STATUS_TEXTS[status]);
  return (
    <div className="flex flex-col gap-1 ps-9">
      <div className="flex items-center justify-between gap-4">
        <label htmlFor={id} className="font-medium text-sm">
          {t("optimizeRoute")}
        </label>
        <Switch
          id={id}
          checked={booking.optimizeRoute}
          aria-busy={status === "optimizing"}
          aria-describedby={text ? `${id}-status` : undefined}
          onCheckedChange={booking.setOptimizeRoute}
        />
      </div>
      {text && (
        <p
          id={`${id}-status`}
          role={isProblem ? "alert" : "status"}
          className={cn("text-sm", isProblem ? "text-destructive" : "text-trovela-grey")}
        >
          {text}
        </p>
      )}
    </div>
  );
}
