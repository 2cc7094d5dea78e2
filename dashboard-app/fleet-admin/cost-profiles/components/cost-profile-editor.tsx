/*
 * Shows a drawer in which a fleet creates or edits a cost profile. The outer component passes the
 * open state through, while the inner form holds the values by way of `useRecordForm` and saves
 * them with the mutation from `useCostProfiles`. Submitting checks the values first; only a
 * successful save shows the toast and closes the drawer. The rules for reading, checking and
 * writing back the values lie in `cost-profile-form`.
 */
import { type ReactNode, useRef, useState } from "react";
import { EditorDrawerForm, readAnew, useRecordForm } from "#app/runtime/records";
import type { CarrierCostProfile } from "#sdk/gen/pricing/v1/carrier_costing_pb";
import { useTranslations } from "#ui/environment";
import { focusInvalid, MoneyInput, NumberInput, Switch } from "#ui/fields";
import { Input } from "#ui/foundation";
import { Drawer, DrawerPanel } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useCostProfiles } from "../data/use-cost-profiles";
import { type CostAmount, costProfileForm, costProfileProblems, toCostProfile } from "../rules/cost-profile-form";

type CostProfileEditorProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  organizationId: string | null | undefined;
  /** As it is stored now; nothing for a new one. */
  profile?: CarrierCostProfile | null;
  /** The first profile is the default in any case. */
  forceDefault: boolean;
};

/** What one order costs the fleet, and what it wants to earn with it. */
export function CostProfileEditor({ open, onOpenChange, ...props }: CostProfileEditorProps) {
  return (
    <Drawer open={open} onOpenChange={onOpenChange}>
      <DrawerPanel showBackdrop>
        <CostProfileForm {...props} onDone={() => onOpenChange(false)} />
      </DrawerPanel>
    </Drawer>
  );
}

/**
 * The form gets `onDone` in place of the open state, so it can ask for the drawer to be closed but
 * not opened.
 */
type CostProfileFormProps = Omit<CostProfileEditorProps, "open" | "onOpenChange"> & { onDone: () => void };

function CostProfileForm({ organizationId, profile = null, forceDefault, onDone }: CostProfileFormProps) {
  const t = useTranslations("fleetManagement.costProfiles");
  const { query, save: upsert } = useCostProfiles(organizationId);
  const form = useRecordForm({
    record: profile,
    valuesOf: (known) => costProfileForm(known, forceDefault),
    // Reads the whole list anew and looks the profile up by id. The result is null for a new
    // profile, which has no id to match, and for one that is no longer in the list.
    read: async () => (await readAnew(query)).find(({ id }) => id === profile?.id) ?? null,
    save({ record, values }) {
      // Forced here once more, so the first profile is sent as the default whatever the form's own
      // value says.
      const isDefault = values.isDefault || forceDefault;
      const changed = toCostProfile({ ...values, isDefault }, record);
      // The version comes from the record that the form hands over, not from the `profile` prop,
      // so it belongs to the same record that `toCostProfile` was given. A new profile has none
      // and sends undefined.
      return upsert.mutateAsync({ profile: changed, expectedVersion: record?.version });
    },
  });
  const { values, change, save } = form;
  // Holds back the field errors and the message about a missing organization until the first
  // attempt to save, so an empty form does not open full of errors.
  const [isAttempted, setAttempted] = useState(false);
  const body = useRef<HTMLDivElement>(null);
  // Worked out again on every render, so after a failed attempt an error goes away as soon as its
  // field is put right.
  const problems = isAttempted ? costProfileProblems(values) : [];

  function submit() {
    setAttempted(true);
    // Checks the values directly instead of reading `problems`: `setAttempted` takes effect only
    // with the next render, so on the first attempt `problems` is still the empty list and would
    // let invalid values through.
    if (costProfileProblems(values).length > 0) {
      focusInvalid(body.current);
      return;
    }
    // `onDone` hangs on success alone. After a failed save the drawer is not closed from here, and
    // the form can show its problem next to the values entered.
    save.mutate(undefined, {
      onSuccess() {
        toast.success(t("saved"));
        onDone();
      },
    });
  }

  // One name does three jobs: it picks the value, finds its entry among the problems and is the
  // key of the change. A new amount therefore has to bear the same name in the form values and in
  // `costProfileProblems`.
  const amount = (name: CostAmount, label: string) => (
    <MoneyInput
      size="sm"
      label={label}
      value={values[name]}
      required
      errorText={problems.includes(name) ? t("amountRequired") : undefined}
      onChange={(value) => change({ [name]: value })}
    />
  );

  // With an organization the form's own problem is shown; without one, the request to choose it
  // appears once a save was attempted.
  return (
    <EditorDrawerForm
      title={t(profile ? "editTitle" : "add")}
      closeLabel={t("close")}
      saveLabel={t("save")}
      cancelLabel={t("cancel")}
      isSaving={save.isPending}
      problem={organizationId ? form.problem(t("saveFailed")) : isAttempted && t("organizationRequired")}
      onSubmit={submit}
    >
      <div ref={body} className="flex flex-col gap-6">
        <Section title={t("sections.general")}>
          <Input
            size="sm"
            label={t("name")}
            value={values.name}
            required
            maxLength={200}
            errorText={problems.includes("name") ? t("nameRequired") : undefined}
            onChange={({ target }) => change({ name: target.value })}
            containerClassName="sm:col-span-2"
          />
          <div className="flex items-center justify-between gap-4 rounded-lg border border-trovela-creme px-4 py-3 text-sm sm:col-span-2">
            <div>
              <p id="cost-profile-default" className="font-medium">
                {t("default")}
              </p>
              <p className="text-trovela-grey">{t("defaultHint")}</p>
            </div>
            <Switch
              aria-labelledby="cost-profile-default"
              checked={values.isDefault || forceDefault}
              // Another profile takes the place of the default; it cannot be left empty.
              disabled={forceDefault || profile?.isDefault === true}
              onCheckedChange={(next) => change({ isDefault: next })}
            />
          </div>
        </Section>
        <Section title={t("sections.vehicle")}>
          {amount("vehicleCostPerKmCents", t("vehiclePerKm"))}
          {amount("driverCostPerHourCents", t("driverPerHour"))}
          {amount("fixedCostPerOrderCents", t("fixedPerOrder"))}
        </Section>
        <Section title={t("sections.energy")}>
          {amount("fuelCostPerUnitCents", t("fuelPerUnit"))}
          {amount("electricityCostPerKwhCents", t("electricityPerKwh"))}
        </Section>
        <Section title={t("sections.target")}>
          <NumberInput
            size="sm"
            label={t("targetMargin")}
            value={values.marginPercent}
            min={0}
            max={95}
            step={0.1}
            required
            helperText={t("targetMarginHint")}
            errorText={problems.includes("margin") ? t("invalidAmount") : undefined}
            onValueChange={(marginPercent) => change({ marginPercent })}
          />
        </Section>
      </div>
    </EditorDrawerForm>
  );
}

/**
 * Lays its fields out in two columns from the `sm` width on and in one below it. A child that
 * needs the full width, like the name, has to bring `sm:col-span-2` itself.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="grid items-start gap-x-4 gap-y-4 sm:grid-cols-2">
      <h3 className="font-semibold text-base sm:col-span-2">{title}</h3>
      {children}
    </section>
  );
}
