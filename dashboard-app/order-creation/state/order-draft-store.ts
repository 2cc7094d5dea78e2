/*
 * Keeps order drafts in memory by scope key and persists them, together with links to placed
 * orders that have not opened yet. Stored data passes through the migration before it is merged
 * into the state, and both setters look after the create intent id, so a draft keeps one id
 * through its edits. The store does not load by itself: followSession registers it to be loaded
 * and cleared with the session. Changes from other tabs are merged in scope by scope.
 */
import { create } from "zustand";
import { persist } from "zustand/middleware";
import { isRecord, migratePersistedScopeEntries } from "#app/runtime";
import { ensureCreateOrderIntentId, requireCreateOrderIntentId } from "../rules/create-order-intent";
import { cleanDriverNotes } from "../rules/driver-notes";
import { draftBillingMode, type OrderDraft, type PaymentMethod } from "../rules/order-draft";
import {
  type DraftStore,
  followOtherTabs,
  followSession,
  keptDrafts,
  sessionDraftOptions,
  withoutDraft,
} from "./session-drafts";

export const ANONYMOUS_ORDER_DRAFT_KEY = "__anonymous_order_draft__";

const VERSION = 10;

/** Money and weights are big integers, which JSON does not know. */
export const orderDraftJsonOptions = {
  // JSON.stringify throws on a bigint, so 5n is written as {"$bigint":"5"}.
  replacer: (_key: string, value: unknown) => (typeof value === "bigint" ? { $bigint: String(value) } : value),
  reviver: (_key: string, value: unknown) => {
    // Only a record whose single key is $bigint is turned back; { $bigint: "1", more: true } is
    // ordinary data and stays as it is.
    if (!isRecord(value) || typeof value.$bigint !== "string" || Object.keys(value).length !== 1) return value;
    return BigInt(value.$bigint);
  },
};

type StoredDrafts = {
  drafts: Record<string, OrderDraft>;
  /** Where a placed order opens, until it does: a window that ends on the way there has to speak of it at its next start. */
  unopened?: Record<string, string>;
};

type OrderDraftState = StoredDrafts & {
  setDraftForUser(key: string, draft: OrderDraft): void;
  getDraftForUser(key: string): OrderDraft | null;
  /** Changes fields of a draft that exists. Only a caller that names a new intent changes that. */
  updateDraftForUser(key: string, patch: Partial<OrderDraft>): void;
  /** Names where the order opens when it was placed. */
  clearDraftForUser(key: string, orderHref?: string): void;
  noteOrderOpened(key: string): void;
};

/** Reads the drafts of any version. */
export function migrateOrderDraftStore(stored: unknown, version: number): StoredDrafts {
  if (!isRecord(stored)) return { drafts: {} };
  // A copy, because the single draft is added to it below and the caller's object must not change.
  const drafts: Record<string, unknown> = isRecord(stored.drafts) ? { ...stored.drafts } : {};
  if (version < VERSION) {
    // The key's presence decides, not its value: { legacyDraft: null, draft } says that the draft
    // was emptied, so the one in `draft` must not come back.
    const single = "legacyDraft" in stored ? stored.legacyDraft : stored.draft;
    if (single) drafts[ANONYMOUS_ORDER_DRAFT_KEY] = single;
  }
  const current = Object.entries(migratePersistedScopeEntries(drafts, ANONYMOUS_ORDER_DRAFT_KEY)).flatMap(
    ([key, draft]) => {
      if (!isRecord(draft)) return [];
      // Drafts of the current version keep their fields as stored. The intent id is still checked
      // for them, since sending depends on it.
      const read = version < VERSION ? readOlderDraft(draft) : draft;
      return [[key, { ...read, createIntentId: ensureCreateOrderIntentId(draft.createIntentId) }]];
    },
  );
  const unopened = Object.entries(isRecord(stored.unopened) ? stored.unopened : {}).filter(
    (entry): entry is [string, string] => typeof entry[1] === "string",
  );
  // An empty `unopened` is left out altogether: the merge spreads this result over the state, and
  // an empty record would wipe links noted before loading.
  return {
    drafts: Object.fromEntries(current),
    ...(unopened.length > 0 && { unopened: Object.fromEntries(unopened) }),
  };
}

const textOf = (value: unknown) => (typeof value === "string" ? value : "");

/**
 * Looked up in lower case, so "Card" becomes "stripe". A name that is not listed ends as "cash".
 */
const paymentMethods = new Map<string, PaymentMethod>([
  ["ledger", "ledger"],
  ["wallet", "ledger"],
  ...["stripe", "card", "bank", "flex", "voucher", "installments"].map((name) => [name, "stripe"] as const),
]);

