import { Download, Eye } from "lucide-react";
import { useDashboardPlatform } from "#app/runtime";
import { Button, Spinner } from "#ui/foundation";

type RenditionButtonProps = {
  isPreview: boolean;
  canDownload: boolean;
  isBusy: boolean;
  /** Another file is being fetched. */
  disabled: boolean;
  /** What stands there where files cannot be fetched, or not yet. */
  plainLabel: string;
  label: string;
  busyLabel: string;
  ariaLabel: string;
  onOpen: () => void;
};

/** One file of a document: to look at, or to save. */
export function RenditionButton(props: RenditionButtonProps) {
  const { isPreview, canDownload, isBusy, disabled, plainLabel, label, busyLabel, ariaLabel, onOpen } = props;
  const { capabilities } = useDashboardPlatform();
  if (!capabilities.presignedFileTransfers || !canDownload) {
    return <span className="text-sm text-trovela-grey">{plainLabel}</span>;
  }
  const Icon = isPreview ? Eye : Download;
  return (
    <Button variant="outline" size="chat" aria-label={ariaLabel} disabled={disabled} onClick={onOpen}>
      {isBusy ? <Spinner className="size-4" /> : <Icon aria-hidden="true" />}
      {isBusy ? busyLabel : label}
    </Button>
  );
}
