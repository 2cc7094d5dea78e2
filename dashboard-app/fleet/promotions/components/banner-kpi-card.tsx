/*
 * Shows one figure with icon, label and hint, coloured by its tone.
 */
import type { LucideIcon } from "lucide-react";
import { cn } from "#ui/foundation";
import type { BannerFigureTone } from "../rules/proof-figures";

/**
 * Being a Record over the tone type, this map fails to compile when a tone is added without a
 * class.
 */
const TONES: Record<BannerFigureTone, string> = {
  neutral: "text-trovela-navy",
  success: "text-green-text",
  warning: "text-amber-text",
  danger: "text-red-text",
};

type BannerKpiCardProps = {
  icon: LucideIcon;
  label: string;
  hint: string;
  value: string | number;
  tone?: BannerFigureTone;
};

export function BannerKpiCard({ icon: Icon, label, hint, value, tone = "neutral" }: BannerKpiCardProps) {
  // Renders dt and dd elements, so the parent has to supply the surrounding dl.
  return (
    <div className="flex flex-col gap-1 rounded-xl bg-trovela-surface p-4">
      <dt className="flex items-center gap-2 text-sm text-trovela-grey">
        <Icon aria-hidden="true" className="size-4 shrink-0" />
        {label}
      </dt>
      <dd className={cn("font-semibold text-2xl tabular-nums", TONES[tone])}>{value}</dd>
      <dd className="text-trovela-grey text-xs">{hint}</dd>
    </div>
  );
}
