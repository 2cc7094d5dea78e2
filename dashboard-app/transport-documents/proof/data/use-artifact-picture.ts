import { useQuery } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { downloadPresignedFile } from "#app/runtime";

const STALE_MS = 30 * 60_000;

export const plainContentType = (contentType: string): string => contentType.toLowerCase().split(";")[0]?.trim() ?? "";

/** A picture of a proof as an address of this page. The storage's own addresses run out, and pages of the desktop load none. */
export function useArtifactPicture({ downloadUrl, contentType }: { downloadUrl: string; contentType: string }) {
  const type = plainContentType(contentType);
  const { data, isError, refetch } = useQuery({
    // The signature changes with every answer; the picture is the one below it.
    queryKey: ["proof-picture", downloadUrl.split("?")[0]],
    queryFn: ({ signal }) => downloadPresignedFile(downloadUrl, { signal }),
    staleTime: STALE_MS,
    retry: false,
    meta: { silent: true },
  });
  // A fresh address is a new chance.
  const [failedUrl, setFailedUrl] = useState<string>();
  if (isError && failedUrl === undefined) setFailedUrl(downloadUrl);
  if (!isError && failedUrl !== undefined) setFailedUrl(undefined);
  useEffect(() => {
    if (failedUrl !== undefined && failedUrl !== downloadUrl) {
      setFailedUrl(downloadUrl);
      refetch();
    }
  }, [failedUrl, downloadUrl, refetch]);

  const [src, setSrc] = useState<string>();
  useEffect(() => {
    if (!data) return;
    const objectUrl = URL.createObjectURL(type === "image/svg+xml" ? new Blob([data], { type }) : data);
    setSrc(objectUrl);
    return () => {
      URL.revokeObjectURL(objectUrl);
      setSrc(undefined);
    };
  }, [data, type]);
  return { src, hasFailed: isError };
}
