/*
 * Lays out two rows of the billing page, the payment method and the invoiced company, each with
 * its own change action. The method row shows what the contract currently collects by and hands
 * the change to the parent through a callback. The company row links to the organization settings
 * instead, because the company details are not edited here.
 */
import { TMS_CARD_LIST_CLASS } from "#app/plans-payments/contract-view";
import { DashboardLink } from "#app/runtime";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants } from "#ui/foundation";
import { organizationOverviewSettingsHref } from "./payment-choice";
import { TmsCompanySummary } from "./tms-company-summary";
import { TmsPaymentMethodSummary } from "./tms-payment-method-summary";

/**
 * The section holds no state of its own: the caller decides what onChangeMethod opens, and a new
 * contract passed in is enough to update the method row.
 */
type TmsPaymentSectionProps = { contract: TmsContract; onChangeMethod: () => void };

/** How a fleet pays, and which company is invoiced. */
export function TmsPaymentSection({ contract, onChangeMethod }: TmsPaymentSectionProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  return (
    <section aria-labelledby="tms-payment">
      <h3 id="tms-payment" className="mb-3 font-semibold text-lg">
        {t("title")}
      </h3>
      <dl className={TMS_CARD_LIST_CLASS}>
        <FleetCompanyDetailRow
          label={t("method")}
          action={
            <Button variant="outline" size="chat" onClick={onChangeMethod}>
              {t("change")}
            </Button>
          }
        >
          <TmsPaymentMethodSummary contract={contract} collection={contract.collectionMethod} />
        </FleetCompanyDetailRow>
        <FleetCompanyDetailRow
          label={t("company")}
          action={
            <DashboardLink
              href={organizationOverviewSettingsHref}
              className={buttonVariants({ variant: "outline", size: "chat" })}
            >
              {t("change")}
            </DashboardLink>
          }
        >
          <TmsCompanySummary organizationId={contract.organizationId} />
        </FleetCompanyDetailRow>
      </dl>
    </section>
  );
}
