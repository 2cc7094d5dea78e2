/*
 * Shows the open stops of the draft as a list to be sorted by pointer or keyboard, with the breaks
 * from the hours check placed between them. The draft belongs to the editor passed in: a drop
 * calls its move, the cross on a row its removeOrder, and the new stops come back with the next
 * render. Finished stops appear as a count and a range of numbers. Toasts offer to undo a removal,
 * and their ids are kept here so that they can be withdrawn once undoing no longer fits the tour.
 */
import {
  type Announcements,
  closestCenter,
  DndContext,
  KeyboardSensor,
  PointerSensor,
  useSensor,
  useSensors,
} from "@dnd-kit/core";
import { SortableContext, sortableKeyboardCoordinates, verticalListSortingStrategy } from "@dnd-kit/sortable";
import { useEffect, useRef } from "react";
import { StopConnector } from "#app/order-creation/components/stops";
import type { DriverHoursCheckState, OrdersById, TourEditorState } from "#app/tours";
import {
  formatStopConstraintError,
  interleaveStopsAndBreaks,
  isMovableTourStop,
  isTourStopFinished,
  tourStopNumbers,
  useTourStopViews,
} from "#app/tours";
import { useTranslations } from "#ui/environment";
import { nextFocusRef } from "#ui/overlays";
import { toast } from "#ui/toast";
import { EditableTourStopRow } from "./editable-tour-stop-row";
import { TourBreakRow } from "./tour-driver-hours";

type TourEditorStopsProps = {
  editor: TourEditorState;
  orders: OrdersById;
  check: DriverHoursCheckState;
  formatTime: (date: Date) => string;
};

/** A press that moves less is a press. */
const DRAG_DISTANCE_PX = 4;

