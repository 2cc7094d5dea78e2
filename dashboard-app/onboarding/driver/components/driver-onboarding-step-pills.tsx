/*
 * Renders the steps of the application as a row of numbered buttons for moving between them. Two
 * positions drive it: the step on screen sets the highlight, and the step the server expects
 * decides which pills count as done and which can be opened. Nothing is stored here: a click hands
 * the step to the parent, and the highlight moves once the parent passes a new active step back.
 */
import { Check } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import {
  DRIVER_ONBOARDING_STEPS,
  type DriverOnboardingStep,
  normalizeServerStep,
} from "../rules/driver-onboarding-progress";

type DriverOnboardingStepPillsProps = {
  activeStep: string;
  /** What the platform asks for next. */
  serverStep: string;
  /** Drivers whom their fleet pays have no such step. */
  showPayout: boolean;
  onSelect: (step: DriverOnboardingStep) => void;
};

/** The steps of an application: those behind can be opened again, those ahead have to wait. */
export function DriverOnboardingStepPills({
  activeStep,
  serverStep,
  showPayout,
  onSelect,
}: DriverOnboardingStepPillsProps) {
  const t = useTranslations("driverOnboarding.steps");
  const label = useTranslations("driverApplication")("steps");
  const normalized = normalizeServerStep(serverStep);
  // Filtering comes before any position is taken, because the numbers shown and the comparison
  // with `reached` both use indexes of this shortened list.
  const steps = DRIVER_ONBOARDING_STEPS.filter((step) => step !== "payout" || showPayout);
  // For a complete application this is one past the last index, so all pills are done and none is
  // disabled. With a value of 2, pills 0 and 1 are done, pill 2 can be opened, and pill 3 onwards
  // is disabled.
  const reached = serverStep === "complete" ? steps.length : steps.indexOf(normalized as DriverOnboardingStep);

  return (
    <nav aria-label={label}>
      <ol className="flex flex-wrap gap-2">
        {steps.map((step, index) => {
          const isActive = step === activeStep;
          // A done step that is also the active one shows its number instead of the check mark.
          const isDone = index < reached;
          return (
            <li key={step}>
              <button
                type="button"
                aria-current={isActive ? "step" : undefined}
                disabled={index > reached}
                onClick={() => onSelect(step)}
                className={cn(
                  "flex h-9 items-center gap-2 rounded-full border px-3 font-medium text-sm outline-none transition-colors",
                  "focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2 disabled:text-trovela-grey",
                  isActive
                    ? "border-trovela-navy bg-white"
                    : "border-transparent bg-white/60 enabled:hover:border-trovela-creme-dark enabled:hover:bg-white",
                )}
              >
                <span
                  className={cn(
                    "flex size-5 items-center justify-center rounded-full text-xs tabular-nums",
                    isDone ? "bg-trovela-navy text-white" : "border border-trovela-grey-muted",
                  )}
                >
                  {isDone && !isActive ? <Check aria-hidden="true" className="size-3" /> : index + 1}
                </span>
                {t(step)}
              </button>
            </li>
          );
        })}
      </ol>
    </nav>
  );
}
