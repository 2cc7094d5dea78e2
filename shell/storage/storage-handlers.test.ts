/*
 * Exercises the storage handlers with a store that writes to a temporary file, test channels in
 * place of a window, and a sender check that lets every event pass. Each test chooses who is
 * signed in through the identity function that it hands to `startHandlers`, and then speaks to the
 * handlers only as a page would, by channel and arguments.
 */
import { join } from "node:path";
import { expect, it } from "vitest";
import { CREATE_ORDER_RECOVERY_KEY_PREFIX, DESKTOP_IPC_CHANNELS as channels, type SessionIdentity } from "#sdk/bridge";
import { createSessionEpoch } from "#shell/session";
import { createTemporaryFolder, createTestChannels, createTestSecrets } from "#shell/testing";
import { createSensitiveStateStore, registerStorageHandlers } from "./index";

/**
 * Every call makes its own folder, epoch and store, so no test sees what another has stored.
 */
function startHandlers(getSessionIdentity: () => Promise<SessionIdentity | null>) {
  const sessionEpoch = createSessionEpoch({ onTransitionBegin: () => undefined });
  const path = join(createTemporaryFolder(), "state.enc");
  const store = createSensitiveStateStore({ path, secrets: createTestSecrets() });
  const { ipc, call, handlers } = createTestChannels();
  const auth = { getSessionIdentity };
  const dispose = registerStorageHandlers({ ipc, assertSender: () => undefined, auth, sessionEpoch, store });
  return { call, dispose, handlers, sessionEpoch };
}

const anna = { subject: "anna", organizationId: "rhein" };

it("serves the session that the page has captured, and no later one", async () => {
  const { call, dispose, handlers, sessionEpoch } = startHandlers(async () => anna);
  const epoch = await call(channels.storageCaptureSessionEpoch);
  await call(channels.storageSet, "order-draft-storage", "draft", epoch);
  expect(await call(channels.storageGet, "order-draft-storage", epoch)).toBe("draft");

  // Not awaited on purpose: the transition has to begin while the read is still under way, so that
  // its answer is refused.
  const reading = call(channels.storageGet, "order-draft-storage", epoch);
  const change = sessionEpoch.beginTransition();
  await expect(reading).rejects.toThrow("The desktop session scope changed");
  sessionEpoch.commitTransition(change);
  sessionEpoch.releaseTransition(change);
  // Completing the transition does not make the old epoch valid again.
  await expect(call(channels.storageSet, "order-draft-storage", "late", epoch)).rejects.toThrow("scope changed");
  dispose();
  expect(handlers.size).toBe(0);
});

it("keeps nothing while nobody is signed in", async () => {
  const { call } = startHandlers(async () => null);
  expect(await call(channels.storageGet, "a", 0)).toBeNull();
  // Removing without a session passes quietly, but a write must fail, or the page would believe
  // that its value was kept.
  await call(channels.storageRemove, "a", 0);
  await expect(call(channels.storageSet, "a", "1", 0)).rejects.toThrow(
    "Authenticated desktop storage scope is unavailable",
  );
});

it("takes the record of an order in creation only from the user whom it names", async () => {
  const { call } = startHandlers(async () => anna);
  const key = `${CREATE_ORDER_RECOVERY_KEY_PREFIX}1`;
  // For "bert" the scope is `u:bert|o:rhein`, while Anna's session accepts only what begins with
  // `u:anna|o:`.
  const record = (user: string) => JSON.stringify({ scope: `u:${user}|o:rhein`, stage: "planned" });
  await expect(call(channels.storageSet, key, record("bert"), 0)).rejects.toThrow("Desktop storage value is invalid");
  await call(channels.storageSet, key, record("anna"), 0);
  expect(await call(channels.storageGet, key, 0)).toBe(record("anna"));
});
