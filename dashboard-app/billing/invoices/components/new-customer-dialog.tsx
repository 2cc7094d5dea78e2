import { useMutation, useQueryClient } from "@tanstack/react-query";
import { type RefObject, useState } from "react";
import { invalidateFleetCrmQueries } from "#app/fleet/partners";
import { CrmAccountType } from "#sdk/gen/crm/v1/crm_pb";
import type { FleetInvoiceCustomer } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { fleetInvoiceCrmClient } from "../data/fleet-invoice-clients";
import { fleetInvoiceKeys } from "../data/fleet-invoice-queries";
import { customerFromCrmAccount, customerToBillingMetadata, newInvoiceCustomer } from "../rules/invoice-customer";
import { InvoiceCustomerFields } from "./invoice-customer-fields";
import { InvoiceErrorAlert } from "./invoice-error-alert";

type NewCustomerDialogProps = {
  organizationId: string;
  open: boolean;
  onClose: () => void;
  onCreated: (customer: FleetInvoiceCustomer) => void;
  /** Where the focus goes afterwards; the button that opened the dialog is gone by then. */
  finalFocus: RefObject<HTMLElement | null>;
};

/** Adds somebody to bill to the fleet's business partners. */
export function NewCustomerDialog({ organizationId, open, onClose, onCreated, finalFocus }: NewCustomerDialogProps) {
  const t = useTranslations("fleetInvoices");
  const queryClient = useQueryClient();
  const [customer, setCustomer] = useState(newInvoiceCustomer);
  const create = useMutation({
    mutationFn: async () => {
      const account = {
        organizationId,
        type: CrmAccountType.COMPANY,
        displayName: customer.legalName,
        billingMetadata: customerToBillingMetadata(customer),
      };
      const answer = await fleetInvoiceCrmClient().createAccount({ organizationId, account });
      if (!answer.account) throw new Error(t("error"));
      return answer.account;
    },
    onSuccess: async (account) => {
      await Promise.all([
        queryClient.invalidateQueries({ queryKey: fleetInvoiceKeys.customers(organizationId) }),
        invalidateFleetCrmQueries(queryClient, organizationId),
      ]);
      onCreated(customerFromCrmAccount(account));
      setCustomer(newInvoiceCustomer());
      onClose();
    },
    meta: { silent: true },
  });

  const close = () => {
    create.reset();
    onClose();
  };

  return (
    <Dialog open={open} onOpenChange={(isOpen) => !isOpen && !create.isPending && close()}>
      <DialogContent className="max-w-xl" showCloseButton={!create.isPending} finalFocus={finalFocus}>
        <form
          className="flex flex-col gap-5"
          onSubmit={(event) => {
            event.preventDefault();
            // The dialog may stand inside the invoice's own form.
            event.stopPropagation();
            create.mutate();
          }}
        >
          <DialogHeader>
            <DialogTitle>{t("newCustomer")}</DialogTitle>
          </DialogHeader>
          <InvoiceCustomerFields customer={customer} onChange={setCustomer} />
          <InvoiceErrorAlert error={create.error} />
          <DialogFooter>
            <Button variant="secondary" size="sm" onClick={close} disabled={create.isPending}>
              {t("cancel")}
            </Button>
            <Button type="submit" size="sm" disabled={create.isPending}>
              {t("createCustomer")}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
