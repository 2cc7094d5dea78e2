/*
 * Renders a checkbox beside the terms it accepts; the parent holds the accepted flag and passes it
 * back in. The terms are a link when their address is https, and plain text otherwise.
 */
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import type { PaymentAgreement } from "../rules/delivery-card";

type PaymentAgreementConsentProps = {
  id: string;
  agreement: PaymentAgreement;
  accepted: boolean;
  onAcceptedChange: (accepted: boolean) => void;
};

const isWebAddress = (text: string) => URL.canParse(text) && new URL(text).protocol === "https:";

/** Lets the platform charge the card for every delivery, under terms that can be read first. */
export function PaymentAgreementConsent({ id, agreement, accepted, onAcceptedChange }: PaymentAgreementConsentProps) {
  const t = useTranslations("settingsPage.organizationDeliveryCard.agreement");
  // Shared by both branches below, so the version is named even when there is no link.
  const terms = t("termsLink", { version: agreement.termsVersion });
  return (
    <div className="flex items-start gap-3 text-sm">
      <Checkbox id={id} checked={accepted} onCheckedChange={onAcceptedChange} className="mt-0.5" />
      <p>
        <label htmlFor={id}>{t("acceptTerms")}</label>{" "}
        {isWebAddress(agreement.termsUrl) ? (
          <DashboardLink href={agreement.termsUrl} target="_blank" rel="noopener noreferrer" className="underline">
            {terms}
          </DashboardLink>
        ) : (
          terms
        )}
        .
      </p>
    </div>
  );
}
