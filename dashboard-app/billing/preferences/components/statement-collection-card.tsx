/*
 * Shows how the monthly statement is paid and switches between bank transfer and collection from
 * an account. The switch to transfer is a single call. The switch to collection takes several
 * steps: a setup request yields a client secret, the secret opens the mandate form, and the form
 * confirms the mandate with the provider before storing it. The config is not changed locally;
 * after either switch the parent's refresh has to bring the new one.
 */
import { type FormEvent, type ReactNode, useRef, useState } from "react";
import {
  clearStatementPaymentMethod,
  createStatementPaymentMethodSetup,
  getOrganizationBillingConfig,
  type OrganizationBillingConfig,
  setStatementPaymentMethod,
} from "#app/billing";
import { CardFormError, type IntentForm, IntentPaymentForm, isCardEntryAvailable } from "#app/plans-payments/cards";
import { buildPlatformDashboardUrl, formatMoney, useDashboardLocation } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useUnsavedChanges } from "#app/runtime/records";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import type { OrganizationBillingConfig as StoredBillingConfig } from "#sdk/gen/payments/v1/invoicing_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { toast } from "#ui/toast";

/** Banks collect no larger amount under one mandate of the payment provider. */
const SEPA_LIMIT_CENTS = 1_000_000;

/** How the organization pays now, if that is what was asked for. */
async function configIf(organizationId: string, isIt: (config: StoredBillingConfig) => boolean) {
  // Asks the server, because the config in the props still dates from before the change. The
  // result is undefined when there is no config or when it fails the check.
  const now = await getOrganizationBillingConfig(organizationId);
  return now && isIt(now) ? now : undefined;
}

type StatementCollectionCardProps = {
  organizationId: string;
  config: OrganizationBillingConfig;
  organizationName: string;
  email: string;
  refresh: () => Promise<unknown>;
};

/** How the monthly statement is paid: by bank transfer, or collected from an account. */
export function StatementCollectionCard({
  organizationId,
  config,
  organizationName,
  email,
  refresh,
}: StatementCollectionCardProps) {
  const t = useTranslations("businessBilling.statementCollection");
  const locale = useLocale();
  const { roles } = useActiveMemberRoles();
  const mayManage = canManageFleetBillingFromRoles(roles);
  // Decides whether the mandate form is open: a secret shows the form and hides the button,
  // undefined does the reverse.
  const [clientSecret, setClientSecret] = useState<string>();
  const { statementSepaEnabled: isSepa, statementPaymentTermsDays: days, statementPaymentLast4: last4 = "" } = config;

  const transfer = useChange({
    send: clearStatementPaymentMethod,
    // If no answer comes, a fresh config with collection switched off is the sign that the switch
    // went through.
    ifUnanswered: () => configIf(organizationId, ({ statementSepaEnabled }) => !statementSepaEnabled),
    async onSuccess() {
      // Awaited before the toast, so that the message does not run ahead of the reloaded config.
      await refresh();
      toast.success(t("toasts.transferSelected"));
    },
  });
  const mandate = useChange({
    // The first argument is unused; it is there because the request id comes second.
    send: (_: undefined, requestId) => createStatementPaymentMethodSetup(requestId),
    ifUnanswered: "again",
    onSuccess: setClientSecret,
  });
  const isBusy = transfer.isPending || mandate.isPending;
  // One button serves both directions, and the present method decides which change runs. Both
  // results are cleared first because they share one error line, where an old failure of the other
  // change would otherwise remain.
  function press(): void {
    transfer.reset();
    mandate.reset();
    if (isSepa) transfer.mutate();
    else mandate.mutate(undefined);
  }
  // Unmounts the mandate form and with it the confirmation it remembers, so the next attempt
  // begins with a new setup.
  const close = () => setClientSecret(undefined);

  return (
    <AdministrationSurface className="flex flex-col gap-4 text-sm">
      <header>
        <h3 className="font-semibold text-lg">{t("title")}</h3>
        <p className="text-trovela-grey">{t("description", { days })}</p>
      </header>
      <dl className="[&>*+*]:border-trovela-creme [&>*+*]:border-t">
        <Fact
          label={t("paymentMethod")}
          action={
            mayManage &&
            !clientSecret && (
              <Button
                variant={isSepa ? "outline" : "default"}
                size="chat"
                disabled={isBusy || !isCardEntryAvailable()}
                onClick={press}
              >
                {isBusy && <Spinner className="size-4" />}
                {t(isSepa ? "actions.useBankTransfer" : "actions.setupMandate")}
              </Button>
            )
          }
        >
          {isSepa ? t("sepaActive", { last4 }) : t("bankTransfer")}
        </Fact>
        <Fact label={t("terms")}>{t("termsValue", { days })}</Fact>
        {isSepa && <Fact label={t("notice")}>{t("noticeValue")}</Fact>}
      </dl>
      {(transfer.isError || mandate.isError) && (
        <p role="alert" className="text-destructive">
          {t("error")}
        </p>
      )}
      {clientSecret && (
        <div className="flex flex-col gap-4 rounded-xl border border-trovela-creme-dark p-4">
          <h4 className="font-semibold text-base">{t("setup.title")}</h4>
          <MandateForm
            organizationId={organizationId}
            clientSecret={clientSecret}
            days={days}
            payer={{ name: organizationName, email }}
            onCancel={close}
            onDone={async () => {
              // Closing comes first and the refresh last, so a slow reload keeps neither the form
              // open nor the message back.
              close();
              toast.success(t("toasts.mandateSaved"));
              await refresh();
            }}
          />
        </div>
      )}
      <p className="text-trovela-grey">
        {t("limitHint", { limit: formatMoney(SEPA_LIMIT_CENTS, "EUR", locale, { digits: "auto" }) })}
      </p>
    </AdministrationSurface>
  );
}

