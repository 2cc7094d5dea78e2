/*
 * Renders the fields of a site's working rules: weekly hours, capacity and slots, docks, review,
 * exceptions and arrival grace. The form is fully controlled. Each field builds a new form object
 * from the current one and passes it to onChange, and the owner renders it again with the result.
 * Problems are worked out by the owner and matched to fields by name, weekday or list position, so
 * the order of a list in the form and in its problems must agree.
 */
import { Plus, Trash2 } from "lucide-react";
import { type ReactNode, useId } from "react";
import {
  ARRIVAL_GRACE_CHOICES,
  type DayHours,
  type FacilitySiteForm,
  type FacilitySiteProblems,
  WEEKDAYS,
  type Weekday,
} from "#app/orders/facilities";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox, SelectField, Switch, TimeInput } from "#ui/fields";
import { Button, Input, Label } from "#ui/foundation";
import { FacilityExceptionRow } from "./facility-exception-row";

type FacilityOperationsFormProps = {
  form: FacilitySiteForm;
  /** Nothing until somebody has tried to save. */
  problems: FacilitySiteProblems | undefined;
  /**
   * Receives the complete form, not just the field that changed.
   */
  onChange: (form: FacilitySiteForm) => void;
};

/** When a site is open, and how many trucks it serves. */
export function FacilityOperationsForm({ form, problems, onChange }: FacilityOperationsFormProps) {
  const t = useTranslations("facilityOperations");
  const locale = useLocale();
  // Prefix for the element ids that tie labels to their controls, so that two forms on one page do
  // not clash.
  const id = useId();
  // Later keys win in the spread, so the edit replaces the old values and the rest is carried
  // over. The form passed in is not altered.
  const change = (edit: Partial<FacilitySiteForm>) => onChange({ ...form, ...edit });
  // Copies on both levels, since a plain edit of hours would drop the other weekdays. For example,
  // changeDay(1, { start: "09:00" }) keeps the end and enabled of day 1 and leaves days 2 onwards
  // as they are.
  const changeDay = (weekday: Weekday, edit: Partial<DayHours>) =>
    change({ hours: { ...form.hours, [weekday]: { ...form.hours[weekday], ...edit } } });
  // UTC has to match the Date.UTC call below. In a zone west of Greenwich, midnight UTC is still
  // the evening before, and Monday would be labelled Sunday.
  const dayName = new Intl.DateTimeFormat(locale, { weekday: "long", timeZone: "UTC" });
  // Adds the site's own value to the choices, so that a value outside the usual list can still be
  // shown as selected. The Set drops it when it is already there. The comparison is numeric
  // because the default sort goes by text and would put 120 before 15.
  const graces = [...new Set([...ARRIVAL_GRACE_CHOICES, form.arrivalGraceMinutes])].sort((a, b) => a - b);

  // These four share one shape because the form keeps them as the text that was typed. A
  // half-typed number can therefore stand in the field, and judging it is left to validation. The
  // name picks the value, the label and the problem alike.
  const textField = (name: "capacity" | "slotMinutes" | "bufferMinutes" | "timeZone") => {
    const problem = problems?.[name];
    return (
      <Input
        size="sm"
        containerClassName="justify-end"
        label={t(name)}
        inputMode={name === "timeZone" ? undefined : "numeric"}
        value={form[name]}
        errorText={problem && t(`validation.${problem}`)}
        onChange={({ target }) => change({ [name]: target.value })}
      />
    );
  };

  // Docks and exceptions are keyed by position, as names and dates can repeat while they are
  // edited. Changes go through with and toSpliced, which return new arrays and leave the current
  // form untouched. A new exception starts as closed but already carries 08:00 to 17:00, so there
  // are times to start from when it is switched to open.
  return (
    <div className="flex flex-col gap-6 text-sm">
      <fieldset className="flex flex-col gap-2">
        <legend className="mb-2 font-semibold">{t("operatingHours")}</legend>
        {WEEKDAYS.map((weekday) => {
          // The weekday doubles as the day of the month in the call below: weekday 3 gives 3
          // January 2024, a Wednesday.
          const { enabled, start, end } = form.hours[weekday];
          // The first of January 2024 was a Monday.
          const name = dayName.format(Date.UTC(2024, 0, weekday));
          // Concerns this day alone. A problem with the hours as a whole is shown once, under the
          // last day.
          const problem = problems?.hoursByDay[weekday];
          return (
            <div key={weekday} className="flex flex-wrap items-center gap-3">
              <Label htmlFor={`${id}-${weekday}`} className="flex w-32 items-center gap-2 font-normal text-sm">
                <Checkbox
                  id={`${id}-${weekday}`}
                  checked={enabled}
                  onCheckedChange={(isOpen) => changeDay(weekday, { enabled: isOpen })}
                />
                {name}
              </Label>
              <div className="flex gap-3 [&>*]:w-26">
                <TimeInput
                  label={`${name} ${t("opensAt")}`}
                  disabled={!enabled}
                  value={start}
                  onValueChange={(time) => changeDay(weekday, { start: time })}
                />
                <TimeInput
                  label={`${name} ${t("closesAt")}`}
                  disabled={!enabled}
                  value={end}
                  onValueChange={(time) => changeDay(weekday, { end: time })}
                />
              </div>
              <Problem>{problem && t(`validation.${problem}`)}</Problem>
            </div>
          );
        })}
        <Problem>{problems?.hours && t(`validation.${problems.hours}`)}</Problem>
      </fieldset>

      <div className="grid gap-3 sm:grid-cols-3">
        {textField("capacity")}
        {textField("slotMinutes")}
        {textField("bufferMinutes")}
      </div>

      <fieldset className="flex flex-col gap-2">
        <legend className="mb-2 font-semibold">{t("resources")}</legend>
        {form.resourceNames.map((name, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a dock is its place in the list while its name is typed
          <div key={index} className="flex items-center gap-2">
            <Input
              aria-label={`${t("resourceName")} ${index + 1}`}
              size="sm"
              value={name}
              aria-invalid={problems?.resources[index] ? true : undefined}
              onChange={({ target }) => change({ resourceNames: form.resourceNames.with(index, target.value) })}
            />
            <Button
              type="button"
              variant="ghost"
              size="chat"
              aria-label={`${t("removeResource")} ${index + 1}`}
              onClick={() => change({ resourceNames: form.resourceNames.toSpliced(index, 1) })}
            >
              <Trash2 aria-hidden="true" />
            </Button>
            <Problem>{problems?.resources[index] && t("validation.required")}</Problem>
          </div>
        ))}
        <AddButton onClick={() => change({ resourceNames: [...form.resourceNames, ""] })}>{t("addResource")}</AddButton>
      </fieldset>

      <span className="flex items-center gap-3">
        <Switch
          aria-labelledby={`${id}-review`}
          checked={form.reviewRequired}
          onCheckedChange={(reviewRequired) => change({ reviewRequired })}
        />
        <span id={`${id}-review`} className="font-medium">
          {t("reviewBookings")}
        </span>
      </span>

      <fieldset className="flex flex-col gap-2">
        <legend className="mb-2 font-semibold">{t("exceptions")}</legend>
        {form.exceptions.length > 0 && (
          <ul className="flex flex-col gap-2">
            {form.exceptions.map((exception, index) => (
              <FacilityExceptionRow
                // biome-ignore lint/suspicious/noArrayIndexKey: days may be the same while they are chosen
                key={index}
                exception={exception}
                number={index + 1}
                problem={problems?.exceptions[index]}
                onChange={(changed) => change({ exceptions: form.exceptions.with(index, changed) })}
                onRemove={() => change({ exceptions: form.exceptions.toSpliced(index, 1) })}
              />
            ))}
          </ul>
        )}
        <AddButton
          onClick={() =>
            change({ exceptions: [...form.exceptions, { date: "", closed: true, start: "08:00", end: "17:00" }] })
          }
        >
          {t("addException")}
        </AddButton>
      </fieldset>

      <div className="grid gap-3 sm:grid-cols-2">
        <SelectField
          id={`${id}-grace`}
          label={t("arrivalGrace")}
          size="sm"
          value={String(form.arrivalGraceMinutes)}
          options={graces.map((minutes) => ({
            value: String(minutes),
            label: minutes === 0 ? t("arrivalGraceNone") : t("arrivalGraceMinutes", { minutes }),
          }))}
          helperText={t("arrivalGraceHint")}
          onValueChange={(minutes) => change({ arrivalGraceMinutes: Number(minutes) })}
        />
        <div className="flex flex-col">{textField("timeZone")}</div>
      </div>
    </div>
  );
}

/**
 * Renders nothing for undefined or false, so callers can pass the result of an && expression
 * directly.
 */
const Problem = ({ children }: { children: ReactNode }) =>
  children ? (
    <p role="alert" className="text-destructive text-xs">
      {children}
    </p>
  ) : null;

/**
 * The type is given because a button inside a form submits it by default, and adding a row must
 * not save the site.
 */
const AddButton = ({ children, onClick }: { children: ReactNode; onClick: () => void }) => (
  <Button type="button" variant="outline" size="chat" className="self-start" onClick={onClick}>
    <Plus aria-hidden="true" />
    {children}
  </Button>
);
