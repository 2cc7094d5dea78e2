/*
 * Leads from a button over the amount to the card form, and on to a refreshed balance.
 * WalletTopUpDrawer decides whether cards can be entered and mounts TopUpSteps only while the
 * drawer is open; TopUpSteps holds the state. There, start makes a payment or takes up the one
 * already begun, and having a payment swaps the amount form for TopUpPaymentForm. That form calls
 * back to wait for the money, to report that it did not load, and to refresh the balance.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useId, useState } from "react";
import {
  formatMoney,
  getApiBaseUrl,
  getDashboardRuntimeConfig,
  refusalText,
  useDashboardPlatform,
  WordedError,
} from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { StandardInput } from "#ui/fields";
import { Button } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { toast } from "#ui/toast";
import { invalidateLedgerQueries, useCreateLedgerTopUpIntent, useVerifyLedgerTopUpIntent } from "../data/use-ledger";
import {
  maskPaymentIntentId,
  parseTopUpAmount,
  pollTopUpVerification,
  publishableKeyMode,
  readPaymentFormFailure,
  topUpLoadErrorKey,
} from "./top-up";
import { TopUpPaymentForm } from "./top-up-payment-form";

type WalletTopUpDrawerProps = {
  currency?: string | undefined;
  /** Runs when money has arrived, or may have. */
  onToppedUp?: () => void;
  /** `outline` beside another main button. */
  variant?: "default" | "outline";
};

/** Fills the balance by card. Where cards cannot be entered, it says where they can. */
export function WalletTopUpDrawer({ currency = "eur", onToppedUp, variant = "default" }: WalletTopUpDrawerProps) {
  const t = useTranslations("walletPage.topUp");
  const { capabilities } = useDashboardPlatform();
  const { stripePublishableKey } = getDashboardRuntimeConfig();
  // Also decides whether TopUpSteps is mounted, so closing drops its state and aborts a check that
  // is still running.
  const [isOpen, setOpen] = useState(false);
  const hintId = useId();

  // Either reason disables the button; the hint appears only when the platform cannot show the
  // card form.
  if (!capabilities.embeddedStripe || !stripePublishableKey) {
    return (
      <div className="flex flex-col items-end gap-1">
        <Button variant="outline" size="chat" disabled aria-describedby={hintId}>
          {t("open")}
        </Button>
        {!capabilities.embeddedStripe && (
          <p id={hintId} role="status" className="text-sm text-trovela-grey">
            {t("webOnly")}
          </p>
        )}
      </div>
    );
  }
  return (
    <>
      <Button variant={variant} size="chat" className="h-10" onClick={() => setOpen(true)}>
        {t("open")}
      </Button>
      <Drawer open={isOpen} onOpenChange={setOpen}>
        {/* Around the button may be a list of choices, to which arrow keys mean something else. */}
        <DrawerPanel showBackdrop onKeyDown={(event) => event.key.startsWith("Arrow") && event.stopPropagation()}>
          <DrawerPanelHeader title={t("open")} closeLabel={t("close")} />
          {isOpen && <TopUpSteps currency={currency} onClose={() => setOpen(false)} onToppedUp={onToppedUp} />}
        </DrawerPanel>
      </Drawer>
    </>
  );
}

type TopUpStepsProps = { currency: string; onClose: () => void; onToppedUp: (() => void) | undefined };

/**
 * Carries its own amount, because the text in the field can change after the payment was made. The
 * charge shown, the check and the comparison with a new amount all use this one.
 */
type Payment = { clientSecret: string; paymentIntentId: string; amountCents: number };

