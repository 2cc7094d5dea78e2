/*
 * Lets a customer raise the priority fee of an order by a preset or an amount of his own, and has
 * the raise paid in the same dialog. Presets and typing both write one text entry, from which the
 * increment, the new fee and the validity are worked out anew in each render. While a card payment
 * waits, its form takes the place of the fee form. The confirmation hook links the two: its
 * confirm opens the card form, and its settle passes the result back to the running change.
 */
import { useId, useRef, useState } from "react";
import { normalizePriorityFeeConfig, parsePriorityFeeInput, priorityFeePresets, raisePriorityFee } from "#app/orders";
import { formatMoney, platformDashboardUrl, useDashboardLocation } from "#app/runtime";
import type { PriorityFeeSettings } from "#sdk/gen/orders/v1/order_pb";
import { plainNumber } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Input, Label } from "#ui/foundation";
import { CancelButton, Dialog, DialogContent, DialogFooter, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { EmbeddedCardPaymentForm } from "../payments/embedded-card-payment-form";
import { PriorityFeePaymentError } from "../payments/payment-loops";
import { useCardConfirmation } from "../payments/use-card-confirmation";
import { useAddPriorityFee } from "./use-add-priority-fee";

export type PriorityFeeDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  orderId: string;
  onSuccess: () => void;
  baseFareCents: number;
  currentPriorityFeeCents: number;
  currency: string;
  settings: Pick<PriorityFeeSettings, "presetBps" | "maxFeeCents"> | undefined;
};

/**
 * The smallest step that can be submitted: an increment of 49 is refused, and 50 passes if the
 * maximum allows it.
 */
const MIN_INCREMENT_CENTS = 50;
/**
 * Writes cents the way the field holds them, with two decimals and a point, so 1250 becomes 12.50.
 */
const toEntry = (cents: number) => (cents / 100).toFixed(2);

