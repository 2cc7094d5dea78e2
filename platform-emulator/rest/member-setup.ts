/*
 * Works out the first unfinished step of each member's account, lists the members who have one and
 * sends them reminders. An administrator first fetches a preview, whose fingerprint he has to hand
 * back with the reminder; the reminder rebuilds the preview and refuses if anything in it has
 * changed. The store holds the time of the last reminder per member and the request ids already
 * served, which together keep a repeated call from sending twice.
 */
import { createHash } from "node:crypto";
import { z } from "zod";
import type { Row } from "../auth/auth-tables";
import type { Backend } from "../backend";
import {
  memberWith,
  notFound,
  RestRefusal,
  type RestRequest,
  type RestRoute,
  route,
  routeWithBody,
} from "./rest-route";

const REMIND_AFTER_MS = 60_000;
/**
 * Followed by a member's id; holds the time of his last reminder in milliseconds.
 */
const REMINDED = "member-setup-reminded/";
/**
 * Followed by a user's id, not a member's; a truthy value means that the last step is still open.
 */
const OPEN_TERMS = "member-setup-terms/";

type SetupStep = "password" | "profile" | "email_add" | "email_verify" | "phone" | "terms";

const previewBody = z.strictObject({ organizationId: z.string().min(1), locale: z.string().min(2).max(12) });
/**
 * Repeats the preview's fields because the reminder builds the preview again, and needs the same
 * locale to reach the same fingerprint.
 */
const remindBody = z.strictObject({
  ...previewBody.shape,
  fingerprint: z.string().min(1),
  requestId: z.string().min(1).max(128),
});

/**
 * Each phrase has to read well after the colon that ends the message's sentence.
 */
const STEP_NAMES: Record<SetupStep, { de: string; en: string }> = {
  password: { de: "ein Passwort festlegen", en: "set a password" },
  profile: { de: "Ihren Namen eintragen", en: "add your name" },
  email_add: { de: "eine E-Mail-Adresse hinterlegen", en: "add an e-mail address" },
  email_verify: { de: "Ihre E-Mail-Adresse bestätigen", en: "verify your e-mail address" },
  phone: { de: "Ihre Telefonnummer bestätigen", en: "verify your phone number" },
  terms: { de: "die Einrichtung abschließen", en: "finish the setup" },
};

