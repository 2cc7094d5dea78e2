/*
 * Answers for notification preferences, marketing consents, contact points and the dismissal of
 * notices. Where a request names a user, reader first checks that it is the caller, and the
 * handler then works on records kept under that user's id. Contact points may belong to an
 * organization instead, and their owner is stored with them. A new address takes two calls: the
 * request stores a challenge and delivers its code, and the confirmation turns that challenge into
 * a contact point.
 */
import { randomInt, randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { HandlerContext, ServiceImpl } from "@connectrpc/connect";
import type { NotificationService } from "#sdk/gen/communications/v1/chat_services_pb";
import {
  ContactPointRole,
  type NotificationContactPoint,
  NotificationContactPointSchema,
  type NotificationPreference,
  NotificationPreferenceSchema,
} from "#sdk/gen/communications/v1/notifications_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerIn } from "../rpc/caller-context";
import { forbidden, invalid, notFound } from "../rpc/refusal";
import { usualPreferences } from "./usual-preferences";

/** Notices to users: what they want to hear of, and where they can be reached. */
export function notificationMethods(backend: Backend): Partial<ServiceImpl<typeof NotificationService>> {
  const { store, clock, deliver, accounts } = backend;

  /** Everyone reads and sets only his own. */
  function reader(
    context: HandlerContext,
    { organizationId, userId }: { organizationId: string; userId: string },
  ): Caller {
    // The caller must be known first, since the requested user is compared with him. An empty
    // userId stands for the caller himself.
    const caller = callerIn(context, organizationId);
    if (userId && userId !== caller.userId) throw forbidden("that is another person");
    return caller;
  }

  // The usual preferences of the organization type decide which entries exist and in which order.
  // An entry is stored when it is first asked for, under an id such as "u1/order.assigned"; from
  // then on the stored one wins, so later changes to the usual values do not reach it.
  function preferencesOf(caller: Caller): NotificationPreference[] {
    return usualPreferences(caller.organizationType).map((preference) => {
      const id = `${caller.userId}/${preference.key}`;
      const held = store.notificationPreferences.get(id);
      return (
        held ?? store.notificationPreferences.put(id, create(NotificationPreferenceSchema, preference), caller.userId)
      );
    });
  }

  /** Where a user is reached without having said so: the address and the number of his account. */
  function ownContacts(userId: string): NotificationContactPoint[] {
    const user = accounts.user.find(({ id }) => id === userId);
    const addresses = { email: user?.email, sms: user?.phoneNumber };
    // Only what the account holds becomes a contact point: with an e-mail address and no phone
    // number there is one entry, and for an unknown user there is none. Of a phone number the last
    // four characters are shown.
    return Object.entries(addresses).flatMap(([channel, address]) =>
      address
        ? create(NotificationContactPointSchema, {
            id: `${userId}/${channel}`,
            channel,
            maskedAddress: channel === "email" ? maskAddress(String(address)) : String(address).slice(-4),
            purpose: ContactPointRole.PRIMARY,
            verified: true,
            optedIn: true,
            source: "account",
          })
        : [],
    );
  }

  // Consent has to be given expressly: a category for which nothing is stored reads as not opted
  // in.
  const marketingOf = (userId: string) =>
    ["marketing", "incentive"].map((category) => ({
      category,
      optedIn: store.values.get(`consent/${userId}/${category}`) === true,
    }));

  return {
    getSupportHotlineSettings: () => ({
      settings: {
        enabled: true,
        phoneNumber: "+4922155509000",
        displayPhoneNumber: "0221 555 090 00",
        serviceHoursDe: "Mo–Fr 7–19 Uhr",
        serviceHoursEn: "Mon–Fri, 7 am to 7 pm",
        shortInfoDe: "Wir helfen Ihnen auf Deutsch und Englisch.",
        shortInfoEn: "We help you in German and English.",
      },
    }),

    getWhatsAppDeliverySettings: () => ({ settings: { enabled: true } }),

    dismissNotification: (request, context) => {
      const caller = reader(context, request);
      const notification = store.notifications.get(request.notificationId);
      // Someone else's notice gets the same answer as an unknown id, so the reply does not reveal
      // that it exists.
      if (!notification || store.notifications.ownerOf(notification.id) !== caller.userId) throw notFound("notice");
      // Taking the dismissal back clears the time, which puts the notice into the usual inbox list
      // again. Its unread state is not touched either way.
      notification.dismissedAt = request.dismissed ? timestampFromDate(clock.now()) : undefined;
      return { notification };
    },

    listNotificationPreferences: (request, context) => ({ preferences: preferencesOf(reader(context, request)) }),

    updateNotificationPreferences: (request, context) => {
      const caller = reader(context, request);
      const preferences = preferencesOf(caller);
      for (const { key, channel, enabled } of request.updates) {
        const preference = preferences.find((entry) => entry.key === key);
        if (!preference) throw invalid(`unknown preference ${key}`);
        for (const entry of preference.channels) {
          // An update that names no channel applies to each channel of the preference.
          if (channel && entry.channel !== channel) continue;
          // Switching off needs the permission of both the preference and the channel; switching
          // on is possible for either.
          if (!enabled && !(preference.canDisable && entry.canDisable)) throw invalid(`${key} is always sent`);
          entry.enabled = enabled;
        }
      }
      return { preferences };
    },

    listNotificationMarketingPreferences: (request, context) => ({
      preferences: marketingOf(reader(context, request).userId),
    }),

    updateNotificationMarketingPreferences: (request, context) => {
      const { userId } = reader(context, request);
      // The key has to stay the same as the one marketingOf reads, or a saved consent would read
      // as refused.
      for (const { category, optedIn } of request.updates) store.values.set(`consent/${userId}/${category}`, optedIn);
      return { preferences: marketingOf(userId) };
    },

    listNotificationContactPoints: (request, context) => {
      // With a userId the list is that of the person, without one that of the organization. Both
      // live in the same store and are told apart by owner.
      const owner = request.userId
        ? reader(context, request).userId
        : callerIn(context, request.organizationId).organizationId;
      // Contacts from the account are built for each request and come before the stored ones; an
      // organization has none. A channel or purpose that is not set in the request matches every
      // point.
      const contactPoints = [...(request.userId ? ownContacts(owner) : []), ...store.contactPoints.list(owner)].filter(
        (point) =>
          (!request.channel || point.channel === request.channel) &&
          (!request.purpose || point.purpose === request.purpose) &&
          (request.includeRevoked || !point.revokedAt),
      );
      return { contactPoints };
    },

    revokeNotificationContactPoint: ({ id }, context) => {
      const caller = callerIn(context);
      const contactPoint = store.contactPoints.get(id);
      const owner = store.contactPoints.ownerOf(id) ?? "";
      // The caller may revoke his own contact points and those of his organization.
      if (!contactPoint || ![caller.userId, caller.organizationId].includes(owner)) throw notFound("address");
      // The entry is marked, not deleted, so a list with includeRevoked can still show it.
      contactPoint.revokedAt = timestampFromDate(clock.now());
      return { contactPoint };
    },

    requestNotificationContactPointVerification: (request, context) => {
      const caller = callerIn(context, request.organizationId);
      const challengeId = randomUUID();
      // The upper bound is exclusive, so the code runs from 100000 to 999999 and has six digits
      // without a leading zero.
      const code = String(randomInt(100_000, 1_000_000));
      const { address, purpose } = request;
      // The owner is settled here and kept in the challenge, because the confirmation reads no
      // caller and takes the owner from there.
      const owner = request.userId ? caller.userId : caller.organizationId;
      store.values.set(`contact-code/${challengeId}`, { code, address, purpose, owner });
      deliver({ to: address, kind: "email", subject: "Verification code", text: code });
      return { challengeId, maskedAddress: maskAddress(address) };
    },

    confirmNotificationContactPointVerification: ({ challengeId, code }) => {
      const challenge = store.values.get(`contact-code/${challengeId}`) as Record<string, string | number> | undefined;
      if (!challenge || challenge.code !== code) throw invalid("the code is wrong");
      // A challenge is used up by its first success, so one code cannot create two contact points.
      store.values.delete(`contact-code/${challengeId}`);
      const contactPoint = create(NotificationContactPointSchema, {
        id: randomUUID(),
        channel: "email",
        maskedAddress: maskAddress(String(challenge.address)),
        purpose: Number(challenge.purpose),
        verified: true,
        optedIn: true,
        source: "dashboard",
      });
      return { contactPoint: store.contactPoints.put(contactPoint.id, contactPoint, String(challenge.owner)) };
    },

    // This handler and the three after it read no request and change no state.
    registerUserPushToken: () => ({ success: true }),
    revokeUserPushToken: () => ({}),
    revokeDevicePushTokens: () => ({}),
    recordNotificationEngagementEvent: () => ({}),
  };
}

const maskAddress = (address: string) => address.replace(/^(.)[^@]*/, "$1•••");
