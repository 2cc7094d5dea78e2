/*
 * Shows one facility's bookings for a day in lanes and carries out what is chosen on a row. The
 * bookings come in as a prop and are split into lanes. A row hands its action to act, which either
 * opens a dialog or sends a mutation through run. That helper marks the booking as busy while its
 * request is under way and turns a failure into a toast, so callers need only look at its boolean.
 * Open dialogs are remembered by booking id, and a stored arrival link is dropped once it has been
 * revoked or its time has changed.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { ChevronDown } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import {
  bookingFailure,
  FACILITY_LANES,
  type FacilityAction,
  facilityLanes,
  useArrivalLinks,
  useFacilityBookingActions,
} from "#app/orders/facilities";
import { platformDate } from "#app/runtime";
import {
  type Facility,
  type FacilityBooking,
  FacilityBookingDecision,
  FacilityVisitAction,
} from "#sdk/gen/facilities/v1/facilities_pb";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { toast } from "#ui/toast";
import { ArrivalLinkDialog } from "./arrival-link-dialog";
import { FacilityBookingRow } from "./facility-booking-row";
import { RescheduleBookingDialog } from "./reschedule-booking-dialog";

type FacilityDayBoardProps = {
  facility: Facility;
  bookings: readonly FacilityBooking[];
  onOpenOrder?: ((orderId: string) => void) | undefined;
};

const { CONFIRM, REJECT, CANCEL } = FacilityBookingDecision;
const { START_SERVICE, COMPLETE, NO_SHOW } = FacilityVisitAction;
/**
 * The keys are the action names that act tests for, so the action itself can serve as the index
 * into this table.
 */
const decisions = { confirm: CONFIRM, reject: REJECT, cancel: CANCEL };
/**
 * Holds the actions that act does not name. An action added to FacilityAction needs an entry here
 * or a branch of its own in act.
 */
const visitActions = { startService: START_SERVICE, complete: COMPLETE, noShow: NO_SHOW } as const;

