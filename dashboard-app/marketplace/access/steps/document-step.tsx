/*
 * Renders the application page for one kind of document. The shared document hook supplies the
 * hint, the body and the buttons, and this step sets them into the common frame. Finishing the
 * step and finishing an upload both lead to the same advance, and the offers to reuse a vehicle's
 * paper or to continue on the phone appear only while the hook reports editing.
 */
import type { DocumentPageId } from "#app/fleet-admin/company";
import { useFleetDocumentStep } from "#app/fleet-admin/verification";
import { useUnsavedChanges } from "#app/runtime/records";
import { DiscardChangesDialog } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { PlatformAccessStepFrame } from "../components/access-step-frame";
import { PhoneHandoffCard } from "../components/phone-handoff-card";
import { VehicleDocumentReuse } from "../components/vehicle-document-reuse";
import { usePlatformAccessPageTitle } from "../data/use-access-texts";
import type { PlatformAccessStepProps } from "./step-props";

export function DocumentStep({
  id,
  page,
  onAdvance,
  onBack,
  notice,
}: PlatformAccessStepProps & { id: DocumentPageId }) {
  const t = useTranslations("fleetPlatformAccess");
  const titleOf = usePlatformAccessPageTitle();
  const step = useFleetDocumentStep({ step: id, onDone: onAdvance, onUploaded: onAdvance });
  useUnsavedChanges(step.isChanged, step.uploading, DiscardChangesDialog);
  // An optional page with nothing uploaded may be passed over, but a secondary action from the
  // hook takes the place of the skip button.
  const isSkippable = !page.required && page.status === "missing";
  return (
    <PlatformAccessStepFrame
      title={titleOf(id)}
      description={step.hint}
      notice={notice}
      onBack={onBack}
      secondary={step.secondaryAction ?? (isSkippable ? { label: t("skip"), onClick: onAdvance } : undefined)}
      primary={step.primaryAction}
    >
      {step.body}
      {step.editing && (id === "vehicle_registration" || id === "liability_insurance") && (
        <VehicleDocumentReuse page={id} onDone={onAdvance} />
      )}
      {step.editing && <PhoneHandoffCard page={id} />}
    </PlatformAccessStepFrame>
  );
}
