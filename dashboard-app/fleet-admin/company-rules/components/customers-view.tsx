/*
 * Lists a card for each customer and runs the dialogs that change what was agreed. Rules,
 * agreements and vehicle types are read together, and the first two are merged into one group per
 * customer. A click in a card stores the group and the kind of edit, and that kind selects the
 * dialog. Prices, diesel and terms are saved to the agreement, preferred drivers and loading
 * windows to the rules. A dialog closes after saving only if the save reports success.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import {
  type AgreementChange,
  type CustomerGroup,
  changeLoadingWindow,
  changePreferredDrivers,
  changePrice,
  changeTerms,
  groupCustomerRules,
  type RuleChange,
  useAgreementSaving,
  useRuleSaving,
} from "#app/fleet/company-rules";
import type { FleetDriver } from "#app/fleet/drivers";
import { type CustomerChoice, customerKey } from "#app/fleet/partners";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { NotRead, readTogether } from "#app/runtime/reading";
import { FleetTabHeader, useOpened } from "#app/runtime/records";
import { type CustomerAgreement, DEFAULT_CUSTOMER_AGREEMENT } from "#sdk/forms";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { AddCustomerDialog } from "./add-customer-dialog";
import { AgreementPriceDialog } from "./agreement-price-dialog";
import { AgreementTermsDialog } from "./agreement-terms-dialog";
import { type CustomerEdit, CustomerRulesCard } from "./customer-rules-card";
import { DieselClauseDialog } from "./diesel-clause-dialog";
import { LoadingWindowDialog } from "./loading-window-dialog";
import { PreferredDriversDialog } from "./preferred-drivers-dialog";
import { RulesEmptyState } from "./rules-list";

type CustomersViewProps = {
  organizationId: string;
  canEdit: boolean;
  drivers: readonly FleetDriver[];
};

/** What the fleet has agreed with each of its customers. */
export function CustomersView({ organizationId, canEdit, drivers }: CustomersViewProps) {
  const t = useTranslations("fleetManagement.companyRules");
  const tCustomers = useTranslations("fleetManagement.companyRules.customerView");
  const ruleSaving = useRuleSaving(organizationId);
  const agreementSaving = useAgreementSaving(organizationId);
  const types = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL });
  const { rules } = ruleSaving;
  const { agreements } = agreementSaving;
  // The customer picked last, held only in this component. Picking stores nothing, so he is gone
  // after leaving the view unless a rule was saved for him.
  const [begun, setBegun] = useState<CustomerChoice | null>(null);
  // A single key, so opening one card folds up the one that was open.
  const [openKey, setOpenKey] = useState<string | null>(null);
  const [isAdding, setAdding] = useState(false);
  // Holds the group as it was when the dialog was opened, together with the edit that was clicked.
  const dialog = useOpened<{ group: CustomerGroup; edit: CustomerEdit }>();

  const reading = readTogether({ rules, agreements, types });
  // Stays empty until the combined reading has data, which is why an empty list alone does not
  // mean that there are no customers.
  const groups = reading.data ? groupCustomerRules(reading.data.agreements, reading.data.rules.rules) : [];
  // A customer who was just picked has nothing yet that would list him.
  if (begun && !groups.some((group) => customerKey(group) === customerKey(begun))) {
    // Put in front with nothing agreed, so his card can be opened and edited. Once a save makes
    // the data list him, the key comparison above keeps him from appearing twice.
    groups.unshift({ ...begun, agreement: null, preferred: null, windows: [] });
  }

  // Both savings forget their last error, since the next dialog may use either one and would
  // otherwise open with a message from an earlier attempt.
  const open = (group: CustomerGroup, edit: CustomerEdit) => {
    ruleSaving.forgetError();
    agreementSaving.forgetError();
    dialog.open({ group, edit });
  };
  // Both are undefined as long as there is no content, and then none of the dialogs below is
  // rendered.
  const { group, edit } = dialog.content ?? {};
  // When apply does not succeed the dialog stays open, with the entries still in it.
  const storeRule = async (change: RuleChange) => {
    if (await ruleSaving.apply(change)) dialog.close();
  };
  const storeAgreement = async (change: AgreementChange) => {
    // Without a CRM account id nothing is sent and the dialog stays open.
    if (group?.crmAccountId && (await agreementSaving.apply(group.crmAccountId, group.name, change))) dialog.close();
  };
  // A customer without an agreement starts from the defaults, so a first change of terms has a
  // complete agreement to build on.
  const current = group?.agreement?.agreement ?? DEFAULT_CUSTOMER_AGREEMENT;
  // Saves some fields on top of the current agreement. Removing the diesel clause takes this way
  // too, as a change of dieselClause to null.
  const part = (changes: Partial<CustomerAgreement>) => storeAgreement(changeTerms(current, changes));

  const vehicleTypes = types.data?.map(({ id, name }) => ({ id, label: name })) ?? [];
  // One button for two places: the header shows it when there are groups, the empty state when
  // there are none. It waits for the data because the customers already known are passed to the
  // dialog it opens.
  const add = canEdit && (
    <Button size="chat" className="h-10" disabled={!reading.data} onClick={() => setAdding(true)}>
      <Plus aria-hidden="true" />
      {t("customers.add")}
    </Button>
  );

  // Missing data is tested first; the groups are empty then as well, and the view would claim that
  // there are no customers while still loading.
  const content = () => {
    if (!reading.data) {
      const waiting = <Skeleton className="h-48 w-full rounded-xl" />;
      return <NotRead of={reading} failed={t("failures.loadFailed")} waiting={waiting} />;
    }
    if (groups.length === 0) {
      return (
        <RulesEmptyState title={tCustomers("emptyTitle")} description={tCustomers("emptyDescription")} action={add} />
      );
    }
    return (
      <div className="flex flex-col gap-3">
        {groups.map((customer) => {
          // The same key identifies the card and its open state, so a newly picked customer's card
          // stays open when his stored group takes over.
          const key = customerKey(customer);
          return (
            <CustomerRulesCard
              key={key}
              group={customer}
              isOpen={openKey === key}
              onOpenChange={(next) => setOpenKey(next ? key : null)}
              canEdit={canEdit}
              drivers={drivers}
              vehicleTypes={vehicleTypes}
              onEdit={(next) => open(customer, next)}
            />
          );
        })}
      </div>
    );
  };

  // Spread after the frame of either saving, so that opening and closing are governed by the
  // dialog state here.
  const shared = { open: dialog.isOpen, onClose: dialog.close };
  const ruleFrame = { ...ruleSaving.frame, ...shared, organizationId };
  const agreementFrame = { ...agreementSaving.frame, ...shared };

  // In the change functions a null first argument stands for a new entry and a null second one for
  // removal, so onRemove is passed only where something exists. The known account ids leave out
  // customers without an account, as flatMap drops the empty array put in place of null.
  return (
    <>
      <FleetTabHeader
        title={tCustomers("title")}
        description={tCustomers("description")}
        actions={groups.length > 0 && add}
      />
      {content()}
      <AddCustomerDialog
        open={isAdding}
        organizationId={organizationId}
        knownAccountIds={new Set(groups.flatMap(({ crmAccountId }) => crmAccountId ?? []))}
        onClose={() => setAdding(false)}
        onPick={(customer) => {
          // Picking closes this dialog, adds the customer to the list and unfolds his card, ready
          // for a first entry.
          setAdding(false);
          setBegun(customer);
          setOpenKey(customerKey(customer));
        }}
      />
      {edit?.kind === "price" && (
        <AgreementPriceDialog
          key={dialog.opening}
          {...agreementFrame}
          initial={edit.price}
          vehicleTypes={vehicleTypes}
          onSave={(price) => storeAgreement(changePrice(edit.price, price))}
          onRemove={edit.price ? () => storeAgreement(changePrice(edit.price, null)) : undefined}
        />
      )}
      {edit?.kind === "diesel" && (
        <DieselClauseDialog
          key={dialog.opening}
          {...agreementFrame}
          initial={current.dieselClause}
          onSave={(dieselClause) => part({ dieselClause })}
          onRemove={current.dieselClause ? () => part({ dieselClause: null }) : undefined}
        />
      )}
      {edit?.kind === "terms" && (
        <AgreementTermsDialog key={dialog.opening} {...agreementFrame} initial={current} onSave={part} />
      )}
      {edit?.kind === "preferred" && group && (
        <PreferredDriversDialog
          key={dialog.opening}
          {...ruleFrame}
          initial={group.preferred}
          presetCustomer={group}
          drivers={drivers}
          blockedDriverIds={new Set(rules.data?.rules.blockedDrivers.map(({ driverId }) => driverId))}
          ruledAccountIds={new Set(rules.data?.rules.preferredDrivers.map(({ crmAccountId }) => crmAccountId))}
          onSave={(rule) => storeRule(changePreferredDrivers(group.preferred, rule))}
          onRemove={group.preferred ? () => storeRule(changePreferredDrivers(group.preferred, null)) : undefined}
        />
      )}
      {edit?.kind === "window" && group && (
        <LoadingWindowDialog
          key={dialog.opening}
          {...ruleFrame}
          initial={edit.window}
          presetCustomer={edit.window ? null : group}
          onSave={(window) => storeRule(changeLoadingWindow(edit.window, window))}
          onRemove={edit.window ? () => storeRule(changeLoadingWindow(edit.window, null)) : undefined}
        />
      )}
    </>
  );
}
