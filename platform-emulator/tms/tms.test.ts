/*
 * Runs the contract features end to end, each test against a freshly started platform and through
 * RPC clients. open starts the platform and makes a billing client for one person; tests that
 * depend on time move platform.clock rather than wait. Some results are also read straight from
 * platform.store, where they show what the responses here do not, such as how often an invoice was
 * collected.
 */
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { afterEach, expect, it } from "vitest";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import {
  TmsCommitmentState,
  TmsInvoiceStatus,
  TmsModuleAction,
  TmsOverageChoice,
  TmsPaymentMethodType,
  TmsSubscriptionState,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { type Platform, startPlatform, transportFor } from "../index";
import { chargesKey, isTmsInvoiceUnpaid } from "./tms-invoices";

/**
 * open keeps the platform here as well as returning it, so that it is stopped even when an
 * expectation fails halfway through a test.
 */
let platform: Platform | undefined;
afterEach(() => platform?.stop());

async function open(person: string) {
  platform = await startPlatform();
  return {
    platform,
    billing: createClient(FleetBillingService, await transportFor(platform, `${person}@trovela.example`)),
  };
}

/**
 * Turns a refusal into a value to compare. A call that succeeds gives undefined, so the
 * expectation fails instead of passing unnoticed.
 */
const refusalOf = (call: Promise<unknown>) => call.then(() => undefined, ConnectError.from);

it("concludes a contract once a payment method is in place", async () => {
  const { platform, billing } = await open("holger.lahn");
  const { priceList } = await billing.getTmsPriceList({});
  const commitment = {
    term: TmsBillingTerm.ANNUAL,
    collectionMethod: TmsPaymentMethodType.SEPA_DEBIT,
    priceListVersion: priceList?.version ?? 0n,
    termsVersion: "2.8",
    keepModuleIds: ["internal_orders"],
    volumeCeilingUnits: 500n,
  };
  // The same commitment is sent twice, with only the mandate set in between, so the mandate is
  // what turns the refusal into a contract.
  expect(await refusalOf(billing.commitTmsContract(commitment))).toMatchObject({ code: Code.FailedPrecondition });
  const mandate = { accountHolderName: "Lahn Kurier", iban: "DE89370400440532013000", mandateTextVersion: "2026-01" };
  await billing.setTmsDirectDebit(mandate);
  expect((await billing.commitTmsContract(commitment)).contract).toMatchObject({
    state: TmsCommitmentState.COMMITTED,
    modules: [{ moduleId: "internal_orders", state: TmsSubscriptionState.ACTIVE }],
  });
  platform.clock.advance(5_000);
  const { contract } = await billing.getTmsContract({});
  expect(contract?.paymentMethod).toMatchObject({ active: true, last4: "3000" });
});

it("previews a change without making it, and ends a module with the month", async () => {
  const { billing } = await open("sabine.kessler");
  const change = { moduleId: "customer_portal", action: TmsModuleAction.SWITCH_OFF };
  const before = (await billing.getTmsContract({})).contract;
  const preview = await billing.previewTmsContractChange({ change: { change: { case: "module", value: change } } });
  // Without an argument it reads the contract from before the change. A preview that lacked a
  // contract would therefore read as ACTIVE and fail the comparison.
  const stateIn = (contract = before) =>
    contract?.modules.find(({ moduleId }) => moduleId === "customer_portal")?.state;
  expect([stateIn(), stateIn(preview.contract)]).toEqual([TmsSubscriptionState.ACTIVE, TmsSubscriptionState.ENDING]);
  expect((await billing.getTmsContract({})).contract).toEqual(before);
});

it("gives a module its free days back that was removed and stays after all", async () => {
  const { billing } = await open("sabine.kessler");
  const change = async (action: TmsModuleAction) =>
    (await billing.changeTmsContractModule({ moduleId: "ai_agent", action })).contract?.modules.find(
      ({ moduleId }) => moduleId === "ai_agent",
    );
  const kept = await change(TmsModuleAction.KEEP);
  // Makes sure that there is a date to keep; otherwise the comparison of whole modules below could
  // pass with the date missing from both.
  expect(kept?.until).toBeDefined();
  await change(TmsModuleAction.SWITCH_OFF);
  expect(await change(TmsModuleAction.SWITCH_ON)).toEqual(kept);
});

it("tells owners once that their orders come near the limit, and stops there if they wish", async () => {
  const { platform, billing } = await open("sabine.kessler");
  const dispatch = createClient(OrderService, await transportFor(platform, "tobias.arndt@trovela.example"));
  const place = (notes: string) =>
    dispatch.createInternalOrder({
      pickup: { address: "Domkloster 4, 50667 Köln", latitude: 50.94, longitude: 6.96 },
      dropoff: { address: "Münsterplatz 1, 53111 Bonn", latitude: 50.73, longitude: 7.1 },
      vehicleTypeId: "long-van",
      scheduledTime: platform.clock.now().toISOString(),
      notes,
    });
  const steps = () =>
    platform.store.notifications.list("user-sabine").flatMap(({ data }) => (data.programKey ? data.stepKey : []));
  const units = (await billing.getTmsUsage({})).units;
  // With 3 orders so far the limit is 5: the first order makes 4, exactly four fifths and so near,
  // and the second reaches it. With fewer than 3, the first order would not be near yet.
  await billing.setTmsVolumeCeiling({ volumeCeilingUnits: units + 2n, volumeCeilingOverage: TmsOverageChoice.STOP });
  await place("one");
  expect(steps()).toEqual(["near"]);
  await place("two");
  expect(steps()).toEqual(["near", "reached"]);
  expect(await refusalOf(place("three"))).toMatchObject({ code: Code.FailedPrecondition });
});

it("collects an invoice once, however often it is asked to", async () => {
  const { platform, billing } = await open("sabine.kessler");
  const { invoices } = await billing.listTmsInvoices({});
  const invoiceId = invoices.find(({ status }) => status === TmsInvoiceStatus.FAILED)?.id ?? "";
  const first = await billing.payTmsInvoice({ invoiceId });
  // The second request finds the invoice COLLECTING and has to return the first one's date, not a
  // new one.
  expect((await billing.payTmsInvoice({ invoiceId })).collectionAt).toEqual(first.collectionAt);
  // Six days are more than the three that a bank debit takes, so the next read settles it.
  platform.clock.advance(6 * 86_400_000);
  const later = createClient(FleetBillingService, await transportFor(platform, "sabine.kessler@trovela.example"));
  expect((await later.getTmsInvoicePayment({ invoiceId })).outstandingCents).toBe(0n);
  // The bank has also paid what it was to collect anyway.
  expect((await later.listTmsInvoices({})).invoices.filter(isTmsInvoiceUnpaid)).toEqual([]);
  // Both reads above went through invoicesOf after the debit fell due, so a count of 1 shows that
  // settling is not repeated.
  expect(platform.store.values.get(chargesKey(invoiceId))).toBe(1);
});
