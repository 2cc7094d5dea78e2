import type { StripeElements } from "@stripe/stripe-js";
import { useEffect, useImperativeHandle, useRef, useState } from "react";
import {
  type CardProvider,
  isCardEntryAvailable,
  loadCardProvider,
  STRIPE_APPEARANCE,
} from "#app/plans-payments/cards";
import { TMS_BILLING_PLANS_PATH, useSetTmsPaymentMethod, useTmsSetupIntent } from "#app/plans-payments/contract";
import { LoadFailure } from "#app/plans-payments/contract-view";
import { resolveDashboardOrigin } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import type { TmsPaymentHandleRef } from "./payment-choice";

type TmsCardSetupProps = {
  organizationId: string;
  handle?: TmsPaymentHandleRef;
  /** What the contract costs in a month; wallets show it to the payer. */
  monthlyCents: number | null;
  onSaved: () => void;
};

/** Saves the card from which invoices are collected. The provider's own form takes its number. */
export function TmsCardSetup(props: TmsCardSetupProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  if (!isCardEntryAvailable()) return <p className="text-sm text-trovela-grey">{t("cardUnavailable")}</p>;
  return <TmsCardSetupLoader {...props} />;
}

function TmsCardSetupLoader(props: TmsCardSetupProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const [idempotencyKey] = useState(() => crypto.randomUUID());
  const setup = useTmsSetupIntent(props.organizationId, idempotencyKey);
  if (setup.isPending) return <Skeleton className="h-32 w-full rounded-xl" />;
  if (setup.isError) {
    return <LoadFailure text={t("cardLoadFailed")} retryLabel={t("retry")} onRetry={setup.refetch} />;
  }
  return <TmsCardSetupForm {...props} clientSecret={setup.data.clientSecret} />;
}

type Form = { provider: CardProvider; elements: StripeElements };

function TmsCardSetupForm({
  organizationId,
  handle,
  monthlyCents,
  onSaved,
  clientSecret,
}: TmsCardSetupProps & { clientSecret: string }) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const locale = useLocale();
  const container = useRef<HTMLDivElement>(null);
  const store = useSetTmsPaymentMethod(organizationId);
  const [form, setForm] = useState<Form | "failed">();
  const [attempt, setAttempt] = useState(0);
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState<string>();
  // The provider confirms a card once. When only keeping it failed, only that is tried again.
  const confirmedId = useRef<string>(undefined);
  const opened = typeof form === "object" ? form : undefined;
  const texts = { walletDescription: t("walletDescription"), walletBillingLabel: t("walletBillingLabel") };
  const { walletDescription, walletBillingLabel } = texts;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt loads the form anew.
  useEffect(() => {
    let isOver = false;
    let leave = () => {};
    const open = async () => {
      const provider = await loadCardProvider();
      if (!provider) throw new Error("No card provider");
      if (isOver || !container.current) return;
      const elements = provider.elements({
        clientSecret,
        appearance: STRIPE_APPEARANCE,
        locale: locale.startsWith("de") ? "de" : "en",
      });
      const element = elements.create("payment", {
        wallets: { applePay: "auto", googlePay: "auto" },
        ...(monthlyCents && {
          applePay: {
            recurringPaymentRequest: {
              paymentDescription: walletDescription,
              managementURL: `${resolveDashboardOrigin()}/${locale}${TMS_BILLING_PLANS_PATH}`,
              regularBilling: {
                amount: monthlyCents,
                label: walletBillingLabel,
                recurringPaymentIntervalUnit: "month",
                recurringPaymentIntervalCount: 1,
              },
            },
          },
        }),
      });
      element.mount(container.current);
      leave = () => element.destroy();
      setForm({ provider, elements });
    };
    open().catch(() => !isOver && setForm("failed"));
    return () => {
      isOver = true;
      leave();
    };
  }, [attempt, clientSecret, locale]);

  async function confirmCard({ provider, elements }: Form): Promise<string | undefined> {
    const submitted = await elements.submit();
    if (submitted.error) {
      setError(submitted.error.message || t("failed"));
      return undefined;
    }
    const { error: refusal, setupIntent } = await provider.confirmSetup({
      elements,
      confirmParams: { return_url: window.location.href },
      redirect: "if_required",
    });
    if (refusal) setError(refusal.message || t("failed"));
    return setupIntent?.id;
  }

  async function prepare(): Promise<boolean> {
    if (!opened || isSaving || store.isPending) return false;
    setSaving(true);
    setError(undefined);
    try {
      confirmedId.current ??= await confirmCard(opened);
      if (!confirmedId.current) return false;
      await store.mutateAsync(confirmedId.current);
      onSaved();
      return true;
    } catch {
      setError(t("failed"));
      return false;
    } finally {
      setSaving(false);
    }
  }
  useImperativeHandle(handle, () => ({ prepare }));

  const isBusy = isSaving || store.isPending;
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        if (!handle) void prepare();
      }}
    >
      {form === undefined && <Skeleton className="h-32 w-full rounded-xl" />}
      {form === "failed" && (
        <LoadFailure
          text={t("cardLoadFailed")}
          retryLabel={t("retry")}
          onRetry={() => {
            setForm(undefined);
            setAttempt(attempt + 1);
          }}
        />
      )}
      <div ref={container} data-card-form hidden={form === "failed"} />
      {error && (
        <p role="alert" className="text-destructive text-sm">
          {error}
        </p>
      )}
      {!handle && (
        <Button type="submit" size="sm" className="self-start" disabled={!opened || isBusy}>
          {isBusy && <Spinner className="size-4" />}
          {isBusy ? t("cardSaving") : t("cardSave")}
        </Button>
      )}
    </form>
  );
}
