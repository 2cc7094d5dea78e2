/*
 * Drives consignment notes through their life against a running platform emulator, mostly over the
 * RPC clients that the app itself would use. Each test signs in, picks or creates an order,
 * prepares a draft from it and then saves, issues, signs or cancels that note, reading the result
 * back through the service. One platform serves the whole file, so its store, outbox and clock
 * carry over from test to test. Two shortcuts go past the clients: orders are looked up straight
 * in the store, and one test signs at the stops by calling the emulator's own function.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  ConsignmentLinkService,
  ConsignmentPartyRole,
  ConsignmentService,
  ConsignmentSignatureDecision,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import {
  CarrierOfferAnswer,
  ConsignmentDeliveredLineSchema,
  OrderOrigin,
  OrderService,
  ProofOfDeliveryCheckpointKind,
} from "#sdk/gen/orders/v1/order_pb";
import { type Platform, startPlatform } from "../platform";
import { transportFor } from "../testing/sign-in";
import { verificationKey } from "./note-links";
import { signNotesAtStop } from "./stop-signatures";

/**
 * Started once and shared, so orders and notes that one test leaves behind are still there for the
 * next.
 */
let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

const { ACCEPT } = ConsignmentSignatureDecision;
const { SENDER, CARRIER, CONSIGNEE } = ConsignmentPartyRole;

it("takes a note from the draft to the consignee's signature", async () => {
  const transport = await transportFor(platform, "tobias.arndt@trovela.example");
  const fleet = createClient(ConsignmentService, transport);
  const links = createClient(ConsignmentLinkService, transport);
  // Takes the first accepted order of the fleet's own without stops in between. Such an order is a
  // single carriage, so it has room for one note.
  const order = platform.store.orders
    .list("org-rheinland")
    .find(
      ({ status, origin, stops }) =>
        status === OrderStatus.ACCEPTED && origin === OrderOrigin.FLEET_INTERNAL && stops.length === 0,
    );
  const orderId = order?.id ?? "";
  // Preparation is on offer as long as a carriage of the order has no note. The route test further
  // down sees the opposite once the note exists.
  expect((await fleet.listConsignments({ orderId })).offerPreparation).toBe(true);

  const draft = (await fleet.prepareConsignment({ orderId, requestId: "a" })).consignment;
  const consignmentId = draft?.id ?? "";
  // Turns a refused call into its Connect code and a successful one into undefined, so comparing
  // with a code also fails when a call goes through that should have been refused.
  const refusalOf = (call: Promise<unknown>) =>
    call.then(
      () => undefined,
      (error) => ConnectError.from(error).code,
    );
  // A fresh draft cannot be issued yet: what the order says leaves open who pays the charges and
  // whether ordinary freight is confirmed. Both are filled in below.
  expect(await refusalOf(fleet.issueConsignment({ consignmentId }))).toBe(Code.InvalidArgument);

  const contents = draft?.currentRevision?.contents;
  if (!contents) throw new Error("no contents");
  contents.chargesPayer = "Absender";
  contents.ordinaryFreightConfirmed = true;
  const change = { consignmentId, orderId, mode: draft.mode, contents };
  // A new note has version 1n, and each change adds one. This save therefore fits, and leaves the
  // note at 2n.
  await fleet.saveConsignment({ ...change, expectedVersion: 1n });
  // The same expected version is now stale, 1n against 2n, which is how two people editing at once
  // are kept from overwriting each other.
  expect(await refusalOf(fleet.saveConsignment({ ...change, expectedVersion: 1n }))).toBe(Code.Aborted);
  const issued = (await fleet.issueConsignment({ consignmentId })).consignment;
  expect(issued?.state).toBe(ConsignmentStatus.AWAITING_SENDER);
  // A signature names the exact version by id and hash. Both are read after issuing, because an
  // earlier save would have given other contents and so another hash.
  const revision = { revisionId: issued?.currentRevision?.id, revisionSha256: issued?.currentRevision?.sha256 };

  // Walks the whole path of a signer who comes by link: invite, challenge, code, review token,
  // signature. Each step needs what the one before returned, so their order is fixed.
  async function signByLink(role: ConsignmentPartyRole, signerName: string) {
    const { url } = await fleet.createConsignmentInvite({ consignmentId, role });
    // The token stands in the fragment of the address; slice(1) drops the "#" in front of it.
    const token = new URL(url).hash.slice(1);
    const { challengeId } = await links.startConsignmentVerification({ token });
    // The newest message in the outbox is the one that the challenge has just sent, and its text
    // begins with the six characters of the code. Anything sent in between would break this.
    const code = platform.outbox.at(-1)?.text.slice(0, 6) ?? "";
    // Picks a code that is sure to be wrong: if the right one happens to be 000000, it tries
    // 000001 instead.
    const wrong = code === "000000" ? "000001" : "000000";
    expect(await refusalOf(links.verifyConsignmentPhone({ token, challengeId, code: wrong }))).toBe(
      Code.InvalidArgument,
    );
    // The same challenge still takes the right code after one wrong attempt.
    const { reviewToken } = await links.verifyConsignmentPhone({ token, challengeId, code });
    const signature = { reviewToken, ...revision, signerName, decision: ACCEPT, authorizedToRepresentParty: true };
    return links.acceptConsignment(signature);
  }
  await signByLink(SENDER, "Anke Ahlers");
  // The consignee cannot sign before the carrier has taken over the goods. The whole walk is
  // wrapped, so a failed expectation inside it would surface as a different code and not pass for
  // the refusal.
  expect(await refusalOf(signByLink(CONSIGNEE, "Bernd Böttcher"))).toBe(Code.FailedPrecondition);
  const signer = { signerName: "Tobias Arndt", decision: ACCEPT, authorizedToRepresentParty: true };
  // The carrier signs as a signed-in member, without link or code, and thereby clears the way for
  // the consignee.
  await fleet.acceptConsignmentAsParticipant({ consignmentId, ...revision, ...signer, role: CARRIER });
  await signByLink(CONSIGNEE, "Bernd Böttcher");

  const { accessGrants } = await fleet.getConsignment({ consignmentId });
  // Sender and consignee end up with a grant for their own copy; the carrier, who signed with an
  // account, gets none.
  expect(accessGrants.filter(({ partyCopy }) => partyCopy).map(({ role }) => role)).toEqual([SENDER, CONSIGNEE]);

  // Ten seconds are longer than both waits in the notes, 3000 ms for the paper and 5000 ms for the
  // seal of a signature.
  platform.clock.advance(10_000);
  const key = verificationKey({ id: revision.revisionId ?? "", sha256: revision.revisionSha256 ?? "" });
  const checked = await links.verifyConsignmentDocument({ key });
  expect(checked.state).toBe(ConsignmentStatus.DELIVERED);
  // The seals come in the order in which the parties signed.
  expect(checked.seals.map(({ role }) => role)).toEqual([SENDER, CARRIER, CONSIGNEE]);
});

