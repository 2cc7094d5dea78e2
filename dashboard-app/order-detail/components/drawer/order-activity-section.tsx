/*
 * Turns the history of an order into lines for the timeline and merges the arrival notices into
 * them by time. The history comes in one of two shapes, detailed activity events or plain status
 * changes, and both are mapped to the same line type. Notices are then inserted one by one into
 * that ordered list, which OrderActivityTimeline draws without sorting it again.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import {
  Activity,
  Banknote,
  Bell,
  Camera,
  Check,
  CircleCheck,
  CircleX,
  FilePlus,
  Handshake,
  type LucideIcon,
  MapPin,
  Package,
  PenLine,
  Route,
  Search,
  Send,
  TriangleAlert,
  Truck,
  UserCheck,
  UserX,
} from "lucide-react";
import type { Ref } from "react";
import {
  type ActivityDriver,
  type ActivityIcon,
  type ArrivalNoticeGroup,
  buildOrderActivityTimeline,
  type OrderStatusChange,
  type OrderStatusKey,
  orderStatusKeyOfEnum,
} from "#app/orders";
import type { OrderActivityEvent } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { joinFacts, joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { type ActivityLine, OrderActivityTimeline } from "./order-activity-timeline";
import { TimelineEntryMeta } from "./timeline-entry-meta";

/**
 * The timeline builder names its icons as strings, which are resolved to components here. The
 * Record type makes a name without an entry a compile error.
 */
const icons: Record<ActivityIcon, LucideIcon> = {
  activity: Activity,
  banknote: Banknote,
  camera: Camera,
  check: Check,
  "circle-check": CircleCheck,
  "circle-x": CircleX,
  "file-plus": FilePlus,
  handshake: Handshake,
  "map-pin": MapPin,
  package: Package,
  "pen-line": PenLine,
  route: Route,
  send: Send,
  "triangle-alert": TriangleAlert,
  "user-check": UserCheck,
  "user-x": UserX,
};

/**
 * Used only for plain status changes; an unpaid pending order overrides its entry with the
 * banknote.
 */
const statusIcons: Record<OrderStatusKey, LucideIcon> = {
  pending: Search,
  accepted: UserCheck,
  in_transit: Truck,
  completed: CircleCheck,
  cancelled: CircleX,
};

/**
 * The kind decides which mapping runs and which text stands in an empty history. Only status
 * histories know of an awaited payment, only internal ones of an assigned driver.
 */
export type OrderActivitySource =
  | { kind: "internal"; events: readonly OrderActivityEvent[]; assignedDriver?: ActivityDriver | undefined }
  | { kind: "status"; events: readonly OrderStatusChange[]; isAwaitingPayment?: boolean };

type OrderActivitySectionProps = {
  source: OrderActivitySource;
  arrivalNotices?: readonly ArrivalNoticeGroup[] | undefined;
  open: boolean;
  onToggle: (open: boolean) => void;
  detailsRef?: Ref<HTMLDetailsElement>;
};

/**
 * A missing date and an invalid one both count as 0, since NaN is falsy too. Such lines therefore
 * sort ahead of dated ones, and no comparison has to deal with NaN.
 */
const timeOf = ({ occurredAt }: ActivityLine) => occurredAt?.getTime() || 0;
const isoOf = (timestamp: Timestamp | undefined) => timestamp && timestampDate(timestamp).toISOString();

/** The history of an order, with the notices that went to its stops. */
export function OrderActivitySection({
  source,
  arrivalNotices = [],
  open,
  onToggle,
  detailsRef,
}: OrderActivitySectionProps) {
  const t = useTranslations("orderSheet");
  const tEmpty = useTranslations("fleetDispatch.detail");
  // Either branch of the hook returns a newly mapped array on each render, so the splice below
  // changes neither props nor cached data.
  const lines = useActivityLines(source);
  const noticeLine = useNoticeLine();
  for (const notice of arrivalNotices) {
    const line = noticeLine(notice);
    // Finds the first line that is strictly later, so a notice goes after lines of the same
    // moment. With lines at 10:00 and 10:30, a notice of 10:00 gets index 1 and lands between
    // them; one of 11:00 gets -1 and is appended.
    const next = lines.findIndex((other) => timeOf(other) > timeOf(line));
    lines.splice(next < 0 ? lines.length : next, 0, line);
  }
  return (
    <OrderActivityTimeline
      title={t("section.activity")}
      emptyLabel={source.kind === "internal" ? t("internal.timeline.empty") : tEmpty("noHistory")}
      items={lines}
      open={open}
      onToggle={onToggle}
      {...(detailsRef && { detailsRef })}
    />
  );
}

