/*
 * Shows the stops of an order together with its start, and turns edits into a new stop list for
 * the form state. Stops, date and time live in `form`; the card itself remembers only which
 * contact is being edited. Time is entered in one of two places: in window fields within the stop
 * list when windows apply, otherwise in one pickup picker below it. The optimizer works on the
 * same stops and hands a new order back through `reorderStops`.
 */
import { Plus, Route } from "lucide-react";
import { type ReactNode, useState } from "react";
import { DISPLAY_TIME_ZONE, platformDate, type TimeWindowInput } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import type { InternalOrderForm, OrderType } from "../data/use-order-form-options";
import { useStopOrderOptimization } from "../data/use-stop-order-optimization";
import { enteredPickup } from "../rules/form-draft";
import type { OrderStop } from "../rules/order-stop";
import { pickupScheduleAt, resolvePickupDateTime } from "../rules/pickup-schedule";
import { stopDependenciesFor } from "../rules/stop-dependencies";
import { insertStop } from "../rules/stop-place";
import { DEFAULT_SLOT_MINUTES, hasTimeWindowedStops } from "../rules/time-window-editing";
import type { usePlaceOrderForm } from "../state/use-place-order-form";
import { OrderFormCard } from "./frame/order-form-card";
import { OrderStopList } from "./stops/order-stop-list";
import type { KnownPlaces } from "./stops/stop-address-input";
import { type EditedContact, StopContactEditor, type StopContactFields } from "./stops/stop-contact-editor";
import { focusStopAddress } from "./stops/stop-focus";
import {
  previousStopPositions,
  StopOrderOptimizationStatus,
  StopOrderOptimizeButton,
} from "./stops/stop-order-optimizer";
import { StopTimeWindowField } from "./time-windows/stop-time-window-field";
import { PickupSchedulePicker } from "./transport/pickup-schedule-picker";
import { usePickupText } from "./transport/use-pickup-text";

type RouteCardProps = {
  /**
   * The one source of stops, date and time. The card keeps no copy, so a change made elsewhere in
   * the form shows here at the next render.
   */
  form: ReturnType<typeof usePlaceOrderForm>;
  orderType: OrderType;
  /**
   * The fleet's rules for windows and stop activities. Without them, activities are off and
   * `CUSTOMER_WINDOWS` applies.
   */
  internal: InternalOrderForm | undefined;
  places: KnownPlaces;
  /** Length and duration, once the route is known. */
  summary?: ReactNode;
  /** Why the route cannot be ordered. */
  problem?: string | undefined;
  onPlaceOnMap?: ((stopId: string) => void) | undefined;
  besidePickup?: ReactNode;
  /** The order is driven on several days. */
  repeats: boolean;
  contactFields: StopContactFields;
  /** More ways to enter a route, beside the button for another stop. */
  actions?: ReactNode;
};

/** Nobody has asked a customer to plan with windows; those that came with an order still count. */
const CUSTOMER_WINDOWS = { timeZone: DISPLAY_TIME_ZONE, timeWindows: false, timeWindowsOnly: false };

