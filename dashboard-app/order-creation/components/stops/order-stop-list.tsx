import {
  type Announcements,
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  PointerSensor,
  useSensor,
  useSensors,
} from "@dnd-kit/core";
import {
  arrayMove,
  SortableContext,
  sortableKeyboardCoordinates,
  verticalListSortingStrategy,
} from "@dnd-kit/sortable";
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import {
  type AddressSearchScope,
  applyStopOrder,
  isStopLocated,
  type OrderStop,
  removeStop,
  withPlace,
} from "#app/order-creation";
import { pickSearchBias } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { SortableStopRow } from "./sortable-stop-row";
import type { KnownPlaces } from "./stop-address-input";
import { focusStopAddress, stopAddressId } from "./stop-focus";
import { StopRow } from "./stop-row";
import { StopConnector } from "./stop-row-parts";

type OrderStopListProps = KnownPlaces & {
  stops: readonly OrderStop[];
  onChange: (stops: OrderStop[]) => void;
  /** A fleet's own orders may go anywhere. */
  addressSearchScope?: AddressSearchScope;
  /** Rows that the user must not change, by position. */
  lockedIndices?: readonly number[];
  lockedLabel?: string;
  /** Stops on the way may load as well as unload. */
  stopActivities?: boolean;
  /** Offers to point out a stop on the map when its address is only a town or a street. */
  onPlaceOnMap?: ((stopId: string) => void) | undefined;
  onEditContact?: (index: number, row: HTMLElement) => void;
  /** Where each stop stood before the last reorder. */
  previousPositions?: ReadonlyMap<string, number> | null;
  renderTimeWindow?: (stop: OrderStop, index: number) => ReactNode;
};

const NOTHING_LOCKED: readonly number[] = [];
/** A press that moves less is a press. */
const DRAG_DISTANCE_PX = 4;

const isLookedUp = ({ id }: OrderStop) => document.getElementById(stopAddressId(id))?.ariaBusy === "true";

/** The stops of an order from pickup to drop-off: their addresses, contacts and sequence. */
export function OrderStopList({
  stops,
  onChange,
  addressSearchScope = "platform",
  lockedIndices = NOTHING_LOCKED,
  savedPlaces,
  recentPlaces,
  ...rows
}: OrderStopListProps) {
  const t = useTranslations("book.form");
  const [editedId, setEditedId] = useState<string>();
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint: { distance: DRAG_DISTANCE_PX } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  const ids = stops.map(({ id }) => id);
  const positionOf = (id: string | number | undefined) => t("moveStop", { number: ids.indexOf(String(id)) + 1 });
  const announcements: Announcements = {
    onDragStart: ({ active }) => positionOf(active.id),
    onDragOver: ({ over }) => positionOf(over?.id),
    onDragEnd: ({ over }) => positionOf(over?.id),
    onDragCancel: ({ active }) => positionOf(active.id),
  };

  function move({ active, over }: DragEndEvent): void {
    const to = ids.indexOf(String(over?.id));
    if (to < 0) return;
    const moved = arrayMove(ids, ids.indexOf(String(active.id)), to);
    if (lockedIndices.some((index) => moved[index] !== ids[index])) return;
    const reordered = applyStopOrder(stops, moved);
    if (reordered && moved.some((id, index) => id !== ids[index])) onChange(reordered);
  }

  // A place may arrive after the user has gone on to another stop.
  const latest = useRef(stops);
  useEffect(() => {
    latest.current = stops;
  });
  const change = (id: string, edit: (stop: OrderStop) => OrderStop) =>
    onChange(latest.current.map((stop) => (stop.id === id ? edit(stop) : stop)));
  const replace = (changed: OrderStop) => change(changed.id, () => changed);

  // The focus moves as the field goes: a moment later the drawer around it would have taken it to itself.
  const onward = useRef<{ stopId: string; from: Element }>(undefined);
  useLayoutEffect(() => {
    const address = onward.current && document.getElementById(stopAddressId(onward.current.stopId));
    if (!address || address === onward.current?.from) return;
    onward.current = undefined;
    address.focus();
  });

  function pick(id: string, edit: (stop: OrderStop) => OrderStop): void {
    const from = document.activeElement;
    // On to the next address, so that a route is typed in one go.
    const next = latest.current.find((stop) => stop.id !== id && !isStopLocated(stop) && !isLookedUp(stop));
    if (from?.id === stopAddressId(id)) onward.current = { stopId: next?.id ?? id, from };
    setEditedId((current) => (current === id ? undefined : current));
    change(id, edit);
  }

  function leave({ id, address }: OrderStop, typed: string): void {
    setEditedId((current) => (current === id ? undefined : current));
    // An address that was typed over is no longer where the order goes.
    if (typed !== address) change(id, (stop) => withPlace(stop, { address: typed }));
  }

  /** On to the address after this one, whose place is still being looked up. */
  function goOn(index: number): void {
    const next = stops.slice(index + 1).find((stop) => !isStopLocated(stop));
    if (next) focusStopAddress(next.id);
  }

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      onDragEnd={move}
      accessibility={{ announcements, screenReaderInstructions: { draggable: t("dragStopHandle") } }}
    >
      <SortableContext items={ids} strategy={verticalListSortingStrategy}>
        <div className="relative flex flex-col gap-2">
          <StopConnector stopIds={ids} className="start-3" />
          {stops.map((stop, index) => {
            const isLocked = lockedIndices.includes(index);
            return (
              <SortableStopRow key={stop.id} id={stop.id} disabled={isLocked || stops.length < 2}>
                {(handleProps) => (
                  <StopRow
                    {...rows}
                    stop={stop}
                    index={index}
                    handleProps={handleProps}
                    isLocked={isLocked}
                    isEdited={stop.id === editedId}
                    canRemove={stops.length > 2 || rows.renderTimeWindow !== undefined}
                    search={{
                      searchScope: addressSearchScope,
                      near: pickSearchBias({ route: stops, saved: savedPlaces ?? [] }),
                      savedPlaces,
                      recentPlaces,
                    }}
                    onEdit={() => setEditedId(stop.id)}
                    onPick={(edit) => pick(stop.id, edit)}
                    onGoOn={() => goOn(index)}
                    onLeave={(typed) => leave(stop, typed)}
                    onCancel={() => {
                      setEditedId(undefined);
                      focusStopAddress(stop.id);
                    }}
                    onChange={replace}
                    onRemove={() => {
                      setEditedId(undefined);
                      onChange(removeStop(stops, index));
                      focusStopAddress((stops[index + 1] ?? stops[index - 1] ?? stop).id);
                    }}
                  />
                )}
              </SortableStopRow>
            );
          })}
        </div>
      </SortableContext>
    </DndContext>
  );
}
