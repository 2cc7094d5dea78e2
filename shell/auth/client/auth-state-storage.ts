/*
 * Keeps short texts under prefixed keys, in one JSON file while secret storage is available and
 * otherwise in memory. Callers seal a value with `sealText` before they store it and open it again
 * themselves; the store checks the form but decrypts nothing. The file is read once, at creation,
 * and later changes rewrite it whole. Secret storage is asked again at reads and writes, so the
 * place of the values can change during a run.
 */
import { isRecord } from "#sdk/bridge";
import { privateFile, type SecretStorage } from "#shell/storage";

export const AUTH_STATE_PREFIX = "trovela-desktop.";

const MAX_VALUE_LENGTH = 65_536;
const MAX_FILE_BYTES = 1_048_576;
const encryptedForm = /^enc:[A-Za-z0-9+/]+={0,2}$/;

/** Texts that outlive the application, each encrypted. Without secret storage they last for this run only. */
export type AuthStateStorage = {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
};

/** The form in which `setItem` takes a value while there is secret storage. */
export const sealText = (secrets: SecretStorage, text: string) => `enc:${secrets.encrypt(text).toString("base64")}`;
export const openSealedText = (secrets: SecretStorage, sealed: string) =>
  secrets.decrypt(Buffer.from(sealed.slice("enc:".length), "base64"));

export function createAuthStateStorage({ path, secrets }: { path: string; secrets: SecretStorage }): AuthStateStorage {
  const file = privateFile(path, MAX_FILE_BYTES);
  const memory = new Map<string, string>();
  const persisted = new Map<string, string>(secrets.isAvailable() ? read() : []);
  if (!secrets.isAvailable()) file.discard();

  function read(): [string, string][] {
    try {
      const values: unknown = JSON.parse(file.read()?.toString("utf8") ?? "{}");
      return Object.entries(isRecord(values) ? values : {}).filter(
        (entry): entry is [string, string] => typeof entry[1] === "string" && encryptedForm.test(entry[1]),
      );
    } catch {
      file.discard();
      return [];
    }
  }

  function write(): void {
    if (persisted.size === 0) file.remove();
    else file.replace(JSON.stringify(Object.fromEntries(persisted)));
  }

  /** Whether values go to the file. When the keyring has gone, the file goes too. */
  function persists(): boolean {
    if (secrets.isAvailable()) return true;
    // The map is emptied along with the file, so that a later `write` cannot bring the old values
    // back if the keyring returns.
    persisted.clear();
    file.discard();
    return false;
  }

  return {
    getItem(key) {
      if (!key.startsWith(AUTH_STATE_PREFIX)) return null;
      return (persists() ? persisted : memory).get(key) ?? null;
    },
    setItem(key, value) {
      if (!key.startsWith(AUTH_STATE_PREFIX)) throw new Error("Unexpected desktop auth storage key");
      if (typeof value !== "string" || value.length > MAX_VALUE_LENGTH) {
        throw new Error("Desktop auth storage value is invalid or too large");
      }
      if (!persists()) {
        memory.set(key, value);
        return;
      }
      if (!encryptedForm.test(value)) throw new Error("Desktop auth storage accepts encrypted values only");
      persisted.set(key, value);
      write();
    },
    removeItem(key) {
      // The key may sit in either map, because secret storage can come or go between storing and
      // removing. The file is rewritten only if it held the key.
      memory.delete(key);
      if (persisted.delete(key)) write();
    },
  };
}
