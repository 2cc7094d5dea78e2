/*
 * Loads a fleet's members into a map by user id and reports whether the map for the current fleet
 * is still on its way. A failed load counts as loaded with an empty map, so callers stop waiting
 * and must cope with a missing name.
 */
import { useEffect, useState } from "react";
import { readFleetRoster } from "#app/fleet/drivers";

export type BannerMember = { userId: string; name: string; email: string | null; image: string | null };
export type BannerMemberDirectory = ReadonlyMap<string, BannerMember>;

const NOBODY: BannerMemberDirectory = new Map();

/** The people of a fleet by user id, to name whoever has sent a photo. */
export function useBannerMemberDirectory(organizationId: string | null | undefined) {
  const [loaded, setLoaded] = useState({ organizationId: "", directory: NOBODY });

  useEffect(() => {
    if (!organizationId) return;
    let isWanted = true;
    async function load(id: string): Promise<BannerMemberDirectory> {
      try {
        return new Map((await readFleetRoster(id)).map((member) => [member.userId, member]));
      } catch (error) {
        console.error("Failed to load member directory", error);
        return NOBODY;
      }
    }
    load(organizationId).then((directory) => {
      if (isWanted) setLoaded({ organizationId, directory });
    });
    // Drops the answer for an earlier fleet if it arrives after a switch.
    return () => {
      isWanted = false;
    };
  }, [organizationId]);

  // The stored id tells whose members these are, so the previous fleet's names vanish in the very
  // render that brings a new id.
  const isCurrent = loaded.organizationId === organizationId;
  return { directory: isCurrent ? loaded.directory : NOBODY, isLoading: Boolean(organizationId) && !isCurrent };
}
