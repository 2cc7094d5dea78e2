import { registerSessionCache } from "#app/runtime";

const PREFIX = "trovela.support-chat.";
const VERSION = "v3";
const OLD_CONTACT_KEY = `${PREFIX}contact.v2`;
const LEGACY_LOCAL_KEYS = [`${PREFIX}contact`, `${PREFIX}contact.v1`, OLD_CONTACT_KEY];
export const UNRESOLVED_SCOPE = "unresolved";

export type SupportChatContact = { name: string; email: string };

const NO_CONTACT: SupportChatContact = { name: "", email: "" };

const keyOf = (name: string, scope: string) => `${PREFIX}${name}.${scope}.${VERSION}`;

/** Storage may be closed or full; the chat works without it. */
function attempt<Result>(work: () => Result): Result | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}

type KeyStorage = Pick<Storage, "length" | "key" | "getItem" | "setItem" | "removeItem">;

/** Moves what an older version of the chat has kept to the names of a newer one, which keeps what it already has. */
export function migrateSupportChatStorageKeys(storage: KeyStorage, oldSuffix: string, newSuffix: string): void {
  const ending = `.${oldSuffix}`;
  const keys = Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? "");
  for (const key of keys) {
    const value = key.startsWith(PREFIX) && key.endsWith(ending) ? storage.getItem(key) : null;
    if (value === null) continue;
    const newKey = `${key.slice(0, -ending.length)}.${newSuffix}`;
    if (storage.getItem(newKey) === null) storage.setItem(newKey, value);
    storage.removeItem(key);
  }
}

/** Where a visitor can be reached, as he has told it in this window. */
export function readSupportChatContact(scope = UNRESOLVED_SCOPE): SupportChatContact {
  if (typeof window === "undefined") return NO_CONTACT;
  for (const key of LEGACY_LOCAL_KEYS) attempt(() => localStorage.removeItem(key));
  const stored = attempt((): unknown => {
    sessionStorage.removeItem(OLD_CONTACT_KEY);
    return JSON.parse(sessionStorage.getItem(keyOf("contact", scope)) ?? "null");
  });
  if (typeof stored !== "object" || stored === null) return NO_CONTACT;
  const { name, email } = stored as Record<string, unknown>;
  return { name: typeof name === "string" ? name : "", email: typeof email === "string" ? email : "" };
}

export function keepSupportChatContact({ name, email }: SupportChatContact, scope = UNRESOLVED_SCOPE): void {
  sessionStorage.setItem(keyOf("contact", scope), JSON.stringify({ name, email }));
}

/** What is being written to support. A prepared text counts as written only once it has been changed. */
export type SupportDraft = { text: string; prepared?: string };

export function readSupportDraft(scope: string): SupportDraft {
  const stored = attempt((): unknown => JSON.parse(sessionStorage.getItem(keyOf("draft", scope)) ?? "null"));
  const { text, prepared } = (stored ?? {}) as Partial<SupportDraft>;
  return { text: typeof text === "string" ? text : "", ...(typeof prepared === "string" && { prepared }) };
}

export function keepSupportDraft(scope: string, draft: SupportDraft): void {
  const key = keyOf("draft", scope);
  attempt(() => (draft.text ? sessionStorage.setItem(key, JSON.stringify(draft)) : sessionStorage.removeItem(key)));
}

/** Puts a text into the composer that opens next. */
export function stageSupportComposerDraft(
  text: string,
  scope = UNRESOLVED_SCOPE,
  { requireEditing = false }: { requireEditing?: boolean } = {},
): void {
  keepSupportDraft(scope, { text, ...(requireEditing && { prepared: text }) });
}

const ratedKey = (conversationId: string) => keyOf("rated", encodeURIComponent(conversationId));

/** Whether somebody was asked how the help was, and has answered or did not want to. */
export const isRatingHandled = (conversationId: string): boolean =>
  attempt(() => localStorage.getItem(ratedKey(conversationId))) === "true";

export const markRatingHandled = (conversationId: string): void =>
  void attempt(() => localStorage.setItem(ratedKey(conversationId), "true"));

// Nobody finds the texts and addresses of the last user.
registerSessionCache(() =>
  attempt(() => {
    for (const key of Object.keys(sessionStorage)) if (key.startsWith(PREFIX)) sessionStorage.removeItem(key);
  }),
);
