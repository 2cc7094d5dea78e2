import { cloneElement, type ReactElement, type ReactNode, type Ref, useRef } from "react";
import { useLateCode } from "#ui/foundation";
import { loadTooltip } from "./late-overlays";
import { useFocusHandover } from "./use-focus-handover";

type HintProps = {
  /** What the tooltip says. The element carries the name as well. */
  label: string;
  /** The link or button that it belongs to. */
  render: ReactElement<{ className?: string; children?: ReactNode; ref?: Ref<HTMLElement> }>;
  className?: string;
  side?: "top" | "bottom" | "inline-start" | "inline-end";
  children: ReactNode;
};

/** A tooltip for what stands on the first screen: the element is there at once, the tooltip when somebody can want it. */
export function Hint({ label, render, className, side, children }: HintProps) {
  const late = useLateCode(loadTooltip);
  const trigger = useRef<HTMLButtonElement>(null);
  const leaving = useFocusHandover(trigger, late !== undefined);
  if (!late) return cloneElement(render, { className, ref: leaving }, children);
  return (
    <late.Tooltip>
      <late.TooltipTrigger ref={trigger} render={render} className={className}>
        {children}
      </late.TooltipTrigger>
      <late.TooltipContent side={side}>{label}</late.TooltipContent>
    </late.Tooltip>
  );
}
