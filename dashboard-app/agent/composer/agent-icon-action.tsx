/*
 * Draws a compact icon button with a tooltip from the icon, label and handler it is given. The
 * icon is hidden from screen readers, so label has to name the action by itself, both as
 * accessible name and as tooltip.
 */
import type { LucideIcon } from "lucide-react";
import { cn } from "#ui/foundation";
import { Tooltip, TooltipContent, TooltipTrigger } from "#ui/overlays";
import { agentIconButton } from "../surfaces/agent-header";

type AgentIconActionProps = { icon: LucideIcon; label: string; onClick: () => void; disabled?: boolean };

/** A small action below a message. */
export function AgentIconAction({ icon: Icon, label, onClick, disabled }: AgentIconActionProps) {
  return (
    <Tooltip>
      <TooltipTrigger
        type="button"
        aria-label={label}
        disabled={disabled}
        onClick={onClick}
        className={cn(agentIconButton, "size-7")}
      >
        <Icon aria-hidden="true" className="size-3.5" />
      </TooltipTrigger>
      <TooltipContent side="bottom">{label}</TooltipContent>
    </Tooltip>
  );
}
