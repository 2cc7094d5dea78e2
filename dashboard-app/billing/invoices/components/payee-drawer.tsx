/*
 * Edits the bank account, payee name and payment term of a fleet's invoices in a drawer. The
 * stored settings are turned into text for the fields and back into settings for saving, while
 * useInvoiceSettingsForm keeps the values and the save mutation. The IBAN is checked on leaving
 * its field and again on submitting. A successful save shows a toast and closes the drawer; a
 * failed one leaves it open with the problem.
 */
import { useState } from "react";
import { formatIban, isValidIban, normalizeIban } from "#app/plans-payments/iban";
import type { FleetInvoiceSettings } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Field } from "#ui/fields";
import { Button } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useInvoiceSettingsForm } from "../data/use-invoice-settings-form";
import { InvoiceErrorText } from "./invoice-error-alert";
import { InvoiceIbanInput } from "./invoice-iban-input";
import { InvoiceInput } from "./invoice-input";

type PayeeDrawerProps = { organizationId: string; settings: FleetInvoiceSettings; onClose: () => void };

/** Where customers pay to, and how long they have. Mount it only while it is open. */
export function PayeeDrawer({ organizationId, settings, onClose }: PayeeDrawerProps) {
  const t = useTranslations("fleetInvoices");
  const tCommon = useTranslations("common");
  const form = useInvoiceSettingsForm({
    organizationId,
    settings,
    // Fields hold text, so the term becomes a string. A stored term of 0 is shown as 14, and
    // saving the form then stores 14.
    valuesOf: ({ payeeIban, payeeName, paymentTermDays }) => ({
      iban: formatIban(payeeIban),
      name: payeeName,
      days: String(paymentTermDays || 14),
    }),
    // The reverse of valuesOf: the IBAN is normalized, the name loses its outer spaces and "30"
    // becomes 30. An empty term would become 0, but the required field with its minimum of 1 keeps
    // the browser from submitting that.
    settingsOf: ({ iban, name, days }) => ({
      payeeIban: normalizeIban(iban),
      payeeName: name.trim(),
      paymentTermDays: Number(days),
    }),
  });
  const { save } = form;
  const { iban, name, days } = form.values;
  // Holds the result of the last check, so the message stays while the user types and changes at
  // the next blur or submit.
  const [ibanError, setIbanError] = useState<string>();
  const checkIban = () => setIbanError(isValidIban(iban) ? undefined : t("payee.invalidIban"));

  // The drawer is always open while mounted. A request to close is passed to onClose, which has to
  // unmount it.
  return (
    <Drawer open onOpenChange={(next) => next || onClose()} isChanged={form.isChanged} isSaving={save.isPending}>
      <DrawerPanel showBackdrop>
        <form
          className="flex min-h-0 flex-1 flex-col"
          onSubmit={(event) => {
            event.preventDefault();
            // React passes events up the component tree even out of an overlay, so a form around
            // this drawer would otherwise be submitted too.
            event.stopPropagation();
            // Enter submits without leaving the field, so the message is brought up to date here
            // as well.
            checkIban();
            // Asks the validator again because ibanError still has its old value in this render; a
            // state update shows from the next one on.
            if (!isValidIban(iban)) return;
            // Takes no argument, as the form hook already has the values and settingsOf.
            save.mutate(undefined, {
              onSuccess() {
                toast.success(t("saved"));
                onClose();
              },
            });
          }}
        >
          <DrawerPanelHeader
            title={t("payee.title")}
            description={t("payee.description")}
            closeLabel={tCommon("close")}
            closeDisabled={save.isPending}
          />
          <DrawerPanelBody className="flex flex-col gap-4">
            <InvoiceIbanInput
              value={iban}
              onChange={(typed) => form.change({ iban: typed })}
              onBlur={checkIban}
              error={ibanError}
            />
            <Field label={t("payee.name")}>
              <InvoiceInput
                value={name}
                required
                maxLength={70}
                onChange={({ currentTarget }) => form.change({ name: currentTarget.value })}
              />
            </Field>
            <Field label={t("payee.termDays")} className="w-44">
              <InvoiceInput
                type="number"
                min={1}
                max={180}
                value={days}
                required
                onChange={({ currentTarget }) => form.change({ days: currentTarget.value })}
              />
            </Field>
            <InvoiceErrorText text={form.problem(t("error"))} />
          </DrawerPanelBody>
          <DrawerPanelFooter>
            <Button type="submit" size="sm" disabled={save.isPending}>
              {t("saveSettings")}
            </Button>
            <DrawerClose render={<Button variant="secondary" size="sm" disabled={save.isPending} />}>
              {t("cancel")}
            </DrawerClose>
          </DrawerPanelFooter>
        </form>
      </DrawerPanel>
    </Drawer>
  );
}
