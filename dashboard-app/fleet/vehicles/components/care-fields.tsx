/*
 * Shared building blocks for the forms and cards about a vehicle's care: a translated label for a
 * numeric value, a select over such values, a button with a spinner and a multi-line text field.
 * The select takes its choices from the label table and its wording from the same hook that the
 * cards use, so both show a value alike.
 */
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { SelectField, SelectFieldShell } from "#ui/fields";
import { Button, type ButtonProps, Spinner, Textarea } from "#ui/foundation";
import { CARE_LABELS, type CareSubject, careLabelKey } from "../rules/care-labels";

/** Names what the platform sends as a number. */
export function useCareLabel(): (subject: CareSubject, value: number) => string {
  const t = useTranslations("vehicleDetail");
  return (subject, value) => t(careLabelKey(subject, value));
}

type CareSelectProps<Value extends number> = {
  id: string;
  subject: CareSubject;
  label: ReactNode;
  value: Value;
  onChange: (value: Value) => void;
  disabled?: boolean;
};

export function CareSelect<Value extends number>({ subject, value, onChange, ...field }: CareSelectProps<Value>) {
  const labelOf = useCareLabel();
  // The choices follow the key order of the subject's labels. They travel through the select as
  // strings and are turned back into numbers before onChange sees them.
  const values: number[] = [...CARE_LABELS[subject].keys()];
  return (
    <SelectField
      {...field}
      size="sm"
      value={String(value)}
      options={values.map((choice) => ({ value: String(choice), label: labelOf(subject, choice) }))}
      onValueChange={(choice) => onChange(Number(choice) as Value)}
    />
  );
}

/** A button that turns its wheel while its own call runs. */
export function CareButton({ isRunning = false, children, ...button }: ButtonProps & { isRunning?: boolean }) {
  // The size comes before the spread, so a caller may override it. Running does not disable the
  // button by itself; callers pass disabled as well.
  return (
    <Button size="chat" {...button}>
      {isRunning && <Spinner className="size-4" />}
      {children}
    </Button>
  );
}

type CareTextareaProps = { id: string; label: ReactNode; value: string; onChange: (text: string) => void };

export function CareTextarea({ value, onChange, ...field }: CareTextareaProps) {
  // The shell gets the id and label and hands back props for the control. Value and onChange come
  // after that spread, so they win over anything of the same name.
  return (
    <SelectFieldShell {...field}>
      {(control) => (
        <Textarea
          {...control}
          value={value}
          onChange={({ target }) => onChange(target.value)}
          className="min-h-20 rounded-lg border-2 text-sm"
        />
      )}
    </SelectFieldShell>
  );
}
