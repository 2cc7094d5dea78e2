/*
 * Reads and changes a user's notification settings through the notification service. Loading joins
 * three answers into one snapshot, which keeps only the channels and categories listed here. The
 * writing functions return no new state, so a caller that needs it has to load again. Every call
 * carries the scope of organization and user.
 */
import { type Client, createClient } from "@connectrpc/connect";
import { communicationsTransport } from "#app/runtime";
import { NotificationService } from "#sdk/gen/communications/v1/chat_services_pb";
import {
  ContactPointRole,
  type NotificationContactPoint,
  type NotificationMarketingPreference,
  type NotificationPreference,
} from "#sdk/gen/communications/v1/notifications_pb";

/**
 * These lists give both the types and the filters at run time, so a new entry widens the two
 * together.
 */
const CHANNELS = ["push", "email", "sms", "whatsapp"] as const;
const CONTACT_CHANNELS = ["email", "sms", "whatsapp"] as const;
const MARKETING_CATEGORIES = ["marketing", "incentive"] as const;
const SURFACE = "dashboard";

export type NotificationChannel = (typeof CHANNELS)[number];
export type MarketingCategory = (typeof MARKETING_CATEGORIES)[number];

/** What somebody wants to hear of, and how he can be reached. */
export type NotificationPreferencesSnapshot = {
  preferences: {
    key: string;
    category: string;
    canDisable: boolean;
    channels: { channel: NotificationChannel; enabled: boolean; canDisable: boolean }[];
  }[];
  marketingPreferences: { category: MarketingCategory; optedIn: boolean }[];
  /**
   * Push is absent, as eligibility is worked out from contact points for these three channels
   * only.
   */
  eligibleContactChannels: Record<(typeof CONTACT_CHANNELS)[number], boolean>;
};

type Scope = { organizationId: string; userId: string };

const service: Client<typeof NotificationService> = createClient(NotificationService, communicationsTransport);

export function normaliseNotificationPreferences(
  preferences: readonly NotificationPreference[],
  marketingPreferences: readonly NotificationMarketingPreference[],
  contactPoints: readonly NotificationContactPoint[],
): NotificationPreferencesSnapshot {
  // One fitting contact point is enough, and without any the answer is false. A verified phone
  // number without consent does not count, while a verified email address does.
  const isEligible = (wanted: string) =>
    contactPoints.some(
      // The law asks for a consent before phones are written to.
      ({ channel, verified, optedIn }) => channel === wanted && verified && (channel === "email" || optedIn),
    );
  return {
    preferences: preferences.map(({ key, category, canDisable, channels }) => ({
      key,
      category,
      canDisable,
      channels: channels.flatMap((entry) => {
        // Finding the entry in the list, rather than testing for it, gives the narrow type. An
        // unknown channel becomes an empty list and vanishes, but its preference stays, even with
        // no channels left.
        const channel = CHANNELS.find((known) => known === entry.channel);
        return channel ? { channel, enabled: entry.enabled, canDisable: entry.canDisable } : [];
      }),
    })),
    marketingPreferences: marketingPreferences.flatMap((entry) => {
      // Here an unknown category drops the whole entry.
      const category = MARKETING_CATEGORIES.find((known) => known === entry.category);
      return category ? { category, optedIn: entry.optedIn } : [];
    }),
    eligibleContactChannels: {
      email: isEligible("email"),
      sms: isEligible("sms"),
      whatsapp: isEligible("whatsapp"),
    },
  };
}

export async function loadNotificationPreferences(scope: Scope, signal?: AbortSignal) {
  // The three requests run side by side and share the signal. If one fails, the whole load fails,
  // so no half-filled snapshot is returned.
  const [{ preferences }, marketing, { contactPoints }] = await Promise.all([
    service.listNotificationPreferences({ ...scope, surface: SURFACE }, { signal }),
    service.listNotificationMarketingPreferences(scope, { signal }),
    service.listNotificationContactPoints({ ...scope, purpose: ContactPointRole.PRIMARY }, { signal }),
  ]);
  return normaliseNotificationPreferences(preferences, marketing.preferences, contactPoints);
}

export async function updateNotificationPreference(
  scope: Scope,
  update: { key: string; channel: NotificationChannel; enabled: boolean },
): Promise<void> {
  // Names the same surface as the load, and sends the single change as a list of one.
  await service.updateNotificationPreferences({ ...scope, surface: SURFACE, updates: [update] });
}

export async function updateMarketingConsent(
  scope: Scope,
  update: { category: MarketingCategory; optedIn: boolean },
): Promise<void> {
  // Tells the service where the consent was given, instead of naming the surface.
  await service.updateNotificationMarketingPreferences({ ...scope, source: "dashboard_settings", updates: [update] });
}

/** Lets the platform send notices to this browser. */
export async function registerWebPushToken(scope: Scope, token: string): Promise<void> {
  // Describes the device from the browser's own globals, so this can run only in a browser.
  const { success } = await service.registerUserPushToken({
    ...scope,
    token,
    provider: "fcm",
    platform: "web",
    appId: "dashboard-web",
    deviceModel: navigator.userAgent,
    deviceOsVersion: navigator.platform,
    locale: navigator.language,
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  });
  // The service can answer without an error and still report no success; throwing lets callers
  // treat both alike.
  if (!success) throw new Error("Dashboard web push token registration failed");
}

/**
 * Needs the token itself, not just the user. Unlike registering, it fails only when the call
 * fails.
 */
export async function revokeWebPushToken(scope: Scope, token: string): Promise<void> {
  await service.revokeUserPushToken({ ...scope, token });
}
