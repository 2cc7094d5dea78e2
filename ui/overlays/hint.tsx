import { cloneElement, type ReactElement, type ReactNode } from "react";
import { useLateCode } from "#ui/foundation";
import { loadTooltip } from "./late-overlays";

type HintProps = {
  /** What the tooltip says. The element carries the name as well. */
  label: string;
  /** The link or button that it belongs to. */
  render: ReactElement<{ className?: string; children?: ReactNode }>;
  className?: string;
  side?: "top" | "right" | "bottom" | "left";
  children: ReactNode;
};

/** A tooltip for what stands on the first screen: the element is there at once, the tooltip when somebody can want it. */
export function Hint({ label, render, className, side, children }: HintProps) {
  const late = useLateCode(loadTooltip);
  if (!late) return cloneElement(render, { className }, children);
  return (
    <late.Tooltip>
      <late.TooltipTrigger render={render} className={className}>
        {children}
      </late.TooltipTrigger>
      <late.TooltipContent side={side}>{label}</late.TooltipContent>
    </late.Tooltip>
  );
}
