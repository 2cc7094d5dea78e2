import type { OrderStop } from "./order-stop";

type CashDraft = { cashStopIndex?: number; stops: readonly { id: string }[] };

/** The stop at which the driver takes the cash; the pickup unless another one was chosen. */
export function normalizeCashStopIndex({ cashStopIndex = 0, stops }: CashDraft): number {
  return Number.isInteger(cashStopIndex) && cashStopIndex >= 0 && cashStopIndex < stops.length ? cashStopIndex : 0;
}

/** The cash stays with its stop when stops move. */
export function carryCashStopIndex(existing: CashDraft | null | undefined, stops: readonly { id: string }[]): number {
  const id = existing?.stops[normalizeCashStopIndex(existing)]?.id;
  return Math.max(
    stops.findIndex((stop) => stop.id === id),
    0,
  );
}

export type CashStopOption = {
  key: string;
  kind: OrderStop["type"];
  address: string;
  /** Empty for a stop without a name. */
  name: string;
  disabled?: boolean;
};

export function cashStopOptions(
  stops: readonly Pick<OrderStop, "id" | "type" | "address" | "deliveryInfo" | "placeName">[],
  disabledIndexes: readonly number[] = [],
): CashStopOption[] {
  return stops.map(({ id, type, address, deliveryInfo, placeName }, index) => ({
    key: id,
    kind: type,
    address: address.trim(),
    name: deliveryInfo?.name.trim() || placeName?.trim() || "",
    ...(disabledIndexes.includes(index) && { disabled: true }),
  }));
}
