/*
 * Asks before an account is deleted, showing first what would become of each organization. The
 * plan is fetched while the dialog is open, and the delete button stays disabled until a plan has
 * come that allows deletion. Confirming requests the deletion, which sends a mail and closes the
 * dialog; a failure stays visible in it. If an organization has to be closed by hand, a button
 * leads to support instead.
 */
import { useQuery } from "@tanstack/react-query";
import { authClient, buildHostedLoginUrl, openSupportEmail, useDashboardPlatform } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { NotRead } from "#app/runtime/reading";
import { openSupportWidget } from "#app/runtime/support-widget";
import { type AccountDeletionPlan, IMPACT_KEYS, requestAccountDeletionPlan } from "#app/settings/deletion";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";
import { toast } from "#ui/toast";
import { needsFreshSignIn } from "../rules/auth-failure";

/** Says what the deletion of the account does to each workspace, and then has the platform send the mail that confirms it. */
export function DeleteAccountDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useTranslations("settingsPage.accountDeletion");
  const tProfile = useTranslations("profile");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const { capabilities } = useDashboardPlatform();
  const plan = useQuery({
    queryKey: ["account-deletion-plan"],
    // Passing the signal on lets the query abort the request when its result is no longer wanted,
    // for instance when the dialog goes away.
    queryFn: ({ signal }) => requestAccountDeletionPlan(signal),
    enabled: open,
    // A colleague may have become an owner meanwhile.
    staleTime: 0,
    gcTime: 0,
    meta: { silent: true },
  });
  const request = useChange({
    // All that comes of it is an e-mail.
    ifUnanswered: "again",
    send: async () => {
      // The login page in the reader's language is handed over as the place to return to.
      const callbackURL = buildHostedLoginUrl(null, { locale, app: "dashboard" });
      const { error } = await authClient.deleteUser({ callbackURL });
      // The client returns a refusal instead of throwing it. Without this throw the refusal would
      // count as success, and the dialog would announce a mail that was never sent.
      if (error) throw error;
    },
    onSuccess() {
      toast.success(t("sent"));
      onClose();
    },
  });
  const close = () => {
    // Escape and other ways of dismissing the dialog come through here as well, so it stays open
    // while the request runs. `reset` clears an earlier failure; otherwise its message would still
    // stand there at the next opening.
    if (request.isPending) return;
    request.reset();
    onClose();
  };

  // The chat opens beside the page, where the question would cover it.
  function askSupport(): void {
    close();
    // Where the platform has no support chat, an e-mail is opened instead, and a failure to open
    // one is ignored.
    if (capabilities.supportChat) openSupportWidget();
    else openSupportEmail().catch(() => {});
  }

  return (
    <AlertDialog open={open} onOpenChange={(next) => next || close()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t("title")}</AlertDialogTitle>
          <AlertDialogDescription>{tProfile("deleteAccountWarning")}</AlertDialogDescription>
        </AlertDialogHeader>
        {!plan.data && (
          <NotRead of={plan} inline failed={t("loadFailed")} waiting={<Skeleton className="h-16 w-full" />} />
        )}
        {plan.data && <Impacts organizations={plan.data.organizations} />}
        {plan.data?.organizations.some(({ action }) => action === "blocked_manual_closure") && (
          <Button variant="outline" size="chat" className="justify-self-start" onClick={askSupport}>
            {tCommon("contactSupport")}
          </Button>
        )}
        {plan.data?.canDelete && <p className="text-sm">{t("mailHint")}</p>}
        {request.isError && (
          <p role="alert" className="text-destructive text-sm">
            {t(needsFreshSignIn(request.error) ? "signInAgain" : "failed")}
          </p>
        )}
        <AlertDialogFooter>
          <AlertDialogCancel disabled={request.isPending} className="h-11 text-sm">
            {tCommon("cancel")}
          </AlertDialogCancel>
          <Button
            variant="destructive"
            size="sm"
            className="px-4"
            disabled={!plan.data?.canDelete || request.isPending}
            onClick={() => request.mutate()}
          >
            {request.isPending && <Spinner className="size-4" />}
            {tProfile("deleteAccount")}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

/**
 * Gives one sentence per organization, its message chosen by the action planned for it. An action
 * therefore needs an entry in `IMPACT_KEYS` and a message under `impact`, and each hold code one
 * under `holds`.
 */
function Impacts({ organizations }: Pick<AccountDeletionPlan, "organizations">) {
  const t = useTranslations("settingsPage.accountDeletion");
  // Joins the translated holds as the language does: in English, two become "A and B" and three
  // "A, B, and C". No holds give an empty string, so every message can be passed `holds`.
  const list = new Intl.ListFormat(useLocale(), { type: "conjunction" });
  return (
    <ul className="flex list-disc flex-col gap-1 ps-5 text-sm">
      {organizations.map(({ organizationId, organizationName, action, holdCodes }) => (
        <li key={organizationId}>
          {t(`impact.${IMPACT_KEYS[action]}`, {
            organization: organizationName,
            holds: list.format(holdCodes.map((code) => t(`holds.${code}`))),
          })}
        </li>
      ))}
    </ul>
  );
}
