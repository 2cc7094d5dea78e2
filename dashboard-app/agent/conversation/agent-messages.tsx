/*
 * Draws a single message, either the user's with its attachments and editor or the agent's with
 * its actions and feedback. Both take wording from the conversation context, and the user's
 * message takes its file actions from there too, whereas editing and regenerating arrive as props
 * from the message list. Which actions appear depends on those props: a missing handler or turn
 * means no button. Rows of actions on older messages share one style that keeps them hidden until
 * they are needed.
 */
import { Check, Copy, Pencil, RotateCcw } from "lucide-react";
import { type ReactNode, useState } from "react";
import { getOptionalDashboardPlatform } from "#app/runtime";
import { cn } from "#ui/foundation";
import { AgentFeedback } from "../composer/agent-feedback";
import { AgentIconAction } from "../composer/agent-icon-action";
import { AgentMessageEditor } from "../composer/agent-message-editor";
import type { useAgentMessageFeedback } from "../composer/use-agent-message-feedback";
import { AgentFileChip } from "../files/agent-file-chip";
import { readAgentAttachment } from "../files/agent-files";
import { useAgentConversation } from "../sessions/agent-conversation";
import { type AgentMessage, messageText } from "../turns/agent-message";
import { AgentAssistantParts } from "./agent-assistant-parts";
import type { EditableTurn } from "./editable-turn";

/** Actions of older messages show when somebody points at them or comes by keyboard. */
const quietRow = cn(
  // They take none of the space between the messages.
  "-mb-6 opacity-0 transition-opacity focus-within:opacity-100 group-hover:opacity-100 has-[[aria-expanded=true]]:opacity-100",
  "[@media(hover:none)]:opacity-100",
);

/**
 * Milliseconds for which the copy button shows its check mark and changed label before going back.
 */
const COPIED_MS = 2000;

function CopyAction({ message }: { message: AgentMessage }) {
  const { say } = useAgentConversation();
  const [isCopied, setCopied] = useState(false);
  const copy = async () => {
    try {
      await getOptionalDashboardPlatform()?.clipboard.writeText(messageText(message));
      setCopied(true);
      setTimeout(() => setCopied(false), COPIED_MS);
    } catch {
      // Nothing was copied, and the button does not say so.
    }
  };
  const label = say({ key: isCopied ? "actions.copied" : "actions.copy" });
  return <AgentIconAction icon={isCopied ? Check : Copy} label={label} onClick={copy} />;
}

type AgentUserMessageProps = {
  message: AgentMessage;
  /** This message, where it can be rewritten now. */
  editable: EditableTurn | undefined;
  /**
   * Has an effect only together with `editable`. While it is true the action row is hidden, even
   * if there is no turn to edit.
   */
  isEditing: boolean;
  busy: boolean;
  onEdit: () => void;
  onSubmit: (text: string) => void;
  onCancel: () => void;
};

