import { type ReactNode, useState } from "react";
import {
  currentPriorityFeeCents,
  normalizePriorityFeeConfig,
  type OrderDetailViewerPolicy,
  orderStatusKeyOfEnum,
} from "#app/orders";
import { moneyToCents } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { PriorityFeeDialog } from "./priority-fee-dialog";

export type PriorityFee = {
  /** The viewer may still raise it. */
  canRaise: boolean;
  isAtMaximum: boolean;
  /** How often it was raised since the order was opened. */
  raises: number;
  /** Opens the dialog. */
  raise: () => void;
  dialog: ReactNode;
};

/** The fee with which a customer finds a driver sooner, while nobody has the order. */
export function usePriorityFee(order: Order, policy: OrderDetailViewerPolicy, onRaised: () => void): PriorityFee {
  const [isOpen, setOpen] = useState(false);
  const [raises, setRaises] = useState(0);
  const { priorityFeeSettings: settings, fareTotal } = order;
  const feeCents = currentPriorityFeeCents(order);
  const isAtMaximum = feeCents >= normalizePriorityFeeConfig(settings).maxFeeCents;
  const isSearching = orderStatusKeyOfEnum(order.status) === "pending" && !order.assignment;
  return {
    canRaise: policy.canAddPriorityFee && isSearching && !isAtMaximum,
    isAtMaximum,
    raises,
    raise: () => setOpen(true),
    dialog: policy.canAddPriorityFee && (
      <PriorityFeeDialog
        open={isOpen}
        onOpenChange={setOpen}
        orderId={order.id}
        onSuccess={() => {
          setRaises((count) => count + 1);
          onRaised();
        }}
        baseFareCents={moneyToCents(fareTotal) - feeCents}
        currentPriorityFeeCents={feeCents}
        currency={fareTotal?.currency ?? ""}
        settings={settings}
      />
    ),
  };
}
