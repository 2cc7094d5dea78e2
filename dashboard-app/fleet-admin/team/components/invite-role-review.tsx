/*
 * Lists the recipients of an invitation with a role select for each, and a checkbox for also
 * driving where that applies. It keeps no state of its own: a change goes to the caller as the
 * recipient's key and the new fields, and comes back through the props. An alert at the foot names
 * the case of a phone recipient with a role that can't be given by phone. Nothing is blocked here,
 * so the code that sends has to test the roles again.
 */
import { isPhoneInvitableRole } from "#app/fleet/people";
import type { FleetRole } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Checkbox, Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "#ui/fields";
import type { TeamInviteRecipient } from "../data/send-team-invitation";

type InviteRoleReviewProps = {
  recipients: readonly TeamInviteRecipient[];
  /** What the user may give. */
  roles: readonly FleetRole[];
  disabled: boolean;
  /**
   * Gets just the fields to change, and the caller merges them into the recipient with that key. A
   * new role comes with canDrive set to false, so a tick made under the former role isn't carried
   * along unseen, for example to "driver", where the checkbox is hidden.
   */
  onChange: (key: string, changes: Partial<TeamInviteRecipient>) => void;
};

/** As what each person is invited, seen once before anything is sent. */
export function InviteRoleReview({ recipients, roles, disabled, onChange }: InviteRoleReviewProps) {
  const t = useTranslations("teamInvite");
  const tRoles = useTranslations("fleetManagement.team.roles");
  // One phone recipient with an unsuitable role is enough for the alert. Recipients by e-mail
  // aren't tested.
  const isUnsupported = recipients.some(({ type, role }) => type === "phone" && !isPhoneInvitableRole(role));
  return (
    <section className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold">{t("reviewTitle")}</h3>
        <p className="text-trovela-grey">{t("reviewDescription")}</p>
      </div>
      <ul className="flex flex-col divide-y divide-trovela-creme border-trovela-creme border-y">
        {recipients.map(({ key, type, value, role, canDrive }) => (
          <li key={key} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2">
            <span className="min-w-40 flex-1 truncate font-medium" title={value}>
              {value}
            </span>
            {/* An invitation to a number carries one role. */}
            {type === "email" && role !== "driver" && (
              <label className="flex items-center gap-2">
                <Checkbox
                  checked={canDrive}
                  disabled={disabled}
                  onCheckedChange={(drives) => onChange(key, { canDrive: drives })}
                />
                {t("alsoDrives")}
              </label>
            )}
            <Select
              value={role}
              disabled={disabled}
              onValueChange={(next: FleetRole | null) => next && onChange(key, { role: next, canDrive: false })}
            >
              <SelectTrigger size="sm" aria-label={t("roleFor", { contact: value })} className="w-44">
                <SelectValue>{tRoles(role)}</SelectValue>
              </SelectTrigger>
              <SelectContent>
                {roles.map((option) => (
                  <SelectItem key={option} value={option}>
                    {tRoles(option)}
                  </SelectItem>
                ))}
              </SelectContent>
            </Select>
          </li>
        ))}
      </ul>
      {isUnsupported && (
        <p role="alert" className="text-destructive">
          {t("phoneRoleUnsupported")}
        </p>
      )}
    </section>
  );
}