it("writes what arrived damaged into the note that the recipient signs", async () => {
  const fleet = createClient(ConsignmentService, await transportFor(platform, "tobias.arndt@trovela.example"));
  // Searches from the end of the list, so that it does not meet the order of the first test as
  // long as more than one qualifies.
  const order = platform.store.orders.list("org-rheinland").findLast(({ status, origin, stops }) => {
    return status === OrderStatus.ACCEPTED && origin === OrderOrigin.FLEET_INTERNAL && stops.length === 0;
  });
  if (!order) throw new Error("no order");
  const { consignment } = await fleet.prepareConsignment({ orderId: order.id, requestId: "b" });
  const { id: consignmentId = "", mode, currentRevision } = consignment ?? {};
  const contents = currentRevision?.contents;
  if (!contents) throw new Error("no contents");
  Object.assign(contents, { chargesPayer: "Absender", ordinaryFreightConfirmed: true });
  await fleet.saveConsignment({ consignmentId, orderId: order.id, mode, contents, expectedVersion: 1n });
  await fleet.issueConsignment({ consignmentId });

  // Nobody signs what nobody could read.
  const orders = createClient(OrderService, await transportFor(platform, "tobias.arndt@trovela.example"));
  await orders.updateOrderProofOfDeliveryPolicy({ orderId: order.id, policy: { disabled: true } });
  const checkpoint = ProofOfDeliveryCheckpointKind.PICKUP;
  const { pickupWaypointId: waypointId } = contents;
  await orders.submitProofOfDeliveryCheckpoint({ orderId: order.id, checkpoint, waypointId, noteUnread: true });
  const unsigned = await fleet.getConsignment({ consignmentId });
  // The pickup is reported, yet nobody counts as having signed. The note therefore stays open, and
  // the handover below can still collect the signatures at that same stop.
  expect(unsigned.consignment?.currentRevision?.acceptances).toEqual([]);

  // Quantities are in thousandths: 3000n stands for three pieces delivered, and the 1000n below
  // for one damaged, which the reason then spells as "1 beschädigt".
  const line = { lineId: "l1", deliveredQuantityMilli: 3000n };
  const damaged = { ...line, damagedQuantityMilli: 1000n, reservationText: "Karton eingedrückt" };
  const handover = { driverName: "Anton Weber", driverUserId: "", isSigned: true, leftAtDoor: false, photoCount: 0 };
  // Pickup has to come first, because the consignee is refused until the carrier has signed. Two
  // handovers give three acceptances, and the reservation belongs to the last one.
  for (const [waypointId, partyName, receipt] of [
    [contents.pickupWaypointId, "Anke Ahlers", line],
    [contents.deliveryWaypointId, "Bernd Böttcher", damaged],
  ] as const) {
    const lineReceipts = [create(ConsignmentDeliveredLineSchema, receipt)];
    signNotesAtStop(platform, order, { ...handover, waypointId, partyName, lineReceipts });
  }
  const signed = await fleet.getConsignment({ consignmentId });
  expect(signed.consignment?.currentRevision?.acceptances.map(({ reservations }) => reservations)).toMatchObject([
    [],
    [],
    [{ lineId: "l1", reason: "1 beschädigt: Karton eingedrückt" }],
  ]);
});

