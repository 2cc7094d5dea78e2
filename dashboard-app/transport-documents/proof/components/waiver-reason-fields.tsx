/*
 * Renders the waiver reasons as a radio group with a note field below. Both values are held by the
 * caller: choices and keystrokes go out through the callbacks and come back as props. The radio
 * group works with slugs while the caller works with enum values, so
 * `PROOF_OF_DELIVERY_WAIVER_REASONS` is searched in both directions.
 */
import { Check } from "lucide-react";
import { useId } from "react";
import { ProofOfDeliveryWaiverReason } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioGroupItem } from "#ui/fields";
import { cn, Label, Textarea } from "#ui/foundation";
import { MAX_WAIVER_NOTE_LENGTH, PROOF_OF_DELIVERY_WAIVER_REASONS } from "../rules/waiver";

/**
 * OTHER changes only the label of the note here, to the one that says it is required; this
 * component does not enforce it.
 */
const { UNSPECIFIED, OTHER } = ProofOfDeliveryWaiverReason;

type ProofOfDeliveryWaiverReasonFieldsProps = {
  reason: ProofOfDeliveryWaiverReason;
  onReasonChange: (reason: ProofOfDeliveryWaiverReason) => void;
  note: string;
  onNoteChange: (note: string) => void;
  disabled?: boolean;
};

/** Asks why a proof is missing. */
export function ProofOfDeliveryWaiverReasonFields({
  reason,
  onReasonChange,
  note,
  onNoteChange,
  disabled = false,
}: ProofOfDeliveryWaiverReasonFieldsProps) {
  const t = useTranslations("orderSheet");
  // Serves twice: as it is, it lets the legend name the radio group, and with `-note` appended it
  // ties the label to the text area.
  const id = useId();
  // Stays undefined for a reason that is not in the list, and then no option is highlighted.
  const chosen = PROOF_OF_DELIVERY_WAIVER_REASONS.find((entry) => entry.reason === reason);
  return (
    <div className="flex flex-col gap-4 text-sm">
      <fieldset disabled={disabled}>
        <legend id={id} className="mb-2 font-medium">
          {t("proofOfDelivery.waiver.reasonLabel")}
        </legend>
        <RadioGroup
          aria-labelledby={id}
          disabled={disabled}
          value={chosen?.slug ?? ""}
          onValueChange={(slug) => {
            // A slug that matches no entry is reported as UNSPECIFIED, so the caller gets an enum
            // value in either case.
            const next = PROOF_OF_DELIVERY_WAIVER_REASONS.find((entry) => entry.slug === slug);
            onReasonChange(next?.reason ?? UNSPECIFIED);
          }}
        >
          {PROOF_OF_DELIVERY_WAIVER_REASONS.map(({ slug }) => {
            // Drives both the border and the check mark, so they cannot disagree.
            const isChosen = slug === chosen?.slug;
            return (
              <Label
                key={slug}
                className={cn(
                  "flex min-h-10 items-center gap-3 rounded-lg border px-3 py-2 text-sm leading-5",
                  isChosen ? "border-trovela-navy" : "border-trovela-creme",
                )}
              >
                <RadioGroupItem value={slug} />
                <span className="flex-1">{t(`proofOfDeliveryWaiver.reason.${slug}`)}</span>
                {isChosen && <Check aria-hidden="true" className="size-4" />}
              </Label>
            );
          })}
        </RadioGroup>
      </fieldset>
      <div className="flex flex-col gap-2">
        <Label htmlFor={`${id}-note`} className="text-sm">
          {t(reason === OTHER ? "proofOfDelivery.waiver.noteLabelRequired" : "proofOfDelivery.waiver.noteLabel")}
        </Label>
        <Textarea
          id={`${id}-note`}
          value={note}
          disabled={disabled}
          maxLength={MAX_WAIVER_NOTE_LENGTH}
          className="min-h-20 text-sm"
          onChange={({ target }) => onNoteChange(target.value)}
        />
      </div>
    </div>
  );
}
