/*
 * Shows a driver which onboarding steps are done and leads him to the next one. The session gives
 * the user and organization that key the draft query, and its result passes through a chain of
 * early returns: wrong workspace, payout still pending, all done, not loaded. Only what is left
 * reaches the stepper, whose button either calls back to the parent or links to the onboarding
 * pages.
 */
import {
  driverOnboardingClient,
  driverOnboardingProgress,
  driverOnboardingQueryKey,
  driverPayoutStepAction,
  useDriverOnboardingDraftQuery,
} from "#app/onboarding/driver";
import { buildAccountSelectPath, DashboardLink, toWorkspaceContextError, useSession } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, buttonVariants, cn } from "#ui/foundation";
import { OnboardingStepper } from "./onboarding-stepper";
import { PayoutReadinessCard } from "./payout-readiness-card";
import { WorkspaceRequiredCard } from "./workspace-required-card";

type DriverOnboardingProgressCardProps = { onPayoutSetup: () => void; hasPayoutSetupPending?: boolean };

/**
 * Made once outside the component, so the query hook is handed the same object on every render.
 */
const api = { fetch: driverOnboardingClient.getSession, update: driverOnboardingClient.saveDraft };

/** How far somebody is on the way to driving and being paid. Nothing once both is settled. */
export function DriverOnboardingProgressCard({
  onPayoutSetup,
  hasPayoutSetupPending = false,
}: DriverOnboardingProgressCardProps) {
  const t = useTranslations("driverOnboarding");
  const tEarnings = useTranslations("earningsScreen");
  const locale = useLocale();
  const { data: user, isPending } = useSession();
  const userId = user?.user.id ?? "";
  const organizationId = user?.session.activeOrganizationId ?? "";
  // Waits for a user id, but not for an organization: its id may be empty, and that case then has
  // its own key.
  const { data: session, error } = useDriverOnboardingDraftQuery({
    api,
    queryKey: driverOnboardingQueryKey(userId, organizationId),
    enabled: userId !== "" && !isPending,
  });
  // Comes before the other checks, because without a fitting workspace the way on is to choose an
  // account, not to continue the steps.
  if (toWorkspaceContextError(error)) {
    return <WorkspaceRequiredCard href={buildAccountSelectPath({ locale, mode: "select" })} />;
  }
  // Once approved, an open payout setup is all that remains, so its card takes the place of the
  // steps. This must precede the check for completion, which could otherwise hide it.
  if (session?.status === "approved" && hasPayoutSetupPending) {
    return (
      <PayoutReadinessCard
        userId={userId}
        organizationId={organizationId}
        onboardingSession={session}
        onPayoutSetup={onPayoutSetup}
      />
    );
  }
  const progress = driverOnboardingProgress(session);
  // Both are needed. Somebody with all steps done who is not yet approved still sees the card,
  // with the text for completed steps.
  if (session?.status === "approved" && progress.complete) return null;

  const head = (
    <div className="min-w-0">
      <h2 className="font-semibold text-base">{t("driver.title")}</h2>
      <p className="mt-1 text-sm text-trovela-grey">{t("driver.description")}</p>
    </div>
  );
  // Covers loading as well as other errors: only the heading shows. Below this line the session is
  // known to exist.
  if (!session) return <section className="rounded-2xl bg-white p-5">{head}</section>;
  // Three outcomes: "hidden" shows the completed text, "open_payout_setup" a button that calls the
  // parent, and anything else a link to onboarding. With 3 of 5 steps done the badge reads 3/5.
  const action = driverPayoutStepAction(session);
  return (
    <section className="flex flex-col gap-5 rounded-2xl bg-white p-5">
      <div className="flex items-start justify-between gap-4">
        {head}
        <Badge variant="secondary">{`${progress.completedCount}/${progress.totalCount}`}</Badge>
      </div>
      <OnboardingStepper
        steps={progress.steps.map(({ name }) => ({ key: name, label: t(`steps.${name}`) }))}
        currentIndex={progress.firstIncompleteIndex}
      />
      {progress.complete || action === "hidden" ? (
        <p className="text-sm">{t("training.completed")}</p>
      ) : (
        <div className="flex flex-wrap items-center justify-between gap-4">
          <p className="text-sm text-trovela-grey">{tEarnings("pendingVerification")}</p>
          {action === "open_payout_setup" ? (
            <Button size="chat" className="h-10" onClick={onPayoutSetup}>
              {tEarnings("completeSetup")}
            </Button>
          ) : (
            <DashboardLink href="/onboarding/driver" className={cn(buttonVariants({ size: "chat" }), "h-10")}>
              {tEarnings("completeSetup")}
            </DashboardLink>
          )}
        </div>
      )}
    </section>
  );
}
