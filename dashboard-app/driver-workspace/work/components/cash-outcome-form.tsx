/*
 * Asks the driver for the cash outcome of a stop and hands it to the caller in cents once it is
 * complete. The chosen outcome decides which fields appear and what counts as complete: the full
 * amount needs nothing more, a partial one needs amount and reason, none at all needs a reason.
 * The form keeps only the raw input in state and derives the rest on each render.
 */
import { useState } from "react";
import { formatMoneyValue } from "#app/runtime";
import { useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { type CashCollection, CashCollectionOutcome } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { MoneyInput, RadioGroup, RadioGroupItem } from "#ui/fields";
import { Button, Input, Label } from "#ui/foundation";
import type { CashOutcome } from "../data/use-driver-execution";

const { UNSPECIFIED, COLLECTED_FULL, COLLECTED_PARTIAL, NOT_COLLECTED } = CashCollectionOutcome;

/**
 * The unspecified outcome is the starting value and is left out, so it cannot be chosen. The radio
 * group works with strings, so the enum numbers are converted on the way in and back on the way
 * out.
 */
const OUTCOMES = [
  { outcome: COLLECTED_FULL, label: "cashFull" },
  { outcome: COLLECTED_PARTIAL, label: "cashPartial" },
  { outcome: NOT_COLLECTED, label: "cashNone" },
] as const;

type CashOutcomeFormProps = { cash: CashCollection; busy: boolean; onSave: (outcome: CashOutcome) => void };

/** How much cash the driver has taken at this stop. Until he says so, the stop stays open. */
export function CashOutcomeForm({ cash, busy, onSave }: CashOutcomeFormProps) {
  const t = useTranslations("fleetDriver.execution");
  const locale = useLocale();
  const [outcome, setOutcome] = useState(UNSPECIFIED);
  // The empty string stands for an empty field and becomes 0 cents below.
  const [amount, setAmount] = useState<number | "">("");
  const [reason, setReason] = useState("");
  useUnsavedChanges(useIsChanged({ outcome, amount, reason }));
  // Without an expected amount this is zero, and then no partial amount can be valid.
  const expected = cash.expectedAmount?.amountCents ?? 0n;
  const isPartial = outcome === COLLECTED_PARTIAL;
  // Rounding is needed: 19.99 * 100 gives 1998.9999999999998, and BigInt throws on a fraction.
  // Rounded it is 1999.
  const typedCents = BigInt(Math.round(Number(amount) * 100));
  const isFull = outcome === COLLECTED_FULL;
  // Partial means strictly between nothing and everything. With 2500 expected, 1 to 2499 pass,
  // while 0 and 2500 do not.
  const isReady =
    isFull ||
    (outcome !== UNSPECIFIED && reason.trim() !== "" && (!isPartial || (typedCents > 0n && typedCents < expected)));
  // A typed amount stays in state when the driver changes the outcome, but counts only for a
  // partial one.
  const amountCents = isFull ? expected : isPartial ? typedCents : 0n;

  return (
    <form
      className="flex flex-col gap-3 rounded-lg border p-4 text-sm"
      onSubmit={(event) => {
        event.preventDefault();
        // A reason typed before switching to the full amount is not sent along.
        if (isReady) onSave({ outcome, amountCents, reason: isFull ? "" : reason.trim() });
      }}
    >
      <h4 className="font-semibold text-base">
        {t("collectCash", { amount: formatMoneyValue(cash.expectedAmount, locale) })}
      </h4>
      <RadioGroup
        aria-label={t("cashOutcome")}
        disabled={busy}
        value={String(outcome)}
        onValueChange={(value) => setOutcome(Number(value))}
      >
        {OUTCOMES.map((entry) => (
          <Label key={entry.outcome} className="flex min-h-9 items-center gap-3 text-sm">
            <RadioGroupItem value={String(entry.outcome)} />
            {t(entry.label)}
          </Label>
        ))}
      </RadioGroup>
      {isPartial && (
        <MoneyInput
          label={t("cashAmount")}
          size="sm"
          value={amount}
          onChange={setAmount}
          currency={cash.expectedAmount?.currency || "EUR"}
          disabled={busy}
        />
      )}
      {outcome !== UNSPECIFIED && !isFull && (
        <Input
          label={t("reason")}
          size="sm"
          disabled={busy}
          value={reason}
          onChange={({ target }) => setReason(target.value)}
        />
      )}
      <Button type="submit" size="sm" className="self-start" disabled={busy || !isReady}>
        {t("saveCash")}
      </Button>
    </form>
  );
}
