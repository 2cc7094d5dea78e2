import type { ProofOfDeliveryPolicy } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import { ReviewCard } from "./review-card";

type Requirement = "photo" | "signature" | "signedDeliveryNote" | "barcode" | "cargoDescription" | "senderName";
type DropoffRequirement = "recipientName" | "leftAtDoor" | "ageVerification";

/** What a driver has to bring as proof, in the order of his way. */
function requirementsOf(policy: ProofOfDeliveryPolicy): (Requirement | DropoffRequirement)[] {
  if (policy.disabled) return [];
  const asked: [Requirement | DropoffRequirement, boolean][] = [
    ["cargoDescription", policy.pickupCargoDescriptionRequired],
    ["senderName", policy.pickupSenderNameRequired],
    ["photo", policy.pickupMinPhotoCount > 0 || policy.dropoffMinPhotoCount > 0],
    ["signature", policy.pickupSignatureRequired || policy.dropoffSignatureRequired],
    ["barcode", policy.pickupBarcodeRequired || policy.dropoffBarcodeRequired],
    ["recipientName", policy.dropoffRecipientNameRequired],
    ["signedDeliveryNote", policy.dropoffSignedDeliveryNoteRequired],
    ["ageVerification", policy.dropoffAgeVerificationRequired],
    ["leftAtDoor", policy.dropoffLeftAtDoorAllowed],
  ];
  return asked.filter(([, isAsked]) => isAsked).map(([requirement]) => requirement);
}

/** Which proof of the delivery the driver brings. */
export function PodReviewRow({ policy }: { policy: ProofOfDeliveryPolicy | undefined }) {
  const t = useTranslations("dashboardOrderConfirm.podReview");
  const tForm = useTranslations("dashboardPlaceOrder");
  const requirements = policy ? requirementsOf(policy) : [];
  return (
    <ReviewCard className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
      <h3 className="font-medium text-[15px]">{t("heading")}</h3>
      {requirements.length > 0 ? (
        <ul className="flex flex-wrap gap-1.5">
          {requirements.map((requirement) => (
            <li key={requirement}>
              <Badge variant="secondary">{tForm(`podInline.requirement.${requirement}.label`)}</Badge>
            </li>
          ))}
        </ul>
      ) : (
        <span className="text-sm text-trovela-grey">{policy ? t("disabled") : tForm("fleetPodDefaultSummary")}</span>
      )}
    </ReviewCard>
  );
}