/** First the amount, then the card. Everything is forgotten when the drawer closes. */
function TopUpSteps({ currency, onClose, onToppedUp }: TopUpStepsProps) {
  const t = useTranslations("walletPage.topUp");
  const locale = useLocale();
  const queryClient = useQueryClient();
  const [amount, setAmount] = useState("50");
  // Decides the step: null shows the amount, a payment shows the card.
  const [payment, setPayment] = useState<Payment | null>(null);
  const [loadError, setLoadError] = useState("");
  /** Whoever goes on with the same amount goes on with the same payment. */
  const [begun, setBegun] = useState<Payment | null>(null);
  const createIntent = useCreateLedgerTopUpIntent();
  const { mutateAsync: verifyIntent } = useVerifyLedgerTopUpIntent();
  useUnsavedChanges(false, createIntent.isPending);
  // An empty currency falls back to euros. Requests use the lower-case form, the screen the
  // upper-case one.
  const wanted = currency.toLowerCase() || "eur";

  function refresh(): void {
    // Not awaited, so neither onToppedUp nor the closing of the drawer is held up by the queries.
    void invalidateLedgerQueries(queryClient);
    onToppedUp?.();
  }

  async function start(): Promise<void> {
    setLoadError("");
    const amountCents = parseTopUpAmount(amount, locale);
    if (amountCents === null) {
      toast.error(t("invalidAmount"));
      return;
    }
    // Back clears payment but leaves begun. Whoever returns and keeps 50 gets the same card form
    // without a new request; with 60 a new payment is made and takes the place of the old one.
    if (begun?.amountCents === amountCents) {
      setPayment(begun);
      return;
    }
    try {
      const { clientSecret, paymentIntentId } = await createIntent.mutateAsync({ amountCents, currency: wanted });
      // The card form needs the secret and the check needs the id. The error lands in the catch
      // below and is shown as a toast, and begun stays as it was.
      if (!clientSecret || !paymentIntentId) throw new WordedError(t("sessionIncomplete"));
      const next = { clientSecret, paymentIntentId, amountCents };
      setBegun(next);
      setPayment(next);
    } catch (error) {
      toast.error(refusalText(error) ?? t("startFailed"));
    }
  }

  async function waitForMoney(signal: AbortSignal): Promise<"verified" | "processing"> {
    if (!payment) throw new WordedError(t("sessionIncomplete"));
    const { paymentIntentId, amountCents: expectedAmountCents } = payment;
    // Sets no times of its own, so it asks about once a second for at most 30 seconds.
    const { state } = await pollTopUpVerification({
      verify: () => verifyIntent({ paymentIntentId, expectedAmountCents, currency: wanted }),
      // Success alone is not enough: an answer that names another payment keeps the polling going.
      isVerified: (answer) => answer.succeeded && answer.paymentIntentId === paymentIntentId,
      signal,
    });
    // Only this outcome is refreshed here. For "verified" the form calls onSuccess, which
    // refreshes too, and onToppedUp would otherwise run twice.
    if (state === "processing") refresh();
    return state;
  }

  // Brings the user back to the amount step with a text that says what went wrong, after writing
  // the details to the console. There the payment id is shortened, and of the publishable key only
  // its mode appears.
  function showLoadError(event: unknown): void {
    const failure = readPaymentFormFailure(event);
    const key = topUpLoadErrorKey(failure ?? {});
    console.error("[wallet-topup] stripe init failed", {
      source: "payment_element_load",
      paymentIntentId: maskPaymentIntentId(payment?.paymentIntentId ?? ""),
      code: failure ? (failure.code ?? "unknown") : "loaderror_other",
      type: failure?.type ?? "unknown",
      message: failure?.message ?? "unknown",
      requestId: failure?.request_id ?? "unknown",
      publishableKeyMode: publishableKeyMode(getDashboardRuntimeConfig().stripePublishableKey),
      paymentsServiceOrigin: apiOrigin(),
    });
    // An error of the program itself, such as a script that did not load, is in no user's language.
    const providerText = event instanceof Error ? undefined : failure?.message;
    // The two codes with a text of their own come first, then the provider's message, then the
    // general text. An empty message is skipped as well, because of ||.
    setLoadError(key ? t(key) : providerText || t("formFailed"));
    // Without this, the same amount would bring back the very payment whose form has just failed;
    // now the next press asks for a new one.
    setBegun(null);
    setPayment(null);
  }

  if (payment) {
    return (
      <TopUpPaymentForm
        key={payment.clientSecret}
        clientSecret={payment.clientSecret}
        amount={formatMoney(payment.amountCents, wanted.toUpperCase(), locale)}
        onBack={() => setPayment(null)}
        onPaymentConfirmed={waitForMoney}
        onVerificationUnavailable={refresh}
        onPaymentElementLoadError={showLoadError}
        onSuccess={() => {
          // Reached only once the check has verified the payment.
          refresh();
          onClose();
        }}
      />
    );
  }
  return (
    <form
      className="flex min-h-0 flex-1 flex-col"
      onSubmit={(event) => {
        event.preventDefault();
        // React passes events up the component tree, even out of a portal, so a form around the
        // drawer would otherwise receive this submit too.
        event.stopPropagation();
        // While a payment is being made, a further submit would ask for another one.
        if (!createIntent.isPending) void start();
      }}
    >
      <DrawerPanelBody className="flex flex-col gap-4">
        <StandardInput
          size="sm"
          label={t("amount")}
          placeholder="50.00"
          inputMode="decimal"
          autoComplete="off"
          value={amount}
          endIcon={<span className="text-sm">{wanted.toUpperCase()}</span>}
          onChange={({ currentTarget }) => {
            setAmount(currentTarget.value);
            setLoadError("");
          }}
        />
        {loadError && (
          <p role="alert" className="rounded-lg border border-red-border bg-red-bg p-3 text-red-text text-sm">
            {loadError}
          </p>
        )}
      </DrawerPanelBody>
      <DrawerPanelFooter>
        <Button type="submit" size="sm" disabled={createIntent.isPending}>
          {createIntent.isPending ? t("preparing") : t("continue")}
        </Button>
        <Button variant="secondary" size="sm" onClick={onClose}>
          {t("close")}
        </Button>
      </DrawerPanelFooter>
    </form>
  );
}

/**
 * Serves the console entry alone. If the address cannot be read, the throw must not reach
 * showLoadError, which would then stop before it shows the error and clears the payment.
 */
function apiOrigin(): string {
  try {
    return getApiBaseUrl();
  } catch {
    return "unknown";
  }
}