/**
 * All translation hooks run before the kind is looked at, because React needs the same hooks in
 * the same order on each render.
 */
function useActivityLines(source: OrderActivitySource): ActivityLine[] {
  const t = useTranslations("orderSheet.status");
  const tLifecycle = useTranslations("orderLifecycle");
  const tHandling = useTranslations("orderHandling");
  if (source.kind === "internal") {
    return buildOrderActivityTimeline(source.events, isoOf, source.assignedDriver).map((entry) => ({
      key: entry.key,
      label: tLifecycle(entry.labelKey),
      icon: icons[entry.iconName],
      meta: <TimelineEntryMeta meta={entry.meta} />,
      occurredAt: entry.occurredAtIso ? new Date(entry.occurredAtIso) : undefined,
      tone: entry.tone,
      isLatest: entry.isLatest,
    }));
  }
  // Mapping first gives sort an array of its own, so the readonly events stay as they are. Changes
  // without a time count as 0 and come first; equal times keep their given order.
  const changes = source.events
    .map(({ eventId, toStatus, occurredAt }) => ({
      eventId,
      status: orderStatusKeyOfEnum(toStatus),
      occurredAt: occurredAt && timestampDate(occurredAt),
    }))
    .sort((one, other) => (one.occurredAt?.getTime() ?? 0) - (other.occurredAt?.getTime() ?? 0));
  // The latest change is the last one after sorting. Notices merged in later are not marked as
  // latest, so the emphasis stays on the status even if a notice stands below it.
  return changes.map(({ eventId, status, occurredAt }, position) => {
    // Nobody looks for a driver before the order is paid.
    const isUnpaid = source.isAwaitingPayment && status === "pending";
    return {
      key: eventId || String(position),
      label: isUnpaid ? tHandling("paymentPending") : t(status),
      icon: isUnpaid ? Banknote : statusIcons[status],
      occurredAt,
      isLatest: position === changes.length - 1,
    };
  });
}

/**
 * Returns a function because the notices are handled in a loop, where hooks may not be called.
 */
function useNoticeLine(): (notice: ArrivalNoticeGroup) => ActivityLine {
  const t = useTranslations("orderSheet.arrivalNotice");
  const tChannel = useTranslations("shipmentNotifications.channel");
  return ({ waypointId, kind, atMs, isSent, recipientName: name, sentByName, channels }) => {
    const onDeparture = kind === "on_departure";
    const sent = name
      ? t(onDeparture ? "sentOnDepartureTo" : "sentTo", { name })
      : t(onDeparture ? "sentOnDeparture" : "sent");
    // Without channels the joined text is empty, and the sender is named only for manual notices.
    // The filter drops whatever is missing, and with nothing left the line has no details at all.
    const details = [
      joinWords(channels.map((channel) => tChannel(channel))),
      kind === "manual" && sentByName && t("sentBy", { name: sentByName }),
    ].filter(Boolean);
    // Waypoint, kind and time together tell notices apart, since one stop can have several. A time
    // of 0 or less means no date, which the timeline shows as a dash.
    return {
      key: `arrival-notice:${waypointId}:${kind}:${atMs}`,
      label: isSent ? sent : t("notSent"),
      icon: Bell,
      meta: details.length > 0 && <p className="text-trovela-grey text-xs">{joinFacts(details)}</p>,
      occurredAt: atMs > 0 ? new Date(atMs) : undefined,
      isLatest: false,
    };
  };
}
