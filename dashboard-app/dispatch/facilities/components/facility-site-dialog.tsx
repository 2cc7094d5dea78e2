/*
 * Creates a loading site in two steps, edits an existing one, or archives it. The dialog chooses
 * between two forms by whether it was given a facility. Both check their values on every render
 * but hold the problems back until a submit has been tried, and neither sends anything while
 * problems remain. Success shows a toast and closes the dialog; failure leaves it open with what
 * was entered. Archiving runs beside the edit form, with its own question and its own callback.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { useState } from "react";
import {
  emptyFacilitySiteForm,
  facilityLabel,
  hasFacilitySiteProblem,
  useArchiveFacility,
  useFacilitySiteForm,
  validateFacilitySiteForm,
} from "#app/orders/facilities";
import { refusalText, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import type { Facility } from "#sdk/gen/facilities/v1/facilities_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { ConfirmDialog, DialogClose, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useCreateFacilitySite } from "../data/use-create-facility-site";
import { FacilityOperationsForm } from "./facility-operations-form";
import { emptySiteEntry, FacilitySiteEntry, isSiteEntryComplete } from "./facility-site-entry";

type FacilitySiteDialogProps = {
  open: boolean;
  /** Nothing for a new site. */
  facility: Facility | undefined;
  onOpenChange: (open: boolean) => void;
  /**
   * Called after a successful archive in place of onClose, so the owner has to deal with the
   * dialog and with a site that is now archived.
   */
  onArchived: () => void;
};

/** Sets up a loading site, or changes how it works. */
export function FacilitySiteDialog({ open, facility, onOpenChange, onArchived }: FacilitySiteDialogProps) {
  // Called here and not in NewSite, so anything the hook holds lives as long as this component and
  // not just as long as the form.
  const createSite = useCreateFacilitySite();
  const onClose = () => onOpenChange(false);
  // The key makes React build a fresh form for another facility. Without it, the submitted flag of
  // the first site would carry over to the next.
  return (
    <EditorDialog open={open} onClose={onClose} className="max-w-2xl">
      {facility ? (
        <SiteChanges key={facility.id} facility={facility} onClose={onClose} onArchived={onArchived} />
      ) : (
        <NewSite createSite={createSite} onClose={onClose} />
      )}
    </EditorDialog>
  );
}

type SiteChangesProps = { facility: Facility; onClose: () => void; onArchived: () => void };

/**
 * The hook supplies the values, the way to change them and the save. This component adds when
 * problems are shown and what follows a save.
 */
function SiteChanges({ facility, onClose, onArchived }: SiteChangesProps) {
  const t = useTranslations("facilityOperations");
  const { values, change, save, problem } = useFacilitySiteForm(facility);
  const [isSubmitted, setSubmitted] = useState(false);
  // Worked out anew on each render, so after the first try a message disappears as soon as its
  // field is put right.
  const problems = validateFacilitySiteForm(values);
  return (
    <form
      className="flex min-h-0 flex-col gap-5"
      onSubmit={(event) => {
        // Keeps the browser from sending the form itself and reloading the page.
        event.preventDefault();
        // Set before the check below, as a submit that stops there is just the one that has to
        // bring the problems into view.
        setSubmitted(true);
        if (hasFacilitySiteProblem(problems)) return;
        // Nothing is passed because the save comes from the same hook as the values. If it fails,
        // save.error is shown under the form and the dialog stays open.
        save.mutate(undefined, {
          onSuccess() {
            toast.success(t("siteSaved"));
            onClose();
          },
        });
      }}
    >
      <DialogHeader>
        <DialogTitle>{`${t("editSite")}: ${facilityLabel(facility)}`}</DialogTitle>
      </DialogHeader>
      <FacilityOperationsForm form={values} problems={isSubmitted ? problems : undefined} onChange={change} />
      {save.error && (
        <p role="alert" className="text-destructive text-sm">
          {problem(t("saveFailed"))}
        </p>
      )}
      <div data-page-foot="" className="flex flex-wrap items-center gap-2">
        <ArchiveSite facility={facility} disabled={save.isPending} onArchived={onArchived} />
        <div className="ms-auto flex gap-2">
          <DialogClose render={<Button variant="secondary" size="sm" />}>{t("cancel")}</DialogClose>
          <Button type="submit" size="sm" disabled={save.isPending}>
            {t("save")}
          </Button>
        </div>
      </div>
    </form>
  );
}

