/*
 * Shows the current execution mode on a button and offers the others in a menu. Button and menu
 * draw on the same sources: the modes from AGENT_EXECUTION_MODES, the icons from ICONS and the
 * texts from keys built with the mode's name. The parent holds the value and receives a choice
 * through onChange.
 */
import { type LucideIcon, ShieldCheck, Zap } from "lucide-react";
import { AGENT_EXECUTION_MODES, type AgentExecutionMode } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import {
  DropdownMenu,
  DropdownMenuChoiceItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuGroupLabel,
  DropdownMenuRadioGroup,
  DropdownMenuTrigger,
} from "#ui/overlays";
import { agentIconButton } from "../surfaces/agent-header";

/**
 * The Record type demands an entry for each mode, so a mode added without an icon fails type
 * checking.
 */
const ICONS: Record<AgentExecutionMode, LucideIcon> = { ask: ShieldCheck, automatic: Zap };

type AgentModeMenuProps = {
  value: AgentExecutionMode;
  onChange: (mode: AgentExecutionMode) => void;
  disabled?: boolean;
};

/** Whether the agent asks before each change. */
export function AgentModeMenu({ value, onChange, disabled }: AgentModeMenuProps) {
  const t = useTranslations("fleetDispatch.aiAgent.mode");
  // A value outside the list falls back to the first mode, so an icon and a title can still be
  // found. Only the display changes: onChange is not called, and the parent keeps its value until
  // the user chooses.
  const mode = AGENT_EXECUTION_MODES.includes(value) ? value : AGENT_EXECUTION_MODES[0];
  const Icon = ICONS[mode];
  const title = t(`${mode}.title`);
  // The cast in onValueChange rests on the items' values, which all come from
  // AGENT_EXECUTION_MODES; an item with another value would pass it unnoticed.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        type="button"
        disabled={disabled}
        aria-label={t("trigger", { mode: title })}
        className={cn(agentIconButton, "w-auto gap-1.5 px-2 text-xs")}
      >
        <Icon aria-hidden="true" className="size-4" />
        {title}
      </DropdownMenuTrigger>
      <DropdownMenuContent side="top" align="start" className="w-72">
        <DropdownMenuGroup>
          <DropdownMenuGroupLabel>{t("menuLabel")}</DropdownMenuGroupLabel>
          <DropdownMenuRadioGroup value={mode} onValueChange={(chosen) => onChange(chosen as AgentExecutionMode)}>
            {AGENT_EXECUTION_MODES.map((name) => (
              <DropdownMenuChoiceItem
                key={name}
                value={name}
                closeOnClick
                icon={ICONS[name]}
                title={t(`${name}.title`)}
                description={t(`${name}.description`)}
              />
            ))}
          </DropdownMenuRadioGroup>
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
