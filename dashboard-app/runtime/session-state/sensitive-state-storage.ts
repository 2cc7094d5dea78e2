import { getDashboardPlatform, getOptionalDashboardPlatform } from "../platform/platform-registry";

/** A place for persisted stores; on the desktop it answers later. */
export type StateStorage = {
  getItem(key: string): string | null | Promise<string | null>;
  setItem(key: string, value: string): unknown;
  removeItem(key: string): unknown;
};

/** Where stores keep what belongs to the session: encrypted by the host on the desktop, else in the browser. */
export const sensitiveStateStorage: StateStorage = {
  getItem: (key) => getSensitiveStateStorage()?.getItem(key) ?? null,
  setItem: (key, value) => getSensitiveStateStorage()?.setItem(key, value),
  removeItem: (key) => getSensitiveStateStorage()?.removeItem(key),
};

export function getSensitiveStateStorage(): StateStorage | null {
  return getOptionalDashboardPlatform()?.surface === "desktop" ? desktopStorage() : browserStorage();
}

/** A storage for work that outlives a page but never a session: once the session has changed, every access fails. */
export async function openSessionBoundStorage(): Promise<{
  storage: StateStorage | null;
  expectedSessionEpoch: number | undefined;
}> {
  const platform = getDashboardPlatform();
  if (platform.surface === "web") return { storage: browserStorage(), expectedSessionEpoch: undefined };
  if (!platform.storage.captureSessionEpoch) throw new Error("Session-bound desktop storage is unavailable.");
  const expectedSessionEpoch = await platform.storage.captureSessionEpoch();
  return { storage: desktopStorage(expectedSessionEpoch), expectedSessionEpoch };
}

const UNAVAILABLE = /Durable desktop storage is unavailable|Desktop storage (contains too many|exceeds)|QuotaExceeded/;

/** Whether something could not be kept for want of a safe place or of room, and not because the session has changed. */
export const isStorageUnavailable = (error: unknown): boolean => UNAVAILABLE.test(String(error));

function desktopStorage(epoch?: number): StateStorage {
  const { storage } = getDashboardPlatform();
  return {
    getItem: (key) => storage.get(key, epoch),
    setItem: (key, value) => storage.set(key, value, epoch),
    removeItem: (key) => storage.remove(key, epoch),
  };
}

function browserStorage(): StateStorage | null {
  try {
    return localStorage;
  } catch {
    return null;
  }
}
