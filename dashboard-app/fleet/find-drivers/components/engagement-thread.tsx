import { SendHorizontal } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { JoinRequestMessage } from "#app/fleet/people/join-requests";
import { useKeptChanges } from "#app/runtime/records";
import { Button, cn, Spinner, Textarea } from "#ui/foundation";

type EngagementThreadProps = {
  /** Under this name, a message that was begun waits for whoever looks elsewhere. */
  draftKey: string;
  messages: readonly JoinRequestMessage[] | undefined;
  /** Who reads: his own messages stand at the end of the line. */
  reader: JoinRequestMessage["author"];
  /** Stands above a message: who has written it. */
  renderHead: (message: JoinRequestMessage) => ReactNode;
  texts: { placeholder: string; send: string };
  maxLength: number;
  disabled?: boolean;
  /** Answers whether it was sent. */
  onSend: (message: string) => Promise<boolean>;
};

/** What a fleet and a driver write to each other before they work together. */
export function EngagementThread(props: EngagementThreadProps) {
  const { draftKey, messages, reader, renderHead, texts, maxLength, disabled = false, onSend } = props;
  const [draft, setDraft] = useKeptChanges(draftKey, "", () => false);
  const [sent, setSent] = useState<string | null>(null);
  const text = draft.trim();
  const isSending = sent !== null;

  async function send(): Promise<void> {
    if (!text || disabled || isSending) return;
    // Who looks elsewhere and comes back finds only what has not gone out.
    setDraft("");
    setSent(text);
    if (!(await onSend(text))) setDraft(text);
    setSent(null);
  }

  return (
    <>
      <ol className="flex flex-col gap-2 empty:hidden">
        {messages?.map((message) => (
          <li
            key={message.id}
            className={cn(
              "max-w-[85%] rounded-xl px-3 py-2",
              message.author === reader ? "self-end bg-trovela-creme" : "self-start bg-trovela-surface",
            )}
          >
            {renderHead(message)}
            <p className="whitespace-pre-line break-words">{message.message}</p>
          </li>
        ))}
      </ol>
      <form
        className="flex items-end gap-2"
        onSubmit={(event) => {
          event.preventDefault();
          send();
        }}
      >
        <Textarea
          rows={2}
          aria-label={texts.placeholder}
          placeholder={texts.placeholder}
          maxLength={maxLength}
          value={sent ?? draft}
          disabled={isSending}
          onChange={({ target }) => setDraft(target.value)}
          className="min-h-16 min-w-0 flex-1 text-sm"
        />
        <Button
          type="submit"
          size="chat"
          className="h-10"
          aria-label={texts.send}
          disabled={disabled || isSending || !text}
        >
          {isSending ? <Spinner /> : <SendHorizontal aria-hidden="true" />}
        </Button>
      </form>
    </>
  );
}
