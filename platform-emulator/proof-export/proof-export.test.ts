/*
 * Drives a started platform over REST and RPC, as a signed-in fleet user would, and follows a
 * proof of delivery to what it sets off. A pickup proof has to reach the active destination but
 * not the paused one, and has to add signatures to the issued consignment note. A drop-off proof
 * with a damaged line on a second order has to become an order issue. The steps share one platform
 * and depend on their order: destinations first, then the note, then the proofs.
 */
import { createHash } from "node:crypto";
import { createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  ConsignmentPartyRole,
  ConsignmentService,
  ConsignmentSignatureMethod,
} from "#sdk/gen/documents/v1/consignments_pb";
import {
  OrderIssueType,
  OrderOrigin,
  OrderService,
  ProofOfDeliveryArtifactKind,
  ProofOfDeliveryCheckpointKind,
} from "#sdk/gen/orders/v1/order_pb";
import { startPlatform } from "../platform";
import { restFor } from "../testing/rest";
import { transportFor } from "../testing/sign-in";
import { POD_EVENT } from "./destinations";

it("sends a stop's proof to the fleet's own places and signs the consignment note with it", async () => {
  const platform = await startPlatform();
  try {
    const rest = await restFor(platform, "renate.fuchs@trovela.example");
    const destinations = "/api/pod/destinations";
    const webhook = { type: "webhook", name: "Archiv", config: { url: "https://muster.example", signingSecret: "x" } };
    const created = await rest("POST", destinations, webhook);
    // The whole answer is searched as text, so the secret's name may not turn up at any depth.
    expect(JSON.stringify(created)).not.toContain("signingSecret");
    // The counterexample for the outbox check further down, which must not find "Pause".
    await rest("POST", destinations, { ...webhook, name: "Pause", status: "paused" });
    // What was delivered before can be sent to a new place too.
    const replayed = await rest("POST", `${destinations}/${created.body.destination.id}/replay`, { limit: 2 });
    expect(replayed.body).toMatchObject({ queued: 2 });
    // Emptied in place, because the platform goes on writing to this same array. Without it,
    // replayed proofs could be mistaken for the one that the pickup sends.
    platform.outbox.length = 0;

    const transport = await transportFor(platform, "renate.fuchs@trovela.example");
    const notes = createClient(ConsignmentService, transport);
    const orders = createClient(OrderService, transport);
    // Two different accepted orders are needed, one with a note and one without. The empty
    // defaults merely satisfy the type checker.
    const [orderId = "", otherId = ""] = platform.store.orders
      .list("org-rheinland")
      .filter((entry) => entry.status === OrderStatus.ACCEPTED && entry.origin === OrderOrigin.FLEET_INTERNAL)
      .map(({ id }) => id);
    const draft = (await notes.prepareConsignment({ orderId })).consignment;
    const consignmentId = draft?.id ?? "";
    const contents = draft?.currentRevision?.contents;
    // Two fields are filled in on the prepared contents and the rest stays, so the save below
    // sends the contents whole.
    if (contents) Object.assign(contents, { chargesPayer: "Absender", ordinaryFreightConfirmed: true });
    await notes.saveConsignment({ consignmentId, orderId, ...(contents && { contents }) });
    // The note has to be issued before the pickup proof, whose signatures are looked for on its
    // current revision.
    await notes.issueConsignment({ consignmentId });

    const upload = async (artifactKind: ProofOfDeliveryArtifactKind, provenId = orderId) => {
      const file = { orderId: provenId, artifactKind, fileName: "proof.png", contentType: "image/png" };
      const { uploadId, uploadUrl, headers } = await orders.prepareProofOfDeliveryUpload(file);
      // The body is a 32-byte digest and no real PNG; the test needs some bytes to upload, not a
      // picture.
      await fetch(uploadUrl, { method: "PUT", headers, body: createHash("sha256").digest() });
      return uploadId;
    };
    const { PHOTO, SIGNATURE } = ProofOfDeliveryArtifactKind;
    const uploadIds = [await upload(PHOTO), await upload(SIGNATURE)];
    const checkpoint = ProofOfDeliveryCheckpointKind.PICKUP;
    await orders.submitProofOfDeliveryCheckpoint({ orderId, checkpoint, recipientName: "Anke Ahlers", uploadIds });

    // The exact list is compared, so a second delivery to "Archiv" would fail as much as one to
    // "Pause".
    expect(platform.outbox.filter(({ subject }) => subject === POD_EVENT).map(({ to }) => to)).toEqual(["Archiv"]);
    const signatures = platform.store.consignments.get(consignmentId)?.currentRevision?.acceptances;
    // The sender's name comes from the checkpoint's `recipientName`, the carrier's from the
    // signed-in account. The order of the two entries matters as well.
    expect(signatures?.map(({ role, signerName, method }) => [role, signerName, method])).toEqual([
      [ConsignmentPartyRole.SENDER, "Anke Ahlers", ConsignmentSignatureMethod.CARRIER_DEVICE],
      [ConsignmentPartyRole.CARRIER, "Renate Fuchs", ConsignmentSignatureMethod.ACCOUNT],
    ]);

    // An order without a note says among its issues what has arrived damaged.
    await orders.submitProofOfDeliveryCheckpoint({
      orderId: otherId,
      checkpoint: ProofOfDeliveryCheckpointKind.DROPOFF,
      recipientName: "Bernd Böttcher",
      uploadIds: [await upload(PHOTO, otherId), await upload(SIGNATURE, otherId)],
      lineReceipts: [{ lineId: "l1", damagedQuantityMilli: 1000n, reservationText: "Karton eingedrückt" }],
    });
    // A damaged quantity of 1000 thousandths is one piece, hence the "1" at the start of the note,
    // followed by the reservation text.
    const { issues } = await orders.listOrderIssues({ orderId: otherId });
    expect(issues).toMatchObject([
      { issueType: OrderIssueType.CARGO_DAMAGED, note: "1 beschädigt: Karton eingedrückt" },
    ]);
  } finally {
    // Runs after a failed expectation too, so that no platform is left running behind the test.
    await platform.stop();
  }
});
