import { utf8Length } from "./checks";

/** All keys and values that the host keeps for a session, in UTF-8 bytes. */
export const MAX_SENSITIVE_STORAGE_BYTES = 1_048_576;

/**
 * Records that let an interrupted order be finished instead of created twice. The host keeps them on disk or refuses
 * them; it never holds them in memory alone.
 */
export const CREATE_ORDER_RECOVERY_KEY_PREFIX = "create-order-recovery:";

const keyForm = /^[!-~]{1,512}$/;

export function isDurableStorageKey(key: string): boolean {
  return key.startsWith(CREATE_ORDER_RECOVERY_KEY_PREFIX);
}

export function assertStorageKey(value: unknown): string {
  if (typeof value !== "string" || !keyForm.test(value)) throw new Error("Desktop storage key is invalid");
  return value;
}

export function assertStorageValue(value: unknown): string {
  if (typeof value !== "string" || utf8Length(value) > MAX_SENSITIVE_STORAGE_BYTES) {
    throw new Error("Desktop storage value is invalid");
  }
  return value;
}

export function assertSessionEpoch(value: unknown): number {
  if (!Number.isSafeInteger(value) || Number(value) < 0) throw new Error("Desktop session epoch is invalid");
  return Number(value);
}
