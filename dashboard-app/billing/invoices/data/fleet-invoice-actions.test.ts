import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, createClient, createRouterTransport } from "@connectrpc/connect";
import { expect, it } from "vitest";
import {
  FleetInvoiceDraftSchema,
  FleetInvoiceSchema,
  FleetInvoiceService,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { createFleetInvoiceActions } from "./fleet-invoice-actions";

/** Actions against a platform that notes the request ids; `answers` fails calls with `false`. */
function actionsWith(answers: boolean[] = []) {
  const seen: string[] = [];
  const note = ({ requestId }: { requestId: string }) => {
    seen.push(requestId);
    if (answers.shift() === false) throw new ConnectError("no answer", Code.Unavailable);
    return {};
  };
  const answer = (request: { requestId: string }) => ({ ...note(request), invoice: { id: "i1" } });
  const transport = createRouterTransport(({ service }) =>
    service(FleetInvoiceService, {
      recordFleetInvoicePayment: note,
      saveFleetInvoiceDraft: answer,
      sendFleetInvoice: note,
      issueFleetInvoice: answer,
      previewFleetInvoice: () => ({ pdf: new Uint8Array([1]), version: 3n }),
    }),
  );
  let count = 0;
  const newId = () => {
    count += 1;
    return String(count);
  };
  return { seen, actions: createFleetInvoiceActions(createClient(FleetInvoiceService, transport), newId) };
}

const payment = { invoiceId: "i1", amountCents: 500n, paymentDate: "2026-03-31", reference: "RE 1" };
const invoice = create(FleetInvoiceSchema, { id: "i1", version: 2n });

it("repeats a failed payment under its id, and takes a later equal one for another", async () => {
  const { seen, actions } = actionsWith([false]);
  await expect(actions.recordPayment(payment)).rejects.toThrow();
  await actions.recordPayment(payment);
  await actions.recordPayment(payment);
  expect(seen).toEqual(["1", "1", "2"]);
});

it("sends an invoice again when it is asked to", async () => {
  const { seen, actions } = actionsWith();
  await actions.send("i1");
  await actions.send("i1");
  expect(seen).toEqual(["1", "2"]);
});

it("issues a version once, however often the button is pressed", async () => {
  const { seen, actions } = actionsWith();
  await Promise.all([actions.issue(invoice), actions.issue(invoice)]);
  await actions.issue({ ...invoice, version: 3n });
  expect(seen).toEqual(["1", "1", "2"]);
});

it("saves equal drafts once and a changed one anew", async () => {
  const { seen, actions } = actionsWith();
  const draftWith = (purchaseOrderReference: string) => create(FleetInvoiceDraftSchema, { purchaseOrderReference });
  await actions.save(draftWith("4500"));
  await actions.save(draftWith("4500"));
  await actions.save(draftWith("4501"));
  expect(seen).toEqual(["1", "1", "2"]);
});

it("shows no preview of another version", async () => {
  const { actions } = actionsWith();
  await expect(actions.preview(invoice)).rejects.toThrow("The invoice preview could not be generated.");
});
