import { createClient } from "@connectrpc/connect";
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { communicationsTransport } from "#app/runtime";
import {
  confirmContactPointChallengeRequest,
  contactPointSourceRequest,
  createBillingEmailContactPointRequest,
  listEmailContactPointsRequest,
  verifiedContactPoints,
} from "#app/support-chat/notifications";
import { NotificationService } from "#sdk/gen/communications/v1/chat_services_pb";
import type { NotificationContactPoint } from "#sdk/gen/communications/v1/notifications_pb";
import { useLocale } from "#ui/environment";

const notifications = createClient(NotificationService, communicationsTransport);
const meta = { silent: true };
const keyOf = (organizationId: string) => ["communications", "invoice-recipients", organizationId];

/** The addresses to which an organization's invoices go. */
export const useInvoiceRecipients = (organizationId: string, enabled = true) =>
  useQuery({
    queryKey: keyOf(organizationId),
    queryFn: async ({ signal }) =>
      verifiedContactPoints(
        await notifications.listNotificationContactPoints(listEmailContactPointsRequest(organizationId), { signal }),
      ),
    enabled: enabled && organizationId !== "",
    meta,
  });

/** Adds an address after a code that was sent there, and takes addresses away. */
export function useChangeInvoiceRecipients(organizationId: string) {
  const queryClient = useQueryClient();
  const locale = useLocale();
  const reload = () => queryClient.invalidateQueries({ queryKey: keyOf(organizationId) });
  return {
    requestCode: useMutation({
      mutationFn: (address: string) =>
        notifications.requestNotificationContactPointVerification(
          createBillingEmailContactPointRequest(organizationId, address, locale),
        ),
      meta,
    }),
    confirmCode: useMutation({
      mutationFn: ({ challengeId, code }: { challengeId: string; code: string }) =>
        notifications.confirmNotificationContactPointVerification(
          confirmContactPointChallengeRequest(organizationId, challengeId, code),
        ),
      onSuccess: reload,
      meta,
    }),
    remove: useMutation({
      mutationFn: ({ id, source }: Pick<NotificationContactPoint, "id" | "source">) =>
        notifications.revokeNotificationContactPoint(contactPointSourceRequest(organizationId, id, source)),
      onSuccess: reload,
      meta,
    }),
  };
}
