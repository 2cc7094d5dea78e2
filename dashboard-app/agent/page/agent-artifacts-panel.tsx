/*
 * Lists what a chat has produced or received in three sections by kind, and turns each artifact
 * into a row with one main action. A draft leads to its message; a file opens in the viewer if it
 * is stored and the caller can open files, and otherwise leads to its message too. The panel keeps
 * no state of its own: opening, closing and scrolling are left to the callbacks, while a download
 * is started here.
 */
import { Download, PackagePlus, X } from "lucide-react";
import type { ReactNode } from "react";
import { getOptionalDashboardPlatform } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { toast } from "#ui/toast";
import { AgentFileIcon, useAgentFileMeta } from "../files/agent-file-chip";
import type { AgentOpenFile } from "../files/agent-files";
import { downloadAgentFile } from "../files/agent-thread-files";
import { AgentHeaderButton, agentIconButton } from "../surfaces/agent-header";
import { formatAgentDateTime } from "../tools/agent-phrase";
import type { AgentArtifact } from "../tools/thread-artifacts";

type AgentArtifactsPanelProps = {
  threadId: string;
  artifacts: readonly AgentArtifact[];
  /**
   * Without it, file rows fall back to onShowMessage.
   */
  onOpenFile?: ((file: AgentOpenFile) => void) | undefined;
  onShowMessage: (messageId: string) => void;
  /** Given where the list lies over the chat. */
  onClose?: (() => void) | undefined;
  className?: string;
};

/** The files and drafts of a chat, with the way to where they came up. */
export function AgentArtifactsPanel(props: AgentArtifactsPanelProps) {
  const { threadId, artifacts, onOpenFile, onShowMessage, onClose, className } = props;
  const t = useTranslations("fleetDispatch.aiAgent");
  const locale = useLocale();
  const metaOf = useAgentFileMeta();
  // Without a platform, or where it does not say that it can transfer files this way, the download
  // buttons are left out.
  const canDownload = getOptionalDashboardPlatform()?.capabilities.presignedFileTransfers ?? false;

  const rowOf = (artifact: AgentArtifact): ReactNode => {
    // Drafts are settled here; the code below serves both outputs and files, which carry a file
    // instead of draft fields.
    if (artifact.kind === "draft") {
      const { reference, pickupAddress, dropoffAddress, pickupDate, pickupTime } = artifact.draft.fields;
      // An empty address counts as missing, too, and gets the placeholder text.
      const from = pickupAddress || t("intake.missingPickup");
      const route = `${from} → ${dropoffAddress || t("intake.missingDropoff")}`;
      // The route moves to the second line only when a reference takes the title, so it is not
      // shown twice. With reference `A1` the title is `A1` and the route stands below; without one
      // the route is the title and the date stands alone.
      const meta = [reference && route, formatAgentDateTime(pickupDate, pickupTime, locale)];
      return (
        <Row
          key={artifact.key}
          icon={<PackagePlus aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />}
          title={reference || route}
          meta={joinFacts(meta)}
          label={t("artifacts.show", { name: reference || route })}
          onClick={() => onShowMessage(artifact.messageId)}
        />
      );
    }
    const { fileId, mediaType, sizeBytes } = artifact.file;
    const filename = artifact.file.filename || t("attachments.unnamed");
    // A file without an id can be neither opened nor downloaded. The copy carries the fallback
    // name, so the viewer and the download get the same name as the row shows.
    const stored = fileId ? { ...artifact.file, fileId, filename } : undefined;
    // Undefined unless there is both a stored file and a way to open it. The row's label and its
    // click both depend on this value, so the label says what the click will do.
    const open = stored && onOpenFile && (() => onOpenFile(stored));
    // The failure is handled here because the click handler drops the promise; the user learns of
    // it by a toast.
    const download = () =>
      stored && downloadAgentFile(threadId, stored).catch(() => toast.error(t("files.downloadFailed")));
    return (
      <Row
        key={artifact.key}
        icon={<AgentFileIcon mediaType={mediaType} />}
        title={filename}
        meta={metaOf(mediaType, sizeBytes)}
        label={open ? t("viewer.open", { filename }) : t("artifacts.show", { name: filename })}
        onClick={open ?? (() => onShowMessage(artifact.messageId))}
      >
        {stored && canDownload && (
          <button
            type="button"
            aria-label={t("files.download", { filename })}
            onClick={() => void download()}
            className={agentIconButton}
          >
            <Download aria-hidden="true" className="size-4" />
          </button>
        )}
      </Row>
    );
  };

  // The order here is the order on screen. An artifact whose kind is not in this list would not be
  // drawn. The literal types let `kind` be compared with that of an artifact.
  const sections = [
    { kind: "output", title: t("artifacts.outputs") },
    { kind: "draft", title: t("intake.title") },
    { kind: "file", title: t("artifacts.files") },
  ] as const;
  return (
    <aside aria-label={t("artifacts.title")} className={cn("flex min-h-0 flex-col bg-white", className)}>
      <header className="flex min-h-13 items-center gap-1 border-trovela-creme border-b py-2 ps-4 pe-2">
        <h2 className="min-w-0 flex-1 font-semibold text-sm">{t("artifacts.title")}</h2>
        {onClose && <AgentHeaderButton icon={X} label={t("artifacts.close")} onClick={onClose} />}
      </header>
      <div className="thin-scrollbar flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-2">
        {sections.map(({ kind, title }) => {
          const found = artifacts.filter((artifact) => artifact.kind === kind);
          // A section without entries loses its heading as well. Within a section the artifacts
          // keep the order in which they were given.
          if (found.length === 0) return null;
          return (
            <section key={kind}>
              <h3 className="px-2 pt-1 pb-1.5 font-medium text-trovela-grey text-xs">{title}</h3>
              <ul>{found.map(rowOf)}</ul>
            </section>
          );
        })}
      </div>
    </aside>
  );
}

type RowProps = {
  icon: ReactNode;
  title: string;
  meta: string;
  /**
   * Becomes the accessible name of the button, in place of the title and meta text that it
   * contains.
   */
  label: string;
  onClick: () => void;
  /**
   * Extra controls, set beside the main button.
   */
  children?: ReactNode;
};

/**
 * The children stand outside the button, since a button may not contain another one and a click on
 * them must not trigger the row. The title is repeated as a tooltip because long names are cut
 * off.
 */
const Row = ({ icon, title, meta, label, onClick, children }: RowProps) => (
  <li className="flex items-center rounded-md hover:bg-trovela-surface">
    <button
      type="button"
      aria-label={label}
      onClick={onClick}
      className="flex min-w-0 flex-1 items-center gap-2.5 rounded-md px-2 py-2 text-start text-sm outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
    >
      {icon}
      <span className="min-w-0">
        <span title={title} className="block truncate font-medium">
          {title}
        </span>
        {meta && <span className="block truncate text-trovela-grey text-xs">{meta}</span>}
      </span>
    </button>
    {children}
  </li>
);
