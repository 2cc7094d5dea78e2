/*
 * Encrypts text with AES-256-GCM under a key file in the given folder. The result is laid out as
 * version, nonce, tag and secret, and `decryptIn` cuts it up in that order, so both must change
 * together.
 */
import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const VERSION = "k1";
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Encrypts with a key that lies in a folder, and is made when there is none. */
export function encryptIn(folder: string, plainText: string): Buffer {
  // GCM needs a new nonce for each message under the same key.
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv("aes-256-gcm", readKey(folder), nonce);
  const secret = Buffer.concat([cipher.update(plainText, "utf8"), cipher.final()]);
  return Buffer.concat([Buffer.from(VERSION), nonce, cipher.getAuthTag(), secret]);
}

export function decryptIn(folder: string, encrypted: Buffer): string {
  const failure = "Error while decrypting the ciphertext provided to safeStorage.decryptString.";
  const body = encrypted.subarray(VERSION.length);
  // An empty text leaves exactly 28 bytes after the version, 12 and 16, so that length is still
  // valid.
  if (encrypted.subarray(0, VERSION.length).toString() !== VERSION || body.length < NONCE_BYTES + TAG_BYTES) {
    throw new Error(failure);
  }
  const decipher = createDecipheriv("aes-256-gcm", readKey(folder), body.subarray(0, NONCE_BYTES));
  decipher.setAuthTag(body.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES));
  try {
    // `final` throws when the tag does not fit, as with a changed text or another key.
    return decipher.update(body.subarray(NONCE_BYTES + TAG_BYTES), undefined, "utf8") + decipher.final("utf8");
  } catch {
    throw new Error(failure);
  }
}

function readKey(folder: string): Buffer {
  const path = join(folder, "development-key");
  // An existing key is never replaced, since whatever was encrypted with it would become
  // unreadable.
  if (!existsSync(path)) writeFileSync(path, randomBytes(32), { mode: 0o600 });
  return readFileSync(path);
}
