import type { Backend } from "../backend";
import { memberWith, type RestRoute, route } from "./rest-route";

const DAY_MS = 86_400_000;
const REMIND_AFTER_MS = 3 * DAY_MS;
/** Whoever is invited anew has that long again. */
const EXPIRES_AFTER_MS = 14 * DAY_MS;

/** When the e-mails of an organization's open invitations went out, and when the next ones will. */
export function invitationEmailStatusRoutes({ accounts, clock }: Backend): RestRoute[] {
  return [
    route("GET", "/api/fleet/invitation-email-statuses", (request) => {
      const { organizationId } = memberWith(request, "fleetControl");
      const open = accounts.invitation.filter(
        (row) => row.organizationId === organizationId && row.status === "pending",
      );
      const statuses = open.map(({ id, expiresAt }) => {
        const sentAt = new Date(Number(expiresAt) - EXPIRES_AFTER_MS);
        const next = new Date(sentAt.getTime() + REMIND_AFTER_MS);
        return {
          invitationId: id,
          lastEmailSentAt: sentAt.toISOString(),
          queuedEmailNotBefore: null,
          nextAutomaticEmailNotBefore: next > clock.now() ? next.toISOString() : null,
        };
      });
      return { statuses, success: true };
    }),
  ];
}
