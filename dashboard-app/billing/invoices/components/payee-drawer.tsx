import { create } from "@bufbuild/protobuf";
import { useMutation } from "@tanstack/react-query";
import { useState } from "react";
import { formatIban, isValidIban, normalizeIban } from "#app/plans-payments/iban";
import { type FleetInvoiceSettings, FleetInvoiceSettingsSchema } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { toast } from "#ui/toast";
import { fleetInvoicesClient } from "../data/fleet-invoice-clients";
import { InvoiceErrorAlert } from "./invoice-error-alert";
import { INVOICE_INPUT_CLASS, InvoiceField } from "./invoice-field";
import { InvoiceIbanInput } from "./invoice-iban-input";

type PayeeDrawerProps = { settings: FleetInvoiceSettings; onClose: () => void };

/** Where customers pay to, and how long they have. Mount it only while it is open. */
export function PayeeDrawer({ settings, onClose }: PayeeDrawerProps) {
  const t = useTranslations("fleetInvoices");
  const tCommon = useTranslations("common");
  const [iban, setIban] = useState(() => formatIban(settings.payeeIban));
  const [name, setName] = useState(settings.payeeName);
  const [days, setDays] = useState(String(settings.paymentTermDays || 14));
  const [ibanError, setIbanError] = useState<string>();
  const checkIban = () => setIbanError(isValidIban(iban) ? undefined : t("payee.invalidIban"));
  const save = useMutation({
    mutationFn: () => {
      const { version, reminders } = settings;
      const changed = { version, reminders, payeeIban: normalizeIban(iban), payeeName: name.trim() };
      return fleetInvoicesClient().updateFleetInvoiceSettings({
        expectedVersion: version,
        settings: create(FleetInvoiceSettingsSchema, { ...changed, paymentTermDays: Number(days) }),
      });
    },
    onSuccess: () => {
      toast.success(t("saved"));
      onClose();
    },
    meta: { silent: true },
  });

  return (
    <Drawer open onOpenChange={(isOpen) => !isOpen && !save.isPending && onClose()}>
      <DrawerPanel showBackdrop>
        <form
          className="flex min-h-0 flex-1 flex-col"
          onSubmit={(event) => {
            event.preventDefault();
            event.stopPropagation();
            checkIban();
            if (isValidIban(iban)) save.mutate();
          }}
        >
          <DrawerPanelHeader
            title={t("payee.title")}
            description={t("payee.description")}
            closeLabel={tCommon("close")}
            closeDisabled={save.isPending}
          />
          <DrawerPanelBody className="flex flex-col gap-4">
            <InvoiceIbanInput value={iban} onChange={setIban} onBlur={checkIban} error={ibanError} />
            <InvoiceField label={t("payee.name")}>
              <input
                className={INVOICE_INPUT_CLASS}
                value={name}
                required
                maxLength={70}
                onChange={({ currentTarget }) => setName(currentTarget.value)}
              />
            </InvoiceField>
            <InvoiceField label={t("payee.termDays")} className="w-44">
              <input
                type="number"
                min={1}
                max={180}
                className={INVOICE_INPUT_CLASS}
                value={days}
                required
                onChange={({ currentTarget }) => setDays(currentTarget.value)}
              />
            </InvoiceField>
            <InvoiceErrorAlert error={save.error} />
          </DrawerPanelBody>
          <DrawerPanelFooter>
            <Button type="submit" size="sm" disabled={save.isPending}>
              {t("saveSettings")}
            </Button>
            <Button variant="secondary" size="sm" disabled={save.isPending} onClick={onClose}>
              {t("cancel")}
            </Button>
          </DrawerPanelFooter>
        </form>
      </DrawerPanel>
    </Drawer>
  );
}
