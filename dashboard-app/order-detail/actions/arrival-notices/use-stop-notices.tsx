import { type ReactNode, useState } from "react";
import type { ArrivalNoticeGroup, OrderStopRow } from "#app/order-detail";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { RouteStopChip } from "../drawer-parts";
import { ArrivalNoticeDialog } from "./arrival-notice-dialog";
import { useArrivalNoticeChips } from "./use-arrival-notice-chips";
import { useNoticePlans } from "./use-notice-plans";

type Options = {
  stops: readonly OrderStopRow[];
  doneIndexes: ReadonlySet<number>;
  notices: readonly ArrivalNoticeGroup[];
  /** The fleet that speaks to the people at the stops. */
  sender: { organizationId: string; organizationName?: string | undefined };
  /** It carries out the order now. */
  canSend: boolean;
  /** Opens the form in which a stop gets a contact. */
  onAddContact?: (() => void) | undefined;
};

/** What the people at the stops have heard and will hear, with the dialog that tells them more. */
export function useStopNotices(
  order: Order,
  { stops, doneIndexes, notices, sender, canSend, onAddContact }: Options,
): { chips: ReadonlyMap<number, RouteStopChip>; dialog: ReactNode } {
  const plans = useNoticePlans(order, sender.organizationId, canSend);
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
      senderName={sender.organizationName}
    />
  );
  return { chips, dialog };
}
