import { useRef, useState } from "react";
import {
  emptyFacilitySiteForm,
  FacilitySetupError,
  type FacilitySiteSetup,
  facilityLabel,
  facilitySiteFormFromFacility,
  hasFacilitySiteProblem,
  useFacilitySetupMutations,
  useFacilitySiteSetup,
  validateFacilitySiteForm,
} from "#app/orders/facilities";
import { refusalText, useSession } from "#app/runtime";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import type { Facility } from "#sdk/gen/facilities/v1/facilities_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { ConfirmDialog, DialogClose, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { FacilityOperationsForm } from "./facility-operations-form";
import { emptySiteEntry, FacilitySiteEntry, isSiteEntryComplete } from "./facility-site-entry";

type FacilitySiteDialogProps = {
  open: boolean;
  /** Nothing for a new site. */
  facility: Facility | undefined;
  onOpenChange: (open: boolean) => void;
  onArchived: () => void;
};

/** Sets up a loading site, or changes how it works. */
export function FacilitySiteDialog({ open, facility, onOpenChange, onArchived }: FacilitySiteDialogProps) {
  const setup = useFacilitySiteSetup();
  return (
    <EditorDialog open={open} onClose={() => onOpenChange(false)} className="max-w-2xl">
      <SiteSetup
        key={facility?.id ?? "new"}
        setup={setup}
        facility={facility}
        onClose={() => onOpenChange(false)}
        onArchived={onArchived}
      />
    </EditorDialog>
  );
}

type SiteSetupProps = Pick<FacilitySiteDialogProps, "facility" | "onArchived"> & {
  setup: FacilitySiteSetup;
  onClose: () => void;
};

function SiteSetup({ setup, facility, onClose, onArchived }: SiteSetupProps) {
  const t = useTranslations("facilityOperations");
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const [step, setStep] = useState<"site" | "operations">(facility ? "operations" : "site");
  const [entry, setEntry] = useState(emptySiteEntry);
  const [form, setForm] = useState(() => (facility ? facilitySiteFormFromFacility(facility) : emptyFacilitySiteForm()));
  // The version that the fields come from: what a colleague saves meanwhile is not overwritten.
  const edited = useRef(facility);
  const [isSubmitted, setSubmitted] = useState(false);
  const [isRunning, setRunning] = useState(false);
  useUnsavedChanges(useIsChanged({ entry, form }), isRunning);
  const running = useRef(false);
  const problems = validateFacilitySiteForm(form);

  async function saveFacilitySite(): Promise<void> {
    setSubmitted(true);
    if (!facility && !isSiteEntryComplete(entry)) return setStep("site");
    if (hasFacilitySiteProblem(problems) || running.current) return;
    running.current = true;
    setRunning(true);
    try {
      if (edited.current) {
        await setup.update(edited.current, form, (updated) => {
          edited.current = updated;
        });
      } else await setup.create(entry, organizationId, form);
      toast.success(t(facility ? "siteSaved" : "siteCreated"));
      onClose();
    } catch (failure) {
      // Our own errors have no words for people.
      const words = failure instanceof FacilitySetupError ? undefined : refusalText(failure);
      toast.error(words ?? t(facility ? "saveFailed" : "setupFailed"));
    } finally {
      running.current = false;
      setRunning(false);
    }
  }

  return (
    <form
      className="flex min-h-0 flex-col gap-5"
      onSubmit={(event) => {
        event.preventDefault();
        if (step === "operations") saveFacilitySite();
        else if (isSiteEntryComplete(entry)) setStep("operations");
        else setSubmitted(true);
      }}
    >
      <DialogHeader>
        <DialogTitle>{facility ? `${t("editSite")}: ${facilityLabel(facility)}` : t("addSite")}</DialogTitle>
        {!facility && <p className="text-sm text-trovela-grey">{t(`steps.${step}`)}</p>}
      </DialogHeader>
      {step === "site" ? (
        <FacilitySiteEntry
          entry={entry}
          organizationId={organizationId}
          showsProblems={isSubmitted}
          onChange={setEntry}
        />
      ) : (
        <FacilityOperationsForm form={form} problems={isSubmitted ? problems : undefined} onChange={setForm} />
      )}
      <div className="flex flex-wrap items-center gap-2">
        {facility && <ArchiveSite facility={facility} disabled={isRunning} onArchived={onArchived} />}
        <span className="flex-1" />
        {step === "operations" && !facility ? (
          <Button type="button" variant="outline" size="sm" disabled={isRunning} onClick={() => setStep("site")}>
            {t("back")}
          </Button>
        ) : (
          <DialogClose render={<Button variant="outline" size="sm" />}>{t("cancel")}</DialogClose>
        )}
        <Button type="submit" size="sm" disabled={isRunning}>
          {step === "site" ? t("next") : t(facility ? "save" : "createSite")}
        </Button>
      </div>
    </form>
  );
}

type ArchiveSiteProps = { facility: Facility; disabled: boolean; onArchived: () => void };

function ArchiveSite({ facility, disabled, onArchived }: ArchiveSiteProps) {
  const t = useTranslations("facilityOperations");
  const { archiveFacility } = useFacilitySetupMutations();
  const [isAsking, setAsking] = useState(false);
  const archive = () =>
    archiveFacility.mutateAsync({ facilityId: facility.id, expectedVersion: facility.version }).then(
      () => {
        toast.success(t("archived"));
        onArchived();
      },
      () => toast.error(t("archiveFailed")),
    );
  return (
    <>
      <Button
        type="button"
        variant="ghost"
        size="sm"
        className="text-destructive"
        disabled={disabled || archiveFacility.isPending}
        onClick={() => setAsking(true)}
      >
        {t("archive")}
      </Button>
      <ConfirmDialog
        open={isAsking}
        title={t("archiveConfirm")}
        cancelLabel={t("cancel")}
        confirmLabel={t("archive")}
        onConfirm={() => {
          setAsking(false);
          void archive();
        }}
        onClose={() => setAsking(false)}
      />
    </>
  );
}
