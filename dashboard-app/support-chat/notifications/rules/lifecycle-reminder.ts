/*
 * Reads an untyped payload as a reminder and decides which action it may ask for. Checks run from
 * the kind over the keys to the action and its programme, and the first failure yields null. A
 * second step narrows the action to what one surface can offer. The action lists feed both the
 * type and the permission tables, so a new action starts in its group's list.
 */
import { parseRebookingReference, type RebookingReference } from "#app/orders";
import { type NotificationSurface, payloadOf } from "./inbox-notification";

const DRIVER_ACTIONS = [
  "driver.continue_application",
  "driver.resolve_changes",
  "driver.finish_identity_check",
  "driver.setup_payouts",
  "driver.go_online",
  "driver.application_help",
  "driver.first_order_help",
] as const;
const FLEET_ACTIONS = [
  "fleet.invite_driver",
  "fleet.review_invitation",
  "fleet.setup_billing",
  "fleet.review_volume",
  "fleet.setup_payouts",
  "fleet.create_order",
  "fleet.use_platform",
  "fleet.review_verification",
  "fleet.first_orders_help",
  "fleet.invite_team_help",
] as const;
const CUSTOMER_ACTIONS = [
  "customer.complete_profile",
  "customer.review_google",
  "customer.view_referrals",
  "customer.view_rewards",
  "customer.welcome_terms",
  "customer.book_welcome",
  "customer.book",
  "customer.rebook",
] as const;
const SUPPORT_ACTIONS = ["support.contact", "support.book_call"] as const;

/** What the platform's reminders can ask of a user. */
export const LIFECYCLE_ACTION_KEYS = [
  ...DRIVER_ACTIONS,
  ...FLEET_ACTIONS,
  ...CUSTOMER_ACTIONS,
  ...SUPPORT_ACTIONS,
] as const;

export type LifecycleActionKey = (typeof LIFECYCLE_ACTION_KEYS)[number];

/** Programmes that may only ask for some things; all others may ask for anything. */
export const LIFECYCLE_PROGRAM_ACTIONS: Readonly<Record<string, readonly LifecycleActionKey[]>> = {
  "customer.rebooking": ["customer.rebook", "customer.book"],
  "customer.welcome": ["customer.welcome_terms", "customer.book_welcome", "customer.complete_profile"],
  "driver.onboarding": [...DRIVER_ACTIONS, ...SUPPORT_ACTIONS],
  "fleet.onboarding": [...FLEET_ACTIONS, ...SUPPORT_ACTIONS],
};

/**
 * Every surface needs an entry, or the record does not compile. The dashboard accepts all actions;
 * `admin` has an empty list and so gets none.
 */
export const SURFACE_LIFECYCLE_ACTIONS: Readonly<Record<NotificationSurface, readonly LifecycleActionKey[]>> = {
  dashboard: LIFECYCLE_ACTION_KEYS,
  driver_mobile: [...DRIVER_ACTIONS, ...SUPPORT_ACTIONS],
  customer_mobile: [...CUSTOMER_ACTIONS, ...SUPPORT_ACTIONS],
  admin: [],
};

export type LifecycleReminder = {
  kind: "lifecycle.reminder";
  programKey: string;
  stepKey: string;
  actionKey: LifecycleActionKey;
  /**
   * Present only when the action is "customer.rebook".
   */
  rebooking?: RebookingReference;
};

/**
 * Takes two to eight lowercase parts joined by a dot, underscore or hyphen: "fleet.first_steps"
 * has three and passes, "fleet" alone fails.
 */
const PROGRAM_KEY = /^[a-z][a-z0-9]*(?:[._-][a-z0-9]+){1,7}$/;
/**
 * Allows 1 to 128 characters and, unlike the programme key, a leading digit and a single part.
 */
const STEP_KEY = /^[a-z0-9][a-z0-9_.-]{0,127}$/;
const MAX_PROGRAM_KEY = 100;

/** A reminder that somebody should do something; nothing when the payload is none, or not a whole one. */
export function lifecycleReminderOf(value: unknown): LifecycleReminder | null {
  const payload = payloadOf(value);
  if (payload?.kind !== "lifecycle.reminder") return null;
  const { programKey, stepKey } = payload;
  if (typeof programKey !== "string" || programKey.length > MAX_PROGRAM_KEY || !PROGRAM_KEY.test(programKey))
    return null;
  if (typeof stepKey !== "string" || !STEP_KEY.test(stepKey)) return null;
  // Returns the entry from the list instead of the payload's value, which gives it the narrow
  // type. An unknown action becomes undefined and is refused below.
  const actionKey = LIFECYCLE_ACTION_KEYS.find((key) => key === payload.actionKey);
  // Undefined means the programme has no restriction. "fleet.first_steps" is not in the table and
  // may use any known action, while "customer.rebooking" with "fleet.invite_driver" gives null.
  const allowed = Object.hasOwn(LIFECYCLE_PROGRAM_ACTIONS, programKey)
    ? LIFECYCLE_PROGRAM_ACTIONS[programKey]
    : undefined;
  if (!actionKey || (allowed && !allowed.includes(actionKey))) return null;
  const reminder = { kind: payload.kind, programKey, stepKey, actionKey } as const;
  if (actionKey !== "customer.rebook") return reminder;
  // Rebooking makes no sense without its order, so an unreadable reference discards the whole
  // reminder instead of returning it without one.
  const rebooking = parseRebookingReference(payload);
  return rebooking ? { ...reminder, rebooking } : null;
}

/**
 * Gives null both for an invalid reminder and for a valid one the surface can't serve:
 * "fleet.invite_driver" passes on `dashboard` but not on `driver_mobile`.
 */
export function lifecycleActionKeyOf(payload: unknown, surface: NotificationSurface): LifecycleActionKey | null {
  const actionKey = lifecycleReminderOf(payload)?.actionKey;
  return actionKey && SURFACE_LIFECYCLE_ACTIONS[surface].includes(actionKey) ? actionKey : null;
}
