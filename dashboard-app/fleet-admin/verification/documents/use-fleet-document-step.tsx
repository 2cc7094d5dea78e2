/*
 * Builds one step of the application as data: title, hint, body and up to two buttons, which the
 * caller lays out. The loaded case gives the state of the paper, and that state together with the
 * local wish to replace it decides `editing`, which switches body and buttons between the upload
 * form and a plain continue. A picked file is checked, then read for its last day, and leaves
 * through `send`, which empties the form before it tells the caller. Until then file, day and
 * problems live only in local state.
 */
import { useState } from "react";
import {
  type DocumentPageId,
  documentPageDefinition,
  documentPageState,
  previewShowsPerson,
  type RegistrationDocumentType,
  sampleDocumentPreview,
  toVerificationDocumentKind,
  useFleetLegalForm,
  validityDateRange,
} from "#app/fleet-admin/company";
import { useDateFormats } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { DocumentReadingNotice, documentReadingPrefill, useDocumentReadingOnPick } from "#app/verification/identity";
import {
  checkVerificationFile,
  focusFirstInvalidField,
  ReadinessFieldError,
  type ReadinessFormAction,
  ReadinessPendingStatus,
  useActiveFleetOrganizationId,
  useFleetVerificationCase,
} from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { FileDropZone, SelectField } from "#ui/fields";
import { Button, cn } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { DocumentDeclineNote } from "./document-decline-note";
import { DocumentExampleFigure } from "./document-example-figure";
import { useDocumentStatusLabel } from "./use-document-status-label";
import { useVerificationDocumentUpload } from "./use-verification-document-upload";
import { ValidUntilField } from "./valid-until-field";

/**
 * Given to the drop zone as a filter; `choose` still checks each picked file itself.
 */
const ACCEPT = "application/pdf,image/jpeg,image/png";

type FleetDocumentStepInput = {
  step: DocumentPageId;
  /** Somebody has come to hand in a newer paper: the form is open at once. */
  isForNewVersion?: boolean | undefined;
  /**
   * Runs on the continue button, which is the primary action only while the form is closed.
   */
  onDone: () => void;
  onClose?: () => void;
  /**
   * Runs once the upload was taken and the form is empty again, not after a failed upload.
   */
  onUploaded: () => void;
};

