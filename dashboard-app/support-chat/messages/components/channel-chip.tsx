/*
 * Draws a small chip for a message's channel, as an icon with its name or as an icon alone that
 * carries the name for screen readers and as a tooltip.
 */
import { Bell, type LucideIcon, Mail, MessageCircle, MessageSquareText, Phone } from "lucide-react";
import { cn } from "#ui/foundation";
import { chatTones } from "./chat-tones";
import type { ChatMessageLabels } from "./message-labels";

const CHANNELS: Record<string, [icon: LucideIcon, label: keyof ChatMessageLabels]> = {
  chat: [MessageCircle, "channelChat"],
  email: [Mail, "channelEmail"],
  sms: [MessageSquareText, "channelSms"],
  push: [Bell, "channelPush"],
  whatsapp: [Phone, "channelWhatsapp"],
};

type ChannelChipProps = { channel: string; mode: "label" | "icon"; labels: ChatMessageLabels };

/** The way a message travelled. */
export function ChannelChip({ channel, mode, labels }: ChannelChipProps) {
  // The own-property check keeps a channel called "constructor" from finding what each object
  // inherits. An unknown channel yields an empty array, hence no icon and no chip.
  const [Icon, key] = (Object.hasOwn(CHANNELS, channel) && CHANNELS[channel]) || [];
  if (!Icon || !key) return null;
  const look = cn("inline-flex items-center gap-1 rounded text-xs", chatTones.mutedSurface, chatTones.muted);
  if (mode === "icon") {
    return (
      <span role="img" aria-label={labels[key]} title={labels[key]} className={cn(look, "size-5 justify-center")}>
        <Icon aria-hidden="true" className="size-3" />
      </span>
    );
  }
  return (
    <span className={cn(look, "px-1.5 py-0.5")}>
      <Icon aria-hidden="true" className="size-3" />
      {labels[key]}
    </span>
  );
}
