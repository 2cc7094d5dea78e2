import { type ArrivalNoticeGroup, type MissingContact, routeWaypointIndexOf } from "#app/orders";
import { dateFormats } from "#app/runtime";
import { useNoticePlanText } from "#app/support-chat/shipment-notifications";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import type { RouteStopChip } from "../drawer-parts";
import type { StopNoticePlans } from "./use-notice-plans";

type Options = {
  notices: readonly ArrivalNoticeGroup[];
  plans: StopNoticePlans;
  /** Sends a notice by hand; missing where that is not possible. */
  onSend: (waypointIndex: number) => (() => void) | undefined;
  onAddContact: ((missing: MissingContact) => void) | undefined;
};

/** What was said to the people at each stop, or will be, in a few words beside the stop. */
export function useArrivalNoticeChips(
  order: Order,
  { notices, plans, onSend, onAddContact }: Options,
): ReadonlyMap<number, RouteStopChip> {
  const t = useTranslations("orderSheet.arrivalNotice");
  const tChannel = useTranslations("shipmentNotifications.channel");
  const planText = useNoticePlanText();
  const locale = useLocale();
  const namesOf = (channels: ArrivalNoticeGroup["channels"]) => joinWords(channels.map((channel) => tChannel(channel)));

  const chips = new Map<number, RouteStopChip>();
  const add = (index: number, chip: RouteStopChip, name: "send" | "addContact", onPress: (() => void) | undefined) =>
    chips.set(index, onPress ? { ...chip, action: { label: t(name), onPress } } : chip);
  for (const [index, plan] of plans) {
    const chip = planText(plan);
    if (!chip) continue;
    const field = plan.missing === "email" ? "email" : "phone";
    if (!plan.missing) add(index, chip, "send", onSend(index));
    else add(index, chip, "addContact", onAddContact && (() => onAddContact({ waypointIndex: index, field })));
  }
  // What has happened counts more than what was meant to; the latest notice is the last.
  for (const { waypointId, isSent, atMs, channels } of notices) {
    const index = routeWaypointIndexOf(order, waypointId);
    if (index === undefined) continue;
    const time = dateFormats(locale).clock(new Date(atMs));
    const label = isSent ? t("chip", { time, channels: namesOf(channels) }) : t("chipNotSent");
    add(index, { label, tone: isSent ? "default" : "warning" }, "send", onSend(index));
  }
  return chips;
}