/**
 * The three attachment fields are named here only to drop them from the draft.
 */
function readOlderDraft({
  internalDocumentAttachmentUploadIds,
  internalDocumentAttachmentUploadExpiresAt,
  internalDeliveryNoteAttachmentFileName,
  ...draft
}: Record<string, unknown>): Record<string, unknown> {
  // Has to come first, as the billing mode is worked out from it: a stored "wallet" becomes
  // "ledger" here and keeps "wallet" as its billing mode.
  const paymentMethod = paymentMethods.get(textOf(draft.paymentMethod).toLowerCase()) ?? "cash";
  const booker = isRecord(draft.bookerContact) ? draft.bookerContact : undefined;
  // A booker contact wins as a whole over the older `contact`; the two are not mixed field by
  // field. Details are read from the booker only.
  const contact = booker ?? (isRecord(draft.contact) ? draft.contact : {});
  return {
    ...draft,
    vehicleTypeId: [draft.vehicleTypeId, draft.vehicleType].find((id) => typeof id === "string") ?? null,
    paymentMethod,
    billingMode: draftBillingMode(draft.billingMode, paymentMethod),
    promoCode: textOf(draft.promoCode),
    expenseCode: textOf(draft.expenseCode),
    projectCode: textOf(draft.projectCode),
    expenseMemo: textOf(draft.expenseMemo),
    driverNotes: cleanDriverNotes(textOf(draft.driverNotes)),
    bookerContact: { name: textOf(contact.name), phone: textOf(contact.phone), details: textOf(booker?.details) },
  };
}

/** The orders that are about to be sent, one for each user in each organization. */
export const useOrderDraftStore = create<OrderDraftState>()(
  persist(
    (set, get): OrderDraftState => ({
      drafts: {},
      // Replaces the whole draft under the key, unlike the update below, and gives it an intent id
      // if it has no usable one.
      setDraftForUser: (key, draft) => {
        const createIntentId = ensureCreateOrderIntentId(draft.createIntentId);
        set(({ drafts }) => ({ drafts: { ...drafts, [key]: { ...draft, createIntentId } } }));
      },
      getDraftForUser: (key) => get().drafts[key] ?? null,
      updateDraftForUser: (key, patch) => {
        const draft = get().drafts[key];
        // A late patch must not bring back a draft that has been cleared.
        if (!draft) return;
        // An unusable id throws before `set`, so nothing else in the patch is applied either. The
        // id is also spread last: a patch with `createIntentId: undefined` would otherwise erase
        // the one the draft has.
        const createIntentId =
          patch.createIntentId === undefined ? draft.createIntentId : requireCreateOrderIntentId(patch.createIntentId);
        set(({ drafts }) => ({ drafts: { ...drafts, [key]: { ...draft, ...patch, createIntentId } } }));
      },
      // Both changes go into one `set`, so no stored state lacks the draft and the link at once.
      // Without a link, `unopened` stays untouched.
      clearDraftForUser: (key, orderHref) =>
        set(({ drafts, unopened }) => ({
          drafts: withoutDraft(drafts, key),
          ...(orderHref && { unopened: { ...unopened, [key]: orderHref } }),
        })),
      noteOrderOpened: (key) => set(({ unopened = {} }) => ({ unopened: withoutDraft(unopened, key) })),
    }),
    sessionDraftOptions<OrderDraftState, StoredDrafts>({
      name: "order-draft-storage",
      version: VERSION,
      json: orderDraftJsonOptions,
      // A function, because the constant has no value yet while `create` is still running.
      store: (): DraftStore => useOrderDraftStore,
      select: ({ drafts, unopened }) => ({ drafts, unopened }),
      read: migrateOrderDraftStore,
      // For the same key the draft in memory wins: it began before loading finished and is newer.
      // Stored links replace those in memory as a whole.
      merge: (stored, state) => ({ ...state, ...stored, drafts: { ...stored.drafts, ...state.drafts } }),
    }),
  ),
);

followSession(useOrderDraftStore, (isKept) =>
  useOrderDraftStore.setState(({ drafts, unopened = {} }) => ({
    drafts: keptDrafts(drafts, isKept),
    unopened: keptDrafts(unopened, isKept),
  })),
);

// Only the changed scopes arrive here, so drafts under other keys stay. The JSON rules are passed
// so that big integers arrive as such.
followOtherTabs<OrderDraft>(useOrderDraftStore, { field: "drafts", json: orderDraftJsonOptions }, (changed) =>
  useOrderDraftStore.setState(({ drafts }) => ({ drafts: { ...drafts, ...changed } })),
);
