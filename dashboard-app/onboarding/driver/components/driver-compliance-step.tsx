/*
 * Lists the documents a driver has to provide, opens the sheet for each one and lets him continue
 * once evaluateDriverCompliance says he is ready. The rows are built from the form's compliance
 * values, the profile photo and the identity check, and the same list feeds the progress count and
 * the main button. Identity has two forms: photos of a document, handled in the sheet like the
 * other categories, or a separate check whose state and action come from the check prop. The main
 * button leads to the next open item and calls continueFromCompliance when there is none.
 */
import { useState } from "react";
import { invalidateDashboardAuthSession } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { useComplianceActions } from "../data/use-compliance-actions";
import type { DriverIdentityCheck } from "../data/use-driver-identity-check";
import type { DriverWizard } from "../data/use-driver-wizard";
import { COMPLIANCE_BLOCKERS, evaluateDriverCompliance, identityDocumentTypeOf } from "../rules/driver-documents";
import {
  CATEGORY_ICONS,
  CATEGORY_SHEETS,
  CATEGORY_SLOTS,
  COMPLIANCE_CATEGORIES,
  type ComplianceCategory,
  isCategoryComplete,
} from "./compliance-categories";
import { ComplianceDocumentSheet } from "./compliance-document-sheet";
import { ComplianceCategoryRow, DriverIdentityCheckLoadingRow, DriverIdentityCheckRow } from "./compliance-rows";
import { IdentityCheckNoticeDialog } from "./identity-check-notice-dialog";
import { StepCard } from "./step-card";
import { TradeLicenseHelp } from "./trade-license-help";

type DriverComplianceStepProps = { wizard: DriverWizard; check: DriverIdentityCheck };

/**
 * open is undefined when the driver can do nothing about the item at the moment; the search for
 * the next item relies on that.
 */
type Item = { category: ComplianceCategory; label: string; isDone: boolean; open: (() => void) | undefined };

/** The fourth step: the papers that the platform must see, as a list that leads from one to the next. */
export function DriverComplianceStep({ wizard, check }: DriverComplianceStepProps) {
  const { t, form, session, user, isBusy } = wizard;
  const tCheck = useTranslations("driverIdentityCheck");
  const actions = useComplianceActions(wizard);
  // The category whose sheet is open, or null for none. It is kept apart from the list, which is
  // rebuilt on every render.
  const [openCategory, setOpenCategory] = useState<ComplianceCategory | null>(null);
  const photoUrl = user?.image ?? "";
  const { compliance } = form.values;
  // Read from the saved draft, not from the form, so a choice that has not been saved does not
  // change which documents are asked for.
  const accountType = session?.draft.accountType;
  const hasProfilePhoto = photoUrl.trim() !== "";
  // Decides for the whole component whether identity is a document category or a separate check:
  // the row, its completion, its action and the sheet all depend on it.
  const takesPhotosOfIdentity = check.requirement === "documents";
  const { readyForContinue, blockerReason, hasTradeLicense } = evaluateDriverCompliance({
    accountType,
    compliance,
    hasProfilePhoto,
    identityCheckPassed: check.passed,
  });

  // The trade licence is asked of independent drivers only. For others it is missing from the list
  // and thus from the total as well.
  const items = COMPLIANCE_CATEGORIES.filter(
    (category) => category !== "trade_license" || accountType === "independent",
  ).map((category): Item => {
    if (category === "identity" && !takesPhotosOfIdentity) {
      // Compared with true, so that a result that is not yet there counts as not done.
      const isDone = check.passed === true;
      // Without a row, or with a row that offers no action, open is undefined. The item then still
      // counts as unfinished, but the main button skips it.
      return { category, label: tCheck("title"), isDone, open: check.row?.action && check.act };
    }
    return {
      category,
      label: t(`compliance.sheets.${CATEGORY_SHEETS[category]}.title`),
      isDone: isCategoryComplete(category, compliance, hasProfilePhoto),
      open: () => setOpenCategory(category),
    };
  });
  // The first unfinished item that can be opened. If the photo is done, the identity check offers
  // no action and the licence is open, the licence comes next. Once everything is ready there is
  // no next item, and the button continues instead.
  const next = readyForContinue ? undefined : items.find(({ isDone, open }) => !isDone && open);
  const done = items.filter(({ isDone }) => isDone).length;

  // For identity the subtitle names the type of document; the other categories use the description
  // of their sheet.
  const subtitle = (category: ComplianceCategory) =>
    category === "identity"
      ? t(`compliance.identityTypes.${identityDocumentTypeOf(compliance)}`)
      : t(`compliance.sheets.${CATEGORY_SHEETS[category]}.description`);

  // The button is disabled if the step is not ready and no item can be opened, for instance while
  // only an identity check without an action is left. The sheet gets null for "identity" when the
  // separate check applies, so a sheet opened before the requirement changed does not stay open.
  return (
    <StepCard title={t("steps.compliance")} text={t("compliance.description")}>
      {session?.draft.smartInvalidation?.pendingComplianceReconfirm && (
        <p role="status" className="rounded-lg bg-amber-bg px-4 py-3 text-amber-strong text-sm">
          {t("smartInvalidation.complianceBanner")}
        </p>
      )}
      <p className="font-medium text-sm text-trovela-grey">{t("compliance.progress", { done, total: items.length })}</p>
      <ul className="-mx-4 flex flex-col">
        {items.map(({ category, label, isDone, open }) => (
          <li key={category}>
            {category !== "identity" || takesPhotosOfIdentity ? (
              <ComplianceCategoryRow
                icon={CATEGORY_ICONS[category]}
                title={label}
                subtitle={subtitle(category)}
                isComplete={isDone}
                isNext={next?.category === category}
                isUploading={CATEGORY_SLOTS[category].some(([slot]) => slot === actions.uploadingSlot?.type)}
                onOpen={() => open?.()}
              />
            ) : check.row ? (
              <DriverIdentityCheckRow row={check.row} onAction={check.act} />
            ) : (
              <DriverIdentityCheckLoadingRow />
            )}
          </li>
        ))}
      </ul>
      {accountType === "independent" && !hasTradeLicense && <TradeLicenseHelp />}
      <div className="flex flex-col items-start gap-2">
        <Button
          size="sm"
          disabled={isBusy || (!readyForContinue && !next)}
          onClick={next?.open ?? actions.continueFromCompliance}
        >
          {isBusy && <Spinner />}
          {next ? t("compliance.nextItem", { item: next.label }) : t("compliance.cta")}
        </Button>
        {blockerReason && <p className="text-sm text-trovela-grey">{t(COMPLIANCE_BLOCKERS[blockerReason])}</p>}
      </div>
      <ComplianceDocumentSheet
        category={openCategory === "identity" && !takesPhotosOfIdentity ? null : openCategory}
        compliance={compliance}
        actions={actions}
        userName={user?.name ?? ""}
        photoUrl={photoUrl}
        isBusy={isBusy}
        onPhotoUpdated={() => invalidateDashboardAuthSession("session")}
        onClose={() => setOpenCategory(null)}
      />
      <IdentityCheckNoticeDialog check={check} />
    </StepCard>
  );
}
