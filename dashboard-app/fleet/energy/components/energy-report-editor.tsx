/*
 * Holds the form for entering one receipt in a drawer and sends it when it passes the checks. Each
 * control writes its own field through change, energyFormProblems judges the form as a whole, and
 * errorOf hands each message to its control. Submitting goes from the organization check over the
 * field checks to the mutation, and the drawer closes only once that has succeeded. Field errors
 * stand beside their controls, while a missing organization or a failed save is told by the drawer
 * itself.
 */
import { useRef, useState } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import { platformDate, refusalText, sameJson } from "#app/runtime";
import { EditorDrawer } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { DateTimeField, focusInvalid, MoneyInput, NumberInput, SelectField } from "#ui/fields";
import { Input } from "#ui/foundation";
import { toast } from "#ui/toast";
import { useCreateEnergyReport } from "../data/use-energy";
import { type EnergyFormProblem, energyFormProblems, newEnergyForm } from "../rules/energy-form";
import { defaultEnergyUnit, ENERGY_TYPES, energyTypeKey, energyUnitKey } from "../rules/energy-report";

/**
 * The form keeps an empty string when there is no driver, but the select shows that case as an
 * option with a value of its own. The two are translated in both directions at the control, so
 * this word never enters the form.
 */
const NO_DRIVER = "none";

type EnergyReportEditorProps = {
  /**
   * The form's state belongs to the mounted component and not to this flag: turning it off clears
   * nothing here, and a blank form comes with a new mount.
   */
  open: boolean;
  onClose: () => void;
  /**
   * Null is allowed while rendering; submit then stops with a message instead of sending.
   */
  organizationId: string | null;
  /**
   * The keys become form.vehicleId, and the order of the map is the order of the options.
   */
  vehicleNames: ReadonlyMap<string, string>;
  drivers: readonly FleetDriver[];
};

