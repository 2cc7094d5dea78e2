import { CREATE_ORDER_RECOVERY_KEY_PREFIX } from "#sdk/bridge";
import { openSessionBoundStorage, type StateStorage } from "../session-state/sensitive-state-storage";
import { canonicalText, digestText } from "./canonical-text";
import { isRecord } from "./common-values";
import {
  type CreateOrderIdentity,
  type CreateOrderPaymentPlan,
  type CreateOrderPaymentStage,
  type CreateOrderPlan,
  type CreateOrderRecoveryRecord,
  createPlannedRecord,
  isCreateOrderPaymentPlan,
  isCreateOrderSubmissionPlan,
  parseCreateOrderRecord,
} from "./create-order-record";

/** The host's storage takes a limited number of keys, so finished orders make room after so many newer ones. */
const KEPT_RECORDS = 100;
const RECENT_KEY = `${CREATE_ORDER_RECOVERY_KEY_PREFIX}recent`;

export type CreateOrderRecoveryOptions = {
  /** A storage that fails once the session has changed; by default the platform's own. */
  storage?: StateStorage;
  nowMs?: number;
};

/** Somebody else, such as a second tab, is submitting the same order. */
export class CreateOrderWorkflowBusyError extends Error {
  override readonly name = "CreateOrderWorkflowBusyError";
  constructor() {
    super("This order is already being submitted.");
  }
}

type WorkflowLocks = Pick<LockManager, "request">;

/** Runs a whole submission, in one tab at a time. */
export async function runCreateOrderWorkflow<Result>(
  identity: CreateOrderIdentity,
  work: () => Promise<Result>,
  { lockManager = globalThis.navigator?.locks }: { lockManager?: WorkflowLocks } = {},
): Promise<Result> {
  if (!lockManager) {
    if (typeof window === "undefined") return work();
    throw new Error("Cross-tab workflow locking is unavailable for order submission.");
  }
  const name = `${CREATE_ORDER_RECOVERY_KEY_PREFIX}workflow:${await digestIdentity(identity)}`;
  return lockManager.request(name, { mode: "exclusive", ifAvailable: true }, (lock) => {
    if (!lock) throw new CreateOrderWorkflowBusyError();
    return work();
  }) as Promise<Result>;
}

/** Fixes what will be sent, before anything is. The first plan of an attempt stays. */
export function planCreateOrderRecovery(
  identity: CreateOrderIdentity,
  plan: CreateOrderPlan,
  options: CreateOrderRecoveryOptions = {},
): Promise<CreateOrderRecoveryRecord> {
  return changeRecord(identity, options, (record, nowMs) => {
    const { requestJson, submissionPlan } = plan;
    if (!requestJson || !isCreateOrderSubmissionPlan(submissionPlan)) {
      throw new Error("A valid immutable create-order submission plan is required.");
    }
    return record ?? createPlannedRecord(identity, plan, nowMs);
  });
}

/** Notes the order that the platform has created, and how it is paid. */
export function checkpointCreatedOrder(
  identity: CreateOrderIdentity,
  checkpoint: { destinationHref: string; orderId: string; paymentPlan: CreateOrderPaymentPlan },
  options: CreateOrderRecoveryOptions = {},
): Promise<CreateOrderRecoveryRecord> {
  return changeRecord(identity, options, (record, updatedAtMs) => {
    const { destinationHref, orderId, paymentPlan } = checkpoint;
    if (!destinationHref || !orderId || !isCreateOrderPaymentPlan(paymentPlan)) {
      throw new Error("A valid post-create order checkpoint is required.");
    }
    const current = assertPlanned(record);
    if (current.stage === "terminal") return current;
    if (current.stage === "planned") {
      return { ...current, stage: "order_created", destinationHref, orderId, paymentPlan, updatedAtMs };
    }
    if (current.orderId === orderId && current.destinationHref === destinationHref) return current;
    throw new Error("Create-order checkpoint conflicts with durable recovery state.");
  });
}

/** Notes that the payment has begun, so that it is resumed instead of started twice. */
export function advanceCreateOrderPayment(
  identity: CreateOrderIdentity,
  stage: CreateOrderPaymentStage,
  options: CreateOrderRecoveryOptions = {},
): Promise<CreateOrderRecoveryRecord> {
  return changeRecord(identity, options, (record, updatedAtMs) => {
    const current = assertPlanned(record);
    if (current.stage !== "order_created" || current.paymentPlan.stage === stage) return current;
    if (current.paymentPlan.stage !== "payment_required" || stage !== "payment_pending") {
      throw new Error("Invalid create-order payment recovery transition.");
    }
    return { ...current, paymentPlan: { ...current.paymentPlan, stage }, updatedAtMs };
  });
}

