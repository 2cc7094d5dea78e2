/*
 * Offers folding fields for vehicles, dates and a comment in which an offer may depart from the
 * tender. The draft belongs to the parent: an edit builds a new draft and passes it up through
 * onChange, and only the folding is local state. Defaults worked out from lot and invitation fill
 * the gaps on screen without entering the draft.
 */
import { ChevronDown } from "lucide-react";
import { useState } from "react";
import type { TenderInvitation, TenderLot } from "#sdk/gen/orders/v1/tender_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { DateField, StandardInput } from "#ui/fields";
import { Button, cn, Label, Textarea } from "#ui/foundation";
import { formatCalendarDate, isoDate, parseIsoDate } from "../rules/calendar-date";
import { type BidDraft, bidDeviationDefaults } from "../rules/tender-bid";

const MAX_COMMENT_LENGTH = 1000;

type TenderDeviationFieldsProps = {
  invitation: TenderInvitation;
  /** Its usual terms are shown where nothing else is offered. */
  lot: TenderLot;
  draft: BidDraft;
  /**
   * Holds a field name in snake_case, such as valid_until, and puts the error text under the field
   * it matches.
   */
  invalid: string | undefined;
  disabled: boolean;
  onChange: (draft: BidDraft) => void;
};

/** Where an offer differs from what was asked for. */
export function TenderDeviationFields({
  invitation,
  lot,
  draft,
  invalid,
  disabled,
  onChange,
}: TenderDeviationFieldsProps) {
  const t = useTranslations("tenders.invitation.deviation");
  const locale = useLocale();
  const { deviation, comment } = draft;
  // Undefined until somebody toggles or edits; from then on this choice decides, whatever the
  // draft contains.
  const [isChosenOpen, setOpen] = useState<boolean>();
  // A draft with a deviation or a comment starts unfolded, so that nothing already offered is
  // hidden; an empty one starts folded.
  const isOpen = isChosenOpen ?? (Object.keys(deviation).length > 0 || comment !== "");
  const defaults = bidDeviationDefaults(lot, invitation);
  // The hooks stand above this return, because React needs them called in the same order on each
  // render.
  if (!defaults) return null;
  const edit = (next: BidDraft) => {
    // The fields stay while the last of them is emptied.
    setOpen(true);
    onChange(next);
  };
  const change = (name: keyof typeof deviation, value: unknown) => {
    // Takes the old entry out first, so that undefined removes the key. A key left with undefined
    // would still be counted as a deviation when the fields are next mounted.
    const { [name]: _before, ...rest } = deviation;
    edit({ ...draft, deviation: value === undefined ? rest : { ...rest, [name]: value } });
  };
  // The same two limits bound the date picker and are named in the error text.
  const { validUntilMin, validUntilMax } = defaults;
  // An emptied vehicle field drops its deviation, and a typed 2.7 is cut to 2. The usual number is
  // only a placeholder there, whereas the default end of validity is shown as a value although the
  // draft does not hold it until a day is chosen.
  return (
    <div className="mt-2 border-trovela-creme border-t pt-3">
      <Button
        type="button"
        variant="ghost"
        size="chat"
        className="-ms-2 px-2"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <ChevronDown aria-hidden="true" className={cn("size-4", isOpen && "rotate-180")} />
        {t("toggle")}
      </Button>
      {isOpen && (
        <div className="mt-2 grid gap-4 sm:grid-cols-3">
          <StandardInput
            size="sm"
            name="vehicles_offered"
            type="number"
            min={1}
            step={1}
            label={t("vehicles")}
            placeholder={String(defaults.vehiclesOffered)}
            value={deviation.vehiclesOffered ?? ""}
            errorText={invalid === "vehicles_offered" && t("errors.vehicles")}
            disabled={disabled}
            onChange={({ target }) =>
              change("vehiclesOffered", target.value === "" ? undefined : Math.trunc(Number(target.value)))
            }
          />
          <DateField
            size="sm"
            label={t("availableFrom")}
            placeholder={t("asTendered")}
            value={isoDate(deviation.availableFrom)}
            error={invalid === "available_from" && t("errors.availableFrom")}
            disabled={disabled}
            onChange={(day) => change("availableFrom", parseIsoDate(day))}
          />
          <DateField
            size="sm"
            label={t("validUntil")}
            value={isoDate(deviation.validUntil ?? defaults.validUntil)}
            min={isoDate(validUntilMin)}
            max={isoDate(validUntilMax)}
            error={
              invalid === "valid_until" &&
              t("errors.validUntil", {
                from: formatCalendarDate(validUntilMin, locale),
                to: formatCalendarDate(validUntilMax, locale),
              })
            }
            disabled={disabled}
            onChange={(day) => change("validUntil", parseIsoDate(day))}
          />
          <Label className="flex flex-col items-stretch gap-1.5 sm:col-span-3">
            {t("comment")}
            <Textarea
              rows={2}
              maxLength={MAX_COMMENT_LENGTH}
              className="min-h-16 font-normal text-sm"
              value={comment}
              disabled={disabled}
              onChange={({ target }) => edit({ ...draft, comment: target.value })}
            />
          </Label>
        </div>
      )}
    </div>
  );
}
