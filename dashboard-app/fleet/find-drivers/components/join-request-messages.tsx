import { RotateCw, SendHorizontal } from "lucide-react";
import { formatLastActivity } from "#app/fleet/people";
import { useKeptChanges } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn, Spinner, Textarea } from "#ui/foundation";
import { useJoinRequestMessages, useWriteToDriver } from "../data/use-join-requests";

const MAX_MESSAGE_LENGTH = 2000;

type JoinRequestMessagesProps = {
  organizationId: string;
  requestId: string;
  /** Before there is an offer, the driver knows nothing of the fleet. */
  enabled: boolean;
};

/** The conversation with a driver who has an offer. */
export function JoinRequestMessages({ organizationId, requestId, enabled }: JoinRequestMessagesProps) {
  const t = useTranslations("fleetDrivers.joinRequests");
  const locale = useLocale();
  const thread = useJoinRequestMessages(organizationId, requestId, enabled);
  const [draft, setDraft] = useKeptChanges(`join-request/${requestId}`, "", () => false);
  const write = useWriteToDriver(organizationId, requestId);
  if (!enabled) return <p className="text-sm text-trovela-grey">{t("messages.disabled")}</p>;

  function send(): void {
    const text = draft.trim();
    if (!text || write.isPending) return;
    // Who closes the drawer and comes back finds only what has not gone out.
    setDraft("");
    write.mutate(text, { onError: () => setDraft(text) });
  }

  return (
    <div className="flex flex-col gap-3 text-sm">
      {thread.isPending && (
        <p role="status" className="flex items-center gap-2 text-trovela-grey">
          <Spinner />
          {t("messages.loading")}
        </p>
      )}
      {thread.isError && !thread.data && (
        <p role="alert" className="flex items-center gap-2 text-destructive">
          {t("messages.error")}
          <Button variant="ghost" size="chat" aria-label={t("refresh")} onClick={() => thread.refetch()}>
            <RotateCw aria-hidden="true" />
          </Button>
        </p>
      )}
      {thread.data?.length === 0 && <p className="text-trovela-grey">{t("messages.empty")}</p>}
      <ol className="flex flex-col gap-2 empty:hidden">
        {thread.data?.map(({ id, author, message, createdAt }) => (
          <li
            key={id}
            className={cn(
              "max-w-[85%] rounded-xl px-3 py-2",
              author === "fleet" ? "self-end bg-trovela-creme" : "self-start bg-trovela-surface",
            )}
          >
            <p className="text-trovela-grey text-xs">
              {t(`messages.author.${author}`)} · {formatLastActivity(createdAt, locale)}
            </p>
            <p className="whitespace-pre-line break-words">{message}</p>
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
          aria-label={t("messages.placeholder")}
          placeholder={t("messages.placeholder")}
          maxLength={MAX_MESSAGE_LENGTH}
          value={write.isPending ? write.variables : draft}
          disabled={write.isPending}
          onChange={({ target }) => setDraft(target.value)}
          className="min-h-16 min-w-0 flex-1 text-sm"
        />
        <Button type="submit" size="chat" className="h-10" disabled={!draft.trim() || write.isPending}>
          {write.isPending ? <Spinner /> : <SendHorizontal aria-hidden="true" />}
          <span className="sr-only">{t("messages.send")}</span>
        </Button>
      </form>
    </div>
  );
}