/** Keeps of a finished order only where it is shown, and what tells it from another. */
export function completeCreateOrderRecovery(
  identity: CreateOrderIdentity,
  options: CreateOrderRecoveryOptions = {},
): Promise<CreateOrderRecoveryRecord> {
  return changeRecord(identity, options, (record, nowMs) => {
    const current = assertPlanned(record);
    if (current.stage === "terminal") return current;
    if (current.stage === "planned") {
      throw new Error("Cannot complete an order before it is durably checkpointed.");
    }
    const { requestJson, submissionPlan, paymentPlan, ...kept } = current;
    return { ...kept, stage: "terminal", completedAtMs: nowMs, updatedAtMs: nowMs };
  });
}

/** How far an attempt has come, or null when nothing of it was planned. */
export async function readCreateOrderRecovery(
  identity: CreateOrderIdentity,
  options: CreateOrderRecoveryOptions = {},
): Promise<CreateOrderRecoveryRecord | null> {
  const storage = await openStorage(options);
  return readRecord(storage, await storageKey(identity), identity);
}

/** Forgets an attempt that another one has replaced. */
export async function retireCreateOrderRecovery(
  identity: CreateOrderIdentity,
  options: CreateOrderRecoveryOptions = {},
): Promise<void> {
  await inTurn(async () => {
    const storage = await openStorage(options);
    await storage.removeItem(await storageKey(identity));
  });
}

type Change = (record: CreateOrderRecoveryRecord | null, nowMs: number) => CreateOrderRecoveryRecord;

function changeRecord(
  identity: CreateOrderIdentity,
  options: CreateOrderRecoveryOptions,
  change: Change,
): Promise<CreateOrderRecoveryRecord> {
  return inTurn(async () => {
    const storage = await openStorage(options);
    const key = await storageKey(identity);
    const before = await readRecord(storage, key, identity);
    const after = change(before, options.nowMs ?? Date.now());
    if (after === before) return after;
    if (!before) await makeRoom(storage, key, identity.scope);
    await storage.setItem(key, JSON.stringify(after));
    return after;
  });
}

let lastTurn: Promise<unknown> = Promise.resolve();

/** Reads and writes follow each other, so that none overwrites another. */
function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  const turn = lastTurn.then(work, work);
  lastTurn = turn.catch(() => {});
  return turn;
}

async function makeRoom(storage: StateStorage, newKey: string, scope: string): Promise<void> {
  const recent = parseKeys(await storage.getItem(RECENT_KEY));
  const kept: string[] = [];
  for (const [index, key] of recent.entries()) {
    const text = index < recent.length - KEPT_RECORDS ? await storage.getItem(key) : null;
    // An order that is not finished stays, however old it is.
    if (text?.includes('"stage":"terminal"')) await storage.removeItem(key);
    else kept.push(key);
  }
  // The host keeps only what names its user.
  await storage.setItem(RECENT_KEY, JSON.stringify({ scope, keys: [...kept, newKey] }));
}

function parseKeys(text: string | null): string[] {
  try {
    const recent: unknown = JSON.parse(text ?? "{}");
    const keys = isRecord(recent) ? recent.keys : [];
    return Array.isArray(keys) ? keys.filter((key) => typeof key === "string") : [];
  } catch {
    return [];
  }
}

async function readRecord(storage: StateStorage, key: string, identity: CreateOrderIdentity) {
  const text = await storage.getItem(key);
  return text === null ? null : parseCreateOrderRecord(text, identity);
}

async function openStorage({ storage }: CreateOrderRecoveryOptions): Promise<StateStorage> {
  const opened = storage ?? (await openSessionBoundStorage()).storage;
  if (!opened) throw new Error("No storage is available for order submission.");
  return opened;
}

const storageKey = async (identity: CreateOrderIdentity) =>
  CREATE_ORDER_RECOVERY_KEY_PREFIX + (await digestIdentity(identity));

const digestIdentity = ({ clientIntentId, methodName, scope }: CreateOrderIdentity) =>
  digestText(canonicalText({ clientIntentId: clientIntentId.trim(), methodName, scope }));

function assertPlanned(record: CreateOrderRecoveryRecord | null): CreateOrderRecoveryRecord {
  if (record) return record;
  throw new Error("Create-order recovery plan is missing.");
}
