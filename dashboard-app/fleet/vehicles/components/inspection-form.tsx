/*
 * Takes down an inspection in a single entry object, which each field changes through set, and
 * turns it into a report only on saving. The fields for a finding appear when its box is ticked.
 * The sentence that the user signs is fetched once per render and used twice, on the screen and in
 * the report.
 */
import { type FormEvent, useState } from "react";
import { useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { VehicleInspectionResult, VehicleInspectionType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Checkbox, NumberInput } from "#ui/fields";
import { Input } from "#ui/foundation";
import { DialogClose } from "#ui/overlays";
import { type InspectionEntry, type InspectionReport, toInspectionReport } from "../rules/inspection-report";
import { CareButton, CareSelect, CareTextarea } from "./care-fields";
import type { CareFormProps } from "./care-form";

/**
 * The start of each new form, and of the type that its state has. The odometer starts at null
 * rather than 0, so that a reading nobody entered is not taken for a reading of zero.
 */
const EMPTY: InspectionEntry = {
  inspectionType: VehicleInspectionType.AD_HOC,
  result: VehicleInspectionResult.SAFE,
  odometer: null,
  notes: "",
  hasFinding: false,
  component: "",
  description: "",
  safetyAffecting: false,
};

/** Records a check of the vehicle. Whoever saves it signs the sentence above the button. */
export function InspectionForm({ isPending, onSubmit }: CareFormProps<InspectionReport>) {
  const t = useTranslations("vehicleDetail.manage");
  const [entry, setEntry] = useState(EMPTY);
  // Merges the changes into the entry of the current render. Two calls in one handler would both
  // start from that same entry and the second would undo the first, so fields that change together
  // belong in one call.
  const set = (changes: Partial<InspectionEntry>) => setEntry({ ...entry, ...changes });
  useUnsavedChanges(useIsChanged(entry));
  // The report must carry the very words that were shown above the button, so both take them from
  // here.
  const signatureAttestation = t("signatureAttestation");

  function submit(event: FormEvent) {
    event.preventDefault();
    // The whole entry goes along, with hasFinding in it. Unticking that box only hides the
    // finding's fields: their text stays in the entry and is there again when the box is ticked
    // once more.
    onSubmit(toInspectionReport(entry, signatureAttestation));
  }
  // Draws a checkbox for one of the two yes-or-no fields. The field name is both the key read and
  // the key written, so tick("hasFinding", …) sets { hasFinding: true } when ticked. It is called
  // as a plain function, not used as a component, since a component defined in here would be
  // mounted anew at each render.
  const tick = (field: "hasFinding" | "safetyAffecting", label: string) => (
    <label className="flex w-fit cursor-pointer items-center gap-2 text-sm">
      <Checkbox checked={entry[field]} onCheckedChange={(checked) => set({ [field]: checked })} />
      {label}
    </label>
  );

  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <div className="grid items-start gap-4 sm:grid-cols-2">
        <CareSelect
          id="inspection-type"
          subject="inspectionType"
          label={t("fields.inspectionType")}
          value={entry.inspectionType}
          onChange={(inspectionType) => set({ inspectionType })}
        />
        <CareSelect
          id="inspection-result"
          subject="inspectionResult"
          label={t("fields.result")}
          value={entry.result}
          onChange={(result) => set({ result })}
        />
        <NumberInput
          size="sm"
          label={t("fields.odometer")}
          value={entry.odometer}
          onValueChange={(odometer) => set({ odometer })}
          min={0}
          format={{ maximumFractionDigits: 0 }}
          unit="km"
        />
      </div>
      <CareTextarea
        id="inspection-notes"
        label={t("fields.notes")}
        value={entry.notes}
        onChange={(notes) => set({ notes })}
      />
      {tick("hasFinding", t("fields.addFinding"))}
      {entry.hasFinding && (
        <div className="flex flex-col gap-3 rounded-lg bg-trovela-surface p-3">
          <Input
            size="sm"
            aria-label={t("fields.component")}
            placeholder={t("fields.component")}
            value={entry.component}
            onChange={({ target }) => set({ component: target.value })}
          />
          <Input
            size="sm"
            aria-label={t("fields.findingDescription")}
            placeholder={t("fields.findingDescription")}
            value={entry.description}
            onChange={({ target }) => set({ description: target.value })}
          />
          {tick("safetyAffecting", t("fields.safetyAffecting"))}
        </div>
      )}
      <p className="text-trovela-grey text-xs">{t("signedBySaving", { text: signatureAttestation })}</p>
      <div className="flex justify-end gap-2">
        <DialogClose disabled={isPending} render={<CareButton variant="secondary" />}>
          {t("cancel")}
        </DialogClose>
        <CareButton type="submit" disabled={isPending} isRunning={isPending}>
          {t("saveInspection")}
        </CareButton>
      </div>
    </form>
  );
}
