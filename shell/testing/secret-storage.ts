/*
 * Encrypts with AES-256-GCM under a random key per instance, so one instance cannot read another's
 * secrets.
 */
import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import type { SecretStorage } from "#shell/storage";

/** Secret storage with a key of its own; `available` can be switched while a test runs. */
export function createTestSecrets(): SecretStorage & { available: boolean } {
  const key = randomBytes(32);
  return {
    available: true,
    // Reads `this`, so it must be called as a method.
    isAvailable() {
      return this.available;
    },
    encrypt(text) {
      const nonce = randomBytes(12);
      const cipher = createCipheriv("aes-256-gcm", key, nonce);
      const secret = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
      // Layout: nonce in bytes 0 to 11, tag in 12 to 27, then the text. The tag exists only after
      // `final()`.
      return Buffer.concat([nonce, cipher.getAuthTag(), secret]);
    },
    decrypt(secret) {
      const cipher = createDecipheriv("aes-256-gcm", key, secret.subarray(0, 12));
      cipher.setAuthTag(secret.subarray(12, 28));
      return cipher.update(secret.subarray(28), undefined, "utf8") + cipher.final("utf8");
    },
  };
}
