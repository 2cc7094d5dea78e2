/*
 * Collects an ordered list of drivers for one customer and saves it as a rule. The customer is
 * either fixed by the props or picked in the dialog, and both ways meet in one value that
 * validation and saving use. Drivers are added one at a time through a picker that leaves out
 * those already listed or blocked. Problems show only after the first attempt to save.
 */
import { X } from "lucide-react";
import { useState } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import { CrmAccountPicker, type CustomerChoice } from "#app/fleet/partners";
import type { PreferredDriversRule } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { CompanyRuleDialog, type RuleDialogFrame, RuleField } from "./company-rule-dialog";
import { DriverPicker } from "./driver-picker";

/**
 * At this length the picker disappears; removing a driver brings it back.
 */
const MAX_DRIVERS = 10;

type PreferredDriversDialogProps = RuleDialogFrame & {
  /**
   * Null means a new rule. The dialog reads the driver list from here on mount only.
   */
  initial: PreferredDriversRule | null;
  presetCustomer: CustomerChoice | null;
  organizationId: string;
  drivers: readonly FleetDriver[];
  /**
   * Keeps these drivers out of the picker. One who is in the saved list already stays there until
   * removed by hand.
   */
  blockedDriverIds: ReadonlySet<string>;
  /** Customers that have their rule already. */
  ruledAccountIds: ReadonlySet<string>;
  onSave: (rule: PreferredDriversRule) => void;
};

/** Whom a customer likes to see, the most welcome first. */
export function PreferredDriversDialog({ initial, presetCustomer, onSave, ...props }: PreferredDriversDialogProps) {
  const t = useTranslations("fleetManagement.companyRules");
  // A saved rule keeps its own customer, even when a preset is given. Once this is set, the picker
  // isn't rendered and `picked` stays null.
  const fixed = initial ? { crmAccountId: initial.crmAccountId, name: initial.customerName } : presetCustomer;
  const [picked, setPicked] = useState<CustomerChoice | null>(null);
  // The order is the ranking: a new driver goes to the end, and removing one moves the later ones
  // up.
  const [driverIds, setDriverIds] = useState(initial?.driverIds ?? []);
  const [isAttempted, setAttempted] = useState(false);
  const customer = fixed ?? picked;
  // A saved id may belong to nobody in `drivers` any more; the row then shows a general label and
  // can still be removed.
  const nameOf = (id: string) => props.drivers.find((driver) => driver.id === id)?.name ?? t("formerDriver");
  // A customer needs an account id here, a name alone isn't enough, which is why the picker below
  // has `allowName` off.
  const isValid = Boolean(customer?.crmAccountId) && driverIds.length > 0;

  // Excluding the listed ids from the picker keeps them unique, which the row keys and the removal
  // by id rely on. With a listed and b blocked, a fleet of a, b and c offers just c. The picker
  // reports null when cleared, and that adds nothing.
  return (
    <CompanyRuleDialog
      {...props}
      title={t(initial ? "preferred.editTitle" : "preferred.add")}
      invalid={isAttempted && !isValid ? t("invalid") : null}
      values={{ picked, driverIds }}
      onSubmit={() => {
        setAttempted(true);
        // The account id is tested again because `isValid` is a plain boolean and doesn't narrow
        // its type to a string for `onSave`.
        if (isValid && customer?.crmAccountId) {
          onSave({ crmAccountId: customer.crmAccountId, customerName: customer.name, driverIds });
        }
      }}
    >
      <RuleField label={t("preferred.customer")} {...(!fixed && { isMissing: isAttempted && !picked?.crmAccountId })}>
        {fixed ? (
          <p className="font-medium text-base">{fixed.name}</p>
        ) : (
          <CrmAccountPicker
            id="preferred-customer"
            organizationId={props.organizationId}
            value={picked}
            label={t("preferred.customer")}
            placeholder={t("pickers.customerPlaceholder")}
            excludedAccountIds={props.ruledAccountIds}
            allowName={false}
            onValueChange={setPicked}
          />
        )}
      </RuleField>
      {driverIds.length > 0 && (
        <ul className="[&>*+*]:border-t">
          {driverIds.map((id) => (
            <li key={id} className="flex min-h-11 items-center justify-between gap-3 border-trovela-creme">
              <span className="font-medium">{nameOf(id)}</span>
              <Button
                variant="ghost"
                size="icon"
                className="size-9"
                aria-label={t("remove", { name: nameOf(id) })}
                onClick={() => setDriverIds(driverIds.filter((known) => known !== id))}
              >
                <X aria-hidden="true" />
              </Button>
            </li>
          ))}
        </ul>
      )}
      {driverIds.length < MAX_DRIVERS && (
        <RuleField label={t("preferred.addDriver")} isMissing={isAttempted && driverIds.length === 0}>
          <DriverPicker
            // It starts empty again after each driver.
            key={driverIds.length}
            id="preferred-driver"
            drivers={props.drivers}
            value={null}
            excludedIds={new Set([...props.blockedDriverIds, ...driverIds])}
            label={t("preferred.addDriver")}
            onValueChange={(id) => id && setDriverIds([...driverIds, id])}
          />
        </RuleField>
      )}
    </CompanyRuleDialog>
  );
}
