import { Paperclip } from "lucide-react";
import { useState } from "react";
import { DocumentPreview, openDocumentDownload } from "#app/transport-documents";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

type RemoteFileLinkProps = {
  url: string;
  title: string;
  /** What the link says, where that is not the title. */
  label?: string;
};

/** Whether the platform's storage has signed the address; the page fetches only such files itself. */
const isSigned = (url: string) => URL.canParse(url) && new URL(url).searchParams.has("X-Amz-Signature");

/** Opens a file of the vehicle: over the page when it lies in the platform's storage, else in the system's browser. */
export function RemoteFileLink({ url, title, label = title }: RemoteFileLinkProps) {
  const t = useTranslations("vehicleDetail.manage");
  const [isOpen, setOpen] = useState(false);
  function open() {
    if (isSigned(url)) {
      setOpen(true);
      return;
    }
    try {
      openDocumentDownload(url, title);
    } catch {
      toast.error(t("openFailed"));
    }
  }
  const document = { title, fileName: title, kind: "image" as const, sourceUrl: url };
  return (
    <>
      <button
        type="button"
        onClick={open}
        className="inline-flex max-w-full items-center gap-1.5 rounded-sm font-semibold text-sm text-trovela-blue outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <Paperclip aria-hidden="true" className="size-4 shrink-0" />
        <span className="truncate">{label}</span>
      </button>
      <DocumentPreview document={isOpen ? document : null} onClose={() => setOpen(false)} />
    </>
  );
}
