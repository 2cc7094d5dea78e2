/*
 * Lists a vehicle's damages, documents and inspections and lets new ones be added, each through a
 * form in a dialog. The three parts share one layout helper and one piece of state that names the
 * open dialog. Each has its own change hook, which sends the entry and can look for it in the
 * latest records if no answer came. A successful save closes the dialog, a failed one leaves it
 * open with a message.
 */
import { Plus } from "lucide-react";
import { type ReactNode, useState } from "react";
import { EditorDialog } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { DialogTitle, InfoPopover, nextFocusRef } from "#ui/overlays";
import { toast } from "#ui/toast";
import type { FleetVehicleOperationsDetail } from "../data/use-fleet-vehicle-operations";
import { useVehicleChange } from "../data/use-fleet-vehicles";
import {
  createInspection,
  createVehicleDocument,
  LOOKUP_SIZE,
  listDamageCases,
  listInspections,
  listVehicleDocuments,
  reportDamage,
  uploadVehiclePhoto,
} from "../data/vehicle-care-client";
import { CareButton } from "./care-fields";
import { DamageCaseCard } from "./damage-case-card";
import { DamageReportForm } from "./damage-report-form";
import { DocumentCard } from "./document-card";
import { DocumentForm } from "./document-form";
import { InspectionCard } from "./inspection-card";
import { InspectionForm } from "./inspection-form";

/**
 * These names select the open dialog and are also the prefixes of the translation keys, so
 * renaming one means renaming its texts.
 */
type Section = "damage" | "inspections" | "documents";

type VehicleManagementProps = {
  organizationId: string;
  vehicleId: string;
  /**
   * Recorded as the creator of a document and as both performer and signer of an inspection.
   */
  userId: string | null;
  /**
   * The cards are drawn from this and not from what a save answers, so a new entry appears once
   * the caller passes newer operations.
   */
  operations: FleetVehicleOperationsDetail;
  /** Damages belong to a module that not every plan has. */
  hasDamages: boolean;
  remoteFilesSupported: boolean;
};

/** Damages, papers and inspections of a vehicle, for those who look after it. */
export function VehicleManagement({
  organizationId,
  vehicleId: fleetVehicleId,
  userId,
  operations,
  hasDamages,
  remoteFilesSupported,
}: VehicleManagementProps) {
  const t = useTranslations("vehicleDetail.manage");
  // A single value instead of three flags, so no more than one dialog can be open.
  const [open, setOpen] = useState<Section | null>(null);
  const close = () => setOpen(null);
  // Laid into each request before the form's own fields, so the forms need not know which vehicle
  // they are for.
  const vehicle = { organizationId, fleetVehicleId };
  // The one lookup request used by all three searches below.
  const latest = { ...vehicle, pageSize: LOOKUP_SIZE, pageToken: "" };
  const damage = useVehicleChange({
    send: reportDamage,
    ifUnanswered: {
      newIn: async () => (await listDamageCases(latest)).damageCases,
      // The title is trimmed before comparing, so "Dent " as typed still matches a stored "Dent".
      // The type has to agree too.
      isIt: ({ title, type }, sent) => title === sent.title?.trim() && type === sent.type,
    },
  });
  const inspection = useVehicleChange({
    // Unwraps the answer, so that the result has the same shape as the entries found by the search
    // below.
    send: async (report: Parameters<typeof createInspection>[0]) => (await createInspection(report)).inspection,
    ifUnanswered: {
      newIn: async () => (await listInspections(latest)).inspections,
      // Both the kind of inspection and its result must agree, since the same kind can be done
      // again with another result.
      isIt: ({ inspectionType, result }, sent) => inspectionType === sent.inspectionType && result === sent.result,
    },
  });
  const document = useVehicleChange({
    send: createVehicleDocument,
    ifUnanswered: {
      newIn: async () => (await listVehicleDocuments(latest)).documents,
      // The document type alone decides the match among the entries that the hook offers.
      isIt: ({ documentType }, sent) => documentType === sent.documentType,
    },
  });
  // The form stays open with what was entered when it could not be saved.
  const outcome = { onSuccess: close, onError: () => toast.error(t("failed")) };

  // A plain function that is called, not a component. Used as a component it would be a new type
  // on every render, and React would drop the dialog and what was typed into its form. The pending
  // flag tells the dialog that a save is under way.
  const section = (id: Section, cards: ReactNode[], form: ReactNode, isPending: boolean) => (
    <section ref={nextFocusRef} className="flex flex-col gap-3 border-trovela-creme border-t px-6 py-5">
      <header className="flex items-center justify-between gap-2">
        <span className="flex items-center gap-1">
          <h3 className="font-semibold text-caps text-trovela-grey uppercase">{t(`${id}.title`)}</h3>
          <InfoPopover label={`${t("help")}: ${t(`${id}.title`)}`} title={t(`${id}.title`)}>
            {t(`${id}.help`)}
          </InfoPopover>
        </span>
        <CareButton variant="outline" onClick={() => setOpen(id)}>
          <Plus aria-hidden="true" />
          {t(`${id}.add`)}
        </CareButton>
      </header>
      {cards.length > 0 ? cards : <p className="text-sm text-trovela-grey">{t(`${id}.empty`)}</p>}
      <EditorDialog open={open === id} onClose={close} isSaving={isPending} className="max-w-xl">
        <DialogTitle>{t(`${id}.add`)}</DialogTitle>
        {form}
      </EditorDialog>
    </section>
  );

  // Damages are left out completely without their module, while documents and inspections are
  // always there. The user's id is placed before the form's fields, so a form that names a person
  // itself would take precedence.
  return (
    <>
      {hasDamages &&
        section(
          "damage",
          operations.damageCases.map((damageCase) => (
            <DamageCaseCard
              key={damageCase.id}
              damageCase={damageCase}
              editable
              userId={userId}
              remoteFilesSupported={remoteFilesSupported}
            />
          )),
          <DamageReportForm
            isPending={damage.isPending}
            onSubmit={(report) => damage.mutate({ ...vehicle, ...report }, outcome)}
          />,
          damage.isPending,
        )}
      {section(
        "documents",
        operations.documents.map((entry) => (
          <DocumentCard key={entry.id} document={entry} editable remoteFilesSupported={remoteFilesSupported} />
        )),
        <DocumentForm
          isPending={document.isPending}
          upload={(file) => uploadVehiclePhoto({ organizationId, vehicleId: fleetVehicleId, file })}
          onSubmit={(paper) => document.mutate({ ...vehicle, createdByUserId: userId, ...paper }, outcome)}
        />,
        document.isPending,
      )}
      {section(
        "inspections",
        operations.inspections.map((entry) => <InspectionCard key={entry.id} inspection={entry} />),
        <InspectionForm
          isPending={inspection.isPending}
          onSubmit={(report) =>
            inspection.mutate({ ...vehicle, performedByUserId: userId, signedByUserId: userId, ...report }, outcome)
          }
        />,
        inspection.isPending,
      )}
    </>
  );
}
