/*
 * Takes a card through the provider's form and stores it as the organization's payment method.
 * Three components run in turn: the first checks that card entry is available, the second fetches
 * the setup intent, and the third shows the form with its client secret. Saving has two steps,
 * confirming the card with the provider and then storing the resulting id. It is started either by
 * the form's own button or, when a handle is given, by a larger form around it.
 */
import type { StripePaymentElementOptions } from "@stripe/stripe-js";
import { useImperativeHandle, useRef, useState } from "react";
import { CardFormError, type IntentForm, IntentPaymentForm, isCardEntryAvailable } from "#app/plans-payments/cards";
import { TMS_BILLING_PLANS_PATH, useSetTmsPaymentMethod, useTmsSetupIntent } from "#app/plans-payments/contract";
import { resolveDashboardOrigin } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useUnsavedChanges } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import type { TmsPaymentHandleRef } from "./payment-choice";

type TmsCardSetupProps = {
  organizationId: string;
  /**
   * When set, the form hides its save button and leaves saving to the owner of the handle.
   */
  handle?: TmsPaymentHandleRef;
  /** What the contract costs in a month; wallets show it to the payer. */
  monthlyCents: number | null;
  /**
   * Called only after the card is both confirmed and stored.
   */
  onSaved: () => void;
};

/** Saves the card from which invoices are collected. The provider's own form takes its number. */
export function TmsCardSetup(props: TmsCardSetupProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  if (!isCardEntryAvailable()) return <p className="text-sm text-trovela-grey">{t("cardUnavailable")}</p>;
  return <TmsCardSetupLoader {...props} />;
}

/**
 * Separate from TmsCardSetup so that its setup intent hook does not run where card entry is
 * unavailable.
 */
function TmsCardSetupLoader(props: TmsCardSetupProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const setup = useTmsSetupIntent(props.organizationId);
  // Tested before the missing data, or a failed load would show the skeleton instead of the retry.
  if (hasFailedToLoad(setup)) return <LoadFailure inline message={t("cardLoadFailed")} onRetry={setup.refetch} />;
  if (!setup.data) return <Skeleton className="h-32 w-full rounded-xl" />;
  return <TmsCardSetupForm {...props} clientSecret={setup.data.clientSecret} />;
}

type TmsCardSetupFormProps = TmsCardSetupProps & { clientSecret: string };

function TmsCardSetupForm({ organizationId, handle, monthlyCents, onSaved, clientSecret }: TmsCardSetupFormProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const locale = useLocale();
  const form = useRef<IntentForm>(null);
  const store = useSetTmsPaymentMethod(organizationId);
  const [isReady, setReady] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState<string>();
  // The provider confirms a card once. When only keeping it failed, only that is tried again.
  const confirmedId = useRef<string>(undefined);
  // Covers both steps of a save; prepare and the button use it to refuse a second one.
  const isBusy = isSaving || store.isPending;
  useUnsavedChanges(false, isBusy);

  // Null or 0 cents spreads nothing, so Apple Pay then gets no recurring billing details.
  const options: StripePaymentElementOptions = {
    wallets: { applePay: "auto", googlePay: "auto" },
    ...(monthlyCents && {
      applePay: {
        recurringPaymentRequest: {
          paymentDescription: t("walletDescription"),
          managementURL: `${resolveDashboardOrigin()}/${locale}${TMS_BILLING_PLANS_PATH}`,
          regularBilling: {
            amount: monthlyCents,
            label: t("walletBillingLabel"),
            recurringPaymentIntervalUnit: "month",
            recurringPaymentIntervalCount: 1,
          },
        },
      },
    }),
  };

  // Reports a failure through the error text and false, never by throwing, as TmsPaymentHandle
  // promises.
  async function prepare(): Promise<boolean> {
    if (!form.current || isBusy) return false;
    setSaving(true);
    setError(undefined);
    try {
      // On a retry after a failed store the id is already set, so ||= skips the provider and goes
      // straight to the next line.
      confirmedId.current ||= await form.current.confirmSetup({ returnUrl: window.location.href });
      await store.mutateAsync(confirmedId.current);
      onSaved();
      return true;
    } catch (failure) {
      // The card form's own message tells the payer more, so it wins. Other failures, or an empty
      // message, get the general text.
      setError((failure instanceof CardFormError && failure.message) || t("failed"));
      return false;
    } finally {
      setSaving(false);
    }
  }
  // Without a dependency list the handle is renewed on each render, so the outer form calls a
  // prepare that sees the current isBusy.
  useImperativeHandle(handle, () => ({ prepare }));

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        // Stops the browser from submitting and reloading the page, also when a handle is set and
        // Enter should do nothing here.
        event.preventDefault();
        if (!handle) void prepare();
      }}
    >
      <IntentPaymentForm
        ref={form}
        clientSecret={clientSecret}
        options={options}
        language={locale.startsWith("de") ? "de" : "en"}
        onReadyChange={setReady}
      />
      {error && (
        <p role="alert" className="text-destructive text-sm">
          {error}
        </p>
      )}
      {!handle && (
        <Button type="submit" size="sm" className="self-start" disabled={!isReady || isBusy}>
          {isBusy && <Spinner className="size-4" />}
          {isBusy ? t("cardSaving") : t("cardSave")}
        </Button>
      )}
    </form>
  );
}