/** A receipt that somebody in the office enters. */
export function EnergyReportEditor({ open, onClose, organizationId, vehicleNames, drivers }: EnergyReportEditorProps) {
  const t = useTranslations("fleetEnergy");
  // Made once per mount and never set again, so it can serve as the baseline for isChanged. The
  // comparison goes by content: typing a value and taking it back counts as unchanged.
  const [initial] = useState(() => newEnergyForm(platformDate()));
  // energyType is a number here while the select deals in strings, hence the conversions at that
  // control. The unit beside the quantity is derived from the type on each render, so choosing
  // another type relabels the number without converting it.
  const [form, setForm] = useState(initial);
  // Keeps an untouched form free of errors. From the first submission on, the problems are worked
  // out anew on each render, so a message goes away as soon as its field is right.
  const [isAttempted, setAttempted] = useState(false);
  const [problem, setProblem] = useState("");
  const fields = useRef<HTMLDivElement>(null);
  const create = useCreateEnergyReport();
  const problems = isAttempted ? energyFormProblems(form) : [];
  // Builds on the form of the current render. Two calls within one event would start from the same
  // form and the second would undo the first, so fields that change together belong in one call.
  const change = (changed: Partial<typeof form>) => setForm({ ...form, ...changed });
  const errorOf = (name: EnergyFormProblem) => (problems.includes(name) ? t(`errors.${name}`) : undefined);

  function submit() {
    // Comes before the early returns, so that field errors also show when the submission stops at
    // one of them.
    setAttempted(true);
    if (!organizationId) {
      setProblem(t("errors.missingOrganization"));
      return;
    }
    // Asks the rules again instead of reading problems: on the first submission that list is still
    // the empty one from a render before the attempt.
    if (energyFormProblems(form).length > 0) {
      focusInvalid(fields.current);
      return;
    }
    // A message from an earlier try stays until the form passes the checks, and goes before the
    // new request starts.
    setProblem("");
    create.mutate(
      { organizationId, form },
      {
        onSuccess() {
          toast.success(t("form.saved"));
          onClose();
        },
        // Prefers the text that refusalText finds for the error, and falls back to a general one
        // when it finds none. The drawer stays open with the entries kept.
        onError: (error) => setProblem(refusalText(error) ?? t("form.saveFailed")),
      },
    );
  }

  return (
    <EditorDrawer
      open={open}
      onClose={onClose}
      title={t("form.title")}
      closeLabel={t("form.close")}
      saveLabel={t("form.save")}
      cancelLabel={t("form.cancel")}
      isChanged={!sameJson(form, initial)}
      isSaving={create.isPending}
      problem={problem}
      onSubmit={submit}
    >
      <div ref={fields} className="grid gap-4 sm:grid-cols-2">
        <SelectField
          id="energy-vehicle"
          size="sm"
          label={t("table.vehicle")}
          placeholder={t("readiness.chooseVehicle")}
          value={form.vehicleId}
          options={[...vehicleNames].map(([value, label]) => ({ value, label }))}
          onValueChange={(vehicleId) => change({ vehicleId })}
          errorText={errorOf("vehicleRequired")}
        />
        <SelectField
          id="energy-driver"
          size="sm"
          label={t("table.driver")}
          value={form.driverId || NO_DRIVER}
          options={[
            { value: NO_DRIVER, label: t("form.noDriver") },
            ...drivers.map(({ userId, name }) => ({ value: userId, label: name })),
          ]}
          onValueChange={(driverId) => change({ driverId: driverId === NO_DRIVER ? "" : driverId })}
        />
        <SelectField
          id="energy-type"
          size="sm"
          label={t("table.energy")}
          value={String(form.energyType)}
          options={ENERGY_TYPES.map((type) => ({
            value: String(type),
            label: t(`energyTypes.${energyTypeKey(type)}`),
          }))}
          onValueChange={(type) => change({ energyType: Number(type) })}
        />
        <NumberInput
          size="sm"
          label={t("form.quantity")}
          unit={t(`units.${energyUnitKey(defaultEnergyUnit(form.energyType))}`)}
          min={0}
          value={form.quantity}
          format={{ maximumFractionDigits: 2 }}
          onValueChange={(quantity) => change({ quantity })}
          errorText={errorOf("quantityPositive")}
        />
        <MoneyInput
          size="sm"
          label={t("table.amount")}
          value={form.grossAmount}
          onChange={(grossAmount) => change({ grossAmount })}
          errorText={errorOf("costNonNegative")}
        />
        <NumberInput
          size="sm"
          label={t("table.odometer")}
          labelHint={t("form.optional")}
          unit="km"
          min={0}
          format={{ maximumFractionDigits: 0 }}
          value={form.odometer}
          onValueChange={(odometer) => change({ odometer })}
          mayBeUnread
        />
        <div className="flex flex-col gap-1.5 sm:col-span-2">
          <span aria-hidden="true" className="font-medium text-label">
            {t("table.occurredAt")}
          </span>
          <DateTimeField
            label={t("table.occurredAt")}
            size="sm"
            value={form.occurredAt}
            onChange={(occurredAt) => change({ occurredAt })}
          />
          {errorOf("occurredAtRequired") && (
            <p role="alert" className="text-destructive text-sm">
              {errorOf("occurredAtRequired")}
            </p>
          )}
        </div>
        <Input
          size="sm"
          label={t("table.vendor")}
          labelHint={t("form.optional")}
          maxLength={200}
          value={form.vendorName}
          onChange={({ target }) => change({ vendorName: target.value })}
        />
        <Input
          size="sm"
          label={t("form.vendorCountry")}
          maxLength={2}
          value={form.vendorCountry}
          onChange={({ target }) => change({ vendorCountry: target.value.toUpperCase() })}
        />
        <NumberInput
          size="sm"
          label={t("form.latitude")}
          labelHint={t("form.optional")}
          min={-90}
          max={90}
          value={form.latitude}
          format={{ maximumFractionDigits: 6 }}
          onValueChange={(latitude) => change({ latitude })}
          mayBeUnread
        />
        <NumberInput
          size="sm"
          label={t("form.longitude")}
          labelHint={t("form.optional")}
          min={-180}
          max={180}
          value={form.longitude}
          format={{ maximumFractionDigits: 6 }}
          onValueChange={(longitude) => change({ longitude })}
          mayBeUnread
        />
      </div>
    </EditorDrawer>
  );
}
