import { openSessionBoundStorage } from "#app/runtime";
import {
  type InstantPayoutAttempt,
  instantPayoutStorageKey,
  type PayoutOwner,
  parseInstantPayoutAttempt,
} from "../rules/instant-payout-attempt";

/** The place where a payout is written down before it is sent. It belongs to the session in which it was opened. */
export async function openInstantPayoutStorage(owner: PayoutOwner) {
  const { storage, expectedSessionEpoch } = await openSessionBoundStorage();
  if (!storage) throw new Error("Payout retry storage unavailable");
  const key = instantPayoutStorageKey(owner);
  return {
    expectedSessionEpoch,
    read: async (): Promise<InstantPayoutAttempt | null> => {
      const text = await storage.getItem(key);
      return text ? parseInstantPayoutAttempt(text) : null;
    },
    write: async (attempt: InstantPayoutAttempt) => {
      await storage.setItem(key, JSON.stringify(attempt));
    },
    /** A record that stays leads to the same payout again, never to a second. */
    remove: async () => {
      try {
        await storage.removeItem(key);
      } catch {}
    },
  };
}

export type InstantPayoutStorage = Awaited<ReturnType<typeof openInstantPayoutStorage>>;
