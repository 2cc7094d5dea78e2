/*
 * Lists the user's workspaces and lets one be opened, added or joined, unless the address and the
 * loaded status already settle where to go. Search values and status feed
 * `resolveAccountAutoSelection` on every render, but an effect acts on its decision once, as soon
 * as there is a status. That effect and the buttons of the list both go through `open`, which
 * turns a failed switch into a toast. What is shown is settled in a fixed order: load failure,
 * then spinner, then list.
 */
import { useEffect, useRef } from "react";
import {
  accountTypeAlias,
  hasFailedToLoad,
  parseOrganizationIdParam,
  useDashboardRouter,
  useOnboardingStatus,
} from "#app/runtime";
import { choice, returnPath, searchScheme, useSearchValues } from "#app/runtime/search";
import { accountTypeIllustration, useDashboardWorkspaces, WorkspaceAvatar } from "#app/session";
import type { OrganizationType } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { AccountFrame } from "../components/account-frame";
import { AddWorkspaceDialog } from "../components/add-workspace-dialog";
import { CHECK_EVERY_MS, JoinWorkspaceDrawer } from "../components/join-workspace-drawer";
import { registrationPath, useAddWorkspace } from "../data/use-add-workspace";
import { useOpenWorkspace } from "../data/use-open-workspace";
import {
  accountOrganizations,
  missingWorkspaceTypes,
  resolveAccountAutoSelection,
  selectableAccountTypes,
} from "../rules/account-auto-selection";

const accountSelectionSearch = searchScheme({
  mode: choice("select"),
  // What cannot be an organization stays as null: who asks for one organization never lands in another.
  organizationId: parseOrganizationIdParam,
  returnTo: returnPath,
  type: accountTypeAlias,
});

