/*
 * Lets a fleet invite people by mobile number, list those invitations, send them again and cancel
 * them. Invitations lie in the shared key-value store under one prefix and are found by scanning
 * it. Both the first sending and a resend end in send, which starts the waiting time, stores the
 * invitation and hands out one message per channel. Resend and cancel first go through findInvite,
 * which ties the invitation to the caller's fleet. Answers pass through describe, which holds back
 * the code.
 */
import { randomBytes, randomUUID } from "node:crypto";
import { z } from "zod";
import { canGrantFleetRole } from "#auth-config";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { joinAddress } from "./join-link";
import { forbidden, memberWith, notFound, RestRefusal, type RestRoute, route, routeWithBody } from "./rest-route";

const DAY_MS = 86_400_000;
/**
 * One minute, counted from the latest sending.
 */
const RESEND_AFTER_MS = 60_000;
/**
 * Listing recognises invitations by this prefix alone, so other values in the store must not begin
 * with it.
 */
const KEY = "phone-invite/";

const channel = z.enum(["sms", "whatsapp"]);
type Channel = z.infer<typeof channel>;

/**
 * Unknown fields are refused. Owner is missing from the roles, so nobody can be invited as one.
 */
const inviteBody = z.strictObject({
  channels: z.array(channel).min(1).max(2).optional(),
  language: z.enum(["de", "en"]).optional(),
  phone: z.string().min(3).max(32),
  role: z.enum(["admin", "fleet_manager", "fleet_dispatcher", "driver"]),
  whatsappOptInAttested: z.boolean().optional(),
});

/** An invitation into a fleet that went to a mobile number. */
export type PhoneInvite = {
  id: string;
  /** Stands in the link alone: whoever knows it got the message. */
  code: string;
  organizationId: string;
  phoneNumber: string;
  role: string;
  status: "pending" | "accepted" | "rejected" | "cancelled";
  /** Whom it has let in: his account may name another number, or none. */
  acceptedBy?: string;
  language: "de" | "en";
  deliveryChannels: Channel[];
  createdAt: string;
  expiresAt: string;
  resendAvailableAt: string;
};

export const listPhoneInvites = ({ store }: Pick<Backend, "store">): PhoneInvite[] =>
  [...store.values].flatMap(([key, value]) => (key.startsWith(KEY) ? (value as PhoneInvite) : []));

/** Inviting people by their mobile number. */
export function phoneInviteRoutes(backend: Backend): RestRoute[] {
  const { store, clock, deliver, origin } = backend;
  // With 0 this is the present time. toISOString has a fixed width and is in UTC, so two such
  // texts compare in the order of time.
  const after = (ms: number) => new Date(clock.now().getTime() + ms).toISOString();

  function send(invite: PhoneInvite, { organizationName }: Caller) {
    // Set before storing, so that the saved invitation carries the new waiting time; it replaces
    // the after(0) with which a new invitation is built.
    invite.resendAvailableAt = after(RESEND_AFTER_MS);
    store.values.set(KEY + invite.id, invite);
    const subject = { de: `${organizationName} lädt Sie ein`, en: `${organizationName} invites you` }[invite.language];
    const text = joinAddress(origin, invite.language, invite.code);
    // Two channels mean two deliveries to the same number, with the same link.
    for (const _channel of invite.deliveryChannels) deliver({ to: invite.phoneNumber, kind: "phone", subject, text });
    return { invite: describe(invite), queuedChannels: invite.deliveryChannels, failedChannels: [], success: true };
  }

  const findInvite = ({ organizationId }: Caller, id = "") => {
    const invite = store.values.get(KEY + id) as PhoneInvite | undefined;
    // An unknown id, another fleet's invitation and one that is no longer pending get the same
    // answer, so a caller cannot tell which it was.
    if (invite?.organizationId !== organizationId || invite.status !== "pending") throw notFound("invitation");
    return invite;
  };

  return [
    route("GET", "/api/fleet/phone-membership-invites", (request) => {
      const { organizationId } = memberWith(request, "fleetControl");
      const sent = listPhoneInvites(backend).filter((invite) => invite.organizationId === organizationId);
      return { invitations: sent.map(describe), success: true };
    }),

    routeWithBody("POST", "/api/fleet/phone-membership-invites", inviteBody, (request) => {
      const caller = memberWith(request, "fleetControl");
      // Without a language the invitation takes that of the person who sends it; without channels
      // it goes by SMS.
      const { phone, role, language = request.language, channels = ["sms"] } = request.body;
      // Being in fleet control is not enough: the caller's own roles must also allow him to grant
      // this one.
      if (!canGrantFleetRole(caller.roles, role)) throw forbidden();
      const { organizationId } = caller;
      // Spaces, brackets and dashes go: "+49 (151) 23-45" becomes "+491512345". The search below
      // compares this form, so two spellings of a number find the same invitation.
      const phoneNumber = phone.replace(/[^+\d]/g, "");
      // Who is invited again gets the same link once more: one that is forgotten would still let him in.
      const open = listPhoneInvites(backend).find(
        (sent) =>
          sent.organizationId === organizationId && sent.phoneNumber === phoneNumber && sent.status === "pending",
      );
      // An open invitation lends its id, code and creation time, so it is overwritten under the
      // same key. Role, language and channels come from the new request, and the 14 days start
      // again.
      return send(
        {
          id: open?.id ?? randomUUID(),
          code: open?.code ?? randomBytes(9).toString("base64url"),
          organizationId,
          phoneNumber,
          role,
          status: "pending",
          language,
          deliveryChannels: channels,
          createdAt: open?.createdAt ?? after(0),
          expiresAt: after(14 * DAY_MS),
          resendAvailableAt: after(0),
        },
        caller,
      );
    }),

    route("POST", "/api/fleet/phone-membership-invites/{id}/resend", (request) => {
      const caller = memberWith(request, "fleetControl");
      const invite = findInvite(caller, request.params.id);
      // Sent at 10:00:00, it is refused until 10:01:00 and goes out from that moment on.
      if (invite.resendAvailableAt > after(0)) throw new RestRefusal(429, "rate_limited", "it was sent a moment ago");
      return send(invite, caller);
    }),

    route("POST", "/api/fleet/phone-membership-invites/{id}/cancel", (request) => {
      const invite = findInvite(memberWith(request, "fleetControl"), request.params.id);
      invite.status = "cancelled";
      return { id: invite.id, success: true };
    }),
  ];
}

/**
 * Fields pulled out by name here are left out of the rest, and so of the answer. The code must
 * stay among them, since it alone opens the invitation.
 */
function describe({
  organizationId: _organization,
  language: _language,
  code: _code,
  acceptedBy: _person,
  ...invite
}: PhoneInvite) {
  const state = (name: Channel) => (invite.deliveryChannels.includes(name) ? "delivered" : "not_requested");
  return {
    ...invite,
    maskedPhone: invite.phoneNumber.replace(/(?<=^.{4}).(?=.{3})/g, "•"),
    deliveryStatus: { sms: state("sms"), whatsapp: state("whatsapp") },
  };
}
