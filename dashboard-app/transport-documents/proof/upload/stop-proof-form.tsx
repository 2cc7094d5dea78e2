/*
 * Builds the form for one stop from the policy in the link and the draft, and passes the result on
 * to be sent. The requirements decide which cards appear; together with the progress so far they
 * also give the checklist, which drives the marks, the count on the button and the jump to the
 * first open item. What people enter lives in the draft and changes through keeper.update, not in
 * local state. A press on the button looks at the receipts first, then at open items, and only
 * then reaches sender.submit, which makes checks of its own.
 */
import { CalendarCheck, Camera, FileCheck2, FilePlus2, PackageSearch, ScanBarcode, User } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { StopNoteCard, useStopNote } from "#app/transport-documents/consignment/at-stop";
import { podStopRequirements } from "#app/transport-documents/proof-policy";
import { useTranslations } from "#ui/environment";
import { Checkbox, focusUnread, RadioGroup, RadioOptionCard } from "#ui/fields";
import { Button, cn, Input, Label, Spinner, Textarea } from "#ui/foundation";
import { PackageProofEditor } from "../components/package-proof-editor";
import type { PodDraftKeeper, PodDraftStatus } from "../data/pod-draft-keeper";
import type { PodUploadDraft } from "../data/upload-draft";
import type { ProofOfDeliveryUploadLink } from "../data/upload-links";
import type { ProofOfDeliverySubmission } from "../data/upload-proof";
import { summarizePackageProof } from "../rules/package-proof";
import { type PodChecklistItemId, podStopChecklist } from "../rules/stop-checklist";
import { DeliveryConditionSection } from "./delivery-condition";
import { DeliveryNotePhotos } from "./delivery-note-photos";
import { ProofFilePickerCard } from "./proof-file-picker-card";
import { ProofStep } from "./proof-step";
import { SignaturePad } from "./signature-pad";
import { MINIMUM_AGE, useProofSubmission } from "./use-proof-submission";

export type StopProofFormProps = {
  link: ProofOfDeliveryUploadLink;
  /**
   * Values are read from here and written through keeper. The parent has to render again with the
   * changed draft, or the fields won't show what was typed.
   */
  draft: PodUploadDraft;
  status: PodDraftStatus;
  keeper: PodDraftKeeper;
  /**
   * This and the callbacks below, apart from footer, go unchanged to useProofSubmission; the form
   * itself doesn't call them.
   */
  upload: (submission: ProofOfDeliverySubmission) => Promise<unknown>;
  isProven: () => Promise<boolean>;
  /** A signed-in driver, who also has consignment notes signed. */
  isDriver: boolean;
  onBusyChange?: ((isBusy: boolean) => void) | undefined;
  onCompleted?: (() => Promise<unknown> | unknown) | undefined;
  onSubmitted: () => void;
  /** Puts the button where the surroundings have their main action. */
  footer: (action: ReactNode) => ReactNode;
};

/**
 * Holds a text for the statuses other than idle, for which no line is drawn. A status added to
 * PodDraftStatus needs an entry here too, or the lookup at the end of the form no longer
 * type-checks.
 */
const draftTexts = {
  saving: "draftSaving",
  saved: "draftSaved",
  unavailable: "draftUnavailable",
  filesLost: "draftFilesLost",
} as const;

