import { isRecord } from "#sdk/bridge";
import type { SecretStorage } from "#shell/storage";
import { AUTH_STATE_PREFIX, type AuthStateStorage, openSealedText, sealText } from "./auth-state-storage";

const STORAGE_KEY = `${AUTH_STATE_PREFIX}cookies`;
const MAX_HEADER_BYTES = 16_384;

type Cookie = { value: string; expiresAt: number | null };

/** The auth service's cookies. They never leave the host. */
export type SessionCookies = {
  /** The value of the `Cookie` header, or undefined when nobody is signed in. */
  header(): string | undefined;
  /** Counts the sessions: an answer to a request of an earlier one must not bring its cookies back. */
  generation(): number;
  /** Takes over what the answer to a request of this generation sets; `begin` drops all others for it. */
  accept(setCookies: readonly string[], generation: number, begin?: boolean): void;
  clear(): void;
};

type Options = { storage: AuthStateStorage; secrets: SecretStorage; now: () => number };

export function createSessionCookies({ storage, secrets, now }: Options): SessionCookies {
  let cookies = load();
  let generation = 0;

  function load(): Map<string, Cookie> {
    try {
      const sealed = storage.getItem(STORAGE_KEY);
      const held: unknown = sealed && JSON.parse(openSealedText(secrets, sealed));
      return new Map(isRecord(held) ? (Object.entries(held) as [string, Cookie][]) : []);
    } catch {
      // Written with a key that is gone: nobody is signed in.
      storage.removeItem(STORAGE_KEY);
      return new Map();
    }
  }

  function save(): void {
    const text = JSON.stringify(Object.fromEntries(cookies));
    try {
      if (cookies.size === 0) storage.removeItem(STORAGE_KEY);
      else storage.setItem(STORAGE_KEY, secrets.isAvailable() ? sealText(secrets, text) : text);
    } catch {
      // A session that cannot be written down lasts until the application ends.
    }
  }

  function clear(): void {
    generation += 1;
    cookies = new Map();
    storage.removeItem(STORAGE_KEY);
  }

  return {
    header() {
      const valid = [...cookies].filter(([, { expiresAt }]) => expiresAt === null || expiresAt > now());
      const header = valid.map(([name, { value }]) => `${name}=${value}`).join("; ");
      if (Buffer.byteLength(header) > MAX_HEADER_BYTES || /[\r\n]/.test(header)) {
        throw new Error("Authenticated desktop session cookie is invalid");
      }
      return header || undefined;
    },
    generation: () => generation,
    accept(setCookies, requestGeneration, begin = false) {
      if (requestGeneration !== generation || setCookies.length === 0) return;
      if (begin) clear();
      for (const line of setCookies) {
        const { name, ...cookie } = parseSetCookie(line, now());
        if (!name) continue;
        if (cookie.expiresAt !== null && cookie.expiresAt <= now()) cookies.delete(name);
        else cookies.set(name, cookie);
      }
      save();
    },
    clear,
  };
}

function parseSetCookie(line: string, now: number): Cookie & { name: string } {
  const [pair = "", ...attributes] = line.split(";").map((part) => part.trim());
  const [name = "", value = ""] = splitOnce(pair);
  let expiresAt: number | null = null;
  let hasMaxAge = false;
  for (const [attribute = "", text = ""] of attributes.map(splitOnce)) {
    const key = attribute.toLowerCase();
    if (key === "max-age" && /^-?\d+$/.test(text)) {
      expiresAt = now + Number(text) * 1000;
      hasMaxAge = true;
    }
    const date = key === "expires" && !hasMaxAge ? Date.parse(text) : Number.NaN;
    if (!Number.isNaN(date)) expiresAt = date;
  }
  return { name, value, expiresAt };
}

function splitOnce(text: string): string[] {
  const at = text.indexOf("=");
  return at < 0 ? [text] : [text.slice(0, at), text.slice(at + 1)];
}
