import { useQuery, useQueryClient } from "@tanstack/react-query";
import * as z from "zod/mini";
import { requestDashboardJson } from "#app/runtime";
import { useChange } from "#app/runtime/changes";

const linkSchema = z.object({ url: z.string() });
const ROOT = "/api/fleet/join-link";

type JoinLinkOf = { organizationId: string; locale: string };

const joinLinkQueryKey = ({ organizationId, locale }: JoinLinkOf) =>
  ["fleet-join-link", organizationId, locale] as const;

/** The one link with which a fleet's drivers ask to join it. The platform answers for the active organization. */
export function useJoinLink(link: JoinLinkOf) {
  return useQuery({
    queryKey: joinLinkQueryKey(link),
    queryFn: async ({ signal }) => {
      const path = `${ROOT}?locale=${encodeURIComponent(link.locale)}`;
      return (await requestDashboardJson({ method: "GET", path, responseSchema: linkSchema, signal })).url;
    },
    meta: { silent: true },
  });
}

/** Replaces the link; the old one ends at once. */
export function useResetJoinLink(link: JoinLinkOf) {
  const queryClient = useQueryClient();
  return useChange({
    send: async () => {
      const path = `${ROOT}/reset?locale=${encodeURIComponent(link.locale)}`;
      return (await requestDashboardJson({ method: "POST", path, responseSchema: linkSchema })).url;
    },
    // A link that nobody has seen may end as well.
    ifUnanswered: "again",
    onSuccess: (url) => queryClient.setQueryData(joinLinkQueryKey(link), url),
  });
}
