/*
 * Lets the driver record for each ordered line whether it arrived complete or with a shortage,
 * damage or refusal. The parent holds the receipts; each edit goes through the rules for delivered
 * lines and comes back up as a whole new list. The only state kept here is whether a line's
 * exception fields were opened by hand. Validation messages are worked out from the current
 * receipt at each render and shown only when the parent asks for them.
 */
import { CircleCheck, PackageCheck, TriangleAlert } from "lucide-react";
import { useState } from "react";
import { formatMilliQuantity, useGoodsUnitLabel } from "#app/orders/goods";
import type { ConsignmentDeliveredLine } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Input, Label, Textarea } from "#ui/foundation";
import type { PodContextLine } from "../data/upload-links";
import {
  applyDeliveredLineEdit,
  hasLineDeviation,
  initialDeliveredLines,
  validateDeliveredLine,
} from "../rules/delivered-lines";
import { MilliQuantityInput } from "./milli-quantity-input";
import { ProofStep } from "./proof-step";

const MAX_TEXT_LENGTH = 500;

type DeliveryConditionSectionProps = {
  lines: readonly PodContextLine[];
  /**
   * May lack a line: such a line is shown with its initial receipt, which reaches the parent only
   * once somebody edits the line or presses a button that reports it.
   */
  receipts: readonly ConsignmentDeliveredLine[];
  onChange: (receipts: ConsignmentDeliveredLine[]) => void;
  /**
   * Kept apart from validation so that the parent decides when messages appear, while the issues
   * themselves always follow the current receipt.
   */
  showErrors: boolean;
  disabled?: boolean | undefined;
};

/** In which condition the goods have arrived, line by line. */
export function DeliveryConditionSection({
  lines,
  receipts,
  onChange,
  showErrors,
  disabled,
}: DeliveryConditionSectionProps) {
  const t = useTranslations("orderPodUpload.receipts");
  // One deviating receipt is enough to take the done mark from the step and to switch the closing
  // statement to the wording for exceptions.
  const hasExceptions = receipts.some(hasLineDeviation);
  return (
    <ProofStep icon={PackageCheck} title={t("title")} description={t("description")} isDone={!hasExceptions}>
      <ul className="flex flex-col gap-2">
        {lines.map((line) => {
          // Receipts are matched by line id, not by position, because a changed receipt is taken
          // out and appended at the end: editing A in [A, B] yields [B, A]. The order on screen
          // comes from `lines` and so does not jump.
          const receipt = receipts.find(({ lineId }) => lineId === line.lineId) ?? initialDeliveredLines([line])[0];
          return (
            receipt && (
              <DeliveredLine
                key={line.lineId || line.lineNumber}
                line={line}
                receipt={receipt}
                showErrors={showErrors}
                disabled={disabled}
                onChange={(changed) => onChange([...receipts.filter(({ lineId }) => lineId !== line.lineId), changed])}
              />
            )
          );
        })}
      </ul>
      <p className="text-sm text-trovela-grey">{t(hasExceptions ? "attestationExceptions" : "attestationComplete")}</p>
    </ProofStep>
  );
}

type DeliveredLineProps = {
  line: PodContextLine;
  receipt: ConsignmentDeliveredLine;
  onChange: (receipt: ConsignmentDeliveredLine) => void;
  showErrors: boolean;
  disabled: boolean | undefined;
};

