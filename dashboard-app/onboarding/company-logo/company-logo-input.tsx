/*
 * Takes a picture by click or by drop, has it cut in a dialog whose code is loaded late, uploads
 * the piece and hands its new address to the parent. The parent owns the address and the
 * processing flag, while the component keeps the picked file, a temporary preview and the
 * highlight for dropping. A file goes through pick into picked, which opens the dialog, and the
 * dialog's Blob goes on to upload. As long as the parent gives processing back as true, further
 * picks are turned away.
 */
import { ImagePlus, X } from "lucide-react";
import { type DragEvent, useRef, useState } from "react";
import { refusalText, useDashboardPlatform, useRemotePicture } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner, useLateCode } from "#ui/foundation";
import { DashboardImage, initials } from "#ui/media";
import { toast } from "#ui/toast";
import { LOGO_TYPES, logoFileProblem } from "./logo-file";
import { uploadLogo } from "./upload-logo";

/**
 * Stands outside the component, so that each render passes the same function to useLateCode.
 */
const loadCropDialog = () => import("./logo-crop-dialog");

type CompanyLogoInputProps = {
  /** The address of the logo; empty for none. */
  logo: string;
  /** The company, whose initials stand for a missing logo. */
  name: string;
  /**
   * Must follow what onProcessingChange reports: it blocks further picks and hides the button that
   * clears the logo.
   */
  processing: boolean;
  variant?: "card" | "row";
  disabled?: boolean;
  onLogoChange: (logo: string) => void;
  onProcessingChange: (isProcessing: boolean) => void;
};

/** A company's logo: picked or dropped, cut to a square and uploaded. */
export function CompanyLogoInput({
  logo,
  name,
  processing,
  variant = "card",
  disabled = false,
  onLogoChange,
  onProcessingChange,
}: CompanyLogoInputProps) {
  const t = useTranslations("onboarding.dashboard.organization.logo");
  const { capabilities } = useDashboardPlatform();
  const input = useRef<HTMLInputElement>(null);
  const [picked, setPicked] = useState<File | null>(null);
  const [preview, setPreview] = useState("");
  const [isTarget, setTarget] = useState(false);
  // The second argument turns true once a file is picked; the dialog below waits for both the code
  // and the file.
  const late = useLateCode(loadCropDialog, picked !== null);
  // An address of mere blanks counts as none and becomes null.
  const current = useRemotePicture(logo.trim() || null);
  const isBlocked = disabled || processing || !capabilities.directImageUploads;
  const isCard = variant === "card";
  // The preview goes before the saved logo, so the new piece is seen while it is still being
  // uploaded.
  const shown = preview || current;

  function pick(file: File | undefined): void {
    // The drop handlers sit on the surrounding div, which a disabled button does not silence, so
    // the block is checked here too. A drop without files, such as dragged text, arrives as
    // undefined.
    if (!file || isBlocked) return;
    const problem = logoFileProblem(file);
    if (problem) toast.error(t(`errors.${problem}`));
    else setPicked(file);
  }

  async function upload(image: Blob): Promise<void> {
    // Clearing the picked file closes the dialog before the upload begins, so a failed upload
    // means picking the file again.
    setPicked(null);
    if (isBlocked) return;
    // The cropped piece is a PNG whatever type was picked, and uploadLogo announces the type and
    // size of this file, not of the picked one.
    const file = new File([image], "logo.png", { type: "image/png" });
    const url = URL.createObjectURL(file);
    onProcessingChange(true);
    setPreview(url);
    try {
      // The parent gets the new address before the preview is cleared below. If the upload fails,
      // this call is skipped and the former logo shows again.
      onLogoChange(await uploadLogo(file));
    } catch (error) {
      toast.error(refusalText(error) || t("errors.upload"));
    } finally {
      // Runs after success and failure alike. The object URL is released only here, because the
      // preview needs it until now.
      setPreview("");
      URL.revokeObjectURL(url);
      onProcessingChange(false);
    }
  }

  const drop = {
    onDragOver(event: DragEvent) {
      // Without this the browser would not allow a drop here. It is called for a blocked field as
      // well, where only the highlight stays off.
      event.preventDefault();
      setTarget(!isBlocked);
    },
    onDragLeave: () => setTarget(false),
    onDrop(event: DragEvent) {
      // Keeps the browser from opening the dropped file in place of the page, even when pick then
      // turns it away.
      event.preventDefault();
      setTarget(false);
      // Of several dropped files only the first counts.
      pick(event.dataTransfer.files[0]);
    },
  };
  const size = isCard ? 56 : 48;
  const action = processing ? t("processing") : t(shown ? "change" : "upload");
  const hint = capabilities.directImageUploads ? t(isCard ? "helper" : "formats") : t("webOnly");

  return (
    <div className="flex flex-col gap-1.5">
      <p className="font-medium text-label">{t(isCard ? "label" : "labelOptional")}</p>
      <div
        {...drop}
        className={cn(
          "relative rounded-xl border-2 border-trovela-creme transition-colors",
          isTarget && "border-trovela-navy",
        )}
      >
        <button
          type="button"
          disabled={isBlocked}
          onClick={() => input.current?.click()}
          className={cn(
            "flex w-full items-center gap-4 rounded-xl text-start outline-none enabled:hover:bg-trovela-surface",
            "focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:cursor-not-allowed",
            isCard ? "p-5" : "p-3",
            shown && "pe-14",
          )}
        >
          <span
            style={{ width: size, height: size }}
            className="flex shrink-0 items-center justify-center overflow-hidden rounded-lg bg-trovela-creme font-semibold text-trovela-grey"
          >
            {shown ? (
              <DashboardImage unoptimized src={shown} alt={t("label")} width={size} height={size} />
            ) : (
              initials(name.trim().split(/\s+/).slice(0, 2).join(" ")) || (
                <ImagePlus aria-hidden="true" className="size-5" />
              )
            )}
          </span>
          <span className="flex min-w-0 flex-col text-sm">
            {capabilities.directImageUploads && (
              <span className="flex items-center gap-2 font-semibold">
                {processing && <Spinner className="size-4" />}
                {action}
              </span>
            )}
            <span className="text-trovela-grey">{hint}</span>
          </span>
        </button>
        {shown && !processing && capabilities.directImageUploads && (
          <Button
            type="button"
            variant="ghost"
            size="icon"
            aria-label={t("clear")}
            disabled={disabled}
            onClick={() => {
              onLogoChange("");
              setPreview("");
              if (input.current) input.current.value = "";
            }}
            className="absolute end-2 top-1/2 -translate-y-1/2"
          >
            <X aria-hidden="true" className="size-4" />
          </Button>
        )}
      </div>
      <input
        ref={input}
        type="file"
        hidden
        accept={LOGO_TYPES.join(",")}
        onChange={({ currentTarget }) => {
          // The file has to be read before the value is cleared, since clearing also empties the
          // list of files.
          pick(currentTarget.files?.[0]);
          // Else picking the same file again would change nothing.
          currentTarget.value = "";
        }}
      />
      {late && picked && <late.LogoCropDialog file={picked} onCancel={() => setPicked(null)} onApply={upload} />}
    </div>
  );
}
