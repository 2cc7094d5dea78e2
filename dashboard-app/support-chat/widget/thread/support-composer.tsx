/*
 * Lays out the message field, the attachment menu and the chips for an order or a page that goes
 * along with the message. The draft is not kept here: text, files, contexts and the sending flag
 * come from composer, and what the user does goes back through its functions. Failures share one
 * place below the field's control, as a single text.
 */
import { useEffect, useRef } from "react";
import { chatAttachmentErrorText } from "#app/support-chat/attachments";
import type { ChatAttachmentPolicy } from "#app/support-chat/messages";
import { InboxAttachMenu, InboxComposer } from "#app/support-chat/thread";
import { useTranslations } from "#ui/environment";
import { SupportContextChip } from "./support-context-chip";
import type { SupportComposerState } from "./use-support-composer";

type SupportComposerProps = {
  composer: SupportComposerState;
  /**
   * Gives the menu its accepted file types, and goes into the text of a file error.
   */
  policy: ChatAttachmentPolicy;
  attachmentsEnabled: boolean;
};

/** The field to write to support in, with what goes along. */
export function SupportComposer({ composer, policy, attachmentsEnabled }: SupportComposerProps) {
  const t = useTranslations("supportChat");
  const tWidget = useTranslations("supportWidget");
  const tThread = useTranslations("dashboardInbox.thread");
  const tAttachment = useTranslations("inboxScreen.attachment");
  // InboxAttachMenu fills this, so that the composer's shortcut can open the menu. Before it is
  // mounted the shortcut does nothing.
  const attachMenu = useRef<{ open: () => void }>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  // Whoever opens a conversation wants to write.
  useEffect(() => field.current?.focus(), []);
  // While isSending is true the chips and the menu are disabled, so that what goes along is not
  // changed under a message on its way.
  const { files, orderContext, pageContext, isSending } = composer;
  // A failed send comes before a file error, as there is room for one text. Without either, the
  // empty files.error is passed on and no text is made.
  const problem = composer.hasFailed
    ? t("sendError")
    : files.error && chatAttachmentErrorText(files.error, policy, tAttachment);
  // An order without a label shows the chip's name alone; the label "A1" adds ": A1" to it.
  return (
    <div className="shrink-0 bg-[var(--scw-surface,#fff)]">
      {(orderContext || pageContext) && (
        <div className="flex flex-wrap gap-1.5 px-4 pt-3">
          {orderContext && (
            <SupportContextChip
              context={orderContext}
              label={({ label }) => `${t("orderContextChip")}${label && `: ${label}`}`}
              removeLabel={tWidget("removeContext")}
              disabled={isSending}
              onRemove={composer.dropOrderContext}
            />
          )}
          {pageContext && (
            <SupportContextChip
              context={pageContext}
              label={({ title }) => tWidget("aboutPage", { title })}
              removeLabel={tWidget("removeContext")}
              disabled={isSending}
              onRemove={composer.dropPageContext}
            />
          )}
        </div>
      )}
      {composer.isUnedited && <p className="px-4 pt-3 text-trovela-grey text-xs">{tWidget("editPrepared")}</p>}
      <InboxComposer
        className="px-4 pb-4"
        textareaRef={field}
        value={composer.text}
        onChange={composer.setText}
        onSend={composer.submit}
        onQueueFiles={files.queueFiles}
        onRemoveAttachment={files.remove}
        onRetryAttachment={files.retryItem}
        attachments={files.queue}
        sending={isSending}
        sendError={problem}
        composerLabels={{ placeholder: tThread("sendPlaceholder"), send: tThread("send") }}
        attachmentsEnabled={attachmentsEnabled}
        renderAttachControl={() => (
          <InboxAttachMenu
            ref={attachMenu}
            allowedMimeTypes={policy.allowedMimeTypes}
            disabled={isSending}
            onQueueFiles={files.queueFiles}
          />
        )}
        attachShortcut={() => attachMenu.current?.open()}
      />
    </div>
  );
}
