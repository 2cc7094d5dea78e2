import { useEffect, useState } from "react";
import { authClient } from "#app/runtime";

const MAX_MEMBERS = 200;

export type BannerMember = { userId: string; name: string; email: string; image: string | null };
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
        const { data, error } = await authClient.organization.listMembers({
          query: { organizationId: id, limit: MAX_MEMBERS },
        });
        if (error) throw error;
        const members = data.members.filter(({ userId }) => userId);
        return new Map(
          members.map(({ userId, user }) => {
            const member = { userId, name: user?.name ?? "", email: user?.email ?? "", image: user?.image ?? null };
            return [userId, member] as const;
          }),
        );
      } catch (error) {
        console.error("Failed to load member directory", error);
        return NOBODY;
      }
    }
    load(organizationId).then((directory) => {
      if (isWanted) setLoaded({ organizationId, directory });
    });
    return () => {
      isWanted = false;
    };
  }, [organizationId]);

  const isCurrent = loaded.organizationId === organizationId;
  return { directory: isCurrent ? loaded.directory : NOBODY, isLoading: Boolean(organizationId) && !isCurrent };
}
