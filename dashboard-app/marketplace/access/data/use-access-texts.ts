/*
 * Turns the page ids and message keys chosen by the access rules into translated text. Each hook
 * returns a function, so callers can word many steps from one hook call. The open-steps text
 * builds on the page titles, and the summary text builds on both, which keeps the wording of open
 * steps the same wherever it appears.
 */
import { useFleetLegalForm } from "#app/fleet-admin/company";
import { useDateFormats } from "#app/runtime";
import { joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import type { PlatformAccessPageId } from "../rules/access-pages";
import type { PlatformAccessOpenSteps, PlatformAccessSummary } from "../rules/access-summary";

const PEOPLE_TITLES = { sole_owner: "titleSoleOwner", partnership: "titlePartnership", corporation: "title" } as const;

/** Names the steps of a fleet's application. */
export function usePlatformAccessPageTitle() {
  const t = useTranslations("fleetMarketplaceReadiness");
  const { structure } = useFleetLegalForm();
  return (id: PlatformAccessPageId): string => {
    switch (id) {
      case "business_details":
        return t("items.BUSINESS_DETAILS.title");
      case "company_check":
        return t("items.BUSINESS_VERIFICATION.title");
      case "people":
        // While the structure is not known, "corporation" applies, which leads to the plain
        // "title" message.
        return t(`items.PEOPLE_VERIFICATION.${PEOPLE_TITLES[structure ?? "corporation"]}`);
      case "business_registration":
        return t("items.BUSINESS_REGISTRATION_DOCUMENT.title");
      case "tax":
        return t("items.TAX_PROFILE.title");
      case "payout":
        return t("items.BANK_PAYOUT_ACCOUNT.title");
      // Pages without a case above need a message under steps with their own id, so a new page id
      // needs one too.
      default:
        return t(`steps.${id}`);
    }
  };
}

/** Title and text for what a fleet still has to do. */
export function useOpenStepsText() {
  const t = useTranslations("fleetMarketplaceReadiness");
  const tAccess = useTranslations("platformAccess");
  const titleOf = usePlatformAccessPageTitle();
  const dates = useDateFormats();
  return ({ kind, body, steps, endsAt }: PlatformAccessOpenSteps) => {
    const names = steps.map(({ id }) => {
      // Open steps can carry two ids that are not handled as pages; both are named here, before
      // titleOf is reached.
      if (id === "identity_check") return tAccess("identityCheck");
      return id === "invoice_mandate" ? t("items.INVOICE_MANDATE.title") : titleOf(id);
    });
    const date = endsAt ? dates.date(new Date(endsAt)) : "";
    return {
      title: kind === "update_required" ? t("updateRequired.title") : t("submission.in_review.title"),
      body: t(body, { steps: joinWords(names), date }),
    };
  };
}

/** The same for all that a fleet is told about its access. */
export function useAccessSummaryText() {
  const t = useTranslations("fleetMarketplaceReadiness");
  const openStepsText = useOpenStepsText();
  const titleOf = usePlatformAccessPageTitle();
  // With open steps only their body is used, and the title still comes from titleKey. Otherwise
  // the body gets the title of fixPage, or a blank where there is none.
  return ({ titleKey, bodyKey, open, fixPage }: PlatformAccessSummary) => ({
    title: t(titleKey),
    body: open
      ? openStepsText(open).body
      : t(bodyKey, { title: fixPage ? titleOf(fixPage.id) : "", steps: "", date: "" }),
  });
}
