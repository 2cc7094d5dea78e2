/*
 * Collects the people of a fleet and lets a sole owner start his own identity check. The
 * controller hook holds the form and its state, and this step derives the buttons from it. While
 * editing, continue saves first; when an own check is available, starting it comes first and
 * continuing becomes the later choice; otherwise continue just advances.
 */
import { usePeopleStepController } from "#app/fleet-admin/verification";
import { useUnsavedChanges } from "#app/runtime/records";
import { DiscardChangesDialog, type ReadinessFormAction } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { PlatformAccessStepFrame } from "../components/access-step-frame";
import type { PlatformAccessStepProps } from "./step-props";

const DESCRIPTIONS = {
  sole_owner: "peopleSoleOwner",
  partnership: "peoplePartnership",
  corporation: "people",
} as const;

export function PeopleStep({ onAdvance, onBack, notice }: PlatformAccessStepProps) {
  const t = useTranslations("fleetPlatformAccess");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const step = usePeopleStepController();
  useUnsavedChanges(step.dirty, step.saving, DiscardChangesDialog);
  const { primaryAction, secondaryAction, editing, saving, structure, ownCheck } = step;
  const isSoleOwner = structure === "sole_owner";
  // Common base of the continue buttons. The editing variant replaces its click and disabled
  // state, the later variant only its label.
  const goOn: ReadinessFormAction = { label: tForm("continue"), disabled: saving || step.loading, onClick: onAdvance };

  // Advances only when the save returns a truthy result, so a failed save leaves the page open.
  async function saveAndGoOn() {
    const isSaved = await primaryAction?.onClick();
    // A sole owner goes on with his own check on the same page.
    if (isSaved && !(isSoleOwner && step.identityChecks)) onAdvance();
  }
  // The own check is offered only once editing has ended.
  const checksNow = !editing && isSoleOwner && ownCheck;
  const actions =
    editing && primaryAction
      ? { primary: { ...goOn, disabled: saving || primaryAction.disabled, onClick: () => void saveAndGoOn() } }
      : {
          secondary: primaryAction ?? secondaryAction,
          primary: checksNow
            ? { label: t("peopleVerifyNow"), disabled: checksNow.busy, onClick: () => void checksNow.start() }
            : goOn,
          later: checksNow ? { ...goOn, label: t("peopleLater") } : undefined,
        };
  return (
    <PlatformAccessStepFrame
      title={step.title}
      description={t(`descriptions.${DESCRIPTIONS[structure]}`)}
      notice={notice}
      footnote={checksNow ? t("peopleOwnCheckHint") : !editing && step.checksOpen ? t("peopleContinueHint") : undefined}
      onBack={onBack}
      {...actions}
    >
      {step.body}
    </PlatformAccessStepFrame>
  );
}