type FactProps = { label: string; action?: ReactNode; children: ReactNode };

/**
 * One row of the description list. The action may be false, as it is for members who may not
 * manage billing, and then its cell is left out.
 */
const Fact = ({ label, action, children }: FactProps) => (
  <div className="flex min-h-12 flex-wrap items-center gap-x-6 gap-y-1 py-2">
    <dt className="w-44 shrink-0 text-trovela-grey">{label}</dt>
    <dd className="min-w-0 flex-1">{children}</dd>
    {action && <dd>{action}</dd>}
  </div>
);

type MandateFormProps = {
  organizationId: string;
  clientSecret: string;
  days: number;
  payer: { name: string; email: string };
  onCancel: () => void;
  onDone: () => Promise<void>;
};

/** The provider's fields for the account, and the mandate itself. */
function MandateForm({ organizationId, clientSecret, days, payer, onCancel, onDone }: MandateFormProps) {
  const t = useTranslations("businessBilling.statementCollection");
  const { localizedPathname } = useDashboardLocation();
  // Leads back to the present page, should confirming the mandate send the payer elsewhere.
  const returnUrl = buildPlatformDashboardUrl(localizedPathname);
  const form = useRef<IntentForm>(null);
  // A mandate that was given counts, even if it could not be stored at once.
  const given = useRef("");
  const [isReady, setReady] = useState(false);
  // Spans confirming and storing; the pending state of store would cover just the second step.
  const [isBusy, setBusy] = useState(false);
  const store = useChange({
    send: setStatementPaymentMethod,
    // Storing went through if a fresh config has collection switched on.
    ifUnanswered: () => configIf(organizationId, ({ statementSepaEnabled }) => statementSepaEnabled),
  });
  // Entered account details are not reported as unsaved changes, but work under way is.
  useUnsavedChanges(false, isBusy);
  const [problem, setProblem] = useState("");

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // A second submit during the first one does nothing, nor does one before the provider's form
    // has set its ref.
    if (isBusy || !form.current) return;
    setBusy(true);
    setProblem("");
    try {
      // Confirms just once. If storing fails after this, the next press finds the value in the ref
      // and goes straight to storing, without asking the payer for the mandate again. An empty
      // answer is not kept, so the next press confirms anew.
      given.current ||= await form.current.confirmSetup({ returnUrl });
      if (!given.current) throw new Error("The provider confirmed no mandate");
      // Unlike mutate, mutateAsync rejects on failure, so one catch handles both steps.
      await store.mutateAsync(given.current);
    } catch (error) {
      // A CardFormError is shown in its own words if it has any. Other errors, such as the one
      // thrown above, become the translated general text.
      setProblem((error instanceof CardFormError && error.message) || t("error"));
      // Released just on failure. After success the form stays busy until onDone closes it, which
      // rules out another submit in between.
      setBusy(false);
      return;
    }
    // Stands outside the try, so that a failed refresh is not shown as a failed mandate.
    await onDone();
  }

  return (
    <form noValidate onSubmit={submit} className="flex flex-col gap-4">
      <p className="text-trovela-grey">{t("setup.intro", { days })}</p>
      <IntentPaymentForm
        ref={form}
        clientSecret={clientSecret}
        options={{ defaultValues: { billingDetails: { ...payer, address: { country: "DE" } } } }}
        onReadyChange={setReady}
      />
      {problem && (
        <p role="alert" className="text-destructive">
          {problem}
        </p>
      )}
      <div className="flex gap-2">
        <Button type="submit" size="sm" className="px-4" disabled={!isReady || isBusy}>
          {isBusy && <Spinner className="size-4" />}
          {t(isBusy ? "setup.authorizing" : "setup.authorize")}
        </Button>
        <Button type="button" variant="ghost" size="sm" disabled={isBusy} onClick={onCancel}>
          {t("setup.cancel")}
        </Button>
      </div>
    </form>
  );
}