/** A day at the docks, by what is to be done next. */
export function FacilityDayBoard({ facility, bookings, onOpenOrder }: FacilityDayBoardProps) {
  const t = useTranslations("facilityOperations");
  const actions = useFacilityBookingActions(facility.id);
  // Shared between the link dialog, which is handed the whole object, and the handlers below,
  // which forget a booking's link when it no longer holds.
  const links = useArrivalLinks(actions.createArrivalGrant.mutateAsync);
  // Ids of bookings with a request under way. A new Set is made for each change, because React
  // skips a render when it is given the same object again.
  const [busyIds, setBusyIds] = useState<ReadonlySet<string>>(new Set());
  // An id is kept instead of the booking, so the dialog is given the current booking from the list
  // after a refetch, and undefined once that booking has left the list.
  const [linkedId, setLinkedId] = useState<string>();
  const [movedId, setMovedId] = useState<string>();
  const doneId = useId();
  const [showsDone, setShowsDone] = useState(false);
  // Read once per render, so that the rows all measure against the same moment.
  const now = platformDate();

  // Resolves to true on success and false on failure, and does not pass the failure on. A caller
  // must check the result before it does anything that assumes the work was done.
  async function run(booking: FacilityBooking, work: () => Promise<unknown>): Promise<boolean> {
    // Builds on the latest set and not on the one from this render, since several bookings can be
    // busy at once. If A starts, then B, and A ends first, the set goes from {A} to {A, B} to {B}.
    setBusyIds((ids) => new Set([...ids, booking.id]));
    try {
      await work();
      return true;
    } catch (failure) {
      toast.error(t(bookingFailure(failure)));
      return false;
    } finally {
      // Runs after either return above, so a failed request also frees the row.
      setBusyIds((ids) => new Set([...ids].filter((id) => id !== booking.id)));
    }
  }

  // Narrows the action step by step: first those with their own handling, then the review
  // decisions, and last the steps of a visit.
  async function act(booking: FacilityBooking, action: FacilityAction): Promise<void> {
    // Sends nothing yet. It opens the dialog, and the request follows from reschedule once new
    // times have been given.
    if (action === "reschedule") return setMovedId(booking.id);
    if (action === "revokeLink") {
      const isRevoked = await run(booking, () => actions.revokeArrivalGrants.mutateAsync({ booking }));
      if (!isRevoked) return;
      // Comes after the check, because a link whose revocation failed must stay known.
      links.forget(booking);
      toast.success(t("linkRevoked"));
    } else if (action === "confirm" || action === "reject" || action === "cancel") {
      await run(booking, () => actions.review.mutateAsync({ booking, decision: decisions[action] }));
    } else {
      await run(booking, () => actions.transition.mutateAsync({ booking, action: visitActions[action] }));
    }
  }

  // Turns the chosen dates into protobuf timestamps and sends them. On failure movedId stays set,
  // so the dialog remains open for another try.
  async function reschedule(booking: FacilityBooking, start: Date, end: Date): Promise<void> {
    const times = { start: timestampFromDate(start), end: timestampFromDate(end) };
    const isMoved = await run(booking, () => actions.reschedule.mutateAsync({ booking, ...times }));
    if (!isMoved) return;
    // The driver's link told him the old time.
    links.forget(booking);
    setMovedId(undefined);
    toast.success(t("rescheduled"));
  }

  // Must stay below the hooks, which React needs to be called in the same order whether or not
  // there are bookings.
  if (bookings.length === 0)
    return <p className="rounded-xl bg-white p-6 text-sm text-trovela-grey">{t("noBookings")}</p>;
  const lanes = facilityLanes(bookings);
  // Used for the open lanes and the done lane alike, so both offer the same actions.
  const rows = (lane: readonly FacilityBooking[]) => (
    <ol>
      {lane.map((booking) => (
        <FacilityBookingRow
          key={booking.id}
          booking={booking}
          facility={facility}
          now={now}
          isBusy={busyIds.has(booking.id)}
          onAction={act}
          onAssignDock={(changed, resourceId) =>
            run(changed, () => actions.assignResource.mutateAsync({ booking: changed, resourceId }))
          }
          onOpenLink={({ id }) => setLinkedId(id)}
          onOpenOrder={onOpenOrder}
        />
      ))}
    </ol>
  );

  // The done lane is left out of the loop because it folds. Open lanes are shown even when empty,
  // with a dash, while the done section appears only when it has bookings. Its rows are rendered
  // only when unfolded, but the div around them stays so that aria-controls points at something.
  return (
    <div ref={nextFocusRef} className="flex flex-col gap-3">
      {FACILITY_LANES.filter((lane) => lane !== "done").map((lane) => (
        <Lane key={lane} title={t(`lanes.${lane}`)} count={lanes[lane].length}>
          {lanes[lane].length > 0 ? rows(lanes[lane]) : <p className="px-4 pb-3 text-trovela-grey">–</p>}
        </Lane>
      ))}
      {lanes.done.length > 0 && (
        <section aria-label={t("lanes.done")} className="rounded-xl bg-white">
          <button
            type="button"
            aria-expanded={showsDone}
            aria-controls={doneId}
            onClick={() => setShowsDone(!showsDone)}
            className="flex w-full items-center gap-2 rounded-xl px-4 py-3 text-start font-semibold outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            {t("lanes.done")}
            <LaneCount>{lanes.done.length}</LaneCount>
            <ChevronDown aria-hidden="true" className={cn("ms-auto size-4", showsDone && "rotate-180")} />
          </button>
          <div id={doneId}>{showsDone && rows(lanes.done)}</div>
        </section>
      )}
      <ArrivalLinkDialog
        booking={bookings.find(({ id }) => id === linkedId)}
        links={links}
        onClose={() => setLinkedId(undefined)}
      />
      <RescheduleBookingDialog
        booking={bookings.find(({ id }) => id === movedId)}
        timeZone={facility.timeZone}
        isRunning={actions.reschedule.isPending}
        onClose={() => setMovedId(undefined)}
        onReschedule={reschedule}
      />
    </div>
  );
}

const LaneCount = ({ children }: { children: ReactNode }) => (
  <span className="font-normal text-sm text-trovela-grey tabular-nums">{children}</span>
);

function Lane({ title, count, children }: { title: string; count: number; children: ReactNode }) {
  return (
    <section aria-label={title} className="rounded-xl bg-white">
      <h2 className="flex items-center gap-2 px-4 py-3 font-semibold">
        {title}
        <LaneCount>{count}</LaneCount>
      </h2>
      {children}
    </section>
  );
}
