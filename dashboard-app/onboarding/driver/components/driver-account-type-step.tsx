/*
 * Lets a driver choose between "independent" and "fleet" and hands the choice to
 * saveDriverAccountType. The choice itself lives in the wizard's form, not in this component, so
 * the radio cards, the extra fleet questions and the button text all follow from form.values.
 * Picking a card changes only the form; saving waits for the button at the end. The employment
 * types and the link for people with an invitation appear only while "fleet" is chosen. While the
 * wizard is busy, the cards, chips and button are disabled.
 */
import { ACCOUNT_SELECT_MANUAL_MODE, buildAccountSelectPath, DashboardLink } from "#app/runtime";
import { accountTypeIllustration } from "#app/session";
import { EMPLOYMENT_TYPES } from "#sdk/forms";
import { RadioGroup, RadioGroupItem } from "#ui/fields";
import { Badge, Button, cn, Spinner } from "#ui/foundation";
import { saveDriverAccountType } from "../data/save-driver-account-type";
import type { DriverWizard } from "../data/use-driver-wizard";
import type { DriverAccountType } from "../rules/driver-onboarding-draft";
import { StepCard } from "./step-card";
import { ToggleChips } from "./toggle-chips";

/**
 * These names complete the translation keys under accountType.independent.requirements, so each
 * one needs a text there. They are only shown as badges on the independent card and check nothing.
 */
const REQUIREMENTS = ["tradeLicense", "driverLicense", "identity"] as const;

/** The third step: whether somebody drives for himself or for a fleet. */
export function DriverAccountTypeStep({ wizard }: { wizard: DriverWizard }) {
  const { t, locale, form, isBusy } = wizard;
  const { accountType, profile } = form.values;
  const error = form.errors.accountType;
  // "subcontractor" is left out of the chips, so a driver who looks for a fleet cannot pick it
  // here. Each remaining value also needs a text under fleetJoin.employmentTypes.
  const employmentTypes = EMPLOYMENT_TYPES.filter((type) => type !== "subcontractor");

  // Writes the choice to the form and clears the errors that it answers. Nothing is saved until
  // the button is pressed.
  function choose(chosen: DriverAccountType): void {
    // For "fleet" the payout part is replaced as a whole by { skipForNow: true }. For
    // "independent" the spread of false adds nothing, so a payout part that an earlier "fleet"
    // choice wrote stays as it is.
    form.change((values) => ({
      ...values,
      accountType: chosen,
      ...(chosen === "fleet" && { payout: { skipForNow: true } }),
    }));
    // The payout error is cleared only for "fleet", because only then has the line above given an
    // answer to it.
    form.setErrors({ accountType: undefined, ...(chosen === "fleet" && { "payout.skipForNow": undefined }) });
  }

  // With "fleet" chosen the key is accountType.fleet.cta; before any choice the general
  // accountType.cta is used. The button can be pressed even then, and saveDriverAccountType
  // receives undefined.
  const button = accountType ? t(`accountType.${accountType}.cta`) : t("accountType.cta");
  return (
    <StepCard title={t("steps.accountType")} text={t("accountType.subtitle")}>
      <RadioGroup
        aria-label={t("steps.accountType")}
        value={accountType ?? null}
        disabled={isBusy}
        onValueChange={(value) => choose(value as DriverAccountType)}
        className="grid gap-3 sm:grid-cols-2"
      >
        {(["independent", "fleet"] as const).map((type) => (
          <label
            key={type}
            className={cn(
              "flex cursor-pointer flex-col gap-3 rounded-xl border p-5 transition-colors",
              accountType === type
                ? "border-trovela-navy bg-trovela-surface"
                : "border-trovela-creme-dark hover:border-trovela-navy",
            )}
          >
            <span className="flex items-start justify-between">
              <img src={accountTypeIllustration(type === "fleet" ? "fleet" : "driver")} alt="" width={40} height={40} />
              <RadioGroupItem value={type} aria-label={t(`accountType.${type}.title`)} />
            </span>
            <span className="font-semibold">{t(`accountType.${type}.title`)}</span>
            <span className="text-sm text-trovela-grey">{t(`accountType.${type}.description`)}</span>
            {type === "independent" && (
              <span className="flex flex-wrap gap-1.5">
                {REQUIREMENTS.map((name) => (
                  <Badge key={name} variant="secondary">
                    {t(`accountType.independent.requirements.${name}`)}
                  </Badge>
                ))}
              </span>
            )}
          </label>
        ))}
      </RadioGroup>
      {error && (
        <p role="alert" className="text-destructive text-sm">
          {error}
        </p>
      )}
      {accountType === "fleet" && (
        <>
          <ToggleChips
            label={t("accountType.fleet.employmentTypesLabel")}
            errorText={form.errors["profile.fleetEmploymentTypes"]}
            options={employmentTypes.map((value) => ({ value, label: t(`fleetJoin.employmentTypes.${value}`) }))}
            value={profile?.fleetEmploymentTypes ?? []}
            disabled={isBusy}
            onChange={(fleetEmploymentTypes) => {
              // Spreads the current profile first, so that the other profile answers, such as the
              // address, survive a change of the chips.
              form.change((values) => ({ ...values, profile: { ...values.profile, fleetEmploymentTypes } }));
              form.setErrors({ "profile.fleetEmploymentTypes": undefined });
            }}
          />
          <p className="text-sm text-trovela-grey">
            {t("accountType.fleet.invitationHint")}{" "}
            <DashboardLink
              href={buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE })}
              className="font-semibold text-trovela-blue hover:underline"
            >
              {t("accountType.fleet.invitationLink")}
            </DashboardLink>
          </p>
        </>
      )}
      <Button
        size="sm"
        disabled={isBusy}
        className="self-start"
        onClick={() => saveDriverAccountType(wizard, accountType)}
      >
        {isBusy && <Spinner />}
        {button}
      </Button>
    </StepCard>
  );
}
