/*
 * Greets the user with typing dots and then a single bot message, with the given children below.
 * The message is made up on the spot and shown through the same list component as real messages,
 * so it has to fill in every field that the list's message type asks for. One timer, started on
 * mount, switches from the dots to the message.
 */
import { type ReactNode, useEffect, useState } from "react";
import { platformDate } from "#app/runtime";
import type { ChatTimelineMessage } from "#app/support-chat/messages";
import { ChatMessageList, useChatMessageLabels } from "#app/support-chat/messages/components";
import { useTranslations } from "#ui/environment";
import { useSupportChatContext } from "../session";
import { TypingDots } from "../thread";

/**
 * How long the dots stay before the greeting, in milliseconds.
 */
const TYPING_MS = 600;

/** The dashboard and company pages speak formally. */
const isFormal = (source: string) => /dashboard|business|fleet/.test(source);

type SupportAiWelcomeProps = { locale: string; message?: string; children?: ReactNode };

/** The assistant says hello before anybody has asked. */
export function SupportAiWelcome({ locale, message, children }: SupportAiWelcomeProps) {
  const t = useTranslations("supportChat");
  const labels = useChatMessageLabels();
  const { config } = useSupportChatContext();
  // `platformDate` is passed uncalled, so it runs on the first render only and the greeting keeps
  // its time through later ones.
  const [createdAt] = useState(platformDate);
  const [isTyping, setTyping] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setTyping(false), TYPING_MS);
    // Stops the timer if the view goes away before the greeting has appeared.
    return () => clearTimeout(timer);
  }, []);
  // `message` replaces the translated greeting even when it is empty, as `??` gives way only to
  // null and undefined. The fixed id suffices because this is the only message in the list.
  const welcome: ChatTimelineMessage = {
    id: "local-ai-welcome",
    actorKey: "local-ai-welcome",
    sequence: 0n,
    version: 0n,
    kind: "text",
    text: message ?? t(isFormal(config.source) ? "aiWelcomeMessageFormal" : "aiWelcomeMessage"),
    contentFormat: "text/plain",
    attachments: [],
    author: t("fallbackAiName"),
    authorKind: "bot",
    avatarUrl: "",
    createdAt,
    isSystem: false,
  };
  // The children stand outside the switch between dots and message, so a composer placed there
  // stays mounted and keeps its state when the greeting appears.
  return (
    <div aria-live="polite" className="flex min-h-0 flex-1 flex-col">
      {isTyping ? (
        <div className="flex flex-1 items-end px-6 pb-4 text-trovela-grey">
          <TypingDots className="rounded-2xl bg-white px-4 py-3.5" />
        </div>
      ) : (
        <ChatMessageList
          messages={[welcome]}
          currentActorKey=""
          locale={locale}
          containerClassName="px-4"
          avatarMode="tail"
          authorPlacement="timestamp"
          labels={{ ...labels, today: t("today"), aiBadge: t("aiBadge") }}
          {...(config.homeIllustrationUrl && { botMascotUrl: config.homeIllustrationUrl })}
          {...(config.brandAvatarUrl && { fallbackAvatarUrl: config.brandAvatarUrl })}
        />
      )}
      {children}
    </div>
  );
}
