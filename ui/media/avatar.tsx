import { type ComponentPropsWithRef, useState } from "react";
import { useSurface } from "#ui/environment";
import { cn } from "#ui/foundation";
import { resolveSafeImageSource } from "./safe-image-source";

/** A person or a company in a circle; `className` sets another size. */
export function Avatar({ className, ...props }: ComponentPropsWithRef<"span">) {
  return (
    <span
      {...props}
      className={cn(
        "relative inline-flex size-8 shrink-0 items-center justify-center overflow-hidden rounded-full",
        "bg-trovela-creme font-semibold text-trovela-navy text-xs",
        className,
      )}
    />
  );
}

/** Comes before the fallback and takes its place once it has loaded. */
export function AvatarImage({ src, className, alt = "", ...props }: ComponentPropsWithRef<"img">) {
  const source = resolveSafeImageSource(src ?? "", useSurface());
  const [loadedSource, setLoadedSource] = useState<string | null>(null);
  if (source === null) return null;
  const isLoaded = loadedSource === source;
  return (
    <img
      {...props}
      src={source}
      alt={alt}
      data-loaded={isLoaded || undefined}
      className={cn("peer size-full object-cover", !isLoaded && "hidden", className)}
      onLoad={() => setLoadedSource(source)}
    />
  );
}

/** Shown until the picture is there, and when there is none; normally `initials(name)`. */
export function AvatarFallback({ className, ...props }: ComponentPropsWithRef<"span">) {
  return <span {...props} className={cn("peer-data-loaded:hidden", className)} />;
}
