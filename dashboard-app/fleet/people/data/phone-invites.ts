/*
 * Speaks to the platform's endpoints for invitations by mobile number: create, list, resend and
 * cancel. Each call names a schema for its answer, and the exported types are derived from those
 * schemas, so a change to a schema changes what callers may read. Create also has a schema for its
 * request body.
 */
import * as z from "zod/mini";
import { DashboardApiError, encodePathSegment, requestDashboardJson } from "#app/runtime";

/**
 * The single source for the role type, the guard and the schema; a role added here is accepted by
 * all three.
 */
export const PHONE_INVITE_ROLES = ["admin", "fleet_manager", "fleet_dispatcher", "driver"] as const;
export type PhoneInviteRole = (typeof PHONE_INVITE_ROLES)[number];
export type PhoneInviteChannel = "sms" | "whatsapp";

/** Every other role is invited by e-mail only. */
export const isPhoneInvitableRole = (role: string): role is PhoneInviteRole =>
  PHONE_INVITE_ROLES.some((known) => known === role);

/**
 * A word outside this list is turned into "unknown" by the catch below, so one new state does not
 * make a whole list of invitations fail to parse.
 */
const DELIVERY_STATES = ["pending", "queued", "sent", "delivered", "failed", "unknown", "not_requested"] as const;

const roleSchema = z.enum(PHONE_INVITE_ROLES);
const channelSchema = z.enum(["sms", "whatsapp"]);
/** Providers invent new words for how a message fares. */
const deliveryState = z.catch(z.enum(DELIVERY_STATES), "unknown");
/**
 * An answer with success set to false does not match and is treated as malformed.
 */
const success = z.literal(true);

const inviteSchema = z.object({
  createdAt: z.string(),
  deliveryChannels: z.array(channelSchema),
  deliveryStatus: z.object({ sms: deliveryState, whatsapp: deliveryState }),
  expiresAt: z.string(),
  id: z.string(),
  /** The number as lists show it. */
  maskedPhone: z.string(),
  phoneNumber: z.nullish(z.string()),
  /** Sending again is refused before. */
  resendAvailableAt: z.nullable(z.string()),
  role: roleSchema,
  status: z.string(),
});

/**
 * Channels can be split between the two lists, and both may be empty as far as the schema goes.
 * Success alone therefore does not tell that a message was queued; look at queuedChannels.
 */
const resultSchema = z.object({
  failedChannels: z.array(channelSchema),
  queuedChannels: z.array(channelSchema),
  invite: inviteSchema,
  success,
});

/**
 * Strict, so a misspelt key is refused instead of dropped. The channels may be left out, but if
 * given there must be one or two; the phone is checked for length here, not for its form.
 */
const requestSchema = z.strictObject({
  channels: z.optional(z.array(channelSchema).check(z.minLength(1), z.maxLength(2))),
  language: z.optional(z.enum(["de", "en"])),
  phone: z.string().check(z.minLength(3), z.maxLength(32)),
  role: roleSchema,
  whatsappOptInAttested: z.optional(z.boolean()),
});

/** An invitation into the fleet that went to a mobile number. */
export type PhoneMembershipInvite = z.output<typeof inviteSchema>;
export type PhoneMembershipInviteRequest = z.input<typeof requestSchema>;
export type PhoneMembershipInviteResult = z.output<typeof resultSchema>;

const ROOT = "/api/fleet/phone-membership-invites";
/**
 * Resend and cancel append their verb to this path.
 */
const pathOf = (id: string) => `${ROOT}/${encodePathSegment(id, "phone invitation identifier")}`;

export function createPhoneMembershipInvite(body: PhoneMembershipInviteRequest): Promise<PhoneMembershipInviteResult> {
  return requestDashboardJson({ method: "POST", path: ROOT, body, requestSchema, responseSchema: resultSchema });
}

const listSchema = z.object({ invitations: z.array(inviteSchema), success });

export async function listPhoneMembershipInvites(signal?: AbortSignal): Promise<PhoneMembershipInvite[]> {
  // Asks for up to 100 invitations and follows no further pages.
  const path = `${ROOT}?limit=100&deliveryStatus=provider`;
  return (await requestDashboardJson({ method: "GET", path, responseSchema: listSchema, signal })).invitations;
}

/**
 * Needs no body, since the id in the path names the invitation, and answers in the same shape as a
 * create.
 */
export async function resendPhoneMembershipInvite(id: string): Promise<PhoneMembershipInviteResult> {
  return requestDashboardJson({ method: "POST", path: `${pathOf(id)}/resend`, responseSchema: resultSchema });
}

/**
 * Cancelling returns the id alone, not the whole invitation.
 */
const cancelledSchema = z.object({ id: z.string(), success });

export async function cancelPhoneMembershipInvite(id: string): Promise<{ id: string }> {
  return requestDashboardJson({ method: "POST", path: `${pathOf(id)}/cancel`, responseSchema: cancelledSchema });
}

/** The platform wants a pause before the same thing is done again. */
export const isRateLimitedError = (error: unknown): boolean =>
  error instanceof DashboardApiError && error.code === "rate_limited";
