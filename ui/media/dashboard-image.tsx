import type { ComponentPropsWithRef } from "react";
import { useSurface } from "#ui/environment";
import { resolveSafeImageSource } from "./safe-image-source";

export type DashboardImageProps = ComponentPropsWithRef<"img"> & {
  src: string;
  /** Covers its positioned container. */
  fill?: boolean;
  /** Needed at once: loaded first. */
  priority?: boolean;
  /** Without effect, like `unoptimized`: pictures are shown as they are. */
  quality?: number;
  unoptimized?: boolean;
};

/** A picture that comes from data. Nothing is shown when its source may not be loaded here. */
export function DashboardImage({
  src,
  alt = "",
  width,
  height,
  fill = false,
  priority = false,
  loading = priority ? "eager" : "lazy",
  decoding = "async",
  fetchPriority,
  style,
  quality: _quality,
  unoptimized: _unoptimized,
  ...props
}: DashboardImageProps) {
  const source = resolveSafeImageSource(src, useSurface());
  if (source === null) return null;
  return (
    <img
      {...props}
      {...(!fill && { width, height })}
      alt={alt}
      loading={loading}
      decoding={decoding}
      fetchPriority={priority ? "high" : fetchPriority}
      style={
        fill ? { position: "absolute", inset: 0, width: "100%", height: "100%", objectFit: "cover", ...style } : style
      }
      src={source}
    />
  );
}
