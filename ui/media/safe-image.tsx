import { useState } from "react";
import { DashboardImage, type DashboardImageProps } from "./dashboard-image";

export type SafeImageProps = Omit<DashboardImageProps, "src"> & {
  src?: string | null | undefined;
  fallbackSrc?: string | undefined;
  /** A picture that fails to load disappears; otherwise `fallbackSrc` takes its place. */
  hideOnError?: boolean;
};

export function SafeImage({ src, fallbackSrc, hideOnError = true, ...props }: SafeImageProps) {
  // The failure belongs to one source: a new picture gets its own chance.
  const [failedSrc, setFailedSrc] = useState<string>();
  const failed = Boolean(src) && failedSrc === src;
  const current = failed ? fallbackSrc : src;
  if (!current || (failed && hideOnError)) return null;
  return <DashboardImage onError={() => setFailedSrc(src ?? undefined)} {...props} src={current} />;
}
