/*
 * Shows the card that pays an organization's deliveries and lets those who manage billing add,
 * replace or remove it. A new card goes from begin, which opens the dialog and fetches secrets,
 * through DeliveryCardSetupForm to store, which saves it as default with the agreement. When the
 * provider leads the payer back, the address is parsed and finish completes the card or the
 * payment. An order whose payment is still open appears in a DeliveryPaymentNotice above the card.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { cardBrandName, isCardEntryAvailable } from "#app/plans-payments/cards";
import {
  buildPlatformDashboardUrl,
  refusalText,
  useDashboardLocation,
  useDashboardRouter,
  WordedError,
} from "#app/runtime";
import { useOpened } from "#app/runtime/records";
import { useSearchValues } from "#app/runtime/search";
import { billingSearch, canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { ConfirmDialog, Dialog, DialogContent, DialogHeader, DialogTitle } from "#ui/overlays";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { takeCardSetup } from "../data/pending-card-setup";
import { useCreateDeliveryCardSetup, useDeliveryCard, useFinalizeDeliveryPayment } from "../data/use-delivery-card";
import type { DeliveryCard, PaymentAgreement } from "../rules/delivery-card";
import { parsePaymentReturn, paymentFailureKey, paymentOutcome, withoutPayment } from "../rules/payment-return";
import { DeliveryCardSetupForm } from "./delivery-card-forms";
import { DeliveryPaymentNotice } from "./delivery-payment-notice";

/**
 * Taken from the form's props, so the answer of the setup call is checked against what the form
 * needs.
 */
type Secrets = Parameters<typeof DeliveryCardSetupForm>[0]["secrets"];

