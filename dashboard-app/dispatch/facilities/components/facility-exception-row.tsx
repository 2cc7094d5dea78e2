/*
 * Edits one exception in a site's opening hours. The row keeps no state: each field merges its
 * edit into the exception it was given and hands the whole result to onChange, so the parent's
 * list stays the single source. Its number goes into the labels, and a problem, if there is one,
 * is shown below the fields.
 */
import { Trash2 } from "lucide-react";
import type { DateException, FacilitySiteProblems } from "#app/orders/facilities";
import { useTranslations } from "#ui/environment";
import { DateField, Switch, TimeInput } from "#ui/fields";
import { Button } from "#ui/foundation";

type FacilityExceptionRowProps = {
  exception: DateException;
  /** Counts from 1. */
  number: number;
  /**
   * The last part of a translation key under "validation", not a text to show as it stands.
   */
  problem: FacilitySiteProblems["exceptions"][number] | undefined;
  onChange: (exception: DateException) => void;
  onRemove: () => void;
};

/** A day on which a site opens at other times, or not at all. */
export function FacilityExceptionRow({ exception, number, problem, onChange, onRemove }: FacilityExceptionRowProps) {
  const t = useTranslations("facilityOperations");
  // Overwrites just the edited fields. With a start of 08:00 and an end of 17:00, change({ start:
  // "09:00" }) reports 09:00 to 17:00 with the date and the closed flag as they were. Closing the
  // day likewise leaves its times alone, so they are there again when it is reopened.
  const change = (edit: Partial<DateException>) => onChange({ ...exception, ...edit });
  // The number tells rows apart for screen readers, as the visible label is hidden and several
  // rows can stand on the page.
  const name = `${t("exceptionDate")} ${number}`;
  return (
    <li className="flex flex-col gap-1">
      <div className="flex flex-wrap items-center gap-2">
        <DateField
          label={name}
          hideLabel
          size="sm"
          className="w-40"
          value={exception.date}
          onChange={(date) => change({ date })}
        />
        <span className="flex items-center gap-2 text-sm">
          <Switch
            aria-label={`${name} ${t("closed")}`}
            checked={exception.closed}
            onCheckedChange={(closed) => change({ closed })}
          />
          {t("closed")}
        </span>
        {(["start", "end"] as const).map((side) => (
          <div key={side} className="w-26">
            <TimeInput
              label={`${name} ${t(side === "start" ? "opensAt" : "closesAt")}`}
              disabled={exception.closed}
              value={exception[side]}
              onValueChange={(time) => change({ [side]: time })}
            />
          </div>
        ))}
        <Button
          type="button"
          variant="ghost"
          size="chat"
          aria-label={`${t("removeException")} ${number}`}
          onClick={onRemove}
        >
          <Trash2 aria-hidden="true" />
        </Button>
      </div>
      {problem && (
        <p role="alert" className="text-destructive text-xs">
          {t(`validation.${problem}`)}
        </p>
      )}
    </li>
  );
}
