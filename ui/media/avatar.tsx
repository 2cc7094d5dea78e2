import { Avatar as HeadlessAvatar } from "@base-ui/react/avatar";
import { useSurface } from "#ui/environment";
import { cn, type HeadlessProps } from "#ui/foundation";
import { resolveSafeImageSource } from "./safe-image-source";

/** A person or a company in a circle; `className` sets another size. */
export function Avatar({ className, ...props }: HeadlessProps<typeof HeadlessAvatar.Root>) {
  return (
    <HeadlessAvatar.Root
      {...props}
      className={cn(
        "relative inline-flex size-8 shrink-0 items-center justify-center overflow-hidden rounded-full",
        "bg-trovela-creme font-semibold text-trovela-navy text-xs",
        className,
      )}
    />
  );
}

export function AvatarImage({ src, className, alt = "", ...props }: HeadlessProps<typeof HeadlessAvatar.Image>) {
  const source = resolveSafeImageSource(src ?? "", useSurface());
  if (source === null) return null;
  return <HeadlessAvatar.Image {...props} src={source} alt={alt} className={cn("size-full object-cover", className)} />;
}

/** Shown until the picture is there, and when there is none; normally `initials(name)`. */
export const AvatarFallback = HeadlessAvatar.Fallback;
