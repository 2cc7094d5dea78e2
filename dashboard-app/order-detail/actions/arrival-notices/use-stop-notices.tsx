import { type ReactNode, useState } from "react";
import type { ArrivalNoticeGroup, MissingContact, OrderStopRow } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { RouteStopChip } from "../drawer-parts";
import { ArrivalNoticeDialog } from "./arrival-notice-dialog";
import { useArrivalNoticeChips } from "./use-arrival-notice-chips";
import { useNoticePlans } from "./use-notice-plans";

type Options = {
  stops: readonly OrderStopRow[];
  doneIndexes: ReadonlySet<number>;
  /** Nothing until they are read. */
  notices: readonly ArrivalNoticeGroup[] | undefined;
  /** The company whose order it is decides what is said at the stops ahead. */
  arePlanned: boolean;
  /** The fleet in whose name notices are sent by hand. */
  senderName: string | undefined;
  /** It carries out the order now. */
  canSend: boolean;
  /** Opens the form in which a stop gets a contact. */
  onAddContact?: ((missing: MissingContact) => void) | undefined;
};

/** What the people at the stops have heard and will hear, with the dialog that tells them more. */
export function useStopNotices(
  order: Order,
  { stops, doneIndexes, notices = [], arePlanned, senderName, canSend, onAddContact }: Options,
): { chips: ReadonlyMap<number, RouteStopChip>; dialog: ReactNode } {
  const plans = useNoticePlans(order, doneIndexes, arePlanned);
  const [openIndex, setOpenIndex] = useState<number>();
  const stop = stops.find(({ waypointIndex }) => waypointIndex === openIndex);
  const chips = useArrivalNoticeChips(order, {
    notices,
    plans,
    onSend: (index) => (canSend && !doneIndexes.has(index) ? () => setOpenIndex(index) : undefined),
    onAddContact,
  });
  const dialog = stop && (
    <ArrivalNoticeDialog
      onOpenChange={() => setOpenIndex(undefined)}
      order={order}
      stop={stop}
      plan={plans.get(stop.waypointIndex)}
      notices={notices}
      senderName={senderName}
    />
  );
  return { chips, dialog };
}
