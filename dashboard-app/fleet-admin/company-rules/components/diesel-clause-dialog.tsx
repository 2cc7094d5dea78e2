/*
 * Edits the diesel clause of an agreement. The form keeps its entries as they were typed, and each
 * render reads them into either a clause or a list of wrong fields. Mistakes are shown only after
 * a first attempt to save, and from then on they follow the typing. The caller receives a clause
 * only when the reading produced one.
 */
import { useState } from "react";
import { DIESEL_OPTIONS, type DieselForm, dieselForm, readDieselForm } from "#app/fleet/company-rules";
import { ChoiceCardGroup } from "#app/fleet-admin/tariffs";
import type { DieselClause } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Input, Label } from "#ui/foundation";
import { CompanyRuleDialog, type RuleDialogFrame, RuleField } from "./company-rule-dialog";

type DieselClauseDialogProps = RuleDialogFrame & {
  /**
   * Null means that a new clause is being added, which also changes the title.
   */
  initial: DieselClause | null;
  onSave: (clause: DieselClause) => void;
};

/**
 * Picks the field names whose value is a string: other names map to never and drop out of the
 * union, so a boolean such as surchargeOnly cannot be passed to a text input.
 */
type TextName = { [Name in keyof DieselForm]: DieselForm[Name] extends string ? Name : never }[keyof DieselForm];

/** How prices follow the price of diesel. */
export function DieselClauseDialog({ initial, onSave, ...frame }: DieselClauseDialogProps) {
  const t = useTranslations("fleetManagement.companyRules.agreement.diesel");
  // Read from initial only on mounting; a later change of the prop does not touch the entries. The
  // caller therefore gives a new key for each opening.
  const [form, setForm] = useState(() => dieselForm(initial));
  const [isAttempted, setAttempted] = useState(false);
  const read = readDieselForm(form);
  // Empty until a save was tried, so a blank new form does not start out full of errors.
  const wrong = isAttempted && "wrong" in read ? read.wrong : [];
  // Builds on the form of the current render, so fields that change together belong in one call; a
  // second call in the same handler would undo the first.
  const change = (changes: Partial<DieselForm>) => setForm({ ...form, ...changes });

  // Builds one text input. The two choices are excluded as they have cards of their own. The key
  // serves the list of optional fields and also separates the month input from the value input
  // when the base is switched. A month such as 2026-01 needs the text keyboard for its hyphen.
  const field = (name: Exclude<TextName, "basis" | "base">, label: string, placeholder?: string) => (
    <Input
      key={name}
      size="sm"
      autoComplete="off"
      inputMode={name === "baseMonth" ? "text" : "decimal"}
      label={label}
      placeholder={placeholder}
      value={form[name]}
      aria-invalid={wrong.includes(name)}
      onChange={({ target }) => change({ [name]: target.value })}
      className="tabular-nums"
    />
  );

  // Only the input for the chosen base is shown, but switching does not clear the other, so its
  // text is back when somebody switches again.
  return (
    <CompanyRuleDialog
      {...frame}
      title={t(initial ? "editTitle" : "add")}
      invalid={wrong.length > 0 ? t("invalid") : null}
      values={form}
      onSubmit={() => {
        // Set on valid entries too. The check below uses the reading of this render and does not
        // wait for the new state, which only makes the mistakes visible.
        setAttempted(true);
        if ("clause" in read) onSave(read.clause);
      }}
    >
      <p className="text-trovela-grey">{t("hint")}</p>
      <RuleField label={t("basis")}>
        <ChoiceCardGroup
          value={form.basis}
          idPrefix="diesel-basis"
          aria-label={t("basis")}
          disabled={frame.isSaving}
          options={[
            { id: "index", label: t("basisIndex") },
            { id: "price", label: t("basisPrice") },
          ]}
          onValueChange={(basis) => change({ basis })}
          className="grid-cols-2"
        />
      </RuleField>
      <RuleField label={t("base")}>
        <ChoiceCardGroup
          value={form.base}
          idPrefix="diesel-base"
          aria-label={t("base")}
          disabled={frame.isSaving}
          options={[
            { id: "month", label: t("baseMonth") },
            { id: "value", label: t("baseValue") },
          ]}
          onValueChange={(base) => change({ base })}
          className="grid-cols-2"
        />
      </RuleField>
      <div className="grid grid-cols-2 items-end gap-4">
        {form.base === "month"
          ? field("baseMonth", t("baseMonthLabel"), "2026-01")
          : field("baseValue", t(form.basis === "price" ? "baseValuePrice" : "baseValueIndex"))}
        {field("dieselSharePercent", t("share"))}
      </div>
      <fieldset className="min-w-0">
        <legend className="mb-3 font-semibold">{t("optional")}</legend>
        <div className="grid grid-cols-2 items-end gap-4">
          {DIESEL_OPTIONS.map(([key, name]) => field(name, t(key)))}
        </div>
      </fieldset>
      <Label className="flex items-center gap-2 font-normal text-sm leading-5">
        <Checkbox
          checked={form.surchargeOnly}
          disabled={frame.isSaving}
          onCheckedChange={(surchargeOnly) => change({ surchargeOnly })}
        />
        {t("surchargeOnly")}
      </Label>
    </CompanyRuleDialog>
  );
}
