/*
 * Shows the proof requirements of a running order and sends each change at once, without a save
 * button. An edit is displayed before the server answers; when the edit is cleared, the policy
 * from the props shows again.
 */
import { useState } from "react";
import { PodInlineSettings, usePaidProofUpsell } from "#app/order-creation/components";
import { type PodPolicy, podPolicyFromMessage } from "#app/transport-documents/proof-policy";
import type { ProofOfDeliveryPolicy } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { useUpdateOrderPodPolicy } from "./use-update-order-pod-policy";

type OrderProofSettingsProps = { orderId: string; policy: ProofOfDeliveryPolicy };

/** Lets a dispatcher ask for other proof while the driver is on his way. */
export default function OrderProofSettings({ orderId, policy }: OrderProofSettingsProps) {
  const t = useTranslations("orderSheet.proofSettings");
  const update = useUpdateOrderPodPolicy(orderId);
  const paidRequirementsUpsell = usePaidProofUpsell();
  const [edited, setEdited] = useState<PodPolicy>();
  // An edit wins over the stored policy while it is set, so the control does not jump back during
  // the request.
  const shown = edited ?? podPolicyFromMessage(policy);

  const change = async (next: PodPolicy) => {
    setEdited(next);
    // Here shown is still the value from before this change, since setEdited does not alter the
    // variable of the running render. If A is followed by B, a successful answer to A leaves B on
    // display, while a failure clears the edit.
    const result = await update(next, shown);
    // Later changes wait for their own answers.
    setEdited((latest) => (latest === next || !result.ok ? undefined : latest));
    if (result.ok) return;
    toast.error(t(result.failure === "not_waivable" ? "tooLate" : "failed"));
  };
  return (
    <PodInlineSettings
      showHeading={false}
      showChips={false}
      value={shown}
      onChange={change}
      arrivalLocationCheck
      paidRequirementsUpsell={paidRequirementsUpsell}
    />
  );
}
