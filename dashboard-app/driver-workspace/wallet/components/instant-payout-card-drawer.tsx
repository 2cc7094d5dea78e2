/*
 * Collects a debit card in a drawer and saves it as a driver's payout method. The form mounts a
 * Stripe card element in an effect, trades the card for a token on saving, and sends only that
 * token to the dashboard's endpoint. The token sits in a ref: it outlives a failed attempt and is
 * emptied whenever the card input changes. After a successful save two cached queries are
 * invalidated and the drawer is closed.
 */
import type { StripeCardElement } from "@stripe/stripe-js";
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { z } from "zod";
import { payoutCurrencyForCountry } from "#app/billing/payout-destinations";
import { DRIVER_BILLING_STATUS_QUERY_KEY } from "#app/onboarding/driver";
import { type CardProvider, cardFormLocale, isCardEntryAvailable, loadCardProvider } from "#app/plans-payments/cards";
import { requestDashboardJson } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useUnsavedChanges } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { DRIVER_WALLET_QUERY_KEY } from "../data/use-driver-wallet-data";

type InstantPayoutCardDrawerProps = {
  open: boolean;
  onOpenChange: (isOpen: boolean) => void;
  payoutAccountId: string | null;
};

/** Takes the debit card on which a driver is paid at once. */
export function InstantPayoutCardDrawer({ open, onOpenChange, payoutAccountId }: InstantPayoutCardDrawerProps) {
  const t = useTranslations("payoutBank");
  const tCommon = useTranslations("common");
  // The form exists only while the drawer is open, so closing it destroys the card element and
  // forgets the token, and the next opening starts empty.
  return (
    <Drawer open={open} onOpenChange={(isOpen) => onOpenChange(isOpen)}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader title={t("optionalCard")} closeLabel={tCommon("close")} />
        {open && payoutAccountId && isCardEntryAvailable() ? (
          <InstantPayoutCardForm payoutAccountId={payoutAccountId} onSaved={() => onOpenChange(false)} />
        ) : (
          <DrawerPanelBody>
            <p role="alert" className="text-sm">
              {t("errors.unavailable")}
            </p>
          </DrawerPanelBody>
        )}
      </DrawerPanel>
    </Drawer>
  );
}

type InstantPayoutCardFormProps = { payoutAccountId: string; onSaved: () => void };

function InstantPayoutCardForm({ payoutAccountId, onSaved }: InstantPayoutCardFormProps) {
  const t = useTranslations("payoutBank");
  const locale = useLocale();
  const queryClient = useQueryClient();
  const container = useRef<HTMLDivElement>(null);
  // Undefined while the provider loads, then either the mounted card with its provider or
  // "failed". The form cannot be saved until the card is there.
  const [opened, setOpened] = useState<{ provider: CardProvider; card: StripeCardElement } | "failed">();
  const shown = opened === "failed" ? undefined : opened;
  const [isComplete, setComplete] = useState(false);
  /** Kept for another attempt with the same card. */
  const token = useRef("");
  const {
    mutate: save,
    isPending: isSaving,
    isError: hasFailed,
    reset,
  } = useChange({
    async send() {
      if (!shown) throw new Error("No card provider");
      // If the token was made but the request after it failed, the next press skips this step and
      // sends the same token again.
      if (!token.current) {
        const created = await shown.provider.createToken(shown.card, { currency: payoutCurrencyForCountry("DE") });
        // Stripe reports a refused card in the result and does not reject, so the error has to be
        // thrown for the save to count as failed.
        if (created.error || !created.token) throw new Error("Card token unavailable");
        token.current = created.token.id;
      }
      await requestDashboardJson({
        method: "PUT",
        path: "/api/driver/payout-method",
        body: { debitCardToken: token.current },
        responseSchema: z.object({ success: z.literal(true) }),
      });
    },
    ifUnanswered: "again",
    // The input is locked while saving. An edit in between would empty the token and reset the
    // running save. A failure unlocks it again; after success the form goes away.
    onMutate: () => void shown?.card.update({ disabled: true }),
    onError: () => void shown?.card.update({ disabled: false }),
    onSuccess() {
      // Both the billing status and the wallet can show the payout method's effects, so both are
      // marked stale. Neither is awaited, so the drawer closes without waiting for them.
      for (const queryKey of [DRIVER_BILLING_STATUS_QUERY_KEY, DRIVER_WALLET_QUERY_KEY]) {
        void queryClient.invalidateQueries({ queryKey });
      }
      onSaved();
    },
  });
  useUnsavedChanges(isComplete, isSaving);

  // Builds the card element once for each account and locale. The reset function is a dependency
  // as well, so it has to keep its identity between renders, or the card would be rebuilt and the
  // typed number lost.
  useEffect(() => {
    let isOver = false;
    // Does nothing until a card exists, because the cleanup may run while the provider is still
    // loading.
    let close = () => {};
    async function open(): Promise<void> {
      const provider = await loadCardProvider(payoutAccountId);
      if (!provider) throw new Error("No card provider");
      // The form may have gone away during the wait. Creating a card now would leave an element
      // that no cleanup destroys.
      if (isOver || !container.current) return;
      const card = provider.elements({ locale: cardFormLocale(locale) }).create("card", { hidePostalCode: true });
      // Any edit makes the old token belong to another card, so it is dropped, along with the
      // error of the last attempt.
      card.on("change", ({ complete }) => {
        token.current = "";
        reset();
        setComplete(complete);
      });
      card.mount(container.current);
      close = () => card.destroy();
      setOpened({ provider, card });
    }
    open().catch(() => !isOver && setOpened("failed"));
    return () => {
      isOver = true;
      close();
    };
  }, [payoutAccountId, locale, reset]);

  // The container is drawn before the card exists, because the effect mounts into its ref. After a
  // failed load it is only hidden.
  return (
    <>
      <DrawerPanelBody className="flex flex-col gap-4">
        <div
          ref={container}
          data-card-form
          hidden={opened === "failed"}
          className="rounded-lg border-2 border-trovela-creme px-3 py-3"
        />
        {(hasFailed || opened === "failed") && (
          <p role="alert" className="text-destructive text-sm">
            {t(hasFailed ? "errors.failed" : "errors.unavailable")}
          </p>
        )}
      </DrawerPanelBody>
      <DrawerPanelFooter>
        <Button size="sm" disabled={!isComplete || !shown || isSaving} onClick={() => save()}>
          {isSaving && <Spinner className="size-4" />}
          {t("save")}
        </Button>
      </DrawerPanelFooter>
    </>
  );
}