/** Members who have joined a fleet but not finished their account, and the reminders that they get. */
export function memberSetupRoutes(backend: Backend): RestRoute[] {
  const { accounts, store, clock, deliver } = backend;

  // The order of the checks is the order of the steps, and the first gap wins: without a password
  // and a name, the answer is "password". Null means that the account is finished.
  function openStep(user: Row): SetupStep | null {
    if (!accounts.account.some((row) => row.userId === user.id && row.password)) return "password";
    if (!String(user.name ?? "").trim()) return "profile";
    if (!user.email) return "email_add";
    if (!user.emailVerified) return "email_verify";
    if (!user.phoneNumberVerified) return "phone";
    return store.values.get(OPEN_TERMS + user.id) ? "terms" : null;
  }

  // Reminded at 1,000,000, a member is paused until just before 1,060,000. Without an entry the
  // sum is 60,000, which a present-day clock has long passed.
  const isPaused = (memberId: string) =>
    clock.now().getTime() < Number(store.values.get(REMINDED + memberId) ?? 0) + REMIND_AFTER_MS;

  const membersOf = (organizationId: string) =>
    accounts.member.flatMap((member) => {
      const user = accounts.user.find((row) => row.id === member.userId);
      const currentStep = user && openStep(user);
      // Drops members of other organizations, members without a user and those who have finished,
      // so whoever is left has a step to be reminded of.
      if (member.organizationId !== organizationId || !user || !currentStep) return [];
      return [{ member, user, currentStep }];
    });

  /** The caller's fleet, which has to be the one that his screen shows. */
  function administrator(request: Pick<RestRequest, "caller">, organizationId: string | null) {
    const caller = memberWith(request, "fleetAdministration");
    // A request without an organization id passes null here, which matches no id and ends in the
    // 409 below.
    if (caller.organizationId === organizationId) return caller;
    throw new RestRefusal(409, "workspace_changed", "another workspace is active");
  }

  function previewOf(organizationId: string, memberId: string | undefined, locale: string) {
    // Tells the two empty cases apart: somebody who isn't in this fleet is a 404, while a member
    // with nothing left to do gives null further down.
    if (!accounts.member.some((row) => row.id === memberId && row.organizationId === organizationId)) {
      throw notFound("member");
    }
    const pending = membersOf(organizationId).find(({ member }) => member.id === memberId);
    if (!pending) return null;
    const { user, currentStep } = pending;
    // Only a confirmed contact is written to, e-mail first. A member who still has to confirm his
    // address but has confirmed his number is reminded of it by text message.
    const channel = user.emailVerified ? "email" : user.phoneNumberVerified ? "sms" : null;
    if (!channel) throw new RestRefusal(422, "no_contact", "there is no verified address or number");
    const recipient = String(channel === "email" ? user.email : user.phoneNumber);
    const language = locale.startsWith("de") ? "de" : "en";
    const step = STEP_NAMES[currentStep][language];
    const message = {
      de: `Hallo ${user.name}, für Ihren Zugang zu Trovela fehlt noch ein Schritt: ${step}.`,
      en: `Hello ${user.name}, one step is missing for your access to Trovela: ${step}.`,
    }[language];
    // The message contains the name and the step in the chosen language, so a new name, another
    // locale or a changed recipient each give another fingerprint.
    const fingerprint = createHash("sha256")
      .update([currentStep, channel, recipient, message].join("\n"))
      .digest("hex");
    return { currentStep, channel, recipient, message, fingerprint };
  }

  return [
    route("GET", "/api/fleet/member-setup", (request) => {
      const { organizationId } = administrator(request, request.query.get("organizationId"));
      const members = membersOf(organizationId).map(({ member, user, currentStep }) => ({
        memberId: member.id,
        name: user.name,
        role: member.role,
        currentStep,
        canRemind: !isPaused(String(member.id)),
      }));
      return { members, success: true };
    }),

    routeWithBody("POST", "/api/fleet/member-setup/{id}/preview", previewBody, (request) => {
      const { organizationId } = administrator(request, request.body.organizationId);
      return { preview: previewOf(organizationId, request.params.id, request.body.locale), success: true };
    }),

    routeWithBody("POST", "/api/fleet/member-setup/{id}/remind", remindBody, (request) => {
      const { id = "" } = request.params;
      const { locale, fingerprint, requestId } = request.body;
      const { organizationId } = administrator(request, request.body.organizationId);
      const doneKey = `member-setup-request/${id}/${requestId}`;
      // Has to come before the other checks: a repeat of a served request would otherwise run into
      // the pause and get a 429, although its reminder went out.
      if (store.values.get(doneKey)) return { queued: true, success: true };
      const preview = previewOf(organizationId, id, locale);
      if (!preview) throw new RestRefusal(409, "setup_not_pending", "nothing is missing any more");
      // What goes out is thus what the administrator saw. A preview in German doesn't allow a
      // reminder in English.
      if (preview.fingerprint !== fingerprint) throw new RestRefusal(409, "preview_changed", "the preview is outdated");
      if (isPaused(id)) throw new RestRefusal(429, "rate_limited", "a reminder was sent a moment ago");
      // Both marks are set after the last refusal, so a refused attempt neither starts the pause
      // nor uses up its request id.
      store.values.set(REMINDED + id, clock.now().getTime());
      store.values.set(doneKey, true);
      const kind = preview.channel === "email" ? "email" : "phone";
      deliver({ to: preview.recipient, kind, subject: "Trovela", text: preview.message });
      return { queued: true, success: true };
    }),
  ];
}
