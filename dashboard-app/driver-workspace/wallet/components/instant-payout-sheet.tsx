/*
 * Confirms an instant payout and sends it under an idempotency key that survives a lost answer. On
 * opening, a stored attempt is taken up again, or a new one is made from the quote and a fresh
 * key. Confirming writes the attempt to storage first and sends it only then. Success and a stale
 * quote remove the record; after other failures it stays, so the next opening repeats the same
 * quote and key.
 */
import { useEffect, useRef, useState } from "react";
import { createDriverPaymentsClient, type InstantPayoutQuote } from "#app/billing/earnings";
import { formatMoney, sessionEpochCallOptions } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { type InstantPayoutStorage, openInstantPayoutStorage } from "../data/instant-payout-storage";
import { driverPaymentsRpc } from "../data/use-driver-wallet-data";
import { classifyInstantPayoutError, type InstantPayoutAttempt } from "../rules/instant-payout-attempt";

type InstantPayoutSheetProps = {
  quote: InstantPayoutQuote;
  payoutAccountId: string;
  userId: string;
  organizationId: string;
  onClose: () => void;
  onSuccess: () => Promise<void>;
};

const errorKeys = { stale: "errorStale", pending: "errorPending", generic: "errorGeneric" } as const;

/**
 * Pays a driver at once, at the price that is shown. The attempt is written down before it is sent: whoever comes back after
 * a lost answer repeats the same payout and makes no second one.
 */
export function InstantPayoutSheet(props: InstantPayoutSheetProps) {
  const { quote, payoutAccountId: accountId, userId, organizationId, onClose, onSuccess } = props;
  const t = useTranslations("earningsScreen.instantPayoutSheet");
  const tEarnings = useTranslations("earningsScreen");
  const locale = useLocale();
  // Undefined while storage is being opened, and "failed" when it could not be opened, read or
  // written. Without working storage the payout cannot be confirmed.
  const [storage, setStorage] = useState<InstantPayoutStorage | "failed">();
  const [attempt, setAttempt] = useState<InstantPayoutAttempt>();
  const record = storage === "failed" ? undefined : storage;
  /** Whether an earlier payout is repeated. */
  const [isRepeated, setRepeated] = useState(false);
  // A ref, not state, because the effect has to see a press that happens while it is waiting, and
  // its closure would hold the old state. It is not set back while the sheet is mounted.
  const isPressed = useRef(false);

  // Runs again for each new quote. As long as nothing was pressed and nothing is stored, the new
  // price replaces the old one together with its key.
  useEffect(() => {
    // A new price must not take the old one's place under somebody's finger.
    if (isPressed.current) return;
    let isOver = false;
    async function open(): Promise<void> {
      const opened = await openInstantPayoutStorage({ userId, organizationId, accountId });
      const stored = await opened.read();
      // Asked a second time because the button may have been pressed, or the sheet closed, while
      // storage was being read.
      if (isOver || isPressed.current) return;
      setStorage(opened);
      // biome-ignore lint/plugin: the id is stored with the price that was accepted
      setAttempt(stored ?? { quote, idempotencyKey: crypto.randomUUID() });
      // A stored attempt wins over the quote from the props, and the driver is told that an
      // earlier payout is still open.
      setRepeated(stored !== null);
    }
    open().catch(() => !isOver && setStorage("failed"));
    return () => {
      isOver = true;
    };
  }, [quote, userId, organizationId, accountId]);

  const {
    mutate,
    isPending: isPaying,
    error,
  } = useChange({
    async send({ quote: { quoteId }, idempotencyKey }: InstantPayoutAttempt) {
      const options = record && sessionEpochCallOptions(record.expectedSessionEpoch);
      const payments = createDriverPaymentsClient(driverPaymentsRpc, options ?? {});
      // Quote and key both come from the attempt that was written down, so a repeated call is
      // recognisable as the same payout.
      await payments.createInstantPayout({ accountId, quoteId, idempotencyKey });
    },
    ifUnanswered: "again",
    async onSuccess() {
      // The record goes first. If it stayed, the next opening would offer to repeat a payout that
      // has already been made.
      await record?.remove();
      onClose();
      await onSuccess();
    },
    async onError(failure) {
      const outcome = classifyInstantPayoutError(failure);
      // Only the stored record is removed. The attempt in state keeps its outdated price and
      // cannot be confirmed any more, so the driver has to close the sheet and open it again for a
      // new one.
      if (outcome === "stale") await record?.remove();
      // Without an answer, the wallet alone tells whether the money is on its way.
      if (outcome !== "generic") await onSuccess();
    },
  });
  // Nothing is reported while paying. Afterwards the last error counts, and without one a repeated
  // attempt shows the pending notice before anything is pressed. Of these outcomes only "stale"
  // blocks confirming.
  const problem = isPaying ? undefined : error ? classifyInstantPayoutError(error) : isRepeated && "pending";

  async function pay(): Promise<void> {
    if (!attempt || !record) return;
    // Set before the write, so that a quote arriving during the wait cannot change the price just
    // accepted.
    isPressed.current = true;
    try {
      // Has to finish before sending. If the page closed after sending but before writing, the key
      // would be lost and another try would count as a new payout.
      await record.write(attempt);
    } catch {
      // Nothing was sent, and nothing may be without a record.
      setStorage("failed");
      return;
    }
    mutate(attempt);
  }

  // The fee is shown as a deduction, so 150 cents appear as minus 150. Subtracting from 0 keeps a
  // free payout at plain 0, where a unary minus would give negative zero.
  const money = (cents: number) => formatMoney(cents, attempt?.quote.currency, locale);
  const shown = attempt?.quote;
  const rows = shown && [
    { id: "available", value: money(shown.grossCents) },
    { id: "fee", value: money(0 - shown.feeCents) },
    { id: "net", value: money(shown.netCents) },
    { id: "account", value: t("accountMasked", { last4: shown.externalAccountLast4 }) },
  ];
  const errorKey = storage === "failed" ? "errorGeneric" : problem && errorKeys[problem];
  const canPay = attempt && record && !isPaying && problem !== "stale";
  // The parent opens and closes the sheet by mounting it. While a payment is running it cannot be
  // dismissed, so the driver sees how it ends.
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && !isPaying && onClose()}>
      <DialogContent className="max-w-md" showCloseButton={!isPaying}>
        <DialogHeader>
          <DialogTitle>{t("title")}</DialogTitle>
          <DialogDescription>{t("hint")}</DialogDescription>
        </DialogHeader>
        <dl className="flex flex-col gap-2 text-sm">
          {rows?.map(({ id, value }) => (
            <div
              key={id}
              className={cn(
                "flex items-baseline justify-between gap-4",
                id === "net" && "border-trovela-creme border-y py-3 font-semibold text-lg",
              )}
            >
              <dt>{t(id as "net")}</dt>
              <dd className="tabular-nums">{value}</dd>
            </div>
          ))}
        </dl>
        {errorKey && (
          <p role="alert" className="text-destructive text-sm">
            {t(errorKey)}
          </p>
        )}
        <DialogFooter>
          <Button variant="secondary" size="sm" disabled={isPaying} onClick={onClose}>
            {t("cancel")}
          </Button>
          <Button size="sm" disabled={!canPay} onClick={() => void pay()}>
            {isPaying ? tEarnings("loading") : t("confirm")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
