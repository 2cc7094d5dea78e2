/*
 * Renders the one drawer or dialog that matches `active`, or nothing. The caller owns that state
 * and hears of changes through `onChange`: null closes, another drawer takes the place of the
 * current one. Steps that report their own end use `settled` to look up the next open thing in
 * `items`, while the others simply close.
 */
import { FleetTaxProfileDrawer } from "#app/billing/tax";
import { FleetBankDetailsDrawer, FleetBusinessProfileDrawer } from "#app/fleet-admin/company/editor";
import { usePeopleStepController } from "#app/fleet-admin/verification";
import { useActiveMemberRoles } from "#app/session";
import { ReadinessFormDrawer, type ReadinessItem, useActiveFleetOrganizationId } from "#app/verification/readiness";
import { type ComplianceDrawer, nextComplianceDrawer } from "../rules/compliance-items";
import { CarrierDocumentsDialog } from "./carrier-documents-dialog";
import { CompanyCheckDrawer } from "./company-check-drawer";
import { DocumentStepDialog } from "./document-step-dialog";
import { VerificationReviewDialog } from "./verification-review-dialog";

type ComplianceDrawersProps = {
  active: ComplianceDrawer | null;
  onChange: (drawer: ComplianceDrawer | null) => void;
  /** With them, the next open thing follows the one that was settled. */
  items?: readonly ReadinessItem[];
};

/** Whatever is open beside a list of what the platform asks for. */
export function ComplianceDrawers({ active, onChange, items = [] }: ComplianceDrawersProps) {
  const organizationId = useActiveFleetOrganizationId() ?? "";
  const isOwner = useActiveMemberRoles().roles.includes("owner");
  const close = () => onChange(null);
  const onOpenChange = (isOpen: boolean) => isOpen || close();
  // Builds a callback that does the lookup when it is called. With BUSINESS_DETAILS and
  // TAX_PROFILE both missing, settling the first opens the tax profile. With no `items` the lookup
  // gives null, which closes.
  const settled = (code: ReadinessItem["code"]) => () => onChange(nextComplianceDrawer(items, code, isOwner));

  switch (active?.kind) {
    case "people":
      return <PeopleDrawer onClose={close} onDone={settled("PEOPLE_VERIFICATION")} />;
    case "bankDetails":
      return <FleetBankDetailsDrawer onOpenChange={onOpenChange} />;
    case "businessProfile":
      // The microtask lets the closing call, which sets null, run first. Otherwise that null would
      // overwrite the next drawer.
      return (
        <FleetBusinessProfileDrawer
          open
          organizationId={organizationId}
          // Its end comes twice: as done, and as closed.
          onOpenChange={onOpenChange}
          onDone={() => queueMicrotask(settled("BUSINESS_DETAILS"))}
        />
      );
    case "companyCheck":
      return <CompanyCheckDrawer onClose={close} />;
    case "registrationDocument": {
      // An upload ends this step just as being done does, so both lead on to the next open thing.
      const done = settled("BUSINESS_REGISTRATION_DOCUMENT");
      return <DocumentStepDialog step="business_registration" onClose={close} onDone={done} onUploaded={done} />;
    }
    case "carrierDocuments":
      return <CarrierDocumentsDialog initialStep={active.step} onClose={close} onDone={settled("CARRIER_DOCUMENTS")} />;
    case "verificationReview":
      return (
        <VerificationReviewDialog
          open
          onOpenChange={onOpenChange}
          onOpenRegistration={() => onChange({ kind: "registrationDocument" })}
        />
      );
    case "taxProfile":
      return <FleetTaxProfileDrawer open onOpenChange={onOpenChange} />;
    default:
      return null;
  }
}

/**
 * A component of its own, so that the controller hook runs only while this drawer is shown and not
 * on each render of the switch.
 */
function PeopleDrawer({ onClose, onDone }: { onClose: () => void; onDone: () => void }) {
  const form = usePeopleStepController();
  return <ReadinessFormDrawer form={form} onClose={onClose} onSaved={onDone} closeBlocked={form.saving} />;
}
