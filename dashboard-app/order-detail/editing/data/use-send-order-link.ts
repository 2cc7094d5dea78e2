import { useQueryClient } from "@tanstack/react-query";
import { orderQueryKeys } from "#app/orders";
import { shows, useChange } from "#app/runtime/changes";
import type { NewUploadLink, ProofOfDeliveryUploadLink } from "#app/transport-documents/proof";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

type SentLink = Omit<NewUploadLink, "requestId">;

const loadProof = () => import("#app/transport-documents/proof");

/**
 * Sends somebody without an account a link to an order. When the answer got lost, the order still tells to whom one went out, but
 * not the link itself: one that nobody was sent is asked for again.
 */
export function useSendOrderLink(onSent: (link: ProofOfDeliveryUploadLink) => void) {
  const t = useTranslations("fleetInternalOrders.toast");
  const queryClient = useQueryClient();
  return useChange({
    send: async (link: SentLink, requestId) =>
      (await loadProof()).createProofOfDeliveryUploadLink({ ...link, requestId }),
    ifUnanswered: {
      newIn: async ({ orderId }) => (await loadProof()).listUploadLinks(orderId),
      isIt: (link, { orderExecution, waypointId, recipientName, recipientPhone, recipientEmail }) =>
        link.deliveryMethods.some((method) => method !== "link") &&
        shows(link, { orderExecution, waypointId, recipientName, recipientPhone, recipientEmail }),
    },
    onSuccess(link, { orderId }) {
      queryClient.invalidateQueries({ queryKey: orderQueryKeys.podInvites(orderId) });
      onSent(link);
    },
    onError: () => toast.error(t("podLinkError")),
  });
}
