import { Download, Eye } from "lucide-react";
import { useDashboardPlatform } from "#app/runtime";
import { isReadableFormat } from "#app/transport-documents";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import type { Rendition, RenditionOpener } from "../data/use-rendition-opener";

type RenditionButtonProps = {
  file: Rendition;
  opener: RenditionOpener;
  /** What the document is: an invoice, a credit note. */
  title: string;
  documentNumber: string;
  /** Names a document that has no number. */
  orderId?: string;
  /** Where a list of versions says the rest, the format is enough. */
  isBrief?: boolean;
};

/** One file of a document: to look at, or to save. */
export function RenditionButton(props: RenditionButtonProps) {
  const { file, opener, title, documentNumber, orderId = "", isBrief = false } = props;
  const t = useTranslations("businessBilling.invoices");
  const tFormats = useTranslations("earningsScreen.supplierArchive.formats");
  const { capabilities } = useDashboardPlatform();
  const { format: name } = file;
  const format = tFormats(name === "zip" || name === "csv" || name === "json" ? "unknown" : name);
  if (!capabilities.presignedFileTransfers || !file.canDownload) {
    const text = file.canDownload ? format : t("preparingFormat", { format });
    return <span className="text-sm text-trovela-grey">{text}</span>;
  }
  const isPreview = isReadableFormat(file.format);
  const isBusy = opener.busyId === file.artifactId;
  const Icon = isPreview ? Eye : Download;
  const label = isBrief ? format : t(isPreview ? "previewFormat" : "downloadFormat", { format });
  return (
    <Button
      variant="outline"
      size="chat"
      aria-label={t("downloadAria", {
        action: t(isPreview ? "preview" : "download"),
        format,
        number: documentNumber || orderId,
      })}
      disabled={opener.busyId !== null}
      onClick={() => opener.open(file, { title, subtitle: documentNumber })}
    >
      {isBusy ? <Spinner className="size-4" /> : <Icon aria-hidden="true" />}
      {isBusy ? t("preparing") : label}
    </Button>
  );
}