export function AgentUserMessage(props: AgentUserMessageProps) {
  const { message, editable, isEditing, busy, onEdit, onSubmit, onCancel } = props;
  const { say, files } = useAgentConversation();
  // A message of files alone has nothing to copy, but its row still appears when it can be edited.
  const hasText = messageText(message) !== "";
  return (
    <div className="group flex flex-col items-end gap-1.5">
      {message.parts.map((part, at) => {
        // The parts are gone through twice, first for files and then for text, so attachments
        // stand above the text whatever their order in the message. A part that is no attachment
        // is skipped here.
        const file = readAgentAttachment(part);
        if (!file) return null;
        // `fileId` may be undefined, and so may `openFileId` when no file is open. The selection
        // below checks for that first, or each file without an id would look selected.
        const { fileId, mediaType, sizeBytes } = file;
        // An empty name falls back as well, so the chip and its button labels have something to
        // show.
        const filename = file.filename || say({ key: "attachments.unnamed" });
        // Only a file with an id can be downloaded or opened. Otherwise `stored` is undefined and
        // the chip gets neither handler, even where the context offers both.
        const stored = fileId ? { ...file, fileId, filename } : undefined;
        return (
          <AgentFileChip
            // biome-ignore lint/suspicious/noArrayIndexKey: a file is its place in the message.
            key={at}
            align="end"
            filename={filename}
            mediaType={mediaType}
            sizeBytes={sizeBytes}
            onDownload={stored && files.download && (() => files.download?.(stored))}
            downloadLabel={say({ key: "files.download", params: { filename } })}
            onOpen={stored && files.open && (() => files.open?.(stored))}
            openLabel={say({ key: "viewer.open", params: { filename } })}
            selected={fileId !== undefined && files.openFileId === fileId}
            unsavedLabel={fileId && files.unsavedFileIds.includes(fileId) ? say({ key: "files.unsaved" }) : undefined}
          />
        );
      })}
      {isEditing && editable ? (
        <AgentMessageEditor
          initialText={editable.text}
          busy={busy}
          canSendEmpty={editable.files.length > 0}
          labels={{
            label: say({ key: "actions.editLabel" }),
            cancel: say({ key: "actions.cancelEdit" }),
            send: say({ key: "send" }),
          }}
          onSubmit={onSubmit}
          onCancel={onCancel}
        />
      ) : (
        message.parts.map(
          (part, at) =>
            part.type === "text" &&
            part.text && (
              <p
                // biome-ignore lint/suspicious/noArrayIndexKey: a text is its place in the message.
                key={at}
                className="wrap-anywhere max-w-[85%] whitespace-pre-wrap rounded-2xl rounded-ee-md bg-trovela-creme px-3.5 py-2 leading-relaxed"
              >
                {part.text}
              </p>
            ),
        )
      )}
      {!isEditing && (hasText || editable) && (
        <div className={cn("flex", !editable && quietRow)}>
          {hasText && <CopyAction message={message} />}
          {editable && <AgentIconAction icon={Pencil} label={say({ key: "actions.edit" })} onClick={onEdit} />}
        </div>
      )}
    </div>
  );
}

type AgentAssistantMessageProps = {
  message: AgentMessage;
  isLatest: boolean;
  /**
   * While true, the steps stay unfolded and neither actions nor feedback are drawn, so an
   * unfinished answer cannot be copied or rated.
   */
  isInProgress: boolean;
  inFlight: boolean;
  /** Missing where the answer cannot be asked for again. */
  onRegenerate?: (() => void) | undefined;
  /**
   * Undefined where ratings cannot be kept, as the list does for a session that is not persisted.
   * The actions then stand in a plain row.
   */
  feedback: ReturnType<typeof useAgentMessageFeedback> | undefined;
};

export function AgentAssistantMessage(props: AgentAssistantMessageProps) {
  const { message, isLatest, isInProgress, inFlight, onRegenerate, feedback } = props;
  const { say } = useAgentConversation();
  // The latest answer keeps its actions in view, and older ones show them on hover or focus.
  const row = isLatest ? undefined : quietRow;
  // Built once, since the feedback control and the plain row both place the same buttons. An
  // answer without text has no copy button.
  const actions: ReactNode = (
    <>
      {messageText(message) && <CopyAction message={message} />}
      {onRegenerate && (
        <AgentIconAction icon={RotateCcw} label={say({ key: "actions.regenerate" })} onClick={onRegenerate} />
      )}
    </>
  );
  return (
    <div className="group flex flex-col gap-3">
      <AgentAssistantParts message={message} foldSteps={!isInProgress} inFlight={inFlight} isLatest={isLatest} />
      {!isInProgress &&
        (feedback ? (
          <AgentFeedback
            value={feedback.feedback[message.id]}
            onChange={(value) => feedback.setFeedback(message.id, value)}
            failed={feedback.failedMessageId === message.id}
            actions={actions}
            rowClassName={row}
          />
        ) : (
          <div className={cn("flex", row)}>{actions}</div>
        ))}
    </div>
  );
}
