import { useQuery } from "@tanstack/react-query";
import { SendHorizontal } from "lucide-react";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useKeptChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner, Textarea } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { driverOnboardingClient } from "../data/driver-onboarding-client";

const MAX_MESSAGE_LENGTH = 16_384;
const REFETCH_MS = 15_000;

/** What a driver and a fleet write to each other before they work together. */
export const useEngagementMessages = (joinRequestId: string | undefined) =>
  useQuery({
    queryKey: ["driver-engagement-messages", joinRequestId ?? "none"],
    queryFn: ({ signal }) => driverOnboardingClient.getEngagementMessages(signal),
    enabled: joinRequestId !== undefined,
    refetchInterval: REFETCH_MS,
    meta: { silent: true },
  });

type EngagementMessagesProps = {
  joinRequestId: string | undefined;
  thread: ReturnType<typeof useEngagementMessages>;
  isSending: boolean;
  disabled: boolean;
  onSend: (message: string) => Promise<boolean>;
};

export function EngagementMessages({ joinRequestId, thread, isSending, disabled, onSend }: EngagementMessagesProps) {
  const t = useTranslations("driverApplication.messages");
  // It waits here for whoever looks elsewhere; nobody is asked about it.
  const [draft, setDraft] = useKeptChanges(`engagement-message/${joinRequestId}`, "", () => false);
  const text = draft.trim();

  async function send(): Promise<void> {
    if (text && !disabled && (await onSend(text))) setDraft("");
  }

  return (
    <section aria-label={t("title")} className="flex flex-col gap-3 border-trovela-creme border-t pt-6 text-sm">
      <h3 className="font-semibold text-base">{t("title")}</h3>
      {hasFailedToLoad(thread) && <LoadFailure inline message={t("loadFailed")} onRetry={thread.refetch} />}
      <ol className="flex flex-col gap-2 empty:hidden">
        {thread.data?.map(({ id, author, message }) => (
          <li
            key={id}
            className={cn(
              "max-w-[85%] whitespace-pre-line break-words rounded-xl px-3 py-2",
              author === "driver" ? "self-end bg-trovela-creme" : "self-start bg-trovela-surface",
            )}
          >
            <span className="sr-only">{t(`author.${author}`)}: </span>
            {message}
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
          aria-label={t("placeholder")}
          placeholder={t("placeholder")}
          maxLength={MAX_MESSAGE_LENGTH}
          value={draft}
          disabled={isSending}
          onChange={({ target }) => setDraft(target.value)}
          className="min-h-16 min-w-0 flex-1 text-sm"
        />
        <Button type="submit" size="chat" className="h-10" disabled={disabled || !text} aria-label={t("send")}>
          {isSending ? <Spinner /> : <SendHorizontal aria-hidden="true" />}
        </Button>
      </form>
    </section>
  );
}