/** Raises what a customer pays to be served sooner. */
export function PriorityFeeDialog({
  open,
  onOpenChange,
  orderId,
  onSuccess,
  baseFareCents,
  currentPriorityFeeCents,
  currency: givenCurrency,
  settings,
}: PriorityFeeDialogProps) {
  const t = useTranslations("fleetDispatch.boost");
  const locale = useLocale();
  const id = useId();
  const { localizedPathname } = useDashboardLocation();
  const currency = givenCurrency || "EUR";
  const card = useCardConfirmation(t("payment.unavailable"));
  // A payment by card is confirmed through the hook above, so this change stays pending while the
  // card form is open.
  const { mutate: addFee, isPending } = useAddPriorityFee({
    confirmHere: card.confirm,
    onSuccess: ({ amountCents }) => {
      toast.success(t("raised", { amount: formatMoney(amountCents, currency, locale) }));
      onOpenChange(false);
      onSuccess();
    },
  });
  const [entry, setEntry] = useState("");
  const [isCustom, setCustom] = useState(false);
  // Remembers the last seen value of open, so that a change can be noticed during the render.
  const [wasOpen, setWasOpen] = useState(open);
  // A fee that has arrived without an answer must not be added to itself by the next press.
  const [currentCents, setCurrentCents] = useState(currentPriorityFeeCents);
  const customField = useRef<HTMLInputElement>(null);
  // Runs on opening and on closing. Setting state here rather than in an effect makes React render
  // again at once, so an old entry does not flash up in a reopened dialog. The guard must be
  // updated in the same block, or the render would repeat without end.
  if (open !== wasOpen) {
    setWasOpen(open);
    setEntry("");
    setCustom(false);
    setCurrentCents(currentPriorityFeeCents);
  }

  const { maxFeeCents } = normalizePriorityFeeConfig(settings);
  // With a maximum of 2000 and a current fee of 1500, 500 cents remain. A current fee above the
  // maximum gives zero instead of a negative amount for the hint.
  const remainingCents = Math.max(0, maxFeeCents - currentCents);
  // The entry is first read by the rules of the locale. If that gives nothing, the raw text goes
  // to the parser.
  const increment = parsePriorityFeeInput(plainNumber(entry, locale) ?? entry);
  // An entry that cannot be parsed counts as zero, which is below the minimum and therefore cannot
  // be submitted.
  const incrementCents = "amountCents" in increment ? increment.amountCents : 0;
  const total = raisePriorityFee(currentCents, incrementCents, maxFeeCents);
  // Both conditions are needed: the raised fee must be accepted under the maximum, and the step
  // must be large enough.
  const isValid = "amountCents" in total && incrementCents >= MIN_INCREMENT_CENTS;
  // An empty field is not marked as an error, although it cannot be submitted either.
  const isWrong = entry.trim() !== "" && !isValid;
  const maxAmount = formatMoney(remainingCents, currency, locale);

  const submit = () => {
    // The disabled button relies on the same check. Here it also tells TypeScript that the total
    // has an amount.
    if (!isValid) return;
    // What is sent is the result of the raise, worked out from the current fee, and not the
    // increment that was typed.
    const { amountCents } = total;
    addFee(
      { id: orderId, amountCents },
      {
        onError(error) {
          // Errors other than a payment outcome get the general text. A pending payment is only
          // news, a canceled one needs no words because the payer did it himself, and the two
          // refund outcomes each have a text of their own.
          if (!(error instanceof PriorityFeePaymentError)) toast.error(t("payment.error"));
          else if (error.outcome === "pending") toast.info(t("payment.pending"));
          else if (error.outcome !== "canceled") toast.error(t(`payment.${error.outcome}`));
        },
      },
    );
  };

  const close = () => {
    // An open card form is given up first, which resolves the waiting confirmation as canceled
    // before the dialog closes. Without a card form, a pending change keeps the dialog open.
    if (card.action) card.settle("canceled");
    else if (isPending) return;
    onOpenChange(false);
  };

  return (
    <Dialog
      open={open}
      onOpenChange={(isOpen) => !isOpen && close()}
      isChanged={isCustom && entry.trim() !== "" && !isPending}
    >
      <DialogContent className="max-w-md">
        <DialogTitle>{t("title")}</DialogTitle>
        {card.action ? (
          <EmbeddedCardPaymentForm
            key={card.action.paymentIntentId}
            action={card.action}
            returnUrl={platformDashboardUrl(localizedPathname)}
            onResult={card.settle}
          />
        ) : (
          <form
            className="flex flex-col gap-4 text-sm"
            onSubmit={(event) => {
              // Keeps the browser from sending the form itself and loading the page anew.
              event.preventDefault();
              submit();
            }}
          >
            {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own. */}
            <div role="group" aria-label={t("presetsLabel")} className="flex flex-wrap gap-2">
              {priorityFeePresets(baseFareCents, settings).map((cents) => (
                <Button
                  key={cents}
                  variant="outline"
                  size="chat"
                  className="h-10"
                  aria-pressed={cents === incrementCents}
                  disabled={isPending || !("amountCents" in raisePriorityFee(currentCents, cents, maxFeeCents))}
                  onClick={() => {
                    // A preset goes through the entry like typed text, so it meets the same checks
                    // and is marked as pressed when the parsed increment equals it. Typing the
                    // same amount marks it too.
                    setEntry(toEntry(cents));
                    setCustom(false);
                  }}
                >
                  {`+ ${formatMoney(cents, currency, locale)}`}
                </Button>
              ))}
              <Button
                variant="outline"
                size="chat"
                className="h-10"
                aria-expanded={isCustom}
                disabled={isPending}
                onClick={() => {
                  setCustom(!isCustom);
                  // Here isCustom still has the value from before the press, so false means that
                  // the field is just being opened. It is not in the page until React has drawn
                  // it, hence the wait for the next frame before it is focused.
                  if (!isCustom) requestAnimationFrame(() => customField.current?.focus());
                }}
              >
                {t("custom")}
              </Button>
            </div>
            {isCustom && (
              <div className="flex flex-col gap-1.5">
                <Label htmlFor={`${id}-amount`} className="text-sm">
                  {t("amountLabel")}
                </Label>
                <div className="flex items-center gap-2">
                  <Input
                    ref={customField}
                    id={`${id}-amount`}
                    size="sm"
                    inputMode="decimal"
                    placeholder={toEntry(0)}
                    value={entry}
                    disabled={isPending}
                    aria-invalid={isWrong}
                    aria-describedby={`${id}-hint`}
                    className="w-32"
                    onChange={({ target }) => setEntry(target.value)}
                  />
                  {currency.toUpperCase()}
                </div>
              </div>
            )}
            <p id={`${id}-hint`} role="status" className={isWrong ? "text-destructive" : "text-trovela-grey"}>
              {t(isWrong ? "invalidAmount" : "maxHint", { maxAmount })}
            </p>
            <DialogFooter>
              <CancelButton variant="secondary" size="sm" disabled={isPending} onClick={close}>
                {t("cancel")}
              </CancelButton>
              <Button type="submit" size="sm" disabled={isPending || !isValid}>
                {t(isPending ? "pending" : "submit")}
              </Button>
            </DialogFooter>
          </form>
        )}
      </DialogContent>
    </Dialog>
  );
}
