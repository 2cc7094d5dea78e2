/*
 * Draws a driver's picture, falling back to his initials, or to an icon when the name is blank,
 * and lays a dot over the corner if a presence is given. One size key selects both the pixels to
 * request and the classes for box, icon and dot.
 */
import { UserRound } from "lucide-react";
import type { DriverPresence } from "#app/fleet/driver-presence";
import { resolveAvatarImageUrl } from "#app/runtime";
import { cn } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";

/**
 * `pixels` mirrors the avatar's class: `size-8` is 32 pixels at the default scale and `size-6` is
 * 24. Change them together, or the picture is requested in the wrong size.
 */
const sizes = {
  md: { pixels: 32, avatar: "size-8 text-[11px]", icon: "size-4", dot: "size-3" },
  sm: { pixels: 24, avatar: "size-6 text-[10px]", icon: "size-3.5", dot: "size-2.5" },
};

/**
 * The record type demands a color for each presence, so a new one does not compile without its
 * entry.
 */
const dots: Record<DriverPresence, string> = {
  available_now: "bg-green-progress",
  busy: "bg-amber-progress",
  busy_connection_lost: "bg-amber-progress/60",
  reconnecting: "bg-amber-progress/60",
  offline: "bg-trovela-grey-muted",
};

export type DriverAvatarProps = {
  name: string;
  photoUrl?: string | null | undefined;
  /** Shown as a dot. */
  presence?: DriverPresence | undefined;
  /** For places that do not say it in words. */
  presenceLabel?: string | undefined;
  /**
   * Defaults to the name. Pass an empty string where the name stands next to the picture, or
   * screen readers say it twice.
   */
  alt?: string;
  size?: keyof typeof sizes;
  className?: string;
};

/** A driver's picture or initials, with a dot that tells whether he can be reached. */
export function DriverAvatar({
  name,
  photoUrl,
  presence,
  presenceLabel,
  alt = name,
  size = "md",
  className,
}: DriverAvatarProps) {
  const { pixels, avatar, icon, dot } = sizes[size];
  const dotLook =
    presence && cn("absolute -end-0.5 -bottom-0.5 rounded-full border-2 border-white", dot, dots[presence]);
  // Shared by both forms of the dot: with a label it is an image with a spoken name, without one
  // it is hidden from assistive technology.
  const dotData = { "data-presence": presence, "data-testid": "driver-status-dot", className: dotLook };
  return (
    <span className={cn("relative inline-flex shrink-0", className)} title={presenceLabel}>
      <Avatar className={avatar}>
        <AvatarImage src={resolveAvatarImageUrl(photoUrl, pixels) ?? undefined} alt={alt} />
        <AvatarFallback>
          {name.trim() ? initials(name) : <UserRound aria-hidden="true" className={icon} />}
        </AvatarFallback>
      </Avatar>
      {presence &&
        (presenceLabel ? (
          <span {...dotData} role="img" aria-label={presenceLabel} />
        ) : (
          <span {...dotData} aria-hidden="true" />
        ))}
    </span>
  );
}