const place = (address: string, latitude: number) => ({ address, latitude, longitude: 7.0 });
const cologne = place("Industriestraße 14, 50735 Köln", 50.97);
const bonn = place("Bornheimer Straße 180, 53119 Bonn", 50.74);
/**
 * The order that the remaining tests start from. Each spreads it and adds a clientIntentId of its
 * own.
 */
const wanted = {
  ...{ pickup: cologne, dropoff: bonn, vehicleTypeId: "long-van" },
  pricing: { case: "noPrice" as const, value: true },
};

it("lets a draft follow its order, and leaves what people have written", async () => {
  const transport = await transportFor(platform, "tobias.arndt@trovela.example");
  const [fleet, orders] = [createClient(ConsignmentService, transport), createClient(OrderService, transport)];
  const { order } = await orders.createInternalOrder({ ...wanted, clientIntentId: "follows" });
  const orderId = order?.id;
  const { consignment } = await fleet.prepareConsignment({ orderId, requestId: "c" });
  const { id: consignmentId, mode, currentRevision } = consignment ?? {};
  const contents = currentRevision?.contents;
  if (!contents?.consignee) throw new Error("no contents");
  // The order has no shipment details yet, so the draft has no goods. That empty list is what lets
  // the goods follow the order later.
  expect(contents.goods).toEqual([]);
  // Written by hand, the name no longer matches what the order says and has to survive the changes
  // below, while the address beside it still follows.
  contents.consignee.legalName = "Möbelhaus Böttcher";
  await fleet.saveConsignment({ consignmentId, orderId, mode, contents, expectedVersion: 1n });

  const shipmentDetails = { cargoDescription: "Gartenmöbel", packageCount: 3, grossWeightKg: "41.5" };
  const { order: loaded } = await orders.updateOrderDetails({
    ...{ id: orderId, shipmentDetails },
    updateMask: { paths: ["shipment_details"] },
  });
  const dropoff = place("Lindwurmstraße 88, 80337 München", 48.13);
  // The etag is the one returned by the update just made. The same revision goes out twice, first
  // for a preview and then, with the id of that preview, to be applied.
  const revision = { orderId, etag: loaded?.etag, pickup: cologne, dropoff };
  const { preview } = await orders.previewOrderRouteRevision(revision);
  await orders.applyOrderRouteRevision({ ...revision, previewId: preview?.previewId });

  const { consignments, offerPreparation } = await fleet.listConsignments({ orderId });
  expect(offerPreparation).toBe(false);
  // Three packages become 3000n thousandths and "41.5" kg become 41_500n grams. Address and goods
  // follow the order, the name typed in stays.
  expect(consignments.map((note) => note.currentRevision?.contents)).toMatchObject([
    {
      consignee: { legalName: "Möbelhaus Böttcher", address: dropoff.address },
      delivery: { address: dropoff.address },
      goods: [{ description: "Gartenmöbel", packageCount: 3, quantityMilli: 3000n, grossWeightGrams: 41_500n }],
    },
  ]);
});

