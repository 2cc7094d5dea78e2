/*
 * Collects a new damage report in a dialog and hands it to the caller, which does the saving and
 * passes back isPending. The texts and selections live in one state object, the date of the damage
 * in another as the day string its field works with. On submit the two are merged, with the day
 * turned into a date. The cancel and submit buttons are disabled while the caller's save runs.
 */
import { type FormEvent, useState } from "react";
import { platformDate } from "#app/runtime";
import { useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { VehicleDamageSeverity, VehicleDamageType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Input } from "#ui/foundation";
import { DialogClose } from "#ui/overlays";
import { dateToDay, dayToDate } from "../rules/care-days";
import { CareButton, CareSelect, CareTextarea } from "./care-fields";
import type { CareFormProps } from "./care-form";

export type DamageReport = {
  title: string;
  description: string;
  type: VehicleDamageType;
  severity: VehicleDamageSeverity;
  /**
   * Null is allowed here, as the form does not insist on a day.
   */
  occurredAt: Date | null;
  relatedOrderId: string;
};

export function DamageReportForm({ isPending, onSubmit }: CareFormProps<DamageReport>) {
  const t = useTranslations("vehicleDetail.manage");
  // Starts as minor body damage, so both selects hold a valid value from the beginning and the
  // title is the one entry a user must make.
  const [report, setReport] = useState({
    title: "",
    description: "",
    type: VehicleDamageType.BODY,
    severity: VehicleDamageSeverity.MINOR,
    relatedOrderId: "",
  });
  // Kept apart from the report because the field edits a string while DamageReport wants a Date;
  // mixing them would need a second type for the state.
  const [day, setDay] = useState("");
  // Takes just the fields that changed and keeps the rest, which lets each input below name its
  // own field alone.
  const set = (changes: Partial<typeof report>) => setReport({ ...report, ...changes });
  // The day is passed in together with the report, so picking a date counts as a change even when
  // no text was typed.
  useUnsavedChanges(useIsChanged({ report, day }));
  // The input's required attribute accepts a title of spaces, so the trimmed text decides here,
  // both for the button and in submit.
  const isBlank = report.title.trim() === "";

  function submit(event: FormEvent) {
    event.preventDefault();
    // The title goes out as typed, since trimming serves the check alone. The form does not clear
    // itself or close the dialog afterwards; that is left to the caller.
    if (!isBlank) onSubmit({ ...report, occurredAt: dayToDate(day) });
  }

  // The day field ends at the platform's current date, because damage cannot be reported for a
  // future day.
  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <div className="grid items-start gap-4 sm:grid-cols-2">
        <Input
          size="sm"
          label={t("fields.damageTitle")}
          value={report.title}
          maxLength={200}
          required
          onChange={({ target }) => set({ title: target.value })}
        />
        <DateField
          size="sm"
          label={t("fields.occurredAt")}
          value={day}
          max={dateToDay(platformDate())}
          onChange={setDay}
        />
        <CareSelect
          id="damage-type"
          subject="damageType"
          label={t("fields.damageType")}
          value={report.type}
          onChange={(type) => set({ type })}
        />
        <CareSelect
          id="damage-severity"
          subject="damageSeverity"
          label={t("fields.severity")}
          value={report.severity}
          onChange={(severity) => set({ severity })}
        />
      </div>
      <CareTextarea
        id="damage-description"
        label={t("fields.description")}
        value={report.description}
        onChange={(description) => set({ description })}
      />
      <Input
        size="sm"
        label={t("fields.relatedOrder")}
        value={report.relatedOrderId}
        onChange={({ target }) => set({ relatedOrderId: target.value })}
      />
      <div className="flex justify-end gap-2">
        <DialogClose disabled={isPending} render={<CareButton variant="secondary" />}>
          {t("cancel")}
        </DialogClose>
        <CareButton type="submit" disabled={isPending || isBlank} isRunning={isPending}>
          {t("saveDamage")}
        </CareButton>
      </div>
    </form>
  );
}
