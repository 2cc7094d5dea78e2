/*
 * Gives the checkout its own full-height page, with a header that stays in place and a link back
 * to the plans. The resolved organization and the member's roles decide whether the content or a
 * notice of restricted access fills the main area.
 */
import { X } from "lucide-react";
import type { ReactNode } from "react";
import { TMS_BILLING_PLANS_PATH } from "#app/plans-payments/contract";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants } from "#ui/foundation";
import { Logo } from "#ui/media";

/** The frame of the checkout, which stands alone: nothing leads away from it but the way back. */
export function TmsCheckoutShell({ children }: { children: ReactNode }) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const tStates = useTranslations("billingPage.states");
  const tCommon = useTranslations("common");
  const { organizationId, rolesLoading, canManageBilling } = useResolvedFleetBillingOrganization();
  // Restricted only once the organization is known and the roles have loaded. Until then the
  // children are drawn, so that someone who may manage billing does not see the notice flash up
  // first.
  const isRestricted = organizationId !== null && !rolesLoading && !canManageBilling;
  // This element scrolls, not the document, and the sticky header holds to its top edge.
  return (
    <div className="thin-scrollbar h-dvh overflow-y-auto bg-trovela-creme">
      <header className="sticky top-0 z-10 flex h-16 items-center gap-4 border-trovela-creme border-b bg-white px-4 sm:px-6">
        <Logo className="h-6" />
        <span aria-hidden="true" className="h-6 w-px bg-trovela-creme-dark" />
        <h1 className="min-w-0 truncate font-semibold">{t("title")}</h1>
        <DashboardLink
          href={TMS_BILLING_PLANS_PATH}
          className={buttonVariants({ variant: "ghost", size: "chat", className: "ms-auto" })}
        >
          <X aria-hidden="true" />
          <span className="sr-only sm:not-sr-only">{tCommon("close")}</span>
        </DashboardLink>
      </header>
      <main className="mx-auto w-full max-w-6xl px-4 py-8 sm:px-6">
        {isRestricted ? <p role="status">{tStates("accessRestricted")}</p> : children}
      </main>
    </div>
  );
}
