import { useQuery } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { readAuthSession } from "#app/runtime";

const CHECK_EVERY_MS = 5000;

/**
 * Looks again and again whether the user's phone has sent a new photo, as long as the window can be seen.
 * `knownUrl` is the photo that was there when the watch began.
 */
export function useProfilePhotoArrival(isActive: boolean, knownUrl: string, onArrived: (url: string) => void): void {
  const { data: url } = useQuery({
    queryKey: ["profile-photo-arrival", knownUrl],
    queryFn: async () => {
      const { data, error } = await readAuthSession();
      if (error) throw error;
      return data?.user.image?.trim() ?? "";
    },
    enabled: isActive,
    initialData: knownUrl,
    staleTime: CHECK_EVERY_MS,
    gcTime: 0,
    refetchInterval: CHECK_EVERY_MS,
    refetchOnWindowFocus: "always",
    retry: false,
    meta: { silent: true },
  });
  const arrive = useEffectEvent(onArrived);
  useEffect(() => {
    if (isActive && url && url !== knownUrl) arrive(url);
  }, [isActive, url, knownUrl]);
}
