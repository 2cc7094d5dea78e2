/*
 * Lets the user pick a CRM account whose rules are to be started. The dialog keeps no choice of
 * its own: the picker's value stays null and a picked customer goes straight to onPick, so the
 * parent decides what happens next, closing included.
 */
import { CrmAccountPicker, type CustomerChoice } from "#app/fleet/partners";
import { useTranslations } from "#ui/environment";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "#ui/overlays";
import { RuleField } from "./company-rule-dialog";

type AddCustomerDialogProps = {
  open: boolean;
  organizationId: string;
  /**
   * Handed to the picker as the accounts to leave out.
   */
  knownAccountIds: ReadonlySet<string>;
  onClose: () => void;
  onPick: (customer: CustomerChoice) => void;
};

/** Begins the rules for another customer. */
export function AddCustomerDialog({ open, organizationId, knownAccountIds, onClose, onPick }: AddCustomerDialogProps) {
  const t = useTranslations("fleetManagement.companyRules");
  // Only a change to closed calls onClose, as the parent controls open. An emptied choice is
  // ignored, so onPick always receives a customer; allowName is off for the picker.
  return (
    <Dialog open={open} onOpenChange={(next) => next || onClose()}>
      <DialogContent className="max-w-lg">
        <DialogHeader>
          <DialogTitle>{t("customers.add")}</DialogTitle>
          <DialogDescription>{t("customers.addHint")}</DialogDescription>
        </DialogHeader>
        <RuleField label={t("customers.customer")} htmlFor="add-customer">
          <CrmAccountPicker
            id="add-customer"
            organizationId={organizationId}
            value={null}
            label={t("customers.customer")}
            placeholder={t("pickers.customerPlaceholder")}
            excludedAccountIds={knownAccountIds}
            allowName={false}
            onValueChange={(customer) => customer && onPick(customer)}
          />
        </RuleField>
      </DialogContent>
    </Dialog>
  );
}
