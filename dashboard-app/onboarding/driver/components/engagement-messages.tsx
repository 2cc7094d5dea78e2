/*
 * Provides the polling query for a conversation and the section that displays it. The two are
 * separate: a parent calls the hook and passes the result in as `thread`, together with the
 * function that sends. The section shows a retry notice when loading has failed and leaves the
 * message list and the input to the shared thread component.
 */
import { useQuery } from "@tanstack/react-query";
import { EngagementThread } from "#app/fleet/find-drivers/components";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useTranslations } from "#ui/environment";
import { LoadFailure } from "#ui/tables";
import { driverOnboardingClient } from "../data/driver-onboarding-client";

const MAX_MESSAGE_LENGTH = 16_384;
/**
 * In milliseconds, so an enabled thread is fetched again every 15 seconds.
 */
const REFETCH_MS = 15_000;

/** What a driver and a fleet write to each other before they work together. */
export const useEngagementMessages = (joinRequestId: string | undefined) =>
  useQuery({
    queryKey: ["driver-engagement-messages", joinRequestId ?? "none"],
    // The request itself carries no id. The id serves to keep cached threads apart and to hold the
    // query back: while it is undefined, the key ends in "none" and nothing is fetched
    // automatically.
    queryFn: ({ signal }) => driverOnboardingClient.getEngagementMessages(signal),
    enabled: joinRequestId !== undefined,
    refetchInterval: REFETCH_MS,
    meta: { silent: true },
  });

type EngagementMessagesProps = {
  joinRequestId: string | undefined;
  thread: ReturnType<typeof useEngagementMessages>;
  disabled: boolean;
  onSend: (message: string) => Promise<boolean>;
};

/**
 * The thread is rendered even beside the failure notice, so messages that are already loaded stay
 * visible. The draft key contains the request's id, which gives each conversation a key of its
 * own.
 */
export function EngagementMessages({ joinRequestId, thread, disabled, onSend }: EngagementMessagesProps) {
  const t = useTranslations("driverApplication.messages");
  return (
    <section aria-label={t("title")} className="flex flex-col gap-3 border-trovela-creme border-t pt-6 text-sm">
      <h3 className="font-semibold text-base">{t("title")}</h3>
      {hasFailedToLoad(thread) && <LoadFailure inline message={t("loadFailed")} onRetry={thread.refetch} />}
      <EngagementThread
        draftKey={`engagement-message/${joinRequestId}`}
        messages={thread.data}
        reader="driver"
        renderHead={({ author }) => <span className="sr-only">{t(`author.${author}`)}: </span>}
        texts={{ placeholder: t("placeholder"), send: t("send") }}
        maxLength={MAX_MESSAGE_LENGTH}
        disabled={disabled}
        onSend={onSend}
      />
    </section>
  );
}
