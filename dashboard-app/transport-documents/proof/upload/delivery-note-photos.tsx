/*
 * Lists the delivery notes of an order and collects photos of the signed page for each. The photos
 * live in the parent, keyed by note id; the button adds to a note's list and the strip removes
 * from it, both by handing back the complete new list for that note. The step's own done mark is
 * decided by the parent, while the mark on a single note depends just on whether it has a photo.
 */
import { Camera, Check, ExternalLink, FileCheck2 } from "lucide-react";
import { openDocumentDownload } from "#app/transport-documents";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import type { ProofOfDeliveryOrderContext } from "../data/upload-links";
import { ProofFileStrip, useFileChooser } from "./proof-files";
import { ProofStep } from "./proof-step";

type DeliveryNote = ProofOfDeliveryOrderContext["deliveryNoteAttachments"][number];

type DeliveryNotePhotosProps = {
  notes: readonly DeliveryNote[];
  /**
   * Keyed by note id. A note without photos may be missing from the record.
   */
  photos: Readonly<Record<string, File[]>>;
  /**
   * Takes the full new list for one note, not only what was added, so the parent must replace the
   * old list instead of appending to it.
   */
  onChange: (noteId: string, photos: File[]) => void;
  isDone: boolean;
  disabled?: boolean | undefined;
};

/** The delivery notes of an order, each with the photo of its signed page. */
export function DeliveryNotePhotos({ notes, photos, onChange, isDone, disabled }: DeliveryNotePhotosProps) {
  const t = useTranslations("orderPodUpload");
  return (
    <ProofStep
      icon={FileCheck2}
      title={t("addSignedDeliveryNote")}
      description={t("linkedDeliveryNoteDescription")}
      isDone={isDone}
    >
      <ol className="flex flex-col gap-2">
        {notes.map((note, position) => {
          // A missing entry is read as an empty list, so the button and the strip below always get
          // an array.
          const taken = photos[note.id] ?? [];
          return (
            <li key={note.id} className="flex flex-col gap-2 rounded-lg border p-3 text-sm">
              <p className="flex justify-between gap-3 text-trovela-grey text-xs">
                {t("deliveryNotePosition", { current: position + 1, total: notes.length })}
                {taken.length > 0 && (
                  <span className="flex items-center gap-1 font-medium text-green-text">
                    <Check aria-hidden="true" className="size-3.5" />
                    {t("deliveryNoteDone")}
                  </span>
                )}
              </p>
              <p className="break-words font-medium">{note.fileName}</p>
              <div className="flex flex-wrap gap-2">
                {note.downloadUrl && (
                  <Button
                    variant="outline"
                    size="chat"
                    onClick={() => openDocumentDownload(note.downloadUrl, note.fileName)}
                  >
                    <ExternalLink aria-hidden="true" />
                    {t("viewDeliveryNotePdf")}
                  </Button>
                )}
                <DeliveryNotePhotoButton
                  label={`${t("signedDeliveryNoteFiles")} ${position + 1}`}
                  files={taken}
                  onChange={(files) => onChange(note.id, files)}
                  disabled={disabled}
                />
              </div>
              <ProofFileStrip files={taken} onChange={(files) => onChange(note.id, files)} disabled={disabled} />
            </li>
          );
        })}
      </ol>
    </ProofStep>
  );
}

type DeliveryNotePhotoButtonProps = {
  /**
   * Carries the position of the note, counted from 1, since the visible text of the button is the
   * same for several notes and would not tell them apart when read aloud.
   */
  label: string;
  files: readonly File[];
  onChange: (files: File[]) => void;
  disabled?: boolean | undefined;
};

function DeliveryNotePhotoButton({ label, files, onChange, disabled }: DeliveryNotePhotoButtonProps) {
  const t = useTranslations("orderPodUpload");
  const chooser = useFileChooser({
    accept: "image/jpeg,image/png,image/webp",
    capture: "environment",
    // Appends to what is there: 2 photos and 1 new one give a list of 3. Replacing them would lose
    // earlier pages.
    onFiles: (chosen) => onChange([...files, ...chosen]),
  });
  // Used as the visible text and as the end of the accessible name, so both change together once
  // there is a photo.
  const text = t(files.length > 0 ? "deliveryNotePhotoAdded" : "captureDeliveryNotePhoto");
  return (
    <>
      <Button variant="outline" size="chat" disabled={disabled} aria-label={`${label}: ${text}`} onClick={chooser.open}>
        {files.length > 0 ? <Check aria-hidden="true" /> : <Camera aria-hidden="true" />}
        {text}
      </Button>
      {chooser.element}
    </>
  );
}
