import { timestampMs } from "@bufbuild/protobuf/wkt";
import {
  type ArrivalNotice,
  ArrivalNoticeKind,
  ArrivalNoticeStatus,
  ShipmentNotificationChannel,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";

export type NoticeChannel = "sms" | "whatsapp" | "email";
export type NoticeKind = "before_arrival" | "on_departure" | "manual";

/** What went to the people at one stop for one reason, on all its channels. */
export type ArrivalNoticeGroup = {
  waypointId: string;
  kind: NoticeKind;
  /** It has gone out, or will at once. */
  isSent: boolean;
  channels: NoticeChannel[];
  recipientName: string;
  sentByName: string;
  atMs: number;
};

/** In the order in which they are named. */
const channelNames = new Map<ShipmentNotificationChannel, NoticeChannel>([
  [ShipmentNotificationChannel.SMS, "sms"],
  [ShipmentNotificationChannel.WHATSAPP, "whatsapp"],
  [ShipmentNotificationChannel.EMAIL, "email"],
]);

const kindNames = new Map<ArrivalNoticeKind, NoticeKind>([
  [ArrivalNoticeKind.ON_DEPARTURE, "on_departure"],
  [ArrivalNoticeKind.MANUAL, "manual"],
]);

/** A group is as far as the notice of it that has come furthest. */
const STATUSES = [
  ArrivalNoticeStatus.SENT,
  ArrivalNoticeStatus.QUEUED,
  ArrivalNoticeStatus.FAILED,
  ArrivalNoticeStatus.SKIPPED,
];

/** What a dispatcher sends within this time belongs together. */
const MANUAL_BURST_MS = 120_000;

const momentOf = ({ at }: ArrivalNotice) => (at ? timestampMs(at) : 0);

/** The notices that went to an order's stops, oldest first. */
export function arrivalNoticeGroups(notices: readonly ArrivalNotice[]): ArrivalNoticeGroup[] {
  const groups: ArrivalNotice[][] = [];
  for (const notice of notices.toSorted((one, other) => momentOf(one) - momentOf(other))) {
    const group = groups.findLast(([first]) => first?.waypointId === notice.waypointId && first.kind === notice.kind);
    const isLater = group?.[0] && momentOf(notice) - momentOf(group[0]) >= MANUAL_BURST_MS;
    if (group && !(notice.kind === ArrivalNoticeKind.MANUAL && isLater)) group.push(notice);
    else groups.push([notice]);
  }
  return groups.map(toGroup).sort((one, other) => one.atMs - other.atMs);
}

function toGroup(notices: readonly ArrivalNotice[]): ArrivalNoticeGroup {
  const status = STATUSES.find((known) => notices.some((notice) => notice.status === known));
  const telling = status ? notices.filter((notice) => notice.status === status) : notices;
  const firstOf = (name: "recipientName" | "sentByName") => notices.map((notice) => notice[name].trim()).find(Boolean);
  return {
    waypointId: notices[0]?.waypointId ?? "",
    kind: kindNames.get(notices[0]?.kind ?? ArrivalNoticeKind.UNSPECIFIED) ?? "before_arrival",
    isSent: status !== ArrivalNoticeStatus.FAILED && status !== ArrivalNoticeStatus.SKIPPED,
    channels: [...channelNames].flatMap(([channel, name]) =>
      telling.some((notice) => notice.channel === channel) ? [name] : [],
    ),
    recipientName: firstOf("recipientName") ?? "",
    sentByName: firstOf("sentByName") ?? "",
    atMs: Math.max(...telling.map(momentOf)),
  };
}