function DeliveredLine({ line, receipt, onChange, showErrors, disabled }: DeliveredLineProps) {
  const t = useTranslations("orderPodUpload.receipts");
  const locale = useLocale();
  const unitLabel = useGoodsUnitLabel();
  // Needed because opening the fields changes nothing in the receipt yet; without it the fields
  // could not be shown before a first deviation is entered.
  const [isOpened, setOpened] = useState(false);
  const deviates = hasLineDeviation(receipt);
  // A line that deviates is open whatever the state says, so a restored receipt with an exception
  // shows its fields at once and cannot be hidden while it still deviates.
  const isOpen = isOpened || deviates;
  const Icon = deviates ? TriangleAlert : CircleCheck;
  const unit = unitLabel({ unitCode: line.unitCode, unit: "" });
  const quantity = (milli: bigint) => ({ quantity: formatMilliQuantity(milli, locale), unit });
  // Input fields pass only what they change. The rule function gets the line and the old receipt
  // too and returns the full receipt, so quantities that depend on each other are settled there
  // and not in this component.
  const edit = (changes: Partial<ConsignmentDeliveredLine>) => onChange(applyDeliveredLineEdit(line, receipt, changes));
  // Shared by the reservation and the refusal reason, so both have the same limit of 500
  // characters and are disabled together.
  const text = (value: string) => ({ value, disabled, maxLength: MAX_TEXT_LENGTH });
  // Falls back to the line number when the line has no id, as the list key does, so that each
  // label still points to its own text field.
  const id = `receipt-${line.lineId || line.lineNumber}`;

  return (
    <li className="flex flex-col gap-3 rounded-lg border p-3 text-sm">
      <div className="flex items-start gap-2">
        <Icon
          aria-hidden="true"
          className={deviates ? "mt-0.5 size-4 shrink-0 text-amber-text" : "mt-0.5 size-4 shrink-0 text-green-text"}
        />
        <div className="min-w-0">
          <p className="break-words font-medium">{line.description || t("unnamedLine")}</p>
          <p className="text-trovela-grey">{t("orderedQuantity", quantity(line.orderedQuantityMilli))}</p>
        </div>
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: two buttons, of which one is pressed. */}
      <div role="group" aria-label={t("conditionLabel")} className="flex flex-wrap gap-2">
        <Button
          variant="outline"
          size="chat"
          aria-pressed={!isOpen}
          disabled={disabled}
          onClick={() => {
            // Both steps are needed: clearing the state alone would leave a deviating line open,
            // and resetting the receipt alone would leave a line open that was opened by hand. The
            // reset discards the entered quantities and texts.
            setOpened(false);
            const [initial] = initialDeliveredLines([line]);
            if (initial) onChange(initial);
          }}
        >
          {t("complete")}
        </Button>
        <Button variant="outline" size="chat" aria-pressed={isOpen} disabled={disabled} onClick={() => setOpened(true)}>
          {t("recordException")}
        </Button>
      </div>
      {isOpen && (
        <div className="flex flex-col gap-3">
          <div className="grid grid-cols-3 gap-2">
            <MilliQuantityInput
              label={t("shortage")}
              value={receipt.shortageQuantityMilli}
              disabled={disabled}
              onChange={(shortageQuantityMilli) => edit({ shortageQuantityMilli })}
            />
            <MilliQuantityInput
              label={t("damaged")}
              value={receipt.damagedQuantityMilli}
              disabled={disabled}
              onChange={(damagedQuantityMilli) => edit({ damagedQuantityMilli })}
            />
            <MilliQuantityInput
              label={t("refused")}
              value={receipt.refusedQuantityMilli}
              disabled={disabled}
              onChange={(refusedQuantityMilli) => edit({ refusedQuantityMilli })}
            />
          </div>
          <p className="font-medium tabular-nums">{t("deliveredQuantity", quantity(receipt.deliveredQuantityMilli))}</p>
          <div className="flex flex-col gap-1.5">
            <Label htmlFor={`${id}-reservation`} className="text-sm">
              {t("reservation")}
            </Label>
            <Textarea
              id={`${id}-reservation`}
              {...text(receipt.reservationText)}
              placeholder={t("reservationPlaceholder")}
              className="min-h-16 text-sm"
              onChange={({ target }) => edit({ reservationText: target.value })}
            />
          </div>
          {receipt.refusedQuantityMilli > 0n && (
            <Input
              label={t("refusalReason")}
              size="sm"
              {...text(receipt.refusalReason)}
              placeholder={t("refusalReasonPlaceholder")}
              onChange={({ target }) => edit({ refusalReason: target.value })}
            />
          )}
        </div>
      )}
      {showErrors &&
        validateDeliveredLine(line, receipt).map((issue) => (
          <p key={issue} role="alert" className="text-destructive">
            {t(`errors.${issue}`)}
          </p>
        ))}
    </li>
  );
}
