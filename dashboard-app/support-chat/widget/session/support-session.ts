import { isRecord, platformNow } from "#app/runtime";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { decodeTokenClaims, readTokenExpiryMs } from "#sdk/oauth";

/** Both the age to which a token without a readable end is used, and how long before its end another one is fetched. */
const TOKEN_MARGIN_MS = 30_000;

/** How a page tells who is signed in, and gets the tokens of the chat with support. Its answers are read with care. */
export type SupportAuthAdapter = {
  getSession(): Promise<unknown>;
  getSupportScopedToken(): Promise<unknown>;
  getSupportDataToken?(): Promise<unknown>;
  /** Tells whether there is a guest now. */
  signInAnonymously?(): Promise<boolean>;
};

export type SupportSessionCheck =
  | { ok: true; userId: string; activeOrganizationId: string | undefined }
  | { ok: false; reason: "guest-sign-in-failed" | "missing-user" | "support-token-unavailable" };

const textOf = (value: unknown): string => (typeof value === "string" ? value.trim() : "");
const partOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

/** The organization that is open, as the auth service names it. */
export function activeOrganizationIdOf(data: unknown): string | undefined {
  const answer = partOf(data);
  return textOf(partOf(answer.session).activeOrganizationId) || textOf(answer.activeOrganizationId) || undefined;
}

function readIdentity(answer: unknown) {
  const data = isRecord(answer) && isRecord(answer.data) ? answer.data : answer;
  const user = partOf(partOf(data).user);
  return {
    userId: textOf(user.id),
    isAnonymous: user.isAnonymous === true,
    activeOrganizationId: activeOrganizationIdOf(data),
  };
}

const tokenIn = (answer: unknown): string => textOf(partOf(answer).token) || textOf(partOf(partOf(answer).data).token);

/** Several callers at a time share one run; afterwards the next one begins anew. */
function sharedRun<Result>(work: () => Promise<Result>): () => Promise<Result> {
  let running: Promise<Result> | undefined;
  return () => {
    running ??= work().finally(() => {
      running = undefined;
    });
    return running;
  };
}

type CachedToken = { value: string; refreshAfterMs: number; usableUntilMs: number };
type TokenSlot = { cached?: CachedToken | undefined; running?: Promise<string | undefined> | undefined };

/** Who talks to support, and with which tokens. A token never outlives the user or organization it was made for. */
export function createSupportChatProvider(adapter: SupportAuthAdapter) {
  const access: TokenSlot = {};
  const data: TokenSlot = {};
  let generation = 0;
  let lastIdentity: string | undefined;
  const requestSession = sharedRun(() => adapter.getSession());
  const signInAsGuest = sharedRun(async () => {
    try {
      return (await adapter.signInAnonymously?.()) === true;
    } catch {
      return false;
    }
  });

  function invalidateTokenCache(): void {
    generation += 1;
    for (const slot of [access, data]) {
      slot.cached = undefined;
      slot.running = undefined;
    }
  }

  async function readSession() {
    const session = readIdentity(await requestSession());
    const identity = `${session.userId}:${session.activeOrganizationId ?? ""}`;
    if (identity !== lastIdentity) {
      lastIdentity = identity;
      invalidateTokenCache();
    }
    return session;
  }

  const held = ({ cached }: TokenSlot) => (cached && cached.refreshAfterMs > platformNow() ? cached.value : undefined);

  /** Fetches one token for all who ask; nothing when there is none, or the session has changed meanwhile. */
  function fetchToken(slot: TokenSlot, request: () => Promise<unknown>): Promise<string | undefined> {
    const begunIn = generation;
    const run = async () => {
      const begunAt = platformNow();
      let cached: CachedToken | undefined;
      try {
        const value = tokenIn(await request());
        await readSession();
        if (generation !== begunIn) return undefined;
        const expiresAt = readTokenExpiryMs(decodeTokenClaims(value));
        const endsAt = expiresAt === null ? begunAt + TOKEN_MARGIN_MS : expiresAt - TOKEN_MARGIN_MS;
        if (value && endsAt > platformNow()) cached = { value, refreshAfterMs: endsAt, usableUntilMs: endsAt };
      } catch {
        // Whoever asked does without.
      }
      if (generation !== begunIn) return undefined;
      slot.cached = cached;
      slot.running = undefined;
      return cached?.value;
    };
    slot.running = run();
    return slot.running;
  }

  async function getAccessToken(): Promise<string | undefined> {
    const known = held(access) ?? access.running;
    if (known) return known;
    await readSession();
    return held(access) ?? access.running ?? fetchToken(access, () => adapter.getSupportScopedToken());
  }

  /** Opens the user's own data to support. Guests and the team itself have none to open. */
  async function getDataToken(): Promise<string | undefined> {
    const { getSupportDataToken } = adapter;
    if (!getSupportDataToken) return undefined;
    const known = held(data) ?? data.running;
    if (known) return known;
    const { userId, isAnonymous, activeOrganizationId } = await readSession();
    if (!userId || isAnonymous || !activeOrganizationId || activeOrganizationId === SUPPORT_ORGANIZATION_ID) {
      return undefined;
    }
    return held(data) ?? data.running ?? fetchToken(data, () => getSupportDataToken());
  }

  async function ensureSupportChatSession(): Promise<SupportSessionCheck> {
    const hasUser =
      Boolean((await readSession()).userId) || (adapter.signInAnonymously ? await signInAsGuest() : false);
    if (!hasUser) return { ok: false, reason: adapter.signInAnonymously ? "guest-sign-in-failed" : "missing-user" };
    const { userId, activeOrganizationId } = await readSession();
    if (!userId) return { ok: false, reason: "missing-user" };
    if (!(await getAccessToken())) return { ok: false, reason: "support-token-unavailable" };
    return { ok: true, userId, activeOrganizationId };
  }

  return { ensureSupportChatSession, getAccessToken, getDataToken, invalidateTokenCache };
}

export type SupportSession = ReturnType<typeof createSupportChatProvider>;
