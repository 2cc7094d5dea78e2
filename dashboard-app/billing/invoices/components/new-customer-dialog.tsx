/*
 * Collects a new customer's details in a dialog and saves them as a CRM account of the
 * organization. The form edits an invoice customer, which is converted to an account for saving
 * and converted back for the caller. After a successful save the caller gets the customer, the
 * dialog is emptied and closed, and the CRM queries are refreshed. If saving fails, the dialog
 * stays open with what was typed and the error.
 */
import { create, equals } from "@bufbuild/protobuf";
import { useQueryClient } from "@tanstack/react-query";
import { type RefObject, useState } from "react";
import { invalidateFleetCrmQueries, useFleetCrmMutations } from "#app/fleet/partners";
import { EditorDialog } from "#app/runtime/records";
import { CrmAccountSchema, CrmAccountType } from "#sdk/gen/crm/v1/crm_pb";
import { type FleetInvoiceCustomer, FleetInvoiceCustomerSchema } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DialogClose, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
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
  // Passed as a function, so React calls it for the first render alone.
  const [customer, setCustomer] = useState(newInvoiceCustomer);
  const { createAccount } = useFleetCrmMutations();

  // Used for cancelling and after saving. The component can stay mounted while closed, so the old
  // error and input have to be cleared here or they would be back at the next opening.
  const close = () => {
    createAccount.reset();
    setCustomer(newInvoiceCustomer());
    onClose();
  };
  // Rebuilt on each render from the current fields, so save sends what is on the screen.
  const account = create(CrmAccountSchema, {
    organizationId,
    type: CrmAccountType.COMPANY,
    displayName: customer.legalName,
    billingMetadata: customerToBillingMetadata(customer),
  });
  const save = () =>
    createAccount.mutate(
      { organizationId, account },
      {
        onSuccess(answer) {
          // The account in the answer is preferred; the one that was sent stands in if the answer
          // has none. This runs before close, so the caller has the customer before onClose is
          // called.
          onCreated(customerFromCrmAccount(answer.account ?? account));
          close();
          invalidateFleetCrmQueries(queryClient, organizationId);
        },
      },
    );

  return (
    <EditorDialog
      open={open}
      onClose={close}
      isChanged={!equals(FleetInvoiceCustomerSchema, customer, newInvoiceCustomer())}
      isSaving={createAccount.isPending}
      className="max-w-xl"
      finalFocus={finalFocus}
    >
      <form
        className="flex flex-col gap-5"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          // The dialog may stand inside the invoice's own form.
          event.stopPropagation();
          save();
        }}
      >
        <DialogHeader>
          <DialogTitle>{t("newCustomer")}</DialogTitle>
        </DialogHeader>
        <InvoiceCustomerFields customer={customer} onChange={setCustomer} />
        <InvoiceErrorAlert error={createAccount.error} />
        <DialogFooter>
          <DialogClose render={<Button variant="secondary" size="sm" disabled={createAccount.isPending} />}>
            {t("cancel")}
          </DialogClose>
          <Button type="submit" size="sm" disabled={createAccount.isPending}>
            {t("createCustomer")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}
