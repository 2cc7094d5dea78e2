/*
 * Answers a page's requests to read, write and remove stored values. The page first captures an
 * epoch and sends it along as the last argument of its later requests. Those validate their
 * arguments, look up the identity under that epoch, and only then touch the store. Values under
 * durable keys are also compared with the signed-in user, on the way in and on the way out.
 */
import {
  assertSessionEpoch,
  assertStorageKey,
  assertStorageValue,
  DESKTOP_IPC_CHANNELS,
  isDurableStorageKey,
  isRecord,
  type SessionIdentity,
} from "#sdk/bridge";
import { type AssertSender, type HostChannels, type RequestHandler, registerRequestHandlers } from "#shell/channels";
import type { SessionEpoch } from "#shell/session";
import type { SensitiveStateStore } from "./sensitive-state-store";

type StorageHost = {
  ipc: HostChannels;
  assertSender: AssertSender;
  auth: { getSessionIdentity(): Promise<SessionIdentity | null> };
  sessionEpoch: SessionEpoch;
  store: SensitiveStateStore;
};

/**
 * Gives the page its session's stored values. The epoch is checked around every wait: whoever was signed in when the
 * page asked must still be. Returns the function that removes the handlers.
 */
export function registerStorageHandlers({ ipc, assertSender, auth, sessionEpoch, store }: StorageHost): () => void {
  // The count must match exactly, so surplus arguments are refused as well as absent ones.
  const handler =
    (count: number, answer: (args: unknown[]) => unknown): RequestHandler =>
    (event, ...args) => {
      assertSender(event);
      if (args.length !== count) throw new Error("Desktop storage bridge arguments are invalid");
      return answer(args);
    };

  // The first check spares a lookup for an epoch that is already stale. The second catches a
  // change of session during the lookup; without it, a request from one session could be answered
  // with the identity of the next.
  async function readIdentity(expectedEpoch: number): Promise<SessionIdentity | null> {
    sessionEpoch.assert(expectedEpoch);
    const identity = await auth.getSessionIdentity();
    sessionEpoch.assert(expectedEpoch);
    return identity;
  }

  return registerRequestHandlers(ipc, {
    [DESKTOP_IPC_CHANNELS.storageCaptureSessionEpoch]: handler(0, () => sessionEpoch.capture()),

    [DESKTOP_IPC_CHANNELS.storageGet]: handler(2, async ([name, epoch]) => {
      const key = assertStorageKey(name);
      const identity = await readIdentity(assertSessionEpoch(epoch));
      const value = identity && store.get(identity, key);
      return identity && value !== null ? assertOwnValue(identity, key, value) : null;
    }),

    [DESKTOP_IPC_CHANNELS.storageRemove]: handler(2, async ([name, epoch]) => {
      const key = assertStorageKey(name);
      const identity = await readIdentity(assertSessionEpoch(epoch));
      if (!identity) return;
      // Only durable values are read before they are removed, since `assertOwnValue` lets all
      // others pass unseen.
      const value = isDurableStorageKey(key) ? store.get(identity, key) : null;
      if (value !== null) assertOwnValue(identity, key, value);
      store.remove(identity, key);
    }),

    [DESKTOP_IPC_CHANNELS.storageSet]: handler(3, async ([name, text, epoch]) => {
      const key = assertStorageKey(name);
      const value = assertStorageValue(text);
      const identity = await readIdentity(assertSessionEpoch(epoch));
      if (!identity) throw new Error("Authenticated desktop storage scope is unavailable");
      store.set(identity, key, assertOwnValue(identity, key, value));
    }),
  });
}

/** The record of an order in creation names its user; it must not come up in anybody else's session. */
function assertOwnValue({ subject }: SessionIdentity, key: string, value: string): string {
  // The closing `|o:` makes the subject match as a whole: for "ann" the prefix is `u:ann|o:`,
  // which `u:anna|o:rhein` does not begin with.
  if (isDurableStorageKey(key) && !recordScope(value).startsWith(`u:${subject}|o:`)) {
    throw new Error("Desktop storage value is invalid");
  }
  return value;
}

/**
 * Text that is no JSON, or has no string as its scope, gives a result without the `u:` prefix, so
 * the caller refuses it with its own error instead of a parser's.
 */
function recordScope(value: string): string {
  try {
    const record: unknown = JSON.parse(value);
    return isRecord(record) && typeof record.scope === "string" ? record.scope : "";
  } catch {
    return "";
  }
}
