/*
 * Keeps the shipment notification profiles of an organization and sends arrival notices to the
 * contact of a stop. A profile is looked up for one customer account first, then for the
 * organization, then in the built-in default; its version is stored beside it and guards against
 * overwriting. Preview and sending share previewOf, so both refuse the same stops and use the same
 * contact and link. Sent notices are stored under their order, and that history also limits how
 * soon the next may follow.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  ArrivalNoticeKind,
  type ArrivalNoticePreview,
  ArrivalNoticePreviewSchema,
  ArrivalNoticeSchema,
  ArrivalNoticeStatus,
  ArrivalNoticeTiming,
  ShipmentNotificationChannel,
  type ShipmentNotificationProfile,
  ShipmentNotificationProfileSchema,
  type ShipmentNotificationService,
  type ShipmentNotificationSubject,
  ShipmentStopKind,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { findOrder } from "../orders/order-changes";
import { findWaypoint } from "../orders/order-route";
import { plannedTime } from "../orders/planned-time";
import { trackingSnapshot } from "../orders/tracking";
import { trackingUrl } from "../orders/tracking-page";
import { callerOf, callerWith, hasPermission } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { assertProfile } from "./shipment-profile-rules";

/** A stop's contact is written to at most once in so long. */
const PAUSE_MS = 5 * 60_000;

/** Half an hour ahead by e-mail, while nothing else is set. */
const usualProfile = () =>
  create(ShipmentNotificationProfileSchema, {
    arrivalNotice: {
      enabled: true,
      leadMinutes: 30,
      channels: [ShipmentNotificationChannel.EMAIL],
      stopKinds: [ShipmentStopKind.DELIVERY],
    },
  });

