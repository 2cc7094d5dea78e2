/*
 * Gathers the fields for cargo insurance, promo code and cost allocation in one card. Each value
 * comes from the props and each change goes straight back: insurance through its own callback, the
 * rest as patches of the draft. Nothing is checked here; the parent says when issues and missing
 * codes are shown.
 */
import type { ComponentProps } from "react";
import { useTranslations } from "#ui/environment";
import { ReviewCard } from "../components/frame/review-card";
import { CargoInsuranceSection } from "../pricing/cargo-insurance-field";
import { PromoCodeField } from "../pricing/promo-code-field";
import type { CargoInsuranceState } from "../rules/cargo-insurance";
import type { OrderDraft } from "../rules/order-draft";
import type { VoucherRejection } from "../rules/voucher-rejection";
import { CostAllocationFields } from "./cost-allocation-fields";

type ReviewCostsProps = {
  draft: OrderDraft;
  updateDraft: (patch: Partial<OrderDraft>) => void;
  insurance: CargoInsuranceState;
  onInsuranceChange: (insurance: CargoInsuranceState) => void;
  showsInsuranceIssue: boolean;
  voucher: VoucherRejection | undefined;
  /** Which codes a company asks for; private customers have none. */
  codes: Pick<ComponentProps<typeof CostAllocationFields>, "expenseCodeRequired" | "projectCodeRequired"> | undefined;
  showsMissingCodes: boolean;
  disabled: boolean;
};

/** What changes the price, and who bears it inside a company. */
export function ReviewCosts({ draft, updateDraft, codes, disabled, ...props }: ReviewCostsProps) {
  const t = useTranslations("dashboardOrderConfirm");
  // The draft may lack any of these, and the fields below then get an empty string instead of
  // undefined.
  const { promoCode = "", expenseCode = "", projectCode = "", expenseMemo = "" } = draft;
  // The dividing lines hang on the position of the children, so leaving out the last part leaves
  // no stray line. The allocation fields get `updateDraft` itself, so what they report must
  // already be a patch of the draft, while the promo code is wrapped into one.
  return (
    <ReviewCard className="flex flex-col gap-4 *:not-first:border-trovela-creme *:not-first:border-t *:not-first:pt-4">
      <CargoInsuranceSection
        value={props.insurance}
        onChange={props.onInsuranceChange}
        showInvalid={props.showsInsuranceIssue}
        disabled={disabled}
      />
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <h4 className="font-medium text-[15px]">{t("promoCode")}</h4>
        <PromoCodeField
          value={promoCode}
          onChange={(code) => updateDraft({ promoCode: code })}
          rejection={props.voucher}
          disabled={disabled}
        />
      </div>
      {codes && (
        <CostAllocationFields
          value={{ expenseCode, projectCode, expenseMemo }}
          onChange={updateDraft}
          expenseCodeRequired={codes.expenseCodeRequired}
          projectCodeRequired={codes.projectCodeRequired}
          showMissing={props.showsMissingCodes}
          disabled={disabled}
        />
      )}
    </ReviewCard>
  );
}