/** The stops that are still to come, to be dragged into another order. What is done is only counted. */
export function TourEditorStops({ editor, orders, check, formatTime }: TourEditorStopsProps) {
  const t = useTranslations("tourSheet.edit");
  const tPlanner = useTranslations("fleetScheduler.tourPlanner");
  const tOrder = useTranslations("routeOrder");
  const { tour, stops, refused } = editor;
  // The views are built from the draft's stops, not from those of the tour, so numbers follow the
  // edits. The object holds nothing but stops, and the cast hides that from the compiler: the hook
  // must not come to need another field of the tour.
  const views = useTourStopViews({ stops } as typeof tour, orders, editor.timeZone);
  const open = views.filter(({ stop }) => !isTourStopFinished(stop));
  // A view without a number is left out, so count and range speak of numbered stops only.
  const finished = views.filter(({ stop }) => isTourStopFinished(stop)).flatMap(({ number }) => number ?? []);
  // Numbers from the editor's tour, against which the draft is compared: a stop missing here is
  // new, and one with another number has moved.
  const before = tourStopNumbers(tour);
  // The small distance keeps a click on the handle from starting a drag. The keyboard sensor makes
  // the same sorting possible without a pointer.
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: DRAG_DISTANCE_PX } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  // Looks among the open stops only. Without a match, as when the pointer is over no stop, it
  // gives undefined and nothing is announced.
  const placeOf = (id: string | number | undefined) => {
    const number = open.find(({ stop }) => stop.stopId === id)?.number;
    return number === undefined ? undefined : t("moveStop", { number });
  };
  // Takes the place of dnd-kit's own announcements, which would read out the raw stop ids. A
  // cancelled drag names the dragged stop's own place, since that is where it returns.
  const announcements: Announcements = {
    onDragStart: ({ active }) => placeOf(active.id),
    onDragOver: ({ over }) => placeOf(over?.id),
    onDragEnd: ({ over }) => placeOf(over?.id),
    onDragCancel: ({ active }) => placeOf(active.id),
  };

  // Orders can be put back until the tour is saved or goes on, and only while its editor is there.
  const removals = useRef(new Set<string>());
  // biome-ignore lint/correctness/useExhaustiveDependencies: with its etag the tour has changed
  useEffect(() => {
    const raised = removals.current;
    // Runs when the etag changes and when the component unmounts. An undo left on screen would
    // otherwise act on a draft that has a different tour beneath it, or on an editor that is gone.
    return () => {
      for (const id of raised) toast.dismiss(id);
      raised.clear();
    };
  }, [tour.etag]);

  function remove(orderId: string, reference: string): void {
    // The removal takes effect at once and hands back the function that reverses it; the toast is
    // the only place that keeps it.
    const undo = editor.removeOrder(orderId);
    const id = toast.info(t("orderRemoved", { reference }), {
      id: `tour-order-removed-${orderId}`,
      actionProps: {
        children: tOrder("undo"),
        onClick: () => {
          // The toast goes first, so the undo cannot be pressed a second time.
          toast.dismiss(id);
          undo();
        },
      },
    });
    removals.current.add(id);
  }
  // An order goes with all its stops, so one stop that cannot move keeps the whole order. If the
  // pickup is locked, the delivery's row has no remove button either, although it can still be
  // dragged. The search covers finished stops too, which the list itself does not show.
  const isRemovable = (orderId: string) =>
    views.every(({ stop }) => stop.orderId !== orderId || isMovableTourStop(stop));

  // A drop outside the list has no target and changes nothing. The ids are made strings because
  // dnd-kit also allows numbers.
  return (
    <div className="flex flex-col gap-3">
      {finished.length > 0 && (
        <p className="text-sm text-trovela-grey">
          {t("finishedLocked", { count: finished.length, range: rangeOf(finished) })}
        </p>
      )}
      {open.length === 0 && <p className="text-sm text-trovela-grey">{t("noOpenStops")}</p>}
      <DndContext
        sensors={sensors}
        collisionDetection={closestCenter}
        accessibility={{ announcements }}
        onDragEnd={({ active, over }) => over && editor.move(String(active.id), String(over.id))}
      >
        <SortableContext items={open.map(({ stop }) => stop.stopId)} strategy={verticalListSortingStrategy}>
          <div ref={nextFocusRef} className="relative flex flex-col gap-2">
            <StopConnector stopIds={open.map(({ stop }) => stop.stopId)} className="start-3" />
            {interleaveStopsAndBreaks(open, check.result?.breaks ?? []).map((entry) => {
              if (entry.kind === "break") {
                // Two breaks can follow the same stop, so the key also takes the start time to
                // tell them apart.
                const { afterStopNumber, start } = entry.pause;
                return (
                  <TourBreakRow
                    key={`break-${afterStopNumber}-${start?.seconds}`}
                    pause={entry.pause}
                    formatTime={formatTime}
                  />
                );
              }
              const { stop, reference } = entry.view;
              // The editor keeps one refusal at a time, and it is written on the row of the stop
              // it concerns; the other rows get undefined and show their address.
              const refusal =
                refused?.stopId === stop.stopId
                  ? formatStopConstraintError({ stops }, refused.check, orders, tPlanner, stop.stopId)
                  : undefined;
              return (
                <EditableTourStopRow
                  key={stop.stopId}
                  view={entry.view}
                  isNew={!before.has(stop.stopId)}
                  previousNumber={before.get(stop.stopId)}
                  refusal={refusal}
                  onRemove={isRemovable(stop.orderId) ? () => remove(stop.orderId, reference) : undefined}
                />
              );
            })}
          </div>
        </SortableContext>
      </DndContext>
    </div>
  );
}

/** "1–4" */
function rangeOf(numbers: readonly number[]): string {
  // The list must not be empty, as Math.min of nothing is Infinity; the caller checks this first.
  // [2, 3, 4] gives "2–4" and [2] gives "2".
  const [first, last] = [Math.min(...numbers), Math.max(...numbers)];
  return first === last ? String(first) : `${first}–${last}`;
}
