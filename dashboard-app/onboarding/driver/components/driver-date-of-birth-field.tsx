/*
 * Takes a birthday either typed as digits or picked from a calendar and reports it as a day such
 * as 2004-05-06. The typed text is kept here, since the parent receives only complete, accepted
 * days and an empty string for everything else. Both ways of entry go through the same function,
 * which masks the text, reads the day and tells the parent. Errors are raised on leaving the field
 * and cleared on the next change.
 */
import { de } from "date-fns/locale/de";
import { enUS } from "date-fns/locale/en-US";
import { CalendarDays } from "lucide-react";
import { useState } from "react";
import { localDateKey, platformDate } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Calendar } from "#ui/fields";
import { Button, StandardInput } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";
import {
  birthdayLimits,
  birthdayText,
  maskDateDigits,
  parseDateInput,
  readBirthday,
} from "../rules/driver-date-of-birth";

type DriverDateOfBirthFieldProps = {
  id: string;
  /** A day such as 2004-05-06; empty while what is typed is none. */
  value: string;
  errorText?: string | undefined;
  disabled?: boolean;
  locale: string;
  onChange: (value: string) => void;
  onError: (message: string | undefined) => void;
};

/**
 * Day values are always read as "en", whatever the user's language, which matters only for what is
 * displayed. The null of a failed reading becomes undefined, as the calendar's props expect.
 */
const toDate = (day: string) => parseDateInput(day, "en") ?? undefined;

/** A birthday, typed as eight digits or picked. */
export function DriverDateOfBirthField({
  id,
  value,
  errorText,
  disabled,
  locale,
  onChange,
  onError,
}: DriverDateOfBirthFieldProps) {
  const t = useTranslations("driverOnboarding.errors");
  const tApplication = useTranslations("driverApplication.dateOfBirth");
  // The calendar compares these limits with localDateKey as plain text. That gives the right order
  // because year, month and day come in that order with fixed widths: "2004-05-06" is less than
  // "2004-11-01".
  const limits = birthdayLimits(platformDate());
  const [text, setText] = useState(() => birthdayText(value));
  // The value that the text was last matched to. If the prop differs from it, the change came from
  // outside.
  const [shownValue, setShownValue] = useState(value);
  const [month, setMonth] = useState(() => toDate(value || limits.usual));
  const [isOpen, setOpen] = useState(false);

  // The day was changed elsewhere, by a newer copy of the application.
  if (value !== shownValue) {
    // Setting this during rendering makes the condition false on the next pass; without it the
    // component would render again without end.
    setShownValue(value);
    setText(birthdayText(value));
    setMonth(toDate(value || limits.usual));
  }

  // Handles typed and picked days alike. An unfinished or unacceptable day is reported as an empty
  // string, while the text stays as masked.
  function type(typed: string): void {
    const masked = maskDateDigits(typed);
    const day = readBirthday(masked, platformDate()) ?? "";
    setText(masked);
    // Records the day before the parent hands it back. If the last digit of a full date is
    // deleted, the parent gets "" and returns it; without this line that would look like an
    // outside change and wipe the remaining digits.
    setShownValue(day);
    // The calendar keeps its month while a date is half typed.
    if (day || !masked) setMonth(toDate(day || limits.latest));
    onChange(day);
    onError(undefined);
  }

  // An empty field and an unreadable date get different messages. Checking here rather than while
  // typing spares the driver an error after the first digit.
  function leave(): void {
    if (!text) onError(t("dateOfBirthRequired"));
    else if (!readBirthday(text, platformDate())) onError(t("dateOfBirthInvalid"));
  }

  return (
    <div className="flex items-end gap-2">
      <StandardInput
        id={id}
        size="sm"
        label={tApplication("label")}
        inputMode="numeric"
        autoComplete="bday"
        placeholder={tApplication("placeholder")}
        value={text}
        errorText={errorText}
        disabled={disabled}
        onChange={({ target }) => type(target.value)}
        onBlur={leave}
        containerClassName="min-w-0 flex-1"
        endControl={
          <Popover open={isOpen} onOpenChange={setOpen}>
            <PopoverTrigger
              render={<Button type="button" variant="ghost" size="icon" className="size-8" />}
              aria-label={tApplication("calendar")}
              disabled={disabled}
            >
              <CalendarDays aria-hidden="true" className="size-4" />
            </PopoverTrigger>
            <PopoverContent align="end" aria-label={tApplication("label")} className="w-auto p-0">
              <Calendar
                mode="single"
                captionLayout="dropdown"
                locale={locale.startsWith("de") ? de : enUS}
                selected={toDate(value)}
                month={month}
                onMonthChange={setMonth}
                startMonth={toDate(limits.earliest)}
                endMonth={toDate(limits.latest)}
                disabled={(date) => localDateKey(date) < limits.earliest || localDateKey(date) > limits.latest}
                onSelect={(date) => {
                  // A selection can be reported without a day; the field and the open calendar are
                  // then left as they are.
                  if (!date) return;
                  // Turned into the text a driver would have typed, so that a picked day passes
                  // the same reading and clears the error too.
                  type(birthdayText(localDateKey(date)));
                  setOpen(false);
                }}
              />
            </PopoverContent>
          </Popover>
        }
      />
    </div>
  );
}
