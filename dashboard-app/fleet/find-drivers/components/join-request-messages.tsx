/*
 * Shows the conversation with a driver and lets the fleet write to him. One hook reads the
 * messages and another sends; the thread component draws both the list and the input. Loading,
 * failure and an empty conversation each get a line of their own above the thread.
 */
import { formatLastActivity } from "#app/fleet/people";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useLocale, useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { useJoinRequestMessages, useWriteToDriver } from "../data/use-join-requests";
import { EngagementThread } from "./engagement-thread";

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
  // Both hooks run before the early return, since React needs the same hooks on each render. The
  // flag keeps the query from fetching while there is nothing to read.
  const thread = useJoinRequestMessages(organizationId, requestId, enabled);
  const write = useWriteToDriver(organizationId, requestId);
  // A disabled query without data stays pending, so without this return the spinner would turn for
  // as long as messages are off.
  if (!enabled) return <p className="text-sm text-trovela-grey">{t("messages.disabled")}</p>;

  // The empty note needs a loaded list of length 0; while data is undefined it stays away. onSend
  // turns a rejected send into false instead of letting it throw, so the thread learns the
  // outcome, and the hook's toast tells the user.
  return (
    <div className="flex flex-col gap-3 text-sm">
      {thread.isPending && (
        <p role="status" className="flex items-center gap-2 text-trovela-grey">
          <Spinner />
          {t("messages.loading")}
        </p>
      )}
      {hasFailedToLoad(thread) && <LoadFailure inline message={t("messages.error")} onRetry={thread.refetch} />}
      {thread.data?.length === 0 && <p className="text-trovela-grey">{t("messages.empty")}</p>}
      <EngagementThread
        draftKey={`join-request/${requestId}`}
        messages={thread.data}
        reader="fleet"
        renderHead={({ author, createdAt }) => (
          <p className="text-trovela-grey text-xs">
            {t(`messages.author.${author}`)} · {formatLastActivity(createdAt, locale)}
          </p>
        )}
        texts={{ placeholder: t("messages.placeholder"), send: t("messages.send") }}
        maxLength={MAX_MESSAGE_LENGTH}
        onSend={(text) =>
          write.mutateAsync(text).then(
            () => true,
            () => false,
          )
        }
      />
    </div>
  );
}