/** One paper of a fleet's application: what it must show, how far it is, and a form to hand it in. */
export function useFleetDocumentStep({ step, isForNewVersion = false, onDone, onUploaded }: FleetDocumentStepInput) {
  const t = useTranslations("fleetChecks.documents");
  const tCase = useTranslations("documentCase");
  const tReadiness = useTranslations("fleetMarketplaceReadiness");
  const tCommon = useTranslations("common");
  const utcDates = useDateFormats("UTC");
  const statusLabel = useDocumentStatusLabel();
  const { expectedLegalForm, heavyVehicles, pending: isFormPending } = useFleetLegalForm();
  const verification = useFleetVerificationCase({ enabled: true });
  const { supported, upload, uploadingType } = useVerificationDocumentUpload();
  const reading = useDocumentReadingOnPick(useActiveFleetOrganizationId());

  // Derived on each render, because the legal form and the heavy vehicles can arrive after the
  // first one and may change which papers the step takes.
  const page = documentPageDefinition(step, expectedLegalForm, heavyVehicles);
  // While the case is loading the list is empty, so this state says nothing about the real papers
  // yet; `isLoaded` keeps the form shut until it does.
  const line = documentPageState(page, verification.data?.documents ?? []);
  const [chosenType, setChosenType] = useState<RegistrationDocumentType>();
  const [usualType = "gewerbeanmeldung"] = page.documentTypes;
  // An earlier choice counts only while the page still lists it. If the second of two types was
  // chosen and the page then lists just the first, the first applies.
  const documentType = chosenType && page.documentTypes.includes(chosenType) ? chosenType : usualType;
  // Null for a paper without an end: the day is then neither asked for, nor prefilled, nor sent.
  const range = validityDateRange(documentType);

  // The prop counts only for the first render; changing it later neither opens nor closes the
  // form.
  const [isReplacing, setReplacing] = useState(isForNewVersion);
  const [file, setFile] = useState<File | null>(null);
  const [validUntil, setValidUntil] = useState("");
  const [problem, setProblem] = useState<"type" | "size" | "missing" | null>(null);
  // Set by a try to hand in without a day. The field shows it only while the day is still empty,
  // so filling the day removes the message without a reset here.
  const [isDateMissing, setDateMissing] = useState(false);

  const hasPaper = line.state !== "missing";
  // States in which the form opens without a press on replace, unless `line.done` says that the
  // step is settled anyway.
  const needsNewPaper = ["declined", "expired", "scan_failed", "renewal_declined"].includes(line.state);
  const isLoaded = verification.data !== undefined;
  // An `expired` line that is not done opens the form at once; a `valid` one opens it only through
  // `isReplacing`. Without upload support or before the case has loaded it stays shut in either
  // case.
  const editing = supported && isLoaded && (isReplacing || !hasPaper || (needsNewPaper && !line.done));
  const uploading = uploadingType !== null;
  const isAccepted = line.current?.reviewStatus === "accepted";

  // Null takes the file away and clears its problem too. A file that fails the check is not kept,
  // so `file` is either null or has passed, and `send` need not check again. The earlier reading
  // is cleared before either way out, so that it does not outlast its file.
  function choose(next: File | null) {
    const found = next && checkVerificationFile(next);
    setProblem(found);
    setFile(found ? null : next);
    reading.clear();
    if (!next || found) return;
    const kind = toVerificationDocumentKind(documentType);
    reading.read({
      file: next,
      kind,
      typed: { validUntil },
      onResult: (result) => {
        const read = documentReadingPrefill(kind, result.reading).validUntil;
        // A day that was read is used only within the range that the field itself allows. Days
        // compare correctly as text because year, month and day stand in that order: "2025-09-30"
        // sorts before "2025-10-01".
        if (!range || !read || read < range.min || read > range.max) return;
        // The reading comes in later, so this looks at the field as it is by then: a day typed in
        // the meantime wins.
        setValidUntil((typed) => typed || read);
        if (!validUntil) reading.markPrefilled();
      },
    });
  }
  // Goes through `choose(null)` because that also drops the problem and the reading. The chosen
  // type is kept. The form closes only if nothing else holds it open: with a missing or declined
  // paper it stays, but empty.
  function stopEditing() {
    setReplacing(false);
    choose(null);
    setValidUntil("");
    setDateMissing(false);
  }
  // Finds both gaps before it stops, so that a missing file and a missing day are shown in one go.
  async function send() {
    const lacksDate = range !== null && !validUntil;
    // A `type` or `size` problem explains why no file is held, so it stays; "missing" is set only
    // where no problem is known.
    if (!file) setProblem((found) => found ?? "missing");
    setDateMissing(lacksDate);
    if (!file || lacksDate) {
      // These names have to match the `data-field` attributes in the form below.
      focusFirstInvalidField(new Set([...(file ? [] : ["file"]), ...(lacksDate ? ["valid_until"] : [])]));
      return;
    }
    // `upload` answers false instead of throwing and shows its own message, so a failure leaves
    // file and day in place for another try. A day left over from another type is not sent with a
    // paper that has no range.
    if (!(await upload(file, documentType, range ? validUntil : null))) return;
    stopEditing();
    onUploaded();
  }

  const isPerson = previewShowsPerson(step, expectedLegalForm);
  // Just these two steps have a hint under `hintsOwner`; the others use the hint of the document
  // type even when `isPerson` is true.
  const ownerHint = step === "liability_insurance" || step === "vehicle_registration" ? step : null;
  const hint = isPerson && ownerHint ? t(`hintsOwner.${ownerHint}`) : t(`hints.${documentType}`);
  const example = sampleDocumentPreview(documentType, expectedLegalForm);
  // A letter is tall: beside the form it leaves the button in view.
  const isLetter = example?.format === "letter";
  const problemTexts = { type: tCase("wrongType"), size: t("fileTooLarge"), missing: t("fileRequired") };
  // Set only while an accepted paper is being replaced, to show how long that one runs.
  const currentDay = isReplacing && isAccepted ? line.current?.validUntil : null;

  function content() {
    // Asked before the test for missing data, since a failed load can leave the data undefined too
    // and would then look like loading without end.
    if (hasFailedToLoad(verification)) {
      return <LoadFailure inline message={tReadiness("review.loadFailed")} onRetry={verification.refetch} />;
    }
    // The legal form also decides the types and the example, so the form waits for it rather than
    // changing under the reader.
    if (!verification.data || isFormPending) return <ReadinessPendingStatus label={tCommon("loading")} />;
    return (
      <div className="@container flex flex-col gap-5">
        {hasPaper && (
          <section className="flex flex-col gap-1 rounded-xl border border-trovela-creme-dark bg-white p-4 text-sm">
            <p className="font-semibold">{isAccepted ? t("onFile") : line.current?.filename}</p>
            <p className="text-trovela-grey">{statusLabel(line, { optional: !page.required })}</p>
            <DocumentDeclineNote document={line.declined} />
            <DocumentReadingNotice reading={(line.renewal ?? line.current)?.reading} />
          </section>
        )}
        {!supported && <p className="text-sm">{t("webOnly")}</p>}
        {editing && (
          <>
            {currentDay && (
              <p className="text-sm">
                {t("currentValidUntil", {
                  date: utcDates.date(new Date(`${currentDay}T00:00:00Z`)),
                })}
              </p>
            )}
            <div className={cn("flex flex-col gap-5", isLetter && "@xl:flex-row")}>
              <div className="flex min-w-0 flex-1 flex-col gap-5">
                {page.documentTypes.length > 1 && (
                  <SelectField
                    id="verification-document-type"
                    size="sm"
                    label={tCase("documentType")}
                    value={documentType}
                    options={page.documentTypes.map((value) => ({
                      value,
                      label: tReadiness(
                        `registration.documentTypes.${value as "gewerbeanmeldung" | "handelsregisterauszug"}`,
                      ),
                    }))}
                    onValueChange={setChosenType}
                    disabled={uploading}
                  />
                )}
                <div data-field="file" className="flex flex-col gap-2">
                  {file ? (
                    <div className="flex items-center justify-between gap-3 rounded-lg border border-trovela-creme-dark bg-white p-3 text-sm">
                      <span className="min-w-0">
                        <span className="block text-trovela-grey text-xs">{t("selectedFile")}</span>
                        <span className="block truncate font-medium">{file.name}</span>
                      </span>
                      <Button variant="outline" size="chat" disabled={uploading} onClick={() => choose(null)}>
                        {t("removeFile")}
                      </Button>
                    </div>
                  ) : (
                    <FileDropZone accept={ACCEPT} hint={tCase("file")} onFileSelect={choose} />
                  )}
                  {problem && <ReadinessFieldError>{problemTexts[problem]}</ReadinessFieldError>}
                  {file && (
                    <DocumentReadingNotice
                      pending={reading.pending}
                      reading={reading.reading}
                      prefilled={reading.prefilled}
                    />
                  )}
                </div>
                {range && (
                  <div data-field="valid_until" className="max-w-60">
                    <ValidUntilField
                      documentType={documentType}
                      value={validUntil}
                      onChange={setValidUntil}
                      isMissing={isDateMissing && !validUntil}
                      disabled={uploading}
                    />
                  </div>
                )}
              </div>
              {example && (
                <div className={cn(isLetter && "shrink-0 @xl:w-52")}>
                  <DocumentExampleFigure spec={example} caption={t("exampleCaption")} />
                </div>
              )}
            </div>
          </>
        )}
      </div>
    );
  }

  // Disabled during the upload, so a second press cannot send the same file twice.
  const uploadAction: ReadinessFormAction = {
    label: uploading ? tCase("uploading") : tCase("upload"),
    disabled: uploading,
    onClick: () => {
      send();
    },
  };
  // Does not test the paper's state: it waits only for the case and the legal form.
  const doneAction: ReadinessFormAction = {
    label: tReadiness("form.continue"),
    disabled: verification.isPending || isFormPending,
    onClick: onDone,
  };
  // The second button cancels while a paper on file is being replaced and offers replacing while
  // the form is closed over one. A form that opened by itself has no cancel, because `isReplacing`
  // is false and closing would not stick.
  return {
    title: step === "business_registration" ? tReadiness("items.BUSINESS_REGISTRATION_DOCUMENT.title") : t(step),
    hint,
    body: content(),
    primaryAction: editing ? uploadAction : doneAction,
    secondaryAction: editing
      ? isReplacing && hasPaper
        ? { label: t("cancelReplace"), disabled: uploading, onClick: stopEditing }
        : undefined
      : hasPaper && supported
        ? { label: t("replace"), onClick: () => setReplacing(true) }
        : undefined,
    editing,
    /** Something has been chosen that is not handed in yet. */
    isChanged: editing && (file !== null || validUntil !== ""),
    uploading,
  };
}
