import type { StripeCardElement } from "@stripe/stripe-js";
import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { z } from "zod";
import { payoutCurrencyForCountry } from "#app/billing/payout-destinations";
import { DRIVER_BILLING_STATUS_QUERY_KEY } from "#app/onboarding/driver";
import { type CardProvider, cardFormLocale, isCardEntryAvailable, loadCardProvider } from "#app/plans-payments/cards";
import { requestDashboardJson } from "#app/runtime";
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
  const [opened, setOpened] = useState<{ provider: CardProvider; card: StripeCardElement } | "failed">();
  const [isComplete, setComplete] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [isSaving, setSaving] = useState(false);
  useUnsavedChanges(isComplete, isSaving);
  const isRunning = useRef(false);
  /** Kept for another attempt with the same card. */
  const token = useRef("");

  useEffect(() => {
    let isOver = false;
    let close = () => {};
    async function open(): Promise<void> {
      const provider = await loadCardProvider(payoutAccountId);
      if (!provider) throw new Error("No card provider");
      if (isOver || !container.current) return;
      const card = provider.elements({ locale: cardFormLocale(locale) }).create("card", { hidePostalCode: true });
      card.on("change", ({ complete }) => {
        token.current = "";
        setFailed(false);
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
  }, [payoutAccountId, locale]);

  async function save(): Promise<void> {
    if (isRunning.current || !opened || opened === "failed") return;
    isRunning.current = true;
    setSaving(true);
    setFailed(false);
    opened.card.update({ disabled: true });
    try {
      if (!token.current) {
        const created = await opened.provider.createToken(opened.card, { currency: payoutCurrencyForCountry("DE") });
        if (created.error || !created.token) throw new Error("Card token unavailable");
        token.current = created.token.id;
      }
      await requestDashboardJson({
        method: "PUT",
        path: "/api/driver/payout-method",
        body: { debitCardToken: token.current },
        responseSchema: z.object({ success: z.literal(true) }),
      });
      for (const queryKey of [DRIVER_BILLING_STATUS_QUERY_KEY, DRIVER_WALLET_QUERY_KEY]) {
        void queryClient.invalidateQueries({ queryKey });
      }
      onSaved();
    } catch {
      setFailed(true);
      opened.card.update({ disabled: false });
    } finally {
      isRunning.current = false;
      setSaving(false);
    }
  }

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
        <Button
          size="sm"
          disabled={!isComplete || !opened || opened === "failed" || isSaving}
          onClick={() => void save()}
        >
          {isSaving && <Spinner className="size-4" />}
          {t("save")}
        </Button>
      </DrawerPanelFooter>
    </>
  );
}
