import { isRecord } from "#sdk/bridge";
import { privateFile, type SecretStorage } from "#shell/storage";
import { PKCE_STATE_FORM, PKCE_VERIFIER_FORM } from "./pkce";

export type PendingPkce = { state: string; verifier: string; createdAt: number };

/** Long enough to register first. */
const LIFETIME_MS = 30 * 60_000;
const MAX_CLOCK_SKEW_MS = 30_000;
const MAX_FILE_BYTES = 16_384;

/** The sign-in that waits in the browser. It survives a restart, since the link may be what starts the application. */
export type PendingPkceStore = {
  save(pending: Pick<PendingPkce, "state" | "verifier">): void;
  /** Hands the record out once. A link with another state leaves it in place. */
  consumeMatching(state: string): PendingPkce | null;
  hasPending(): boolean;
  isPending(state: string): boolean;
  clear(): void;
};

type Options = { path: string; secrets: SecretStorage; now: () => number };

export function createPendingPkceStore({ path, secrets, now }: Options): PendingPkceStore {
  const file = privateFile(path, MAX_FILE_BYTES);
  let memory: PendingPkce | null = null;
  if (!secrets.isAvailable()) file.discard();

  function read(): PendingPkce | null {
    return toPending(memory ?? readFile(), now());
  }

  function readFile(): unknown {
    if (!secrets.isAvailable()) return null;
    try {
      const text = file.read()?.toString("utf8");
      return text ? JSON.parse(secrets.decrypt(Buffer.from(text, "base64"))) : null;
    } catch {
      return null;
    }
  }

  function clear(): void {
    memory = null;
    file.remove();
  }

  return {
    save({ state, verifier }) {
      const pending = toPending({ state, verifier, createdAt: now() }, now());
      if (!pending) throw new Error("Invalid pending PKCE state");
      clear();
      memory = pending;
      if (!secrets.isAvailable()) return;
      try {
        file.replace(secrets.encrypt(JSON.stringify(pending)).toString("base64"));
      } catch {
        // On a full disk the sign-in goes on from memory; only a restart would lose it.
      }
    },
    consumeMatching(state) {
      const pending = read();
      if (pending && pending.state !== state) return null;
      clear();
      return pending;
    },
    hasPending: () => read() !== null,
    isPending: (state) => read()?.state === state,
    clear,
  };
}

function toPending(value: unknown, now: number): PendingPkce | null {
  if (!isRecord(value)) return null;
  const { state, verifier, createdAt } = value;
  if (typeof state !== "string" || !PKCE_STATE_FORM.test(state)) return null;
  if (typeof verifier !== "string" || !PKCE_VERIFIER_FORM.test(verifier)) return null;
  if (typeof createdAt !== "number" || !Number.isFinite(createdAt)) return null;
  const isFresh = createdAt <= now + MAX_CLOCK_SKEW_MS && createdAt >= now - LIFETIME_MS;
  return isFresh ? { state, verifier, createdAt } : null;
}
