/*
 * Asks for the size of the fleet and, for a fleet of one, whether the user drives. The answer is
 * held by the parent, and each choice sends it back whole. Somebody new who drives alone first
 * sees an offer of the driver workspace, which takes the place of the continue button until they
 * follow the link, keep the fleet or change an answer.
 */
import { SetupMessage, SetupSection, StepButton } from "#app/onboarding/fleet/parts";
import { DashboardLink, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { FLEET_SIZES, type FleetSize } from "../rules/fleet-profile-writes";
import { FleetSetupChoiceGroup } from "./fleet-setup-choice-group";

/**
 * An undefined drives means not asked or not answered, which differs from false. keepsFleet
 * records that the offer was turned down. Picking another size clears drives, and any new choice
 * of size or driver resets keepsFleet, so the offer can appear again.
 */
export type SizeAnswer = { size?: FleetSize | undefined; drives?: boolean | undefined; keepsFleet: boolean };

type FleetSizeStepProps = {
  /**
   * May be blank; the greeting without a name is used then.
   */
  userName: string;
  value: SizeAnswer;
  /** Nothing is founded yet, so a workspace for drivers may still suit better. */
  isNew: boolean;
  /**
   * Changes the wording of the button alone, not which questions are asked.
   */
  isRevisited: boolean;
  isBusy: boolean;
  onChange: (answer: SizeAnswer) => void;
  onContinue: () => void;
};

/** Asks how large the fleet is. Who drives alone is shown the workspace for drivers. */
export function FleetSizeStep({
  userName,
  value,
  isNew,
  isRevisited,
  isBusy,
  onChange,
  onContinue,
}: FleetSizeStepProps) {
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  const tButtons = useTranslations("onboarding.dashboard.common.buttons");
  const { locale } = useDashboardLocation();
  const { size, drives, keepsFleet } = value;
  const isSolo = size === "solo";
  // With isNew, size "solo" and drives true the offer shows; keeping the fleet sets keepsFleet to
  // true, which removes the offer and brings up the continue button. For a fleet that is founded
  // already it does not appear.
  const offersDriver = isNew && isSolo && drives === true && !keepsFleet;
  // Other sizes are complete at once; "solo" also needs the second answer, where false counts as
  // much as true.
  const isAnswered = size !== undefined && (!isSolo || drives !== undefined);

  return (
    <>
      <SetupMessage>{userName ? t("messages.size", { name: userName }) : t("messages.sizeNoName")}</SetupMessage>
      <SetupSection title={t("steps.size")}>
        <FleetSetupChoiceGroup
          label={t("messages.sizeNoName")}
          isLabelHidden
          options={FLEET_SIZES.map((option) => ({ value: option, label: t(`size.options.${option}`) }))}
          value={size}
          disabled={isBusy}
          onChange={(next) => onChange({ size: next, drives: next === size ? drives : undefined, keepsFleet: false })}
        />
        {isSolo && (
          <FleetSetupChoiceGroup
            label={t("size.drivesQuestion")}
            options={[
              { value: "self", label: t("size.drivesSelf") },
              { value: "other", label: t("size.drivesOther") },
            ]}
            value={drives === undefined ? undefined : drives ? "self" : "other"}
            disabled={isBusy}
            onChange={(answer) => onChange({ size, drives: answer === "self", keepsFleet: false })}
          />
        )}
      </SetupSection>
      {offersDriver && (
        <section
          aria-live="polite"
          className="flex flex-col gap-4 rounded-2xl border-2 border-trovela-navy bg-white p-6"
        >
          <div className="flex flex-col gap-1">
            <h2 className="font-semibold text-lg">{t("size.driverTitle")}</h2>
            <p className="text-sm text-trovela-grey">{t("size.driverBody")}</p>
          </div>
          <div className="flex flex-wrap gap-2">
            <DashboardLink href={`/${locale}/onboarding/driver`} className={cn(buttonVariants({ size: "sm" }), "px-4")}>
              {t("size.driverCta")}
            </DashboardLink>
            <Button
              variant="outline"
              size="sm"
              className="px-4"
              onClick={() => onChange({ size, drives, keepsFleet: true })}
            >
              {t("size.keepFleet")}
            </Button>
          </div>
          <p className="text-sm text-trovela-grey">{t("size.dispositionHint")}</p>
        </section>
      )}
      {isAnswered && !offersDriver && (
        <div>
          <StepButton isBusy={isBusy} onClick={onContinue}>
            {isRevisited ? (isBusy ? tButtons("saveInProgress") : t("save")) : t("continue")}
          </StepButton>
        </div>
      )}
    </>
  );
}
