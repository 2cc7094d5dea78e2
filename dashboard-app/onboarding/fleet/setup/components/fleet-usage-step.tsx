/*
 * Renders three option rows: one for the platform and two for a path of the fleet's own. The step
 * keeps no state. The selection comes in as value, a toggle hands a complete new selection to
 * onChange, and the parent passes it back on the next render. The two own rows share one field, so
 * at most one of them is checked, while the platform row is independent of them. The button stays
 * disabled until usageModeOf finds a mode in the selection.
 */
import { ClipboardSignature, Route, Truck } from "lucide-react";
import type { ReactNode } from "react";
import { SetupMessage, SetupSection, StepButton } from "#app/onboarding/fleet/parts";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { cn } from "#ui/foundation";
import { type FleetUsageSelection, usageModeOf } from "../rules/fleet-usage";

type FleetUsageStepProps = {
  value: FleetUsageSelection;
  /** The own path belongs to a contract and is changed there. */
  isOwnLocked: boolean;
  /**
   * True while no fleet is founded; the button then offers to create one instead of to continue.
   */
  isNew: boolean;
  /**
   * The step was opened again after an answer, so the button saves instead of going on.
   */
  isRevisited: boolean;
  isBusy: boolean;
  onChange: (usage: FleetUsageSelection) => void;
  onContinue: () => void;
};

/** Asks what the fleet uses the platform for. */
export function FleetUsageStep(props: FleetUsageStepProps) {
  const { value, isOwnLocked, isNew, isRevisited, isBusy, onChange, onContinue } = props;
  const t = useTranslations("onboarding.dashboard.fleet");
  const tButtons = useTranslations("onboarding.dashboard.common.buttons");

  // The order of the checks matters: a revisited step speaks of saving even while busy, and only
  // otherwise does isNew decide between creating and continuing.
  const label = () => {
    if (isRevisited) return isBusy ? tButtons("saveInProgress") : t("setup.save");
    if (isBusy) return tButtons("createInProgress");
    return isNew ? t("facts.create") : tButtons("continue");
  };
  // Builds a row for one own path. With own at "disposition", a click on that row gives null, and
  // a click on the other gives "proof_only" in a single change.
  const own = (path: "disposition" | "proof_only", icon: ReactNode) => (
    <UsageOption
      title={t(`setup.usage.${path}.title`)}
      description={t(`setup.usage.${path}.description`)}
      icon={icon}
      checked={value.own === path}
      disabled={isBusy || isOwnLocked}
      onToggle={() => onChange({ ...value, own: value.own === path ? null : path })}
    />
  );

  return (
    <>
      <SetupMessage>{t("setup.messages.usage")}</SetupMessage>
      <SetupSection title={t("setup.steps.usage")}>
        <div className="flex flex-col gap-2">
          <UsageOption
            title={t("setup.usage.platform.title")}
            description={t("setup.usage.platform.description")}
            icon={<Truck />}
            checked={value.platform}
            disabled={isBusy}
            onToggle={() => onChange({ ...value, platform: !value.platform })}
          />
          {own("disposition", <Route />)}
          {own("proof_only", <ClipboardSignature />)}
        </div>
        {isOwnLocked && <p className="text-sm text-trovela-grey">{t("setup.usage.ownLocked")}</p>}
      </SetupSection>
      <div>
        <StepButton isBusy={isBusy} disabled={!usageModeOf(value)} onClick={onContinue}>
          {label()}
        </StepButton>
      </div>
    </>
  );
}

type UsageOptionProps = {
  title: string;
  description: string;
  icon: ReactNode;
  checked: boolean;
  disabled: boolean;
  /**
   * Gets no use of the new checked state; the caller works out the next selection from its own
   * value.
   */
  onToggle: () => void;
};

/**
 * The row is a label around the checkbox, so a click anywhere on it toggles.
 */
function UsageOption({ title, description, icon, checked, disabled, onToggle }: UsageOptionProps) {
  return (
    <label
      className={cn(
        "flex items-center gap-5 rounded-xl border-2 p-3 transition-colors",
        checked ? "border-trovela-navy" : "border-trovela-creme",
        disabled ? "cursor-not-allowed opacity-60" : "cursor-pointer hover:border-trovela-navy",
      )}
    >
      <span
        aria-hidden="true"
        className="hidden h-16 w-24 shrink-0 items-center justify-center rounded-lg bg-trovela-surface sm:flex [&>svg]:size-8 [&>svg]:stroke-[1.5]"
      >
        {icon}
      </span>
      <span className="min-w-0 flex-1">
        <span className="block font-semibold">{title}</span>
        <span className="block text-sm text-trovela-grey">{description}</span>
      </span>
      <Checkbox
        checked={checked}
        disabled={disabled}
        onCheckedChange={onToggle}
        className="me-2 size-6 [&_svg]:size-4"
      />
    </label>
  );
}
