/*
 * Checks against an in-memory Connect service how the invoice actions decide whether a write took
 * place although its answer never came. Each case fixes what the service reports now, hands the
 * action what had been sent, and expects either an invoice or undefined. Only two reads and the
 * preview are implemented, so no case here performs a write.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { createClient, createRouterTransport } from "@connectrpc/connect";
import { expect, it } from "vitest";
import {
  FleetInvoiceDeliveryState as Delivery,
  FleetInvoiceDraftSchema,
  FleetInvoiceSchema,
  FleetInvoiceService,
  FleetInvoiceState as State,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { createFleetInvoiceActions } from "./fleet-invoice-actions";

const invoiceId = "i1";

/**
 * `now` describes the invoice that is read by id, `others` what the list returns. The handlers
 * ignore the request, so filters and page sizes are not tested here.
 */
function actionsOn(now: MessageInitShape<typeof FleetInvoiceSchema>, others: (typeof now)[] = []) {
  const transport = createRouterTransport(({ service }) =>
    service(FleetInvoiceService, {
      getFleetInvoice: () => ({ invoice: { id: invoiceId, ...now } }),
      listFleetInvoices: () => ({ invoices: others }),
      previewFleetInvoice: () => ({ pdf: new Uint8Array([1]), version: 3n }),
    }),
  );
  return createFleetInvoiceActions(createClient(FleetInvoiceService, transport));
}

/**
 * With 100 paid before and 500 sent, the payment counts as recorded from 600 on, which is why the
 * table tries 600 and 599.
 */
const payment = { invoiceId, amountCents: 500n, paidCents: 100n, paymentDate: "2026-03-31", reference: "RE 1" };
/**
 * Version 2 is what the screen showed before the sending, so only a later version can prove it.
 */
const sending = { invoiceId, version: 2n, paidCents: 0n, reminderLevel: 0 };
const reminder = { invoiceId, reminderLevel: 1, note: "" };
const { SENT, FAILED } = Delivery;

// Each row holds a name, whether something must be found, and the lookup. The lookup is a function
// so that it runs inside its own test.
it.each([
  ["a payment", true, () => actionsOn({ paidCents: 600n }).recordPayment.ifUnanswered(payment)],
  ["another payment", false, () => actionsOn({ paidCents: 599n }).recordPayment.ifUnanswered(payment)],
  ["a reminder", true, () => actionsOn({ reminderLevel: 2 }).remind.ifUnanswered(reminder)],
  ["an older reminder", false, () => actionsOn({ reminderLevel: 1 }).remind.ifUnanswered(reminder)],
  ["a sending", true, () => actionsOn({ version: 3n, deliveryState: SENT }).send.ifUnanswered(sending)],
  ["an older sending", false, () => actionsOn({ version: 2n, deliveryState: SENT }).send.ifUnanswered(sending)],
  [
    "a payment after an older sending",
    false,
    () => actionsOn({ version: 3n, deliveryState: SENT, paidCents: 1n }).send.ifUnanswered(sending),
  ],
  ["a failed sending", false, () => actionsOn({ version: 3n, deliveryState: FAILED }).send.ifUnanswered(sending)],
  [
    "a draft from orders",
    true,
    () => actionsOn({}, [{ orderIds: ["b", "a"] }]).createFromOrders.ifUnanswered(["a", "b"]),
  ],
  [
    "a draft from other orders",
    false,
    () => actionsOn({}, [{ orderIds: ["a", "c"] }]).createFromOrders.ifUnanswered(["a", "b"]),
  ],
])("finds %s whose answer got lost: %s", async (_, isFound, find) => {
  // Only whether an invoice was found counts here, not which one.
  expect((await find()) !== undefined).toBe(isFound);
});

// The first note lacks the id of the credited invoice and must be passed over.
it("leads to the credit note whose answer got lost", async () => {
  const notes = [{ id: "other" }, { id: "note", creditedInvoiceId: invoiceId }];
  const { credit } = actionsOn({ state: State.CREDITED }, notes);
  expect(await credit.ifUnanswered({ invoiceId })).toMatchObject({ id: "note" });
});

it("knows a saved draft by what it says", () => {
  const draftWith = (purchaseOrderReference: string) => create(FleetInvoiceDraftSchema, { purchaseOrderReference });
  const { isIt } = actionsOn({}).save.ifUnanswered;
  const stored = create(FleetInvoiceSchema, { draft: draftWith("4500") });
  const sent = ["4500", "4501"].map((text) => isIt(stored, { invoiceId, expectedVersion: 1n, draft: draftWith(text) }));
  expect(sent).toEqual([true, false]);
});

// The service answers with a PDF that is not empty but belongs to version 3, while version 2 is
// asked for, so the version alone causes the refusal.
it("shows no preview of another version", async () => {
  const invoice = create(FleetInvoiceSchema, { id: invoiceId, version: 2n });
  await expect(actionsOn({}).preview(invoice)).rejects.toThrow("The invoice preview could not be generated.");
});
