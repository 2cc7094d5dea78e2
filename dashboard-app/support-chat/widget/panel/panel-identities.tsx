/*
 * Draws the picture and name of the other side of a chat, once for support and once for workspace
 * conversations. The support variant chooses among several pictures and falls back to an icon or a
 * letter, while the workspace variant leaves that choice to `ConversationAvatar`.
 */
import { Bot } from "lucide-react";
import { useRemotePicture } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import type { WorkspaceChatIdentity } from "../session";
import type { SupportCounterpart } from "../thread";
import { ConversationAvatar } from "./conversation-rows";

type SupportCounterpartIdentityProps = {
  counterpart: SupportCounterpart;
  mascotUrl?: string | undefined;
  brandAvatarUrl?: string | undefined;
};

/** Whom the user talks to, in the panel's header. */
export function SupportCounterpartIdentity(props: SupportCounterpartIdentityProps) {
  const { counterpart, mascotUrl, brandAvatarUrl } = props;
  const t = useTranslations("supportChat");
  const isBot = counterpart.kind === "bot";
  // Kept apart from `picture` because the image is enlarged and aligned to its top only when a
  // mascot was given.
  const mascot = isBot ? mascotUrl : undefined;
  // `||` also passes over empty strings. A bot without a mascot and with an `avatarUrl` of ""
  // therefore gets the brand picture, and a person never gets the mascot.
  const picture = useRemotePicture(mascot || counterpart.avatarUrl || brandAvatarUrl);
  // A bot goes by the translated name, whatever name its counterpart carries. The first letter of
  // `name` is needed only for others, as a bot without a picture shows an icon.
  const name = isBot ? t("fallbackAiName") : counterpart.name;
  return (
    <span className="flex min-w-0 items-center gap-2.5">
      <span
        aria-hidden="true"
        className="flex size-9 shrink-0 items-center justify-center overflow-hidden rounded-full bg-white/15 font-semibold text-sm"
      >
        {picture ? (
          <img
            src={picture}
            alt=""
            className={cn("size-full object-cover", mascot && "origin-top scale-180 object-top")}
          />
        ) : isBot ? (
          <Bot className="size-5" />
        ) : (
          ([...name][0]?.toUpperCase() ?? "#")
        )}
      </span>
      <span className="flex min-w-0 flex-col text-start">
        <span className="truncate font-semibold text-sm">{name}</span>
        {!isBot && <span className="truncate text-xs opacity-80">{t("threadHeaderTeamSubtitle")}</span>}
      </span>
    </span>
  );
}

export function WorkspaceConversationIdentity({ identity }: { identity: WorkspaceChatIdentity }) {
  return (
    <span className="flex min-w-0 items-center gap-2.5 text-start">
      <span className="text-trovela-navy">
        <ConversationAvatar {...identity} />
      </span>
      <span className="flex min-w-0 flex-col">
        <span className="truncate font-semibold text-sm">{identity.title}</span>
        {identity.subtitle && <span className="truncate text-xs opacity-80">{identity.subtitle}</span>}
      </span>
    </span>
  );
}