/** Where a user chooses a workspace, adds or joins one. Without a choice, the page opens it by itself. */
export function AccountSelectPage() {
  const t = useTranslations("AccountSelect");
  const tType = useTranslations("accountType");
  const tKind = useTranslations("account");
  const router = useDashboardRouter();
  // The defaults turn a missing `returnTo` or `type` into null, but `organizationId` keeps
  // undefined apart from null: with undefined the rules go on to the type, with null they match no
  // workspace and leave the choice to the user.
  const { mode, organizationId, returnTo = null, type: requestedType = null } = useSearchValues(accountSelectionSearch);
  const query = useOnboardingStatus({ refetchIntervalMs: CHECK_EVERY_MS });
  const { data: status } = query;
  const { openWorkspace, openingId } = useOpenWorkspace(returnTo);
  const { workspaces } = useDashboardWorkspaces();
  const addWorkspace = useAddWorkspace(returnTo);

  const organizations = status ? accountOrganizations(status) : [];
  const missingTypes = status ? missingWorkspaceTypes(status) : [];
  // Worked out anew on each render, so it can change when the status is fetched again. Without a
  // requested type the filter yields an empty list, and the rules see `returnTo` without query and
  // hash: `/en/onboarding/driver?step=payout` counts as `/en/onboarding/driver`.
  const decision = resolveAccountAutoSelection({
    manualSelect: mode === "select",
    requestedType,
    requestedTypeOrganizations: organizations.filter(({ type }) => type === requestedType),
    profileOrganizations: organizations,
    missingTypes,
    returnToBasePath: returnTo?.split(/[?#]/)[0] ?? null,
    requestedOrganizationId: organizationId,
  });

  // Neither the effect nor the button awaits this, so a rejection has to end here. The page stays
  // as it is and the list can be used again.
  async function open(workspace: { id: string; type: OrganizationType }) {
    try {
      await openWorkspace(workspace);
    } catch {
      toast.error(t("errors.switchFailed"), { id: "account-select-workspace-switch-failed" });
    }
  }

  // Keeps later answers of the repeated status query from moving the user: somebody who joins a
  // first workspace here would otherwise turn the decision from "none" into "activate" under his
  // hands.
  const isDecided = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: decides once, as soon as the workspaces are known; what fails is left to the user.
  useEffect(() => {
    if (!status || isDecided.current) return;
    isDecided.current = true;
    if (decision.kind === "activate") open(decision.organization);
    if (decision.kind === "onboarding") router.replace(registrationPath(decision.accountType, returnTo));
  }, [status !== undefined]);

  if (hasFailedToLoad(query)) {
    return (
      <AccountFrame>
        <LoadFailure message={t("errors.statusLoadFailed")} onRetry={query.refetch} />
      </AccountFrame>
    );
  }
  // Hides the list while the page is about to leave by itself. On the first render with a status
  // the effect has not run yet, so `isDecided` is still false; after that `openingId` holds the
  // spinner. When the switch fails, `openingId` is null again and the list appears, although the
  // decision still reads "activate".
  const opensByItself =
    decision.kind === "onboarding" || (decision.kind === "activate" && (!isDecided.current || openingId !== null));
  if (!status || opensByItself) {
    return (
      <main className="flex min-h-dvh items-center justify-center gap-3 text-trovela-grey">
        <Spinner />
        <p role="status">{t("loadingStatus")}</p>
      </main>
    );
  }

  // A fleet that the user only works for is not held, so `fleet` stays on offer as long as the
  // status calls it missing.
  const held = selectableAccountTypes(organizations);
  const addable = missingTypes.filter((type) => !held.has(type));
  return (
    <AccountFrame>
      <h1 className="font-semibold text-2xl">{t("title")}</h1>
      {organizations.length > 0 && (
        <ul className="rounded-2xl bg-white shadow-xs [&>*+*]:border-trovela-creme [&>*+*]:border-t">
          {organizations.map((organization) => {
            const { id, type, name } = organization;
            // The workspaces come from another hook and may lack this entry; avatar, name and kind
            // then fall back on what the status says.
            const workspace = workspaces.find((entry) => entry.id === id);
            return (
              <li key={id} className="flex items-center gap-4 px-6 py-4">
                <WorkspaceAvatar workspace={workspace ?? { type, image: null }} className="size-12" iconSize={28} />
                <span className="flex min-w-0 flex-1 flex-col">
                  <span className="truncate font-medium">{workspace?.name ?? name}</span>
                  <span className="text-sm text-trovela-grey">{workspace?.kindLabel ?? tKind(`${type}.title`)}</span>
                </span>
                <Button
                  size="sm"
                  variant="outline"
                  aria-label={`${t("buttons.open")}: ${workspace?.name ?? name}`}
                  disabled={openingId !== null}
                  onClick={() => open(organization)}
                >
                  {openingId === id ? t("buttons.opening") : t("buttons.open")}
                </Button>
              </li>
            );
          })}
        </ul>
      )}
      {organizations.length === 0 && (
        <div className="grid gap-3 sm:grid-cols-2">
          {addable.map((type) => (
            <Button
              key={type}
              variant="outline"
              className="h-auto flex-col items-start justify-start gap-4 whitespace-normal rounded-xl p-5 text-start has-[>svg]:px-5"
              onClick={() => addWorkspace.onSelect(type)}
            >
              <img src={accountTypeIllustration(type)} alt="" width={40} height={40} />
              {t(`buttons.createLabel.${type}`)}
              <span className="font-normal text-sm text-trovela-grey">{tType(`${type}.subtitle`)}</span>
            </Button>
          ))}
        </div>
      )}
      <div className="flex flex-wrap gap-2">
        {organizations.length > 0 && (
          <AddWorkspaceDialog
            types={addable}
            organizations={organizations}
            disabled={openingId !== null}
            {...addWorkspace}
          />
        )}
        <JoinWorkspaceDrawer onJoined={openWorkspace} />
      </div>
    </AccountFrame>
  );
}
