/*
 * Lists the verified email contact points that receive an organization's invoices, and offers the
 * three changes to them. Requesting a code yields a challenge, confirming it adds the address, and
 * removing revokes a contact point. Confirming and removing invalidate the list query on success.
 * When either gets no answer, a freshly read list serves to find out whether it took effect.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { communicationsTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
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
/**
 * Shared by the query and its invalidation; a key built differently in one of them would leave an
 * old list on screen.
 */
const keyOf = (organizationId: string) => ["communications", "invoice-recipients", organizationId];

/**
 * Goes to the server directly and not through the query cache. The query passes a signal so that
 * it can be cancelled; the checks after an unanswered change pass none. Contact points that are
 * not verified are filtered out.
 */
const listRecipients = async (organizationId: string, signal?: AbortSignal) =>
  verifiedContactPoints(
    await notifications.listNotificationContactPoints(
      listEmailContactPointsRequest(organizationId),
      signal ? { signal } : {},
    ),
  );

/** The addresses to which an organization's invoices go. */
export const useInvoiceRecipients = (organizationId: string, enabled = true) =>
  useQuery({
    queryKey: keyOf(organizationId),
    queryFn: ({ signal }) => listRecipients(organizationId, signal),
    enabled: enabled && organizationId !== "",
    meta: { silent: true },
  });

/**
 * The masked address is not part of the request. It is carried along only to recognize the new
 * recipient in the list.
 */
type Confirmation = { challengeId: string; code: string; maskedAddress: string };

/** Adds an address after a code that was sent there, and takes addresses away. */
export function useChangeInvoiceRecipients(organizationId: string) {
  const queryClient = useQueryClient();
  const locale = useLocale();
  const onSuccess = () => queryClient.invalidateQueries({ queryKey: keyOf(organizationId) });
  return {
    requestCode: useChange({
      // There is no list refresh after this step, because the address is not a recipient until its
      // code has been confirmed. The locale goes along with the request.
      send: (address: string) =>
        notifications.requestNotificationContactPointVerification(
          createBillingEmailContactPointRequest(organizationId, address, locale),
        ),
      ifUnanswered: "again",
    }),
    confirmCode: useChange({
      send: ({ challengeId, code }: Confirmation) =>
        notifications.confirmNotificationContactPointVerification(
          confirmContactPointChallengeRequest(organizationId, challengeId, code),
        ),
      // Another recipient's address may look the same.
      ifUnanswered: {
        // An address that has just been confirmed should turn up in this list, which holds
        // verified ones only.
        newIn: () => listRecipients(organizationId),
        isIt: ({ maskedAddress }, sent) => maskedAddress === sent.maskedAddress,
      },
      onSuccess,
    }),
    remove: useChange({
      send: ({ id, source }: Pick<NotificationContactPoint, "id" | "source">) =>
        notifications.revokeNotificationContactPoint(contactPointSourceRequest(organizationId, id, source)),
      // Looks for the removed id in a fresh list. If a and b were there and a was to go, a list of
      // b alone is returned as the outcome; if a is still in it, the result is undefined.
      async ifUnanswered(sent) {
        const left = await listRecipients(organizationId);
        return left.some(({ id }) => id === sent.id) ? undefined : left;
      },
      onSuccess,
    }),
  };
}