/** The card from which the organization's deliveries are paid. */
export function DeliveryCardBlock({ organizationId }: { organizationId: string }) {
  const t = useTranslations("settingsPage.organizationDeliveryCard");
  const { roles } = useActiveMemberRoles();
  // Decides only whether the buttons show; the card itself is drawn without it.
  const mayManage = canManageFleetBillingFromRoles(roles);
  const { card, setDefault, clear } = useDeliveryCard(organizationId);
  const setup = useCreateDeliveryCardSetup(organizationId);
  const payment = useFinalizeDeliveryPayment(organizationId);
  const { localizedPathname, pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const [isOpen, setOpen] = useState(false);
  const [secrets, setSecrets] = useState<Secrets>();
  // A ref, as no rendering depends on it: the form sets it once the provider has the card, and
  // begin reads it at the next opening.
  const areSecretsUsed = useRef(false);
  const question = useOpened<true>();
  const view = card.data;
  const asked = useSearchValues(billingSearch);
  // Builds the address to come back to from the current page, the open section if there is one,
  // the organization and the extra query. Section "cards", organization "org-1" and order "o-7"
  // give section=cards&organizationId=org-1&paymentOrderId=o-7.
  const returnTo = (query: Record<string, string>) => {
    const address = new URLSearchParams({ ...(asked.section && { section: asked.section }), organizationId, ...query });
    return buildPlatformDashboardUrl(`${localizedPathname}?${address}`);
  };
  const returnUrl = returnTo({});

  // Both ways to a new card end here, the dialog's form and the return from the provider. It
  // throws worded errors and shows no failure itself: each caller reports them, and the form can
  // then offer to store the same card again.
  async function store(setupIntentId: string, agreement: PaymentAgreement | null | undefined): Promise<void> {
    if (!agreement) throw new WordedError(t("errors.agreementUnavailable"));
    try {
      await setDefault.mutateAsync({ setupIntentId, agreement });
    } catch (error) {
      throw new WordedError(t("saveFailed"), { cause: error });
    }
    // The provider takes one card with them.
    setSecrets(undefined);
    // Reached only after the save succeeded; a failure leaves the dialog open with its form.
    setOpen(false);
    toast.success(t("saved"));
  }

  // Opens the dialog before the secrets arrive, so a skeleton fills it meanwhile; if the request
  // fails, the dialog closes again.
  async function begin(): Promise<void> {
    if (!isCardEntryAvailable()) {
      toast.error(t("errors.setupUnavailable"));
      return;
    }
    // Without an agreement there is nothing the payer could accept, and store would refuse the
    // card at the end.
    if (!view?.agreement) {
      toast.error(t("errors.agreementUnavailable"));
      return;
    }
    setOpen(true);
    // Closing the dialog and opening it again before confirming reuses the secrets and starts no
    // second setup. Used secrets are dropped and new ones requested.
    if (secrets && !areSecretsUsed.current) return;
    areSecretsUsed.current = false;
    setSecrets(undefined);
    try {
      setSecrets(await setup.mutateAsync(returnUrl));
    } catch (error) {
      toast.error(refusalText(error) ?? t("errors.setupStartFailed"));
      setOpen(false);
    }
  }

  // The provider may have led the payer to his bank and back.
  const returned = parsePaymentReturn(asked, organizationId);
  // Survives renders, so one mount handles one return, even where React runs effects twice in
  // development.
  const isHandled = useRef(false);
  const [unpaidOrderId, setUnpaidOrderId] = useState<string | null>(null);
  // As an effect event it sees the latest view, address and texts, while the effect below depends
  // on isReturned alone.
  const finish = useEffectEvent(async () => {
    if (isHandled.current || !returned || !view) return;
    isHandled.current = true;
    // The address is replaced before the first await. This call keeps its own returned value, so
    // the steps below do not depend on the address any more.
    router.replace(withoutPayment(pathname, searchParams));
    const isCard = returned.kind === "card";
    try {
      if (!returned.hasSucceeded)
        throw new WordedError(t(isCard ? "errors.cardSetupFailed" : "errors.authenticationFailed"));
      if (isCard) {
        // A link from elsewhere must neither change the card nor agree to anything.
        const agreement = takeCardSetup(returned.setupIntentId);
        // The form remembers the agreement under the setup intent's id before it confirms. If none
        // comes back for this id, the card is not stored.
        if (!agreement) throw new WordedError(t("errors.setupIncomplete"));
        await store(returned.setupIntentId, agreement);
      } else {
        const { orderId, paymentIntentId } = returned;
        // A call that fails is worded by paymentFailureKey; a call that answers is judged by its
        // status below.
        const { status } = await payment.mutateAsync({ orderId, paymentIntentId }).catch((cause) => {
          throw new WordedError(t(paymentFailureKey(cause)), { cause });
        });
        const outcome = paymentOutcome(status);
        if (outcome === "failed") throw new WordedError(t("errors.authenticationFailed"));
        if (outcome === "processing") toast.info(t("payment.processing"));
        else toast.success(t("payment.done"));
      }
    } catch (error) {
      // Keeps the order, so that the notice can offer the payment again once the return has left
      // the address.
      if (!isCard) setUnpaidOrderId(returned.orderId);
      toast.error(refusalText(error) ?? t("saveFailed"));
    }
  });
  // Waits for the card view as well, because finish does nothing without it and the card branch
  // may follow at once.
  const isReturned = returned !== null && view !== undefined;
  useEffect(() => {
    if (isReturned) finish();
  }, [isReturned]);

  if (card.isPending) return <Skeleton className="h-36 w-full rounded-2xl" />;
  // Asks for data and not for an error: when a later read fails, the card already loaded stays on
  // screen.
  if (!view) return <LoadFailure panel message={t("loadFailed")} onRetry={card.refetch} />;
  // While a return is in the address, finish deals with it and the notice stays away. Afterwards
  // an order named in the address comes before one whose payment failed here.
  const paymentOrderId = returned ? null : (asked.paymentOrderId ?? unpaidOrderId);

  return (
    <AdministrationSurface className="flex flex-col gap-4 text-sm">
      <header>
        <h3 className="font-semibold text-lg">{t("title")}</h3>
        <p className="text-trovela-grey">{t("description")}</p>
      </header>
      {paymentOrderId && (
        <DeliveryPaymentNotice
          organizationId={organizationId}
          orderId={paymentOrderId}
          returnUrl={returnTo({ paymentOrderId })}
          onDone={() => {
            // The order id can come from this state or from the address, so both are cleared;
            // otherwise the notice could stay.
            setUnpaidOrderId(null);
            router.replace(withoutPayment(pathname, searchParams));
          }}
        />
      )}
      <div className="flex flex-wrap items-center justify-between gap-4">
        <div className="min-w-60 flex-1">
          {view.card && <CardLine card={view.card} />}
          {view.state !== "ready" && (
            <p className={view.state === "missing" ? "text-trovela-grey" : "text-amber-text"}>
              {t(`states.${view.state}`)}
            </p>
          )}
        </div>
        {mayManage && (
          <div className="flex gap-2">
            {view.card && (
              <Button variant="ghost" size="chat" disabled={clear.isPending} onClick={() => question.open(true)}>
                {t("remove")}
              </Button>
            )}
            <Button variant="outline" size="chat" onClick={begin}>
              {t(view.card ? "replace" : "add")}
            </Button>
          </div>
        )}
      </div>

      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent className="max-w-lg">
          <DialogHeader>
            <DialogTitle>{t("setupTitle")}</DialogTitle>
          </DialogHeader>
          {secrets && view.agreement ? (
            <DeliveryCardSetupForm
              secrets={secrets}
              returnUrl={returnUrl}
              agreement={view.agreement}
              onConfirmed={() => {
                // Changes no state, so the form keeps its secrets and its confirmed id and can
                // repeat the storing.
                areSecretsUsed.current = true;
              }}
              onComplete={(setupIntentId) => store(setupIntentId, view.agreement)}
            />
          ) : (
            <Skeleton className="h-40 w-full" />
          )}
        </DialogContent>
      </Dialog>

      <ConfirmDialog
        open={question.isOpen}
        title={t("removeTitle")}
        description={t("removeText")}
        error={clear.isError && t("removeFailed")}
        cancelLabel={t("keep")}
        confirmLabel={t("removeConfirm")}
        isDestructive
        isPending={clear.isPending}
        onConfirm={() =>
          clear.mutate(undefined, {
            // Closes on success only; after a failure the question stays open and shows its error
            // text.
            onSuccess() {
              question.close();
              toast.success(t("removed"));
            },
          })
        }
        onClose={question.close}
      />
    </AdministrationSurface>
  );
}

function CardLine({ card: { brand, last4, expMonth, expYear } }: { card: DeliveryCard }) {
  const t = useTranslations("settingsPage.organizationDeliveryCard");
  // Built and formatted in UTC, or the first of the month would fall into the month before for
  // viewers west of Greenwich. Date.UTC counts months from zero, so expMonth 3 is passed as 2 and
  // still shows as 03.
  const month = new Intl.DateTimeFormat(useLocale(), { month: "2-digit", year: "numeric", timeZone: "UTC" });
  return (
    <>
      <p className="font-medium">{t("card", { brand: cardBrandName(brand), last4 })}</p>
      <p className="text-trovela-grey">{t("expires", { date: month.format(Date.UTC(expYear, expMonth - 1)) })}</p>
    </>
  );
}
