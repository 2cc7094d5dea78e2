/*
 * Draws the requirements of a proof policy as a row of round icons, each with a tooltip.
 * podRequirementKeys decides which ones appear and in what order; each key then selects its icon
 * and its pair of translations.
 */
import {
  Barcode,
  Camera,
  CircleUserRound,
  DoorOpen,
  FileCheck2,
  type LucideIcon,
  NotebookPen,
  ShieldCheck,
  Signature,
  UserRoundCheck,
} from "lucide-react";
import { type PodPolicy, type PodRequirementKey, podRequirementKeys } from "#app/transport-documents/proof-policy";
import { useTranslations } from "#ui/environment";
import { Tooltip, TooltipContent, TooltipTrigger } from "#ui/overlays";

/**
 * The Record type makes the compiler ask for an icon for each requirement key. A new key also
 * needs a label and a description among the translations.
 */
const ICONS: Record<PodRequirementKey, LucideIcon> = {
  photo: Camera,
  signature: Signature,
  signedDeliveryNote: FileCheck2,
  barcode: Barcode,
  cargoDescription: NotebookPen,
  senderName: CircleUserRound,
  recipientName: UserRoundCheck,
  leftAtDoor: DoorOpen,
  ageVerification: ShieldCheck,
};

/**
 * Handed to each tooltip trigger as its delay.
 */
const TOOLTIP_DELAY_MS = 150;

/** What a driver has to record, a symbol for each thing. */
export function PodRequirementChips({ value }: { value: PodPolicy }) {
  const t = useTranslations("dashboardPlaceOrder.podInline");
  const requirements = podRequirementKeys(value);
  // Avoids an empty list that still announces its label. A caller that wants words for this case
  // supplies them itself, as InternalProofSection does.
  if (requirements.length === 0) return null;
  return (
    <ul aria-label={t("short.summaryLabel")} className="flex flex-wrap gap-1">
      {requirements.map((requirement) => {
        // The capital letter matters: JSX would take a lower-case name for an HTML element.
        const Icon = ICONS[requirement];
        // Used twice, as the accessible name of a trigger that holds just an icon and as the first
        // line of its tooltip. For photo the key is requirement.photo.label.
        const label = t(`requirement.${requirement}.label`);
        return (
          <li key={requirement}>
            <Tooltip>
              <TooltipTrigger
                delay={TOOLTIP_DELAY_MS}
                aria-label={label}
                className="flex size-8 cursor-default items-center justify-center rounded-full bg-trovela-surface text-trovela-navy outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
              >
                <Icon aria-hidden="true" className="size-4" />
              </TooltipTrigger>
              <TooltipContent side="bottom" className="max-w-64">
                <strong className="block">{label}</strong>
                {t(`requirement.${requirement}.description`)}
              </TooltipContent>
            </Tooltip>
          </li>
        );
      })}
    </ul>
  );
}