/** What customers and recipients hear of their shipments. */
export function shipmentNotificationMethods(
  backend: Backend,
): Partial<ServiceImpl<typeof ShipmentNotificationService>> {
  const { store, clock, deliver } = backend;

  // The organization's default lies under its bare id, as "org1", and the profile of one customer
  // account under "org1/acc7".
  const keyOf = (organizationId: string, subject?: ShipmentNotificationSubject) =>
    subject?.crmAccountId ? `${organizationId}/${subject.crmAccountId}` : organizationId;
  // A profile that was never saved has version 0. The number is stored as text and read back as a
  // bigint.
  const versionOf = (key: string) => BigInt(String(store.values.get(`shipment-profile/${key}`) ?? 0));
  // Looks no further than the organization's default, so a profile of a single account has to be
  // tried before.
  const effective = (organizationId: string): ShipmentNotificationProfile =>
    store.shipmentProfiles.get(organizationId) ?? usualProfile();

  /** The organization whose profiles the caller may change. */
  function editorIn(context: HandlerContext): string {
    const caller = callerOf(context);
    // Either of the two permissions is enough.
    if (!hasPermission(caller, "fleetControl") && !hasPermission(caller, "businessManagement")) {
      throw refusal(
        Code.PermissionDenied,
        "SHIPMENT_NOTIFICATION_PROFILE_NOT_ALLOWED",
        "your role does not allow this",
      );
    }
    return caller.organizationId;
  }

  function previewOf(order: Order, waypointId: string): ArrivalNoticePreview {
    const waypoint = findWaypoint(order, { waypointId });
    if (!waypoint) throw notFound("stop");
    // An order without recorded progress has no entry here, and its stop then counts as not yet
    // reached.
    const stop = store.routeProgress.get(order.id)?.waypoints[waypoint.index];
    const contact = order.waypointDetails.find(({ waypointIndex }) => waypointIndex === waypoint.index)?.contact;
    // A notice needs an assigned order, a stop not yet reached and at least one way to reach the
    // contact.
    if (!order.assignment || stop?.arrivedAt || !(contact?.email || contact?.phone)) {
      throw new ConnectError("nobody can be told about this stop now", Code.FailedPrecondition);
    }
    const { etaMinutes, etaWaypoint } = trackingSnapshot(backend, order);
    // An arrival time is given only for the stop that tracking is heading for; later stops get
    // their window or the day. The test is for undefined, because 0 minutes is a valid estimate.
    const isNext = etaMinutes !== undefined && etaWaypoint?.index === waypoint.index;
    const { start, end } = plannedTime(order, waypoint);
    // One moment is a plan, but nothing to promise.
    const isWindow = start?.getTime() !== end?.getTime();
    const { ETA, WINDOW, DAY } = ArrivalNoticeTiming;
    // The window is filled in even when the timing is ETA. With 12 minutes to go at 10:00, etaAt
    // is 10:12.
    return create(ArrivalNoticePreviewSchema, {
      recipientName: contact.name,
      recipientEmail: contact.email,
      recipientPhone: contact.phone,
      timing: isNext ? ETA : isWindow ? WINDOW : DAY,
      etaAt: isNext ? timestampFromDate(new Date(clock.now().getTime() + etaMinutes * 60_000)) : undefined,
      windowStart: isWindow && start ? timestampFromDate(start) : undefined,
      windowEnd: isWindow && end ? timestampFromDate(end) : undefined,
      trackingUrl: trackingUrl(backend, order),
    });
  }

  return {
    getShipmentNotificationProfile: ({ subject }, context) => {
      const { organizationId } = callerOf(context);
      const key = keyOf(organizationId, subject);
      const own = store.shipmentProfiles.get(key);
      // The version is that of the requested key, so an account that inherits reports 0 even if
      // the default it inherits is at 4.
      return { profile: own ?? effective(organizationId), inheritsDefault: !own, version: versionOf(key) };
    },

    updateShipmentNotificationProfile: ({ subject, profile, expectedVersion }, context) => {
      const organizationId = editorIn(context);
      if (!profile) throw invalid("the profile is missing");
      // Throws on a bad profile, so it has to run before anything is written.
      assertProfile(profile);
      const key = keyOf(organizationId, subject);
      // The sender returns the version he has read, 0 for a first save. If two editors both read
      // 3, the first save makes it 4 and the second is refused instead of overwriting it.
      if (expectedVersion !== versionOf(key)) {
        throw refusal(Code.Aborted, "SHIPMENT_NOTIFICATION_PROFILE_VERSION_MISMATCH", "the profile has changed");
      }
      const version = versionOf(key) + 1n;
      store.values.set(`shipment-profile/${key}`, String(version));
      return { profile: store.shipmentProfiles.put(key, profile, organizationId), version };
    },

    resetShipmentNotificationProfile: ({ subject }, context) => {
      const organizationId = editorIn(context);
      const key = keyOf(organizationId, subject);
      store.shipmentProfiles.delete(key);
      // The version goes together with the profile, so the next save has to expect 0 again.
      store.values.delete(`shipment-profile/${key}`);
      return { effective: effective(organizationId) };
    },

    listOrderArrivalNotices: ({ orderId }, context) => ({
      notices: store.arrivalNotices.list(findOrder(backend, callerOf(context), orderId).id),
    }),

    previewArrivalNotice: ({ orderId, waypointId }, context) => ({
      preview: previewOf(findOrder(backend, callerOf(context), orderId), waypointId),
    }),

    sendArrivalNotice: ({ orderId, waypointId, channels }, context) => {
      const caller = callerWith(context, "fleetControl");
      const order = findOrder(backend, caller, orderId);
      // Throws if nobody can be told about the stop, which ends the request before anything is
      // delivered or stored.
      const preview = previewOf(order, waypointId);
      // Takes the last match as the latest, which relies on the store listing notices in the order
      // they were added. Skipped notices count for the pause too, whatever their channel. After
      // one at 10:00, the next is possible from 10:05.
      const latest = store.arrivalNotices.list(orderId).findLast((notice) => notice.waypointId === waypointId);
      if (latest?.at && clock.now().getTime() - timestampMs(latest.at) < PAUSE_MS) {
        throw new ConnectError("the recipient has just been told", Code.ResourceExhausted);
      }
      // The pause was checked once for the whole request, so several channels chosen together do
      // not block each other.
      const notices = channels.map((channel) => {
        // Each channel other than e-mail goes to the phone number.
        const isEmail = channel === ShipmentNotificationChannel.EMAIL;
        const to = isEmail ? preview.recipientEmail : preview.recipientPhone;
        const subject = "Ihre Sendung ist unterwegs";
        // Without an address nothing is delivered, but a notice is still recorded as skipped. A
        // contact with only an e-mail address, asked for by both ways, gets one SENT and one
        // SKIPPED entry.
        if (to) deliver({ to, kind: isEmail ? "email" : "phone", subject, text: preview.trackingUrl });
        const notice = create(ArrivalNoticeSchema, {
          waypointId,
          channel,
          status: to ? ArrivalNoticeStatus.SENT : ArrivalNoticeStatus.SKIPPED,
          recipientName: preview.recipientName,
          at: timestampFromDate(clock.now()),
          kind: ArrivalNoticeKind.MANUAL,
          sentByName: caller.name,
        });
        // Stored with the order's id as owner, by which the history and the pause check find it.
        return store.arrivalNotices.put(randomUUID(), notice, orderId);
      });
      return { notices };
    },
  };
}
