/*
 * Lets members with access to the fleet control center switch single order updates on and off. The
 * outer component settles who may see the card, and the inner one reads the updates and changes
 * them. The split means that the updates are not asked for until organization, user and roles are
 * known to fit.
 */
import { useActiveOrganization, useSession } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { canAccessFleetControlCenter, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { AdministrationSurface } from "#ui/tables";
import { toast } from "#ui/toast";
import { useDispatchUpdates } from "../data/use-dispatch-updates";

/** What a dispatcher hears of the fleet's orders. */
export function DispatchOrderUpdates() {
  const { data: organization } = useActiveOrganization();
  const userId = useSession().data?.user.id ?? "";
  const isFleet = organization?.type === "fleet";
  const { roles } = useActiveMemberRoles(isFleet);
  // Hooks may not follow an early return, so the roles hook runs above and is told by isFleet
  // whether it matters.
  if (!organization || !isFleet || !userId || !canAccessFleetControlCenter(roles)) return null;
  // The key remounts the card when the organization changes, so no local state carries over from
  // the last one.
  return <UpdatesCard key={organization.id} organizationId={organization.id} userId={userId} />;
}

function UpdatesCard(scope: { organizationId: string; userId: string }) {
  const t = useTranslations("notification");
  const query = useDispatchUpdates(scope, true);
  const { data: updates, change } = query;
  if (!updates) return <NotRead of={query} panel failed={t("loadFail")} waiting={null} />;
  // An empty list hides the card entirely, heading included.
  if (updates.length === 0) return null;
  // While a change is pending, its own row shows the value being sent, and the others keep theirs.
  // All switches are locked meanwhile, so one change runs at a time.
  return (
    <AdministrationSurface className="text-sm">
      <h3 className="pb-2 font-semibold text-lg">{t("dispatchUpdates.title")}</h3>
      <ul className="divide-y">
        {updates.map(({ key, enabled }) => (
          <li key={key} className="flex items-center justify-between gap-4 py-3">
            <div>
              <p className="font-medium">{t(`dispatchUpdates.${key}.title`)}</p>
              <p className="text-trovela-grey text-xs">{t(`dispatchUpdates.${key}.description`)}</p>
            </div>
            <Switch
              aria-label={t(`dispatchUpdates.${key}.title`)}
              checked={change.isPending && change.variables.key === key ? change.variables.enabled : enabled}
              disabled={change.isPending}
              onCheckedChange={(next) =>
                change.mutate(
                  { key, enabled: next },
                  {
                    onSuccess: () => toast.success(t("updateSuccess")),
                    onError: () => toast.error(t("updateFail")),
                  },
                )
              }
            />
          </li>
        ))}
      </ul>
    </AdministrationSurface>
  );
}
