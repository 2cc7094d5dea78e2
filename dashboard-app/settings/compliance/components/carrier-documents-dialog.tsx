/*
 * Shows a carrier's papers as a list in a drawer, and swaps that drawer for the upload dialog of
 * one paper whenever `step` holds an id. The list, the marked row and the footer button are worked
 * out from the verification case together with the legal form, so they wait for both. An upload
 * moves `step` on to another open paper, and null brings the list back. Leaving an upload dialog
 * therefore lands on the list, while the dialog as a whole ends through `onClose` or, once nothing
 * is open, `onDone`.
 */
import { useState } from "react";
import {
  carrierDocumentPages,
  type DocumentPageId,
  documentPageDefinition,
  documentPageState,
  firstOpenDocumentPage,
  useFleetLegalForm,
} from "#app/fleet-admin/company";
import { useDocumentStatusLabel } from "#app/fleet-admin/verification";
import { hasFailedToLoad } from "#app/runtime/queries";
import { ReadinessPendingStatus, useFleetVerificationCase } from "#app/verification/readiness";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { DocumentStepDialog } from "./document-step-dialog";
import { ComplianceRow, ComplianceRows } from "./readiness-item-list";

type CarrierDocumentsDialogProps = {
  onClose: () => void;
  /**
   * Runs from the footer button once no paper is open. Without it, `onClose` takes its place.
   */
  onDone?: () => void;
  /** The paper that somebody wants to hand in. */
  initialStep?: DocumentPageId | undefined;
};

/** The insurance and permits of a carrier, one after the other. */
export function CarrierDocumentsDialog({ onClose, onDone = onClose, initialStep }: CarrierDocumentsDialogProps) {
  const t = useTranslations("fleetChecks.documents");
  const tReadiness = useTranslations("fleetMarketplaceReadiness");
  const tCommon = useTranslations("common");
  const statusLabel = useDocumentStatusLabel();
  const verification = useFleetVerificationCase({ enabled: true });
  const { heavyVehicles, pending } = useFleetLegalForm();
  // `useState` reads `initialStep` on the first render alone, so a later change of the prop does
  // not move a dialog that is already open.
  const [step, setStep] = useState<DocumentPageId | null>(initialStep ?? null);
  const steps = carrierDocumentPages(heavyVehicles);
  const documents = verification.data?.documents ?? [];
  const isLoaded = verification.data !== undefined && !pending;
  // While the case is loading, `documents` is an empty list and papers on file would look open, so
  // no next paper is named before both sources are in.
  const next = isLoaded ? firstOpenDocumentPage(steps, documents, heavyVehicles) : null;
  const title = tReadiness("items.CARRIER_DOCUMENTS.title");

  if (step) {
    // What was just handed in counts as done before the platform says so.
    const others = steps.filter((id) => id !== step);
    return (
      <DocumentStepDialog
        key={step}
        step={step}
        isForNewVersion={step === initialStep}
        backLabel={title}
        onClose={() => setStep(null)}
        onUploaded={() => setStep(firstOpenDocumentPage(others, documents, heavyVehicles))}
      />
    );
  }

  function content() {
    // Failure is asked about before loading: without data `isLoaded` is false as well, and the
    // pending line would hide the retry.
    if (hasFailedToLoad(verification)) {
      return <LoadFailure inline message={tReadiness("unavailableTitle")} onRetry={verification.refetch} />;
    }
    if (!isLoaded) return <ReadinessPendingStatus label={tCommon("loading")} />;
    return (
      <ComplianceRows>
        {steps.map((id) => {
          const page = documentPageDefinition(id, "", heavyVehicles);
          const line = documentPageState(page, documents);
          const status = statusLabel(line, { optional: !page.required });
          return (
            <ComplianceRow
              key={id}
              status={line.status}
              title={tReadiness(`steps.${id as "liability_insurance"}`)}
              subtitle={joinFacts([status, !page.required && t("heavyVehiclesNote")])}
              isNext={id === next}
              onOpen={() => setStep(id)}
            />
          );
        })}
      </ComplianceRows>
    );
  }

  // `isOpen || onClose()` reacts to closing alone. The main button stays disabled until everything
  // is loaded, because `next` is null until then too and a click would count as done.
  return (
    <Drawer open onOpenChange={(isOpen) => isOpen || onClose()}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader title={title} description={t("intro")} closeLabel={tCommon("close")} />
        <DrawerPanelBody>{content()}</DrawerPanelBody>
        <DrawerPanelFooter>
          <Button size="sm" className="px-4" disabled={!isLoaded} onClick={() => (next ? setStep(next) : onDone())}>
            {next ? t("next", { step: tReadiness(`steps.${next as "liability_insurance"}`) }) : tCommon("done")}
          </Button>
          <Button variant="outline" size="sm" className="px-4" onClick={onClose}>
            {tCommon("close")}
          </Button>
        </DrawerPanelFooter>
      </DrawerPanel>
    </Drawer>
  );
}
