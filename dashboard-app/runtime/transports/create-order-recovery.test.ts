/*
 * Drives the stored record of an order attempt through its stages, planned, created and terminal,
 * against storage held in memory. The cases check that steps taken out of order or with
 * conflicting data are refused, that damaged records raise errors, and that finished records make
 * room while open ones stay. The last case replaces the browser's lock manager to show that a
 * second run is turned away while the first still works.
 */
import { expect, it } from "vitest";
import type { CreateOrderPaymentPlan } from "./create-order-record";
import {
  advanceCreateOrderPayment,
  CreateOrderWorkflowBusyError,
  checkpointCreatedOrder,
  completeCreateOrderRecovery,
  planCreateOrderRecovery,
  readCreateOrderRecovery,
  retireCreateOrderRecovery,
  runCreateOrderWorkflow,
} from "./create-order-recovery";

const identity = { clientIntentId: "intent", methodName: "CreateOrder", scope: "u:1|o:2" };
const submissionPlan = {
  reviewedQuoteId: "q",
  reviewedFareCents: 1000,
  reviewedCurrency: "EUR",
  tipAmountCents: 200,
  billingMode: "direct",
  paymentMethod: "stripe",
};
/**
 * The total has to equal fare plus tip, here 1000 + 200 = 1200, or the plan is not accepted.
 */
const paymentPlan: CreateOrderPaymentPlan = {
  billingMode: "direct",
  currency: "eur",
  paymentMethod: "stripe",
  quoteId: "q",
  fareAmountCents: 1000,
  tipAmountCents: 200,
  totalAmountCents: 1200,
  stage: "payment_required",
};
const checkpoint = { destinationHref: "/en/orders?orderId=o", orderId: "o", paymentPlan };

/**
 * Shares its map with the tests, so that they can count entries or damage them behind the code's
 * back.
 */
function memoryStorage() {
  const values = new Map<string, string>();
  return {
    values,
    getItem: async (key: string) => values.get(key) ?? null,
    setItem: async (key: string, value: string) => void values.set(key, value),
    removeItem: async (key: string) => void values.delete(key),
  };
}

it("leads an order from its plan to its end, once", async () => {
  const options = { storage: memoryStorage(), nowMs: 5 };
  await expect(completeCreateOrderRecovery(identity, options)).rejects.toThrow(
    "Create-order recovery plan is missing.",
  );
  // Two plans for the same identity start at once. The first one stays, and the second caller gets
  // that record back instead of its own.
  const [first, second] = await Promise.all([
    planCreateOrderRecovery(identity, { requestJson: "{1}", submissionPlan }, options),
    planCreateOrderRecovery(identity, { requestJson: "{2}", submissionPlan }, options),
  ]);
  expect([first, second]).toMatchObject([{ requestJson: "{1}" }, { requestJson: "{1}" }]);
  await expect(completeCreateOrderRecovery(identity, options)).rejects.toThrow("before it is durably checkpointed");

  // A total of 1 is not 1000 + 200, so nothing is stored and the valid checkpoint below still
  // finds a planned record.
  const wrongTotal = { ...checkpoint, paymentPlan: { ...paymentPlan, totalAmountCents: 1 } };
  await expect(checkpointCreatedOrder(identity, wrongTotal, options)).rejects.toThrow("A valid post-create order");
  await checkpointCreatedOrder(identity, checkpoint, options);
  // Repeating the same checkpoint is harmless, as a retry needs; another order id for the same
  // attempt is a conflict.
  await checkpointCreatedOrder(identity, checkpoint, options);
  await expect(checkpointCreatedOrder(identity, { ...checkpoint, orderId: "x" }, options)).rejects.toThrow("conflicts");

  // The payment stage moves forward only: from pending there is no way back to required.
  await advanceCreateOrderPayment(identity, "payment_pending", options);
  await expect(advanceCreateOrderPayment(identity, "payment_required", options)).rejects.toThrow(
    "Invalid create-order",
  );
  const done = await completeCreateOrderRecovery(identity, { ...options, nowMs: 9 });
  // The finished record keeps the time of its creation, 5, and takes 9 for its end. The request
  // and both plans are gone; an extra field would fail this comparison.
  expect(done).toEqual({
    ...identity,
    version: 1,
    stage: "terminal",
    orderId: "o",
    destinationHref: checkpoint.destinationHref,
    createdAtMs: 5,
    updatedAtMs: 9,
    completedAtMs: 9,
  });
  expect(await readCreateOrderRecovery(identity, options)).toEqual(done);
});

