/*
 * Decides what switching one notification channel means for the marketing consent. The plan and
 * the preview start from the same snapshot: one lists the steps to send, the other builds the
 * settings to show meanwhile. A third function compares a snapshot with a single step to tell
 * whether it has taken effect. All of them are pure and leave the snapshot they get unchanged.
 */
import type {
  MarketingCategory,
  NotificationChannel,
  NotificationPreferencesSnapshot as Snapshot,
} from "#app/session/notification-preferences";

/** One switch of the table. */
export type PreferenceChange = { key: string; channel: NotificationChannel; enabled: boolean };

/**
 * A preference step carries no data of its own, as the change it belongs to is passed along with
 * it. A consent step names the category and the value to set.
 */
export type PreferenceStep =
  { kind: "preference" } | { kind: "consent"; category: MarketingCategory; optedIn: boolean };

type Preference = Snapshot["preferences"][number];

/**
 * Only these two categories need a consent; for others the result is undefined, which callers take
 * as "no consent involved".
 */
export const marketingCategoryOf = ({ category }: Pick<Preference, "category">): MarketingCategory | undefined =>
  category === "marketing" || category === "incentive" ? category : undefined;

/**
 * A category without an entry counts as not agreed to.
 */
export const isOptedIn = ({ marketingPreferences }: Snapshot, category: MarketingCategory): boolean =>
  marketingPreferences.some((entry) => entry.category === category && entry.optedIn);

/**
 * Whether a channel other than the given one is enabled. The given channel is left out because the
 * snapshot still holds its old value. An unknown preference gives false.
 */
const staysOn = (preference: Preference | undefined, channel: NotificationChannel): boolean =>
  preference?.channels.some((entry) => entry.channel !== channel && entry.enabled) ?? false;

/** What a change takes. Advertising needs the consent first, and the last channel takes the consent with it. */
export function planPreferenceChange(
  snapshot: Snapshot,
  { key, channel, enabled }: PreferenceChange,
): PreferenceStep[] {
  const preference = snapshot.preferences.find((entry) => entry.key === key);
  const category = preference && marketingCategoryOf(preference);
  const change: PreferenceStep = { kind: "preference" };
  // Also covers a key missing from the snapshot: the change is planned alone, without a consent.
  if (!category) return [change];
  if (enabled) {
    return isOptedIn(snapshot, category) ? [change] : [{ kind: "consent", category, optedIn: true }, change];
  }
  // Withdraws only a consent that was given. With push off and email on, switching email off plans
  // the change and then the withdrawal; with push on as well, only the change.
  const isLast = !staysOn(preference, channel) && isOptedIn(snapshot, category);
  return isLast ? [change, { kind: "consent", category, optedIn: false }] : [change];
}

/** Whether the platform has taken a step already. */
export const isStepDone = (snapshot: Snapshot, { key, channel, enabled }: PreferenceChange, step: PreferenceStep) =>
  step.kind === "consent"
    ? isOptedIn(snapshot, step.category) === step.optedIn
    : snapshot.preferences.some(
        (entry) =>
          entry.key === key && entry.channels.some((one) => one.channel === channel && one.enabled === enabled),
      );

/** How the settings will look when the platform has taken a change. */
export function withPreferenceChange(snapshot: Snapshot, { key, channel, enabled }: PreferenceChange): Snapshot {
  const preference = snapshot.preferences.find((entry) => entry.key === key);
  const category = preference && marketingCategoryOf(preference);
  // Matters only for a category with consent. Switching email off with push still on keeps it
  // true; with push off it becomes false.
  const optedIn = enabled || staysOn(preference, channel);
  // The category's old entry is taken out and a new one put at the end, so there are never two for
  // it, even if it had none before.
  const others = snapshot.marketingPreferences.filter((entry) => entry.category !== category);
  return {
    ...snapshot,
    preferences: snapshot.preferences.map((entry) =>
      entry.key === key
        ? {
            ...entry,
            channels: entry.channels.map((one) => (one.channel === channel ? { ...one, enabled } : one)),
          }
        : entry,
    ),
    marketingPreferences: category ? [...others, { category, optedIn }] : snapshot.marketingPreferences,
  };
}
