import { useQuery } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { useDashboardPlatform } from "../platform/platform-provider";

const MAX_PICTURE_BYTES = 10_485_760;
const STALE_MS = 30 * 60_000;

/**
 * The address under which a page may show a picture of the platform's storage. A desktop page loads none from the network:
 * there the host fetches it, and it is undefined until then and when it cannot be had.
 */
export function useRemotePicture(url: string | null | undefined): string | undefined {
  const { files, surface } = useDashboardPlatform();
  const isFetched = surface === "desktop" && /^https?:/.test(url ?? "");
  const { data: blob } = useQuery({
    // A presigned address changes with every answer; the picture is the one below it.
    queryKey: ["remote-picture", url?.split("?")[0]],
    queryFn: ({ signal }) => files.download({ url: url ?? "", maxBytes: MAX_PICTURE_BYTES, signal }),
    enabled: isFetched,
    staleTime: STALE_MS,
    retry: false,
    meta: { silent: true },
  });
  const objectUrl = useObjectUrl(blob);
  return isFetched ? objectUrl : (url ?? undefined);
}

function useObjectUrl(blob: Blob | undefined): string | undefined {
  const [objectUrl, setObjectUrl] = useState<string>();
  useEffect(() => {
    if (!blob) return;
    const created = URL.createObjectURL(blob);
    setObjectUrl(created);
    return () => {
      URL.revokeObjectURL(created);
      setObjectUrl(undefined);
    };
  }, [blob]);
  return objectUrl;
}
