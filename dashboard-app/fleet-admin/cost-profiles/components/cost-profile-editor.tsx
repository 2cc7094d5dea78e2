import { type ReactNode, useRef, useState } from "react";
import { sameJson } from "#app/runtime";
import { EditorDrawer, isVersionConflict, refusalText } from "#app/runtime/records";
import type { CarrierCostProfile } from "#sdk/gen/pricing/v1/carrier_costing_pb";
import { useTranslations } from "#ui/environment";
import { MoneyInput, NumberInput, Switch } from "#ui/fields";
import { Input } from "#ui/foundation";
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
export function CostProfileEditor(props: CostProfileEditorProps) {
  const { open, onOpenChange, organizationId, profile = null, forceDefault } = props;
  const t = useTranslations("fleetManagement.costProfiles");
  const [initial] = useState(() => costProfileForm(profile, forceDefault));
  const [form, setForm] = useState(initial);
  const [isAttempted, setAttempted] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  const body = useRef<HTMLDivElement>(null);
  const { save } = useCostProfiles(organizationId);
  const problems = isAttempted ? costProfileProblems(form) : [];
  const isDefault = form.isDefault || forceDefault;

  function submit() {
    setAttempted(true);
    if (costProfileProblems(form).length > 0) {
      // The marks have to be there before the first of them can be found.
      requestAnimationFrame(() => body.current?.querySelector<HTMLElement>("[aria-invalid=true]")?.focus());
      return;
    }
    if (!organizationId) {
      setProblem(t("organizationRequired"));
      return;
    }
    setProblem(null);
    save.mutate(
      { profile: toCostProfile({ ...form, isDefault }, profile), expectedVersion: profile?.version },
      {
        onSuccess() {
          toast.success(t("saved"));
          onOpenChange(false);
        },
        onError: (error) =>
          setProblem(isVersionConflict(error) ? t("changedMeanwhile") : refusalText(error, t("saveFailed"))),
      },
    );
  }

  const amount = (name: CostAmount, label: string) => (
    <MoneyInput
      size="sm"
      label={label}
      value={form.amounts[name]}
      required
      errorText={problems.includes(name) ? t("amountRequired") : undefined}
      onChange={(value) => setForm({ ...form, amounts: { ...form.amounts, [name]: value } })}
    />
  );

  return (
    <EditorDrawer
      open={open}
      onClose={() => onOpenChange(false)}
      title={t(profile ? "editTitle" : "add")}
      closeLabel={t("close")}
      saveLabel={t("save")}
      cancelLabel={t("cancel")}
      isChanged={!sameJson(form, initial)}
      isSaving={save.isPending}
      problem={problem}
      onSubmit={submit}
    >
      <div ref={body} className="flex flex-col gap-6">
        <Section title={t("sections.general")}>
          <Input
            size="sm"
            label={t("name")}
            value={form.name}
            required
            maxLength={200}
            errorText={problems.includes("name") ? t("nameRequired") : undefined}
            onChange={({ target }) => setForm({ ...form, name: target.value })}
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
              checked={isDefault}
              // Another profile takes the place of the default; it cannot be left empty.
              disabled={forceDefault || profile?.isDefault === true}
              onCheckedChange={(next) => setForm({ ...form, isDefault: next })}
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
            value={form.marginPercent}
            min={0}
            max={95}
            step={0.1}
            required
            helperText={t("targetMarginHint")}
            errorText={problems.includes("margin") ? t("invalidAmount") : undefined}
            onValueChange={(marginPercent) => setForm({ ...form, marginPercent })}
          />
        </Section>
      </div>
    </EditorDrawer>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="grid items-start gap-x-4 gap-y-4 sm:grid-cols-2">
      <h3 className="font-semibold text-base sm:col-span-2">{title}</h3>
      {children}
    </section>
  );
}
