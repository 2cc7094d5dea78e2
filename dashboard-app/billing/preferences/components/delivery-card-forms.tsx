/*
 * Holds two forms around the provider's payment fields: one takes a new delivery card with the
 * payer's consent, the other confirms a payment. Both confirm with the provider first and call
 * onComplete second, and a failed second step can be repeated without the first. The card form
 * remembers its confirmation in a ref, while the payment form is told by its parent through
 * isConfirmed. Failures end as toasts, after which the form can be submitted again.
 */
import { type FormEvent, useRef, useState } from "react";
import { CardFormError, type IntentForm, IntentPaymentForm } from "#app/plans-payments/cards";
import { useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { rememberCardSetup, takeCardSetup } from "../data/pending-card-setup";
import { isSetupIntentId, type PaymentAgreement } from "../rules/delivery-card";
import { paymentFailureKey } from "../rules/payment-return";
import { PaymentAgreementConsent } from "./payment-agreement-consent";

/**
 * Gives an empty string for blank messages and for thrown values that are no Error, so the caller
 * can fall back on its own text.
 */
const messageOf = (error: unknown) => (error instanceof Error ? error.message.trim() : "");

type DeliveryCardSetupFormProps = {
  secrets: { setupIntentClientSecret: string; customerSessionClientSecret: string };
  returnUrl: string;
  agreement: PaymentAgreement;
  /** The provider has taken the card; these secrets are used up. */
  onConfirmed: () => void;
  onComplete: (setupIntentId: string) => Promise<void>;
};

/** Takes the card from which deliveries will be paid. */
export function DeliveryCardSetupForm(props: DeliveryCardSetupFormProps) {
  const { secrets, returnUrl, agreement, onConfirmed, onComplete } = props;
  const t = useTranslations("settingsPage.organizationDeliveryCard");
  const form = useRef<IntentForm>(null);
  // The provider takes a card once; storing it can be tried again.
  const confirmed = useRef("");
  const [isReady, setReady] = useState(false);
  const [isAccepted, setAccepted] = useState(false);
  const [isBusy, setBusy] = useState(false);
  useUnsavedChanges(false, isBusy);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (isBusy || !form.current) return;
    setBusy(true);
    try {
      // Empty until the provider has taken the card. A submit after a failed save skips this block
      // and goes straight to onComplete.
      if (!confirmed.current) {
        // The client secret begins with the id of its intent: "seti_1_secret_x" gives "seti_1".
        // The id is needed here before the confirmation returns one.
        const [setupIntentId = ""] = secrets.setupIntentClientSecret.split("_secret");
        // Must come before confirming, which may lead the payer away from the page. This form is
        // then gone, and DeliveryCardBlock takes the agreement back by the same id.
        rememberCardSetup(setupIntentId, agreement);
        const id = await form.current.confirmSetup({ returnUrl, allowRedisplay: "always" });
        // Nothing is marked as confirmed here, so the next submit asks the provider again; the
        // finally block still frees the form.
        if (!isSetupIntentId(id)) {
          toast.error(t("errors.setupIncomplete"));
          return;
        }
        // The payer did not leave the page, so the remembered agreement is taken out again and the
        // form finishes with its own props.
        confirmed.current = id;
        takeCardSetup(id);
        onConfirmed();
      }
      await onComplete(confirmed.current);
    } catch (error) {
      // Shows the error's own message, which is how the worded texts thrown by store reach the
      // payer.
      toast.error(messageOf(error) || t("errors.cardSetupFailed"));
    } finally {
      setBusy(false);
    }
  }

  return (
    <form noValidate onSubmit={submit} className="flex flex-col gap-4">
      <IntentPaymentForm
        ref={form}
        clientSecret={secrets.setupIntentClientSecret}
        customerSessionClientSecret={secrets.customerSessionClientSecret}
        options={{ layout: "accordion", terms: { card: "never" } }}
        onReadyChange={setReady}
      />
      <PaymentAgreementConsent
        id="organization-delivery-payment-agreement"
        agreement={agreement}
        accepted={isAccepted}
        onAcceptedChange={setAccepted}
      />
      <Button type="submit" size="sm" className="self-end px-4" disabled={!isReady || isBusy || !isAccepted}>
        {isBusy && <Spinner className="size-4" />}
        {t("actions.saveCard")}
      </Button>
    </form>
  );
}

type DeliveryPaymentFormProps = {
  clientSecret: string;
  returnUrl: string;
  /** The payer has confirmed already; only its outcome is still asked for. */
  isConfirmed: boolean;
  /**
   * Called once the provider has accepted the confirmation, before the outcome is known.
   */
  onConfirmed: () => void;
  onComplete: () => Promise<void>;
};

/** Has the payer confirm the payment of one delivery, as his bank asks. */
export function DeliveryPaymentForm(props: DeliveryPaymentFormProps) {
  const { clientSecret, returnUrl, isConfirmed, onConfirmed, onComplete } = props;
  const t = useTranslations("settingsPage.organizationDeliveryCard");
  const form = useRef<IntentForm>(null);
  const [isReady, setReady] = useState(false);
  const [isBusy, setBusy] = useState(false);
  useUnsavedChanges(false, isBusy);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (isBusy || !form.current) return;
    setBusy(true);
    try {
      // onConfirmed has to run before onComplete: the parent's complete resets the flag when the
      // payment failed, and the other order would set it again. If only the outcome call fails,
      // the flag stays and the next submit skips the provider.
      if (!isConfirmed) {
        await form.current.confirmPayment({ returnUrl });
        onConfirmed();
      }
      await onComplete();
    } catch (error) {
      // Only the card form's own errors speak for themselves; others, such as a failed outcome
      // call, are worded by paymentFailureKey.
      toast.error((error instanceof CardFormError && error.message) || t(paymentFailureKey(error)));
    } finally {
      setBusy(false);
    }
  }

  return (
    <form noValidate onSubmit={submit} className="flex flex-col gap-4">
      <IntentPaymentForm ref={form} clientSecret={clientSecret} options={{ layout: "tabs" }} onReadyChange={setReady} />
      <Button type="submit" size="sm" className="self-end px-4" disabled={!isReady || isBusy}>
        {isBusy && <Spinner className="size-4" />}
        {t("actions.authenticateDeliveryPayment")}
      </Button>
    </form>
  );
}