type NewSiteProps = { createSite: ReturnType<typeof useCreateFacilitySite>; onClose: () => void };

/**
 * Both steps keep their data here, so going back and forth loses nothing although just one of the
 * two is rendered at a time.
 */
function NewSite({ createSite, onClose }: NewSiteProps) {
  const t = useTranslations("facilityOperations");
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const [step, setStep] = useState<"site" | "operations">("site");
  const [entry, setEntry] = useState(emptySiteEntry);
  const [form, setForm] = useState(emptyFacilitySiteForm);
  const [isSubmitted, setSubmitted] = useState(false);
  const { mutate: create, isPending } = useChange({
    // Sends the entry and the settings together. Nothing is created when moving from the first
    // step to the second.
    send: () => createSite(entry, organizationId, form),
    // It goes on where it stopped.
    ifUnanswered: "again",
    onSuccess() {
      toast.success(t("siteCreated"));
      onClose();
    },
    onError(failure) {
      // Prefers the text that belongs to the refusal and falls back to a general message when
      // there is none.
      toast.error(refusalText(failure) ?? t("setupFailed"));
    },
  });
  // Watches both steps as one record, so a change on the step that is out of view still counts as
  // unsaved.
  useUnsavedChanges(useIsChanged({ entry, form }), isPending);
  const problems = validateFacilitySiteForm(form);

  // Serves the one submit button of both steps. An incomplete place leads to the site step with
  // its problems shown. A complete one moves from site to operations, and a further submit there
  // creates the site if its settings have no problem.
  function submit(): void {
    // Tested before the step, so a site cannot be created from the second step without a complete
    // place.
    if (!isSiteEntryComplete(entry)) {
      setSubmitted(true);
      setStep("site");
    } else if (step === "site") {
      setStep("operations");
    } else {
      setSubmitted(true);
      if (!hasFacilitySiteProblem(problems)) create();
    }
  }

  return (
    <form
      className="flex min-h-0 flex-col gap-5"
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      <DialogHeader>
        <DialogTitle>{t("addSite")}</DialogTitle>
        <p className="text-sm text-trovela-grey">{t(`steps.${step}`)}</p>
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
      <div data-page-foot="" className="flex flex-wrap items-center justify-end gap-2">
        {step === "operations" ? (
          <Button type="button" variant="outline" size="sm" disabled={isPending} onClick={() => setStep("site")}>
            {t("back")}
          </Button>
        ) : (
          <DialogClose render={<Button variant="secondary" size="sm" />}>{t("cancel")}</DialogClose>
        )}
        <Button type="submit" size="sm" disabled={isPending}>
          {t(step === "site" ? "next" : "createSite")}
        </Button>
      </div>
    </form>
  );
}

type ArchiveSiteProps = { facility: Facility; disabled: boolean; onArchived: () => void };

/**
 * Asks before it archives. The button is off while the form is saving, so the two requests are not
 * started over one another, and also while an archive is under way.
 */
function ArchiveSite({ facility, disabled, onArchived }: ArchiveSiteProps) {
  const t = useTranslations("facilityOperations");
  const archive = useArchiveFacility();
  const [isAsking, setAsking] = useState(false);
  return (
    <>
      <Button
        type="button"
        variant="ghost"
        size="sm"
        className="text-destructive"
        disabled={disabled || archive.isPending}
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
          // Closes the question before the request is sent. The outcome is told by a toast, and
          // the disabled button prevents a second request in the meantime.
          setAsking(false);
          archive.mutate(facility, {
            onSuccess() {
              toast.success(t("archived"));
              onArchived();
            },
            onError(error) {
              // A failed precondition gets its own message. ConnectError.from accepts whatever was
              // thrown, so the code can be read without first testing the type, and other errors
              // end in the general text.
              const isBusy = ConnectError.from(error).code === Code.FailedPrecondition;
              toast.error(t(isBusy ? "archiveBusy" : "archiveFailed"));
            },
          });
        }}
        onClose={() => setAsking(false)}
      />
    </>
  );
}