/** Asks for exactly what the policy wants from this stop. */
export function StopProofForm({ link, draft, status, keeper, isDriver, footer, ...submission }: StopProofFormProps) {
  const t = useTranslations("orderPodUpload");
  // Prefixes the ids of the step wrappers and the receipts block, by which the code finds them in
  // the document to scroll there. An id from useId may hold characters with a meaning in
  // selectors, which is why the query below escapes it.
  const id = useId();
  // Follows the details element, and also has a say in what is sent: optional fields count as
  // offered only while the details are open.
  const [isDetailed, setDetailed] = useState(false);
  // What was still to be done when somebody wanted to send.
  const [missing, setMissing] = useState<PodChecklistItemId>();
  const sender = useProofSubmission({
    link,
    keeper,
    ...submission,
    // The messages stand there once the form has been drawn again.
    onWrongQuantities: () =>
      requestAnimationFrame(() => {
        document.querySelector(`#${CSS.escape(`${id}-receipts`)} [role=alert]`)?.scrollIntoView({ block: "center" });
      }),
  });
  const { update } = keeper;
  const { isBusy: disabled } = sender;
  // Without an order context there is no policy and no shipment, and the notes are an empty list;
  // the code below has to cope with all three.
  const { proofOfDeliveryPolicy: policy, shipment, deliveryNoteAttachments: notes = [] } = link.orderContext ?? {};
  const isPickup = link.checkpoint === "pickup";
  // The third argument is true only if a policy is there and says disabled: false; a missing
  // policy gives false. From here on the form reads required.leftAtDoor instead of the draft's own
  // choice, so the wish of the person counts only as far as podStopRequirements lets it through.
  const required = podStopRequirements(policy, link.checkpoint, policy?.disabled === false, draft.leftAtDoor);

  // Two values on purpose: stopNote decides whether the card is drawn, dueNote whether the note
  // belongs to the checklist. After a failed reading the card is still shown, but no open item
  // comes from it, and submit reports the note as unread.
  const stopNote = useStopNote(link, isDriver);
  // One that can't be read holds nobody up at his stop.
  const dueNote = stopNote?.reading.hasFailed ? undefined : stopNote;

  // An unknown number of labels counts as zero, so then packages.complete alone decides. With 5
  // labels and 4 resolved packages the step stays open, even if those 4 are complete in
  // themselves.
  const expectedPackages = shipment?.packageLabelCount ?? 0;
  const packages = summarizePackageProof(draft.packageEvidence);
  const linked = draft.linkedSignedDeliveryNoteFiles;
  // If the order has delivery notes, each of them needs a photo of its own: three photos for one
  // note and none for a second is not complete. Without such notes, one loose file is enough. The
  // length has to be asked first, because every is true for an empty list.
  const notesComplete =
    notes.length > 0
      ? notes.every((note) => (linked[note.id]?.length ?? 0) > 0)
      : draft.signedDeliveryNoteFiles.length > 0;
  // The state of the draft in the terms of the checklist. cashConfirmed is a constant because this
  // form has no field for it.
  const progress = {
    recipientName: draft.recipientName,
    cashConfirmed: true,
    packagesComplete: packages.complete && packages.resolved >= expectedPackages,
    cargoDescription: draft.cargoDescription,
    ageVerified: draft.ageVerified,
    signatureCaptured: draft.signatureFile !== undefined,
    signedDeliveryNotesComplete: notesComplete,
    photoCount: draft.photos.length,
  };
  // The ids of these items are also the ones given to step, so an item can be found again as an
  // element on the page. The note is passed along as an item of its own, or left out when dueNote
  // is undefined.
  const items = podStopChecklist(
    required,
    false,
    progress,
    dueNote && {
      state: dueNote.isShown ? "shown" : "open",
      checkpoint: dueNote.checkpoint,
      item: { id: "consignment", done: dueNote.isShown },
    },
  );
  // An item that isn't on the list also comes out as not done; isAsked tells the two cases apart.
  const isDone = (item: PodChecklistItemId) => items.some((entry) => entry.id === item && entry.done);
  const isAsked = (item: PodChecklistItemId) => items.some((entry) => entry.id === item);
  // The order of the checklist decides where the jump goes, not the order of the cards on the
  // page.
  const firstOpen = items.find(({ done }) => !done);
  const doneCount = items.filter(({ done }) => done).length;
  // Has to match the places where the name field is drawn below. If somebody types an optional
  // name and closes the details again, the draft keeps it but the submission carries an empty
  // name.
  const offersName = required.signature || required.recipientName || isDetailed;
  // Opening the details counts for pickups alone, since the optional cargo field isn't drawn for
  // other stops.
  const offersCargo = required.cargoDescription || (isDetailed && isPickup);

  // Made once for three possible places: a step of its own, the signature box or the details. Its
  // value is in the draft, so the text stays when a changed choice moves the field.
  const nameField = (
    <Input
      label={t(isPickup ? "senderName" : "recipientName")}
      placeholder={t(isPickup ? "senderNamePlaceholder" : "recipientNamePlaceholder")}
      size="sm"
      disabled={disabled}
      value={draft.recipientName}
      onChange={({ target }) => update({ recipientName: target.value })}
    />
  );
  // A pickup takes precedence over the door in the title, whereas the text below asks only about
  // the door.
  const photoTitle = isPickup ? "addPickupPhotos" : required.leftAtDoor ? "addPlacementPhotos" : "addPhotos";
  const photoText = required.leftAtDoor ? "placementPhotoDescription" : "photoDescription";
  // Gives a card the id by which submit finds it, and a red ring if it held up the last attempt.
  // The ring goes by itself once the item is done, so missing needn't be reset.
  const step = (item: PodChecklistItemId, content: ReactNode) => (
    <div
      key={item}
      id={`${id}-${item}`}
      className={cn("scroll-mt-4", missing === item && !isDone(item) && "rounded-xl ring-2 ring-destructive")}
    >
      {content}
    </div>
  );

  const submit = () => {
    // Comes before the checklist: as long as focusUnread reports something in the receipts, the
    // press ends here. The element is null when the stop shows no receipts.
    if (focusUnread(document.getElementById(`${id}-receipts`))) return;
    // One open item is enough to stop the press. If barcode is done and photos is open, the photos
    // card gets the ring, moves to the middle of the screen and has its first control focused.
    if (firstOpen) {
      setMissing(firstOpen.id);
      const target = document.getElementById(`${id}-${firstOpen.id}`);
      target?.scrollIntoView({ block: "center" });
      target?.querySelector<HTMLElement>("button, input, textarea")?.focus();
      return;
    }
    // Tells the hook which texts were on screen, so leftovers in the draft aren't sent. The name
    // drops out at the door, where its field isn't shown in the details, and the single barcode
    // drops out when packages are recorded one by one instead.
    const offered = {
      recipientName: offersName && !required.leftAtDoor,
      cargoDescription: offersCargo,
      barcode: isDetailed && !required.barcode,
    };
    // True when there is a note whose reading failed and somebody was there to receive the goods.
    // Without a note stopNote is undefined and this is false; with a readable one dueNote is set,
    // and it is false as well.
    const isNoteUnread = stopNote !== undefined && !dueNote && !required.leftAtDoor;
    sender.submit({ draft, offered, isLeftAtDoor: required.leftAtDoor, isNoteUnread });
  };

  // The cards depend on required, which is worked out again on each render. Choosing the door or a
  // person can therefore make cards come and go, while their values remain in the draft. During
  // sending the fields are disabled, and the package editor loses its onChange instead.
  return (
    <>
      <div className="flex flex-col gap-3">
        {required.leftAtDoorPermitted && (
          <RadioGroup
            aria-label={t("deliveryDetails")}
            disabled={disabled}
            value={required.leftAtDoor ? "door" : "person"}
            onValueChange={(value) => update({ leftAtDoor: value === "door" })}
            className="grid-cols-2"
          >
            <RadioOptionCard value="person" label={t("handoffMode")} selected={!required.leftAtDoor} />
            <RadioOptionCard value="door" label={t("leftAtDoor")} selected={required.leftAtDoor} />
          </RadioGroup>
        )}
        {required.barcode &&
          step(
            "barcode",
            <ProofStep icon={ScanBarcode} title={t("scanPackages")} isDone={isDone("barcode")}>
              <PackageProofEditor
                evidence={draft.packageEvidence}
                expectedCount={expectedPackages}
                onChange={disabled ? undefined : (packageEvidence) => update({ packageEvidence })}
              />
            </ProofStep>,
          )}
        {required.cargoDescription &&
          step(
            "cargo",
            <ProofStep icon={PackageSearch} title={t("describeCargo")} isDone={isDone("cargo")}>
              <CargoField draft={draft} keeper={keeper} disabled={disabled} />
            </ProofStep>,
          )}
        {required.ageVerification &&
          step(
            "age",
            <ProofStep
              icon={CalendarCheck}
              title={t("verifyAge")}
              description={t("ageVerificationDescription")}
              isDone={isDone("age")}
            >
              <Label className="flex items-center gap-3 text-sm">
                <Checkbox
                  checked={draft.ageVerified}
                  disabled={disabled}
                  onCheckedChange={(ageVerified) => update({ ageVerified })}
                />
                {t("ageVerificationConfirmation", { age: MINIMUM_AGE })}
              </Label>
              <Input
                label={t("ageVerificationNote")}
                placeholder={t("ageVerificationNotePlaceholder")}
                size="sm"
                disabled={disabled}
                value={draft.ageVerificationNote}
                onChange={({ target }) => update({ ageVerificationNote: target.value })}
              />
            </ProofStep>,
          )}
        {shipment && shipment.lines.length > 0 && !isPickup && (
          <div id={`${id}-receipts`}>
            <DeliveryConditionSection
              lines={shipment.lines}
              receipts={draft.lineReceipts}
              onChange={(lineReceipts) => update({ lineReceipts })}
              showErrors={sender.showLineErrors}
              disabled={disabled}
            />
          </div>
        )}
        {isAsked("recipient") &&
          step(
            "recipient",
            <ProofStep
              icon={User}
              title={t(isPickup ? "addSenderName" : "addRecipientName")}
              isDone={isDone("recipient")}
            >
              {nameField}
            </ProofStep>,
          )}
        {stopNote && !required.leftAtDoor && !required.signature && step("consignment", <StopNoteCard {...stopNote} />)}
        {required.signature &&
          step(
            "signature",
            <div className="flex flex-col gap-3">
              {stopNote && !required.leftAtDoor && <StopNoteCard {...stopNote} />}
              <SignaturePad
                isPickup={isPickup}
                nameField={nameField}
                signature={draft.signatureFile}
                isDone={isDone("signature")}
                onChange={(signatureFile) => update({ signatureFile })}
                disabled={disabled}
              />
            </div>,
          )}
        {required.signedDeliveryNote &&
          step(
            "signedDeliveryNote",
            notes.length > 0 ? (
              <DeliveryNotePhotos
                notes={notes}
                photos={linked}
                isDone={notesComplete}
                onChange={(noteId, files) => update({ linkedSignedDeliveryNoteFiles: { ...linked, [noteId]: files } })}
                disabled={disabled}
              />
            ) : (
              <ProofFilePickerCard
                icon={FileCheck2}
                title={t("signedDeliveryNoteFiles")}
                description={t("signedDeliveryNoteDescription")}
                accept="image/*"
                capture="environment"
                files={draft.signedDeliveryNoteFiles}
                onChange={(signedDeliveryNoteFiles) => update({ signedDeliveryNoteFiles })}
                disabled={disabled}
              />
            ),
          )}
        {required.minimumPhotos > 0 &&
          step(
            "photos",
            <ProofFilePickerCard
              icon={Camera}
              title={t(photoTitle)}
              description={t(photoText, { count: required.minimumPhotos })}
              accept="image/*"
              capture="environment"
              minimum={required.minimumPhotos}
              files={draft.photos}
              onChange={(photos) => update({ photos })}
              disabled={disabled}
            />,
          )}
        {required.minimumPhotos === 0 && !required.signature && (
          <p className="text-sm text-trovela-grey">{t("noFileProofRequired")}</p>
        )}
        <details
          open={isDetailed}
          onToggle={({ currentTarget }) => setDetailed(currentTarget.open)}
          className="rounded-xl border bg-white p-4"
        >
          <summary className="cursor-pointer rounded-sm font-medium text-sm outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue">
            {t("moreDeliveryDetails")}
          </summary>
          <div className="flex flex-col gap-4 pt-4">
            {!required.signature && !required.recipientName && !required.leftAtDoor && nameField}
            {isPickup && !required.cargoDescription && <CargoField draft={draft} keeper={keeper} disabled={disabled} />}
            {!required.barcode && (
              <Input
                label={t("barcodeValue")}
                size="sm"
                disabled={disabled}
                value={draft.barcodeValue}
                onChange={({ target }) => update({ barcodeValue: target.value })}
              />
            )}
            <ProofFilePickerCard
              icon={FilePlus2}
              title={t("otherFiles")}
              description={t("otherFilesDescription")}
              accept="image/*,application/pdf,.pdf"
              files={draft.otherFiles}
              onChange={(otherFiles) => update({ otherFiles })}
              disabled={disabled}
            />
          </div>
        </details>
        {status !== "idle" && (
          <p role="status" className={status === "filesLost" ? "text-amber-text text-sm" : "text-sm text-trovela-grey"}>
            {t(draftTexts[status])}
          </p>
        )}
      </div>
      {footer(
        <div className="flex flex-1 flex-col gap-2">
          {sender.message && (
            <p role="alert" className="text-destructive text-sm">
              {sender.message}
            </p>
          )}
          <Button size="default" className="w-full" disabled={disabled} onClick={submit}>
            {disabled && <Spinner className="size-5" />}
            <span aria-live="polite">
              {disabled
                ? sender.progressText
                : items.length > 0
                  ? t("submitWithProgress", { done: doneCount, total: items.length })
                  : t("submit")}
            </span>
          </Button>
        </div>,
      )}
    </>
  );
}

type CargoFieldProps = Pick<StopProofFormProps, "draft" | "keeper"> & { disabled: boolean };

/**
 * Drawn in the cargo step if the policy asks for the text, otherwise among the details of a
 * pickup. Both places write the same field of the draft, so what was typed doesn't depend on
 * where. The id of its own ties the label to the text area.
 */
function CargoField({ draft, keeper, disabled }: CargoFieldProps) {
  const t = useTranslations("orderPodUpload");
  const id = useId();
  return (
    <div className="flex flex-col gap-1.5">
      <Label htmlFor={id} className="text-sm">
        {t("cargoDescription")}
      </Label>
      <Textarea
        id={id}
        disabled={disabled}
        className="min-h-20 text-sm"
        value={draft.cargoDescription}
        onChange={({ target }) => keeper.update({ cargoDescription: target.value })}
      />
    </div>
  );
}
