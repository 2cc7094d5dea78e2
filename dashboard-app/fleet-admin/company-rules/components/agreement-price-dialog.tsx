/*
 * Edits one agreed price or makes a new one inside the shared rule dialog. The inputs live as text
 * and choices in local state, and the checks are worked out anew on each render. A submit first
 * reveals the errors, then hands a cleaned AgreementPrice to onSave if all is valid. Saving,
 * closing and the outer frame are left to the props passed through to CompanyRuleDialog.
 */
import { useState } from "react";
import { formatTariffAmount } from "#app/fleet-admin/tariffs";
import { parseWrittenAmount } from "#app/runtime";
import { AGREEMENT_PRICE_UNITS, type AgreementPrice } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Input } from "#ui/foundation";
import { CompanyRuleDialog, type RuleDialogFrame } from "./company-rule-dialog";

/**
 * Highest amount allowed, itself included: 100,000,000 cents, or 1,000,000.00, passes, and one
 * cent more is refused.
 */
const MAX_CENTS = 100_000_000;
/**
 * Stands for a null vehicleTypeId in the select and is turned back into null on change. No vehicle
 * type may have this text as its id, or choosing it would mean any vehicle.
 */
const ANY_VEHICLE = "any";

type AgreementPriceDialogProps = RuleDialogFrame & {
  /**
   * Null means a new price. It is read into state on mount only, so showing another price needs a
   * fresh mount.
   */
  initial: AgreementPrice | null;
  vehicleTypes: readonly { id: string; label: string }[];
  onSave: (price: AgreementPrice) => void;
};

/** A price that a customer has been promised. */
export function AgreementPriceDialog({ initial, vehicleTypes, onSave, ...frame }: AgreementPriceDialogProps) {
  const t = useTranslations("fleetManagement.companyRules.agreement");
  const [label, setLabel] = useState(initial?.label ?? "");
  const [unit, setUnit] = useState(initial?.unit ?? "per_tour");
  const [amount, setAmount] = useState(initial ? formatTariffAmount(initial.amountCents) : "");
  const [vehicleTypeId, setVehicleTypeId] = useState(initial?.vehicleTypeId ?? null);
  const [note, setNote] = useState(initial?.note ?? "");
  const [isAttempted, setAttempted] = useState(false);
  // A blank amount gives null without being parsed, and null counts as wrong, so an empty field is
  // not taken for a price of zero.
  const cents = amount.trim() ? parseWrittenAmount(amount) : null;
  const isAmountWrong = cents === null || cents > MAX_CENTS;
  // The note plays no part here, as it may be left empty.
  const isValid = label.trim() !== "" && !isAmountWrong;

  return (
    <CompanyRuleDialog
      {...frame}
      title={t(initial ? "price.editTitle" : "price.add")}
      invalid={isAttempted && !isValid ? t("price.invalid") : null}
      values={{ label, unit, amount, vehicleTypeId, note }}
      onSubmit={() => {
        setAttempted(true);
        // isValid already excludes null, but the second test keeps it visibly away from Number,
        // which would turn null into 0.
        if (!isValid || cents === null) return;
        // The limit keeps the cents well within the whole numbers that Number holds exactly. A
        // note of spaces alone is stored as null.
        onSave({ label: label.trim(), unit, amountCents: Number(cents), vehicleTypeId, note: note.trim() || null });
      }}
    >
      <Input
        size="sm"
        label={t("price.label")}
        value={label}
        maxLength={100}
        aria-invalid={isAttempted && !label.trim()}
        onChange={({ target }) => setLabel(target.value)}
      />
      <div className="grid grid-cols-2 items-start gap-4">
        <Input
          size="sm"
          inputMode="decimal"
          autoComplete="off"
          label={t("price.amount")}
          value={amount}
          aria-invalid={isAttempted && isAmountWrong}
          onChange={({ target }) => setAmount(target.value)}
          className="tabular-nums"
        />
        <SelectField
          id="agreement-price-unit"
          size="sm"
          label={t("price.unit")}
          value={unit}
          disabled={frame.isSaving}
          options={AGREEMENT_PRICE_UNITS.map((value) => ({ value, label: t(`units.${value}`) }))}
          onValueChange={setUnit}
        />
      </div>
      <SelectField
        id="agreement-price-vehicle"
        size="sm"
        label={t("price.vehicleType")}
        value={vehicleTypeId ?? ANY_VEHICLE}
        disabled={frame.isSaving}
        options={[
          { value: ANY_VEHICLE, label: t("price.anyVehicle") },
          ...vehicleTypes.map(({ id, label: name }) => ({ value: id, label: name })),
        ]}
        onValueChange={(id) => setVehicleTypeId(id === ANY_VEHICLE ? null : id)}
      />
      <Input
        size="sm"
        label={t("price.note")}
        value={note}
        maxLength={200}
        onChange={({ target }) => setNote(target.value)}
      />
    </CompanyRuleDialog>
  );
}
