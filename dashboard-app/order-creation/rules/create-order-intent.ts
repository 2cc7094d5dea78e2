const INTENT_ID = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

const normalize = (value: unknown) => (typeof value === "string" ? value.trim().toLowerCase() : "");

/**
 * An intent names one attempt to create one order. It stays while the draft is edited and across restarts, so that an
 * attempt with an unknown outcome is repeated and never doubled.
 */
export const isCreateOrderIntentId = (value: unknown): value is string => INTENT_ID.test(normalize(value));

export function requireCreateOrderIntentId(value: unknown): string {
  if (!isCreateOrderIntentId(value)) throw new Error("A valid create-order intent ID is required.");
  return normalize(value);
}

export function newCreateOrderIntentId(): string {
  // Browsers leave it out on pages without encryption.
  if (!globalThis.crypto?.randomUUID) throw new Error("Secure UUID generation is unavailable for order creation.");
  return crypto.randomUUID().toLowerCase();
}

export const ensureCreateOrderIntentId = (value: unknown): string =>
  isCreateOrderIntentId(value) ? normalize(value) : newCreateOrderIntentId();
