/*
 * Tells a driver what stands between him and his payouts, and offers one button for it. Billing
 * status from the context, payout setup, destinations with their terms, and account requirements
 * are fed into one rule, which returns a single state. That state picks both the texts and the
 * action, so the two cannot drift apart. The general action fetches all the sources again, and the
 * rule then decides anew.
 */
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { PlatformTermsDrawer, platformTermsSnapshot } from "#app/billing/payout-account";
import { usePayoutDestinations } from "#app/billing/payout-destinations";
import type { DriverOnboardingSession } from "#app/onboarding/driver";
import { openSupportEmail, useDashboardPlatform } from "#app/runtime";
import { openSupportWidget } from "#app/runtime/support-widget";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { useDriverBillingStatus } from "../data/driver-billing-status";
import { driverPayoutRequirementsQuery, driverPayoutSetupQuery } from "../data/driver-payout-setup-query";
import { payoutReadiness } from "../rules/payout-readiness";

type PayoutReadinessCardProps = {
  userId: string;
  organizationId: string;
  onboardingSession: DriverOnboardingSession;
  onPayoutSetup: () => void;
};

/**
 * Title and body for each state. A ready account borrows the texts of the pending review, so the
 * lookup below finds words for that state too.
 */
const texts = {
  payout_support_required: ["payoutSupportRequiredTitle", "payoutSupportRequiredBody"],
  payout_terms_required: ["payoutTermsRequiredTitle", "payoutTermsRequiredBody"],
  payout_terms_updating: ["payoutTermsUpdatingTitle", "payoutTermsUpdatingBody"],
  needs_payout_setup: ["payoutSetupRequiredTitle", "payoutSetupRequiredBody"],
  payout_action_required: ["payoutActionRequiredTitle", "payoutActionRequiredBody"],
  payout_pending_review: ["payoutPendingReviewTitle", "payoutPendingReviewBody"],
  payout_ready: ["payoutPendingReviewTitle", "payoutPendingReviewBody"],
} as const;

/** What keeps a driver who may drive from being paid, with the one step that moves it on. */
export function PayoutReadinessCard(props: PayoutReadinessCardProps) {
  const { userId, organizationId, onboardingSession, onPayoutSetup } = props;
  const t = useTranslations("earningsScreen");
  const tCommon = useTranslations("common");
  const { capabilities } = useDashboardPlatform();
  // Read from the context, so the card belongs inside the billing status provider. Outside it
  // there would be no account, and a sync would do nothing.
  const status = useDriverBillingStatus();
  const { accountId } = status;
  const [showsTerms, setShowsTerms] = useState(false);
  const setup = useQuery(driverPayoutSetupQuery(organizationId));
  const destinations = usePayoutDestinations(organizationId);
  // Requirements belong to an account, so they are not fetched until there is one. Until then
  // their data is undefined.
  const requirements = useQuery({
    ...driverPayoutRequirementsQuery(userId, organizationId),
    enabled: Boolean(accountId && organizationId && userId),
  });
  // A failed request for the requirements is passed on separately, since missing data alone could
  // also mean that they are still loading or were not asked for.
  const state = payoutReadiness({
    ...status,
    session: onboardingSession,
    setup: setup.data,
    terms: platformTermsSnapshot(destinations.data),
    requirements: requirements.data,
    requirementsFailed: requirements.isError,
  });

  async function sync(): Promise<void> {
    // All sources are refreshed together, because the state depends on each of them. The
    // requirements are left out without an account: a manual refetch would run even though the
    // query is disabled.
    await Promise.all([
      status.handleSync(),
      accountId ? requirements.refetch() : undefined,
      setup.refetch(),
      destinations.refetch(),
    ]);
  }
  function action(): { label: string; run: () => unknown } {
    switch (state) {
      case "payout_support_required":
        return {
          label: tCommon("contactSupport"),
          // Where there is no chat, there is mail.
          run: () => (capabilities.supportChat ? openSupportWidget() : openSupportEmail().catch(() => {})),
        };
      case "payout_terms_required":
        return { label: t("payoutTermsRequiredAction"), run: () => setShowsTerms(true) };
      case "needs_payout_setup":
      case "payout_action_required":
        return { label: t("setUpPayouts"), run: onPayoutSetup };
      // Updating terms, a pending review and a ready account leave the driver nothing to do but
      // ask again.
      default:
        return { label: t("retry"), run: sync };
    }
  }

  const [title, body] = texts[state];
  const { label, run } = action();
  // The button rests while the billing status is being fetched, which also covers part of a sync
  // it has started itself. The terms drawer stays mounted and is opened by state.
  return (
    <section
      role="status"
      className="flex flex-wrap items-center justify-between gap-4 rounded-xl border border-amber-border bg-amber-bg p-5"
    >
      <div>
        <h2 className="font-semibold text-base">{t(title)}</h2>
        <p className="mt-1 text-sm">{t(body)}</p>
      </div>
      <Button size="chat" className="h-10" disabled={status.isBillingStatusLoading} onClick={() => void run()}>
        {label}
      </Button>
      <PlatformTermsDrawer organizationId={organizationId} open={showsTerms} onOpenChange={setShowsTerms} />
    </section>
  );
}
