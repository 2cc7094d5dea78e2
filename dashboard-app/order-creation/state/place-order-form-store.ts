/*
 * Keeps the forms users are filling in, in memory by scope key, and persists them. Stored forms of
 * any version are read into the current shape, and a form that is set has its pickup day moved to
 * noon first. The store does not load by itself: followSession registers it to be loaded and
 * cleared with the session. Forms changed in another tab are merged in scope by scope.
 */
import { create } from "zustand";
import { persist } from "zustand/middleware";
import { dateKeyToLocalNoon, isRecord, localDateKey, migratePersistedScopeEntries, platformDate } from "#app/runtime";
import { emptyPlaceOrderExtras } from "../rules/place-order-extras";
import type { PlaceOrderForm } from "../rules/place-order-form";
import { defaultGoodsProfile, normalizeGoodsProfile } from "../rules/shipment-items";
import {
  type DraftStore,
  followOtherTabs,
  followSession,
  keptDrafts,
  sessionDraftOptions,
  withoutDraft,
} from "./session-drafts";

export const ANONYMOUS_PLACE_ORDER_KEY = "__anonymous_place_order__";

const VERSION = 8;

/** A form without stops, for screens that fill in all of it. */
export const DEFAULT_PLACE_ORDER_FORM: Readonly<PlaceOrderForm> = Object.freeze({
  stops: [],
  selectedVehicle: null,
  goodsProfile: defaultGoodsProfile(),
  scheduledDate: platformDate().toISOString(),
  selectedTime: "",
  extras: emptyPlaceOrderExtras(),
});

type StoredForms = { forms: Record<string, PlaceOrderForm> };

type PlaceOrderFormState = StoredForms & {
  setFormForUser(key: string, form: PlaceOrderForm): void;
  getFormForUser(key: string): PlaceOrderForm | null;
  clearFormForUser(key: string): void;
};

/** Reads the forms of any version. */
export function migratePlaceOrderFormStore(stored: unknown, version: number): StoredForms {
  if (!isRecord(stored)) return { forms: {} };
  // A copy, so that adding the single form below leaves the caller's object alone.
  const forms: Record<string, unknown> = isRecord(stored.forms) ? { ...stored.forms } : {};
  if (version < VERSION) {
    // A `legacyForm` of null counts as emptied, and `form` is then not looked at.
    const single = "legacyForm" in stored ? stored.legacyForm : stored.form;
    if (single) forms[ANONYMOUS_PLACE_ORDER_KEY] = single;
  }
  // Entries that are no records are dropped; one broken form does not cost the others.
  const current = Object.entries(migratePersistedScopeEntries(forms, ANONYMOUS_PLACE_ORDER_KEY)).flatMap(
    ([key, form]) => (isRecord(form) ? [[key, readForm(form)]] : []),
  );
  return { forms: Object.fromEntries(current) };
}

/**
 * The first two fields are named only to leave them out of the form.
 */
function readForm({ transportChoiceMode, vehicleSelectionSource, ...form }: Record<string, unknown>): PlaceOrderForm {
  const goodsProfile = normalizeGoodsProfile(form.goodsProfile);
  // Defaults come first, so { selectedVehicle: "van" } gains empty stops and extras but keeps its
  // van. The normalized goods profile comes last, to replace the stored one.
  return { ...DEFAULT_PLACE_ORDER_FORM, ...form, goodsProfile } as PlaceOrderForm;
}

/** Keeps the pickup day as its noon: midnight lies on the day before for a computer further west. */
function atNoon(form: PlaceOrderForm): PlaceOrderForm {
  // Two hours ahead of UTC, midnight on 29 March is 22:00 UTC on the 28th, which a computer on UTC
  // would show as the 28th. Noon is 10:00 UTC on the 29th.
  const date = new Date(form.scheduledDate);
  // An unreadable date stays as entered, since toISOString would throw on it.
  if (Number.isNaN(date.getTime())) return form;
  return { ...form, scheduledDate: dateKeyToLocalNoon(localDateKey(date)).toISOString() };
}

/** What users have entered and not yet sent, one form for each user in each organization. */
export const usePlaceOrderFormStore = create<PlaceOrderFormState>()(
  persist(
    (set, get): PlaceOrderFormState => ({
      forms: {},
      setFormForUser: (key, form) => set(({ forms }) => ({ forms: { ...forms, [key]: atNoon(form) } })),
      getFormForUser: (key) => get().forms[key] ?? null,
      clearFormForUser: (key) => set(({ forms }) => ({ forms: withoutDraft(forms, key) })),
    }),
    sessionDraftOptions<PlaceOrderFormState, StoredForms>({
      name: "place-order-form",
      version: VERSION,
      // A function, because the constant is not assigned until `create` returns.
      store: (): DraftStore => usePlaceOrderFormStore,
      select: ({ forms }) => ({ forms }),
      read: migratePlaceOrderFormStore,
      // A form begun before loading finished wins over the stored one with the same key.
      merge: (stored, state) => ({ ...state, forms: { ...stored.forms, ...state.forms } }),
    }),
  ),
);

// Forms whose key is not kept leave the memory when the session ends.
followSession(usePlaceOrderFormStore, (isKept) =>
  usePlaceOrderFormStore.setState(({ forms }) => ({ forms: keptDrafts(forms, isKept) })),
);

// `changed` holds only the scopes that differ, so a form typed here under another key is not
// touched.
followOtherTabs<PlaceOrderForm>(usePlaceOrderFormStore, { field: "forms" }, (changed) =>
  usePlaceOrderFormStore.setState(({ forms }) => ({ forms: { ...forms, ...changed } })),
);
