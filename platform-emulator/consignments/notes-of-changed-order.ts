/*
 * Brings the notes of an order into line after the order has changed. It gets the order before and
 * after, because a note is recognised by the stops of the old route and must then be carried over
 * to the new one. Each open note is either cancelled, updated or left alone, and every write goes
 * through changeNote. For drafts the contents are derived twice, from the old and the new order,
 * and the difference shows which fields people have edited.
 */
import { isDeepStrictEqual } from "node:util";
import { clone, equals, isMessage } from "@bufbuild/protobuf";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type Consignment,
  ConsignmentContentsSchema,
  ConsignmentPartyRole,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { type Order, WaypointKind, WaypointStatus } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { carrierIds } from "../orders/order-access";
import { type Carriage, noteContents } from "./note-contents";
import { addRevision, carriagesOf, changeNote, isSameCarriage } from "./notes";

const { DRAFT, ISSUED, AWAITING_SENDER, CANCELLED } = ConsignmentStatus;

/**
 * Drafts follow their order, but for what people have written into them. What is issued stays as it is: only a new version
 * changes it. Without its order, or without the order's carrier, a note ends, unless the goods are on board.
 */
export function changeNotesOfOrder(backend: Backend, before: Order, order: Order): void {
  for (const note of backend.store.consignments.list(order.id)) {
    const contents = note.currentRevision?.contents;
    if (!contents || ![DRAFT, ISSUED, AWAITING_SENDER].includes(note.state)) continue;
    // A note concerns the order as long as its fleet is the order's owner or one of its carriers.
    const isConcerned = [order.organizationId, ...carrierIds(order)].includes(note.organizationId);
    if ((order.status === OrderStatus.CANCELLED || !isConcerned) && !isLoaded(backend, note)) {
      // The order causes this change, not somebody with a version in hand, so 0n skips the version
      // check.
      changeNote(backend, note, 0n, (draft) => {
        draft.state = CANCELLED;
      });
      continue;
    }
    // The note still holds the waypoint ids of the old route, so it has to be compared with the
    // order as it was.
    const former = carriagesOf(before).find((carriage) => isSameCarriage(contents, before, carriage));
    const current = former && carriageNow(before, order, former);
    // A carriage with no counterpart on the new route leaves its note as it is.
    if (!current) continue;
    const now = noteContents(backend, order, note.organizationId, current);
    const changed = clone(ConsignmentContentsSchema, contents);
    if (note.state === DRAFT) follow(changed, noteContents(backend, before, note.organizationId, former), now);
    const { pickupWaypointId, deliveryWaypointId } = now;
    // Issued notes get the new stop ids too. The hash leaves these ids out, so it still fits and
    // signatures already given remain valid for the version.
    Object.assign(changed, { pickupWaypointId, deliveryWaypointId });
    // Without this, each change to an order would raise the version of notes it does not touch,
    // and people editing them would be refused.
    if (equals(ConsignmentContentsSchema, changed, contents)) continue;
    changeNote(backend, note, 0n, (draft) => {
      if (draft.state === DRAFT) addRevision(backend, draft, changed, "");
      else if (draft.currentRevision) draft.currentRevision.contents = changed;
    });
  }
}

function isLoaded({ store }: Backend, { orderId, currentRevision }: Consignment): boolean {
  const isTakenOver = currentRevision?.acceptances.some(({ role }) => role === ConsignmentPartyRole.CARRIER);
  const pickupId = currentRevision?.contents?.pickupWaypointId;
  const pickup = store.routeProgress.get(orderId)?.waypoints.find(({ waypoint }) => waypoint?.waypointId === pickupId);
  return isTakenOver || pickup?.status === WaypointStatus.COMPLETED;
}

/** The same carriage on a new route: between the same stops, or those that have come in their place. */
function carriageNow(before: Order, order: Order, { from, to }: Carriage): Carriage | undefined {
  const positionNow = (index: number) => {
    const former = before.routeWaypoints[index];
    const isKnown = (id: string) => before.routeWaypoints.some(({ waypointId }) => waypointId === id);
    const known = order.routeWaypoints.findIndex(({ waypointId }) => waypointId === former?.waypointId);
    if (known >= 0) return known;
    // If the route A, B becomes A, C, then C is new and of the same kind as B, so it takes B's
    // place. There can be several stops in between, so those must also keep their position. No
    // match gives -1, which fits no carriage.
    return order.routeWaypoints.findIndex(
      ({ waypointId, kind }, position) =>
        !isKnown(waypointId) && kind === former?.kind && (kind !== WaypointKind.STOP || position === index),
    );
  };
  const [pickup, delivery] = [positionNow(from), positionNow(to)];
  return carriagesOf(order).find((carriage) => carriage.from === pickup && carriage.to === delivery);
}

/** What still reads as the order was takes what it says now, field by field. */
function follow<Fields extends object>(held: Fields, was: Fields, now: Fields): void {
  for (const name of Object.keys(now) as (keyof Fields)[]) {
    const [written, former, current] = [held[name], was[name], now[name]];
    // Nested messages are compared field by field, so an edited name does not hold back the
    // address next to it. Lists are compared as a whole: one edited goods line keeps the entire
    // list from following.
    if (isMessage(written) && isMessage(former) && isMessage(current)) follow(written, former, current);
    else if (isDeepStrictEqual(written, former)) held[name] = current;
  }
}
