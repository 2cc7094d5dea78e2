/*
 * Loads the hotline settings for the active organization and reduces them to what can be shown in
 * the user's language. The query is kept apart from the hook and takes its client as an argument,
 * so it can be used with another one.
 */
import { type CallOptions, type Client, createClient } from "@connectrpc/connect";
import { queryOptions, useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { communicationsTransport, organizationCallOptions, useOnboardingStatus } from "#app/runtime";
import { NotificationService } from "#sdk/gen/communications/v1/chat_services_pb";
import { useLocale } from "#ui/environment";
import type { HelpContext } from "../rules/help-workspace";
import { resolveSupportHotline, type SupportHotlineInfo } from "../rules/hotline";

export const supportHotlineQuery = (
  callOptions: CallOptions,
  client: Pick<Client<typeof NotificationService>, "getSupportHotlineSettings">,
  organizationId: string | undefined,
  organizationType: string | undefined,
) =>
  queryOptions({
    queryKey: ["support-hotline", organizationId ?? "", organizationType ?? ""],
    // Missing settings become null because TanStack Query does not accept undefined as a result.
    queryFn: async ({ signal }) =>
      (await client.getSupportHotlineSettings({}, { ...callOptions, signal })).settings ?? null,
    enabled: Boolean(organizationId) && (organizationType === "business" || organizationType === "fleet"),
    staleTime: 0,
    meta: { silent: true },
  });

/** The number that the open company can call; nothing where there is none. */
export function useSupportHotline(context: HelpContext): SupportHotlineInfo | undefined {
  // The initializer runs once per mounted component, so renders share one client.
  const [client] = useState(() => createClient(NotificationService, communicationsTransport));
  const { data: status } = useOnboardingStatus();
  const locale = useLocale();
  const organization = status?.organizations.find(({ id }) => id === status.activeOrganizationId);
  // The page must match the active organization: on a fleet page with a business organization the
  // type is undefined, which disables the query.
  const type = context !== "personal" && organization?.type === context ? context : undefined;
  const { data } = useQuery(
    supportHotlineQuery(organizationCallOptions(organization?.id), client, organization?.id, type),
  );
  return resolveSupportHotline(data, type, locale);
}
