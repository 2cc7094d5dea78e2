/*
 * Lets a company enter an expense code, a project code and a memo for an order. The parent holds
 * the values and gets a patch with the one field that changed; the open state of the section is
 * kept here. If a code is required, the fields stand open under a heading, otherwise they sit in a
 * section that folds away. Both layouts show the same inputs.
 */
import { ChevronDown } from "lucide-react";
import { useId, useState } from "react";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Collapsible, CollapsibleContent, CollapsibleTrigger, cn, Input, Label, Textarea } from "#ui/foundation";

/**
 * An entry that is not filled in is an empty string, never undefined, because the text is trimmed
 * without a check.
 */
export type CostAllocation = { expenseCode: string; projectCode: string; expenseMemo: string };

type CostAllocationFieldsProps = {
  value: CostAllocation;
  onChange: (patch: Partial<CostAllocation>) => void;
  expenseCodeRequired: boolean;
  projectCodeRequired: boolean;
  /** Says where a required code is still missing. */
  showMissing?: boolean;
  disabled?: boolean;
};

/**
 * Both layouts carry this id, since the review step looks it up in the page to scroll to a missing
 * code.
 */
export const COST_ALLOCATION_ID = "order-cost-allocation";

/** Who bears the costs inside a company. */
export function CostAllocationFields({
  value,
  expenseCodeRequired,
  projectCodeRequired,
  ...fields
}: CostAllocationFieldsProps) {
  const t = useTranslations("dashboardOrderConfirm.allocation");
  // Blanks around the texts are cut off first, so a field with nothing but spaces does not count
  // as filled in.
  const summary = joinFacts([value.expenseCode, value.projectCode, value.expenseMemo].map((text) => text.trim()));
  // Read on the first render alone: a section with saved entries starts open, an empty one closed.
  // Later typing or clearing does not open or close it.
  const [isOpen, setOpen] = useState(summary !== "");
  const content = (
    <AllocationInputs
      value={value}
      expenseCodeRequired={expenseCodeRequired}
      projectCodeRequired={projectCodeRequired}
      {...fields}
    />
  );
  // One required code is enough to do without the folding, as a mandatory field must not be hidden
  // behind a closed trigger.
  if (expenseCodeRequired || projectCodeRequired) {
    return (
      <div id={COST_ALLOCATION_ID}>
        <h4 className="mb-3 font-medium text-[15px]">{t("title")}</h4>
        {content}
      </div>
    );
  }
  return (
    <Collapsible open={isOpen} onOpenChange={setOpen} id={COST_ALLOCATION_ID}>
      <CollapsibleTrigger className="flex w-full items-center justify-between gap-4 rounded-md text-start outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue">
        <span className="min-w-0">
          <span className="block font-medium text-[15px]">{t("title")}</span>
          {!isOpen && <span className="block truncate text-sm text-trovela-grey">{summary || t("hint")}</span>}
        </span>
        <ChevronDown
          aria-hidden="true"
          className={cn("size-4 shrink-0 text-trovela-grey transition-transform", isOpen && "rotate-180")}
        />
      </CollapsibleTrigger>
      <CollapsibleContent>
        <div className="p-0.5 pt-3">{content}</div>
      </CollapsibleContent>
    </Collapsible>
  );
}

function AllocationInputs({
  value,
  onChange,
  expenseCodeRequired,
  projectCodeRequired,
  showMissing = false,
  disabled = false,
}: CostAllocationFieldsProps) {
  const t = useTranslations("dashboardOrderConfirm.allocation");
  const id = useId();
  // A plain function that returns markup, not a component. A component defined in here would be a
  // new type on every render, so React would mount the input afresh and lose the focus at each
  // keystroke.
  const code = (name: "expenseCode" | "projectCode", isRequired: boolean) => {
    // With showMissing on, a required code of two spaces is missing, while an optional empty one
    // is not. Until the parent turns showMissing on, nothing is marked, so an untouched form shows
    // no errors.
    const isMissing = showMissing && isRequired && !value[name].trim();
    return (
      <div className="flex min-w-0 flex-1 flex-col gap-1.5">
        <Label htmlFor={`${id}-${name}`}>
          {t(`${name}Label`)}
          {isRequired && " *"}
        </Label>
        <Input
          id={`${id}-${name}`}
          size="sm"
          value={value[name]}
          placeholder={t(`${name}Placeholder`)}
          required={isRequired}
          aria-invalid={isMissing || undefined}
          aria-describedby={isMissing ? `${id}-${name}-missing` : undefined}
          disabled={disabled}
          onChange={({ target }) => onChange({ [name]: target.value })}
        />
        {isMissing && (
          <p id={`${id}-${name}-missing`} role="alert" className="text-destructive text-sm">
            {t("codeRequired")}
          </p>
        )}
      </div>
    );
  };
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-col gap-4 sm:flex-row">
        {code("expenseCode", expenseCodeRequired)}
        {code("projectCode", projectCodeRequired)}
      </div>
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={`${id}-memo`}>{t("memoLabel")}</Label>
        <Textarea
          id={`${id}-memo`}
          rows={2}
          className="min-h-16 text-sm"
          value={value.expenseMemo}
          placeholder={t("memoPlaceholder")}
          disabled={disabled}
          onChange={({ target }) => onChange({ expenseMemo: target.value })}
        />
      </div>
    </div>
  );
}