// Each text gets past the checks that stop the ones before it: broken JSON, a list, a wrong
// version, a plan without its request, and an unknown stage.
it.each([
  ["{", "corrupt"],
  ["[]", "state is invalid"],
  [JSON.stringify({ ...identity, version: 0 }), "identity is invalid"],
  [
    JSON.stringify({ ...identity, version: 1, createdAtMs: 1, updatedAtMs: 1, stage: "planned" }),
    "planned create-order",
  ],
  [JSON.stringify({ ...identity, version: 1, createdAtMs: 1, updatedAtMs: 1, stage: "paid" }), "stage is invalid"],
])("never overwrites what it cannot read: %s", async (text, message) => {
  const storage = memoryStorage();
  const plan = { requestJson: "{}", submissionPlan };
  await planCreateOrderRecovery(identity, plan, { storage });
  // Replaces the stored text under whatever key the code chose, so the test need not know how keys
  // are built.
  for (const key of storage.values.keys()) storage.values.set(key, text);
  await expect(planCreateOrderRecovery(identity, plan, { storage })).rejects.toThrow(message);
});

it("makes room by forgetting finished orders only", async () => {
  const storage = memoryStorage();
  const plan = { requestJson: "{}", submissionPlan };
  const attempt = (number: number) => ({ ...identity, clientIntentId: `intent-${number}` });
  for (let number = 0; number < 300; number += 1) {
    await planCreateOrderRecovery(attempt(number), plan, { storage });
    // Attempt 0 stays planned while the 299 after it are finished.
    if (number === 0) continue;
    await checkpointCreatedOrder(attempt(number), checkpoint, { storage });
    await completeCreateOrderRecovery(attempt(number), { storage });
  }
  // Far fewer than 300 records are left, yet the oldest, still open, is among them.
  expect(storage.values.size).toBeLessThan(110);
  expect(await readCreateOrderRecovery(attempt(0), { storage })).toMatchObject({ stage: "planned" });
  await retireCreateOrderRecovery(attempt(0), { storage });
  expect(await readCreateOrderRecovery(attempt(0), { storage })).toBeNull();
});

it("lets one tab at a time submit an order", async () => {
  const held = new Set<string>();
  const lockManager = {
    async request(name: string, _options: LockOptions, work: (lock: Lock | null) => unknown) {
      // Answers as the Web Locks API does for a request that will not wait: the callback runs with
      // null when the name is taken.
      if (held.has(name)) return work(null);
      held.add(name);
      // The name is freed only once the work has settled, not when it returns its promise.
      return Promise.resolve(work({ name, mode: "exclusive" })).finally(() => held.delete(name));
    },
  } as unknown as LockManager;
  let finish = (_result: string) => {};
  const work = () =>
    new Promise<string>((resolve) => {
      finish = resolve;
    });
  const first = runCreateOrderWorkflow(identity, work, { lockManager });
  // Waits until the first run really holds the lock; otherwise the second might get it.
  await expect.poll(() => held.size).toBe(1);
  const second = runCreateOrderWorkflow(identity, async () => "twice", { lockManager });
  await expect(second).rejects.toBeInstanceOf(CreateOrderWorkflowBusyError);
  // The first run is still open up to here, so the refusal above came from a held lock.
  finish("done");
  expect(await first).toBe("done");
});
