/*
 * Draws a round badge with a picture if the hook yields one, and otherwise the children, such as
 * an icon or a letter. It is hidden from screen readers, so the name has to stand in text beside
 * it.
 */
import type { ReactNode } from "react";
import { useRemotePicture } from "#app/runtime";
import { cn } from "#ui/foundation";

type InboxAvatarProps = { src?: string | undefined; isOrder?: boolean; className?: string; children: ReactNode };

/** The picture of a person; of everything else a sign of what it is. */
export function InboxAvatar({ src, isOrder = false, className, children }: InboxAvatarProps) {
  // An empty src is treated like a missing one.
  const picture = useRemotePicture(src || undefined);
  return (
    <span
      aria-hidden="true"
      className={cn(
        "flex size-10 shrink-0 items-center justify-center overflow-hidden rounded-full font-semibold text-sm",
        "[&_svg]:size-4.5",
        isOrder ? "bg-trovela-blue text-white" : "bg-trovela-creme text-trovela-navy",
        className,
      )}
    >
      {picture ? <img src={picture} alt="" className="size-full object-cover" /> : children}
    </span>
  );
}