it("names in each note only the goods for its stop", async () => {
  const transport = await transportFor(platform, "tobias.arndt@trovela.example");
  const [fleet, orders] = [createClient(ConsignmentService, transport), createClient(OrderService, transport)];
  // 24 chairs weigh 120 kg, so 5 kg each: the notes for 10 and 14 of them must come to 50_000 and
  // 70_000 grams.
  const line = { description: "Stühle", quantity: "24", quantityMilli: 24_000n, grossWeightKg: "120" };
  const { order } = await orders.createInternalOrder({
    ...{ ...wanted, clientIntentId: "split", stops: [place("Kölner Straße 5, 51379 Leverkusen", 51.03)] },
    shipmentDetails: { lines: [line] },
    goodsAllocations: [24_000n, 10_000n, 14_000n].map((quantityMilli, waypointIndex) => {
      // The position in the array is the stop: the pickup has all 24, Leverkusen 10 and the final
      // stop 14. A note looks up its goods by the stop where they are delivered.
      return { lineIndex: 0, waypointIndex, quantityMilli };
    }),
  });
  const orderId = order?.id;
  const goods = [];
  // Each new request id prepares the next carriage without a note, first to the stop in between,
  // then to the end.
  for (const requestId of ["first", "second"]) {
    const { consignment } = await fleet.prepareConsignment({ orderId, requestId });
    goods.push(consignment?.currentRevision?.contents?.goods);
  }
  expect(goods).toMatchObject([
    [{ quantityMilli: 10_000n, packageCount: 10, grossWeightGrams: 50_000n }],
    [{ quantityMilli: 14_000n, packageCount: 14, grossWeightGrams: 70_000n }],
  ]);
});

it("goes on with a note whose order a partner drives, until the order is cancelled", async () => {
  const transport = await transportFor(platform, "tobias.arndt@trovela.example");
  const lahn = await transportFor(platform, "holger.lahn@trovela.example");
  const [fleet, orders] = [createClient(ConsignmentService, transport), createClient(OrderService, transport)];
  const partner = createClient(ConsignmentService, lahn);
  const { order } = await orders.createInternalOrder({
    ...{ ...wanted, clientIntentId: "handed on", shipmentDetails: { cargoDescription: "Stühle", packageCount: 2 } },
    waypointDetails: [0, 1].map((waypointIndex) => ({ waypointIndex, placeName: "Möbel Ahlers" })),
  });
  const orderId = order?.id;
  const { consignment } = await fleet.prepareConsignment({ orderId, requestId: "d" });
  const { id: consignmentId, mode, currentRevision } = consignment ?? {};
  // The note was prepared before the partner was asked, so it belongs to the order's own fleet and
  // remains with it after the partner accepts.
  await orders.assignInternalOrder({ id: orderId, carrierOffer: { carrierOrganizationId: "org-lahn" } });
  await createClient(OrderService, lahn).answerCarrierOffer({ id: orderId, answer: CarrierOfferAnswer.ACCEPT });

  const contents = currentRevision?.contents;
  if (!contents) throw new Error("no contents");
  Object.assign(contents, { chargesPayer: "Absender", ordinaryFreightConfirmed: true });
  // Without an expected version the field is 0n, which skips the check for changes made in the
  // meantime.
  await fleet.saveConsignment({ consignmentId, orderId, mode, contents });
  await fleet.issueConsignment({ consignmentId });
  expect((await partner.listConsignments({ orderId })).consignments).toHaveLength(1);
  // Had the call succeeded, the response would land here and fail the match, so this cannot pass
  // by accident.
  const refused = await partner.closeConsignment({ consignmentId, reason: "not ours" }).catch(ConnectError.from);
  expect(refused).toMatchObject({ code: Code.PermissionDenied });

  // The note is issued, but no carrier has signed and nothing was loaded, so it ends together with
  // its order.
  await orders.cancelOrder({ id: orderId });
  expect((await fleet.getConsignment({ consignmentId })).consignment?.state).toBe(ConsignmentStatus.CANCELLED);
});
