/*
 * Folds single notices, one per channel, into one entry for each stop, kind and second. Groups
 * keep the order in which their first notice came, and the names are taken from that first notice.
 * Whether anything got out decides both `isSent` and which channels are named.
 */
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import {
  type ArrivalNotice,
  ArrivalNoticeKind,
  ArrivalNoticeStatus,
  ShipmentNotificationChannel,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";

export type NoticeChannel = "sms" | "whatsapp" | "email";
export type NoticeKind = "before_arrival" | "on_departure" | "manual";

/** What went to the people at one stop at one time, on all its channels. */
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

/**
 * Kinds that are not listed here, unknown ones included, become "before_arrival" when a group is
 * built.
 */
const kindNames = new Map<ArrivalNoticeKind, NoticeKind>([
  [ArrivalNoticeKind.ON_DEPARTURE, "on_departure"],
  [ArrivalNoticeKind.MANUAL, "manual"],
]);

/**
 * Cuts to the full second, so notices at 5,100 ms and 5,900 ms both count as 5,000 and can share a
 * group. A missing time gives 0.
 */
const momentOf = (at: Timestamp | undefined) => (at ? Math.floor(timestampMs(at) / 1000) * 1000 : 0);

export function arrivalNoticeGroups(notices: readonly ArrivalNotice[]): ArrivalNoticeGroup[] {
  const groups = new Map<string, ArrivalNotice[]>();
  for (const notice of notices) {
    const key = `${notice.waypointId}/${notice.kind}/${momentOf(notice.at)}`;
    groups.set(key, [...(groups.get(key) ?? []), notice]);
  }
  return [...groups.values()].flatMap((group) => {
    const [first] = group;
    if (!first) return [];
    const isSent = ({ status }: ArrivalNotice) =>
      status !== ArrivalNoticeStatus.FAILED && status !== ArrivalNoticeStatus.SKIPPED;
    const reached = group.filter(isSent);
    // If the SMS went out and the email failed, only "sms" is named; if both failed, both are
    // named and `isSent` is false.
    const named = new Set((reached.length > 0 ? reached : group).map(({ channel }) => channel));
    return [
      {
        waypointId: first.waypointId,
        kind: kindNames.get(first.kind) ?? "before_arrival",
        isSent: reached.length > 0,
        channels: [...channelNames].flatMap(([channel, name]) => (named.has(channel) ? [name] : [])),
        recipientName: first.recipientName.trim(),
        sentByName: first.sentByName.trim(),
        atMs: momentOf(first.at),
      },
    ];
  });
}
