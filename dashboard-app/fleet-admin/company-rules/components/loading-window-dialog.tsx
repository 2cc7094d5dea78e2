/*
 * Edits one loading window in a dialog, be it new or existing. All input sits in one form object,
 * filled once from the rule, the preset customer or defaults. The problem check runs over that
 * object on every render, but its message and the marked fields wait for the first attempt to
 * save. Submitting converts the form and passes it to the caller only if the check found nothing.
 */
import { useState } from "react";
import { type LoadingWindowForm, loadingWindowProblem, toLoadingWindow } from "#app/fleet/company-rules";
import { CrmAccountPicker, type CustomerChoice } from "#app/fleet/partners";
import { type LoadingWindowRule, WEEKDAYS } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { Checkbox, TimeInput } from "#ui/fields";
import { Input, Label } from "#ui/foundation";
import { CompanyRuleDialog, type RuleDialogFrame, RuleField } from "./company-rule-dialog";
import { useWeekdayName } from "./use-weekday-name";

type LoadingWindowDialogProps = RuleDialogFrame & {
  /**
   * Null means a new window; otherwise its values fill the form and the title speaks of editing.
   */
  initial: LoadingWindowRule | null;
  /**
   * When set, the name stands as plain text and there is no picker. If `initial` is given too, the
   * form still takes its customer from there.
   */
  presetCustomer: CustomerChoice | null;
  organizationId: string;
  onSave: (window: LoadingWindowRule) => void;
};

/** When a customer loads and unloads. */
export function LoadingWindowDialog({ initial, presetCustomer, onSave, ...props }: LoadingWindowDialogProps) {
  const t = useTranslations("fleetManagement.companyRules.loadingWindows");
  const tRules = useTranslations("fleetManagement.companyRules");
  const dayName = useWeekdayName("short");
  // The initializer runs on mount alone, so a later change of `initial` doesn't reach the form;
  // another rule needs a new instance. A new window starts with the first five entries of WEEKDAYS
  // ticked.
  const [form, setForm] = useState<LoadingWindowForm>(() => ({
    customer: initial ? { crmAccountId: initial.crmAccountId, name: initial.customerName } : presetCustomer,
    site: initial?.site ?? "",
    weekdays: initial?.weekdays ?? WEEKDAYS.slice(0, 5),
    from: initial?.from ?? "",
    to: initial?.to ?? "",
    note: initial?.note ?? "",
  }));
  // Turns true at the first submit and stays true, so from then on the message follows the input.
  const [isAttempted, setAttempted] = useState(false);
  const problem = loadingWindowProblem(form);
  // An end before the start has its own wording; the other problems share the general text.
  const invalid = problem && (problem === "endBeforeStart" ? t("endBeforeStart") : tRules("invalid"));
  // Runs the same check with a filled-in customer and one weekday in place of the user's, so that
  // gaps in those two don't mark the time inputs as wrong.
  const areTimesWrong = loadingWindowProblem({
    ...form,
    customer: { crmAccountId: null, name: "-" },
    weekdays: ["mon"],
  });

  // Builds the start or end input from its field name, which is also the translation key and part
  // of the id, as in `window-from`. The updater merges into the latest state, so changes to both
  // times don't overwrite each other.
  const time = (name: "from" | "to") => (
    <RuleField label={t(name)} htmlFor={`window-${name}`}>
      <TimeInput
        id={`window-${name}`}
        label={t(name)}
        value={form[name]}
        disabled={props.isSaving}
        aria-invalid={isAttempted && areTimesWrong !== null}
        onValueChange={(value) => setForm((current) => ({ ...current, [name]: value }))}
        className="aria-invalid:border-destructive"
      />
    </RuleField>
  );

  // The customer counts as missing when the name is blank, not when the account id is, because the
  // picker accepts a bare name here (`allowName`).
  return (
    <CompanyRuleDialog
      {...props}
      title={t(initial ? "editTitle" : "add")}
      invalid={isAttempted ? invalid : null}
      values={form}
      onSubmit={() => {
        setAttempted(true);
        // `problem` comes from the render that was submitted, so it doesn't depend on the state
        // set just above.
        if (!problem) onSave(toLoadingWindow(form));
      }}
    >
      <RuleField
        label={t("customer")}
        {...(!presetCustomer && { isMissing: isAttempted && !form.customer?.name.trim() })}
      >
        {presetCustomer ? (
          <p className="font-medium text-base">{presetCustomer.name}</p>
        ) : (
          <CrmAccountPicker
            id="window-customer"
            organizationId={props.organizationId}
            value={form.customer}
            label={t("customer")}
            placeholder={tRules("pickers.customerPlaceholder")}
            allowName
            onValueChange={(customer) => setForm({ ...form, customer })}
          />
        )}
      </RuleField>
      <Input
        size="sm"
        label={t("site")}
        value={form.site}
        maxLength={200}
        onChange={({ target }) => setForm({ ...form, site: target.value })}
      />
      <fieldset className="min-w-0">
        <legend className="mb-2 font-medium text-label">{t("days")}</legend>
        <div className="flex flex-wrap gap-x-5 gap-y-3">
          {WEEKDAYS.map((day) => (
            <Label key={day} className="flex items-center gap-2 font-normal text-sm leading-5">
              <Checkbox
                checked={form.weekdays.includes(day)}
                disabled={props.isSaving}
                onCheckedChange={(isOn) =>
                  setForm({
                    ...form,
                    weekdays: isOn ? [...form.weekdays, day] : form.weekdays.filter((known) => known !== day),
                  })
                }
              />
              {dayName(day)}
            </Label>
          ))}
        </div>
      </fieldset>
      <div className="grid grid-cols-2 gap-4">
        {time("from")}
        {time("to")}
      </div>
      <Input
        size="sm"
        label={t("note")}
        value={form.note}
        maxLength={200}
        onChange={({ target }) => setForm({ ...form, note: target.value })}
      />
    </CompanyRuleDialog>
  );
}