/** Where the order goes, and when it begins. */
export function RouteCard({
  form,
  orderType,
  internal,
  places,
  summary,
  problem,
  onPlaceOnMap,
  besidePickup,
  repeats,
  contactFields,
  actions,
}: RouteCardProps) {
  const t = useTranslations("fleetInternalOrders.create");
  const tForm = useTranslations("book.form");
  const tPickup = useTranslations("fleetDispatch");
  const pickupText = usePickupText({ repeats });
  const { stops, setStops, reorderStops, definedStopOrder } = form;
  // Undefined while no contact is being edited; the stop list sets it and closing the editor
  // clears it.
  const [contact, setContact] = useState<EditedContact>();
  const activities = internal?.stopActivities ?? false;
  // The dependencies are worked out anew from the current stops and the defined order at each
  // render, so they match the stops that are passed along with them.
  const optimization = useStopOrderOptimization({
    stops,
    dependencies: stopDependenciesFor(stops, definedStopOrder, { activities }),
    enabled: true,
    onDemand: true,
    onStopOrderChange: reorderStops,
  });
  // The id is made here because two calls need the same one: `insertStop` gives it to the new
  // stop, and `focusStopAddress` uses it to find that stop's address.
  function addStop(): void {
    const id = crypto.randomUUID();
    setStops(insertStop(stops, id));
    focusStopAddress(id);
  }

  // Changes the window of one stop, found by its id, and passes the other stops on as the same
  // objects.
  const setTimeWindow = (stop: OrderStop, timeWindow: TimeWindowInput | undefined) =>
    setStops(
      stops.map((candidate) => {
        if (candidate.id !== stop.id) return candidate;
        // Takes the key out altogether, so clearing a window leaves a stop without `timeWindow`
        // instead of one that holds undefined.
        const { timeWindow: _, ...others } = candidate;
        return timeWindow ? { ...others, timeWindow } : others;
      }),
    );

  // Windows that an e-mail or an earlier order has brought count, so they have to be seen.
  const windowRules = internal ?? { ...CUSTOMER_WINDOWS, slotMinutes: DEFAULT_SLOT_MINUTES };
  // Chooses between the two ways to enter a time: a value puts window fields into the list,
  // undefined shows the pickup picker instead, so both never appear together. Customers pass
  // `timeWindows: false`, which leaves the decision to the windows their stops already carry.
  const windows = hasTimeWindowedStops(windowRules.timeWindows, stops) ? windowRules : undefined;
  // Undefined for an empty list, which is why it is read with `?.` below.
  const pickup = stops[0];

  return (
    <OrderFormCard id="order-route" icon={Route} title={t("route")} summary={summary} defaultOpen>
      <OrderStopList
        {...places}
        stops={stops}
        onChange={setStops}
        addressSearchScope={orderType === "internal" ? "worldwide" : "platform"}
        stopActivities={activities}
        onPlaceOnMap={onPlaceOnMap}
        onEditContact={(index, row) => setContact({ index, row })}
        previousPositions={previousStopPositions(optimization)}
        {...(windows && {
          // The first stop is treated as the pickup: it starts as a point in time, has its own
          // label and, unless only windows are allowed, describes the entered pickup while it is
          // empty. Stops from index 1 on start as a window. The suggested start is the form's date
          // and time for all of them.
          renderTimeWindow: (stop: OrderStop, index: number) => (
            <StopTimeWindowField
              value={stop.timeWindow}
              onChange={(timeWindow) => setTimeWindow(stop, timeWindow)}
              defaultStart={resolvePickupDateTime(form.scheduledDate, form.selectedTime, platformDate())}
              defaultMode={index === 0 ? "point" : "window"}
              timeZone={windows.timeZone}
              windowOnly={windows.timeWindowsOnly}
              {...(index === 0 && {
                label: tPickup("pickup"),
                ...(!windows.timeWindowsOnly && {
                  emptyLabel: pickupText(enteredPickup(form, platformDate())),
                }),
              })}
              slotMinutes={windows.slotMinutes}
              className="w-37 shrink-0"
            />
          ),
        })}
      />
      {problem && (
        <p role="alert" className="mt-2 ps-9 text-destructive text-sm">
          {problem}
        </p>
      )}
      <div className="mt-3 flex flex-wrap items-center gap-x-2 gap-y-3 ps-7">
        <button
          type="button"
          onClick={addStop}
          className={cn(buttonVariants({ variant: "ghost" }), "h-9 gap-1.5 px-2 text-sm")}
        >
          <Plus aria-hidden="true" />
          {tForm("addStop")}
        </button>
        <StopOrderOptimizeButton optimization={optimization} />
        {actions}
        {!windows && (
          <div className="@container min-w-0 flex-1 basis-80">
            <PickupSchedulePicker
              repeats={repeats}
              schedule={
                pickup?.timeWindow
                  ? pickupScheduleAt(enteredPickup(form, platformDate()))
                  : { date: form.scheduledDate, time: form.selectedTime }
              }
              onChange={({ date, time }) => {
                // The time that came with the pickup gives way to the one that is picked.
                if (pickup?.timeWindow) setTimeWindow(pickup, undefined);
                // While the pickup has a window, the picker shows the schedule derived from the
                // entered pickup, not these two values. Removing the window and setting both
                // fields belong together, or the picker would go on showing the old time.
                form.setScheduledDate(date);
                form.setSelectedTime(time);
              }}
            />
          </div>
        )}
        {besidePickup}
      </div>
      <StopOrderOptimizationStatus stopIds={stops.map(({ id }) => id)} optimization={optimization} />
      <StopContactEditor
        edited={contact}
        {...contactFields}
        stops={stops}
        onChange={setStops}
        onClose={() => setContact(undefined)}
      />
    </OrderFormCard>
  );
}
