/*
 * Holds the building blocks of the agent's headers: a title, an icon button with a tooltip, and a
 * hook that moves the focus when something opens or closes. The button takes the announced and the
 * visible form of a shortcut from one action key, so the two belong to the same action.
 */
import type { LucideIcon } from "lucide-react";
import { type ElementType, type Ref, useEffect, useRef } from "react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Tooltip, TooltipContent, TooltipTrigger } from "#ui/overlays";
import { AGENT_SHORTCUTS, type AgentShortcutAction, agentShortcutLabel, isApplePlatform } from "./agent-shortcuts";

type AgentHeaderTitleProps = { as?: ElementType; title?: string | undefined };

/** The agent's name, and what the open chat is about. */
export function AgentHeaderTitle({ as: Element = "div", title }: AgentHeaderTitleProps) {
  const t = useTranslations("fleetDispatch.aiAgent");
  return (
    <Element className="min-w-0 flex-1">
      <span className="block font-semibold text-sm text-trovela-navy leading-5">{t("title")}</span>
      {title && (
        <span title={title} className="block truncate font-normal text-trovela-grey text-xs">
          {title}
        </span>
      )}
    </Element>
  );
}

export const agentIconButton = [
  "inline-flex size-9 shrink-0 items-center justify-center rounded-md text-trovela-grey outline-none transition-colors",
  "hover:bg-trovela-creme hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue",
  "aria-pressed:bg-trovela-creme aria-pressed:text-trovela-navy disabled:pointer-events-none disabled:opacity-50",
].join(" ");

type AgentHeaderButtonProps = {
  icon: LucideIcon;
  label: string;
  onClick: () => void;
  /**
   * Only announces and shows the keys; the button does not listen for them.
   */
  shortcut?: AgentShortcutAction;
  /**
   * Given only for a toggle. Left undefined, no `aria-pressed` is rendered and the button is
   * announced as a plain one.
   */
  pressed?: boolean;
  ref?: Ref<HTMLButtonElement>;
  className?: string;
};

export function AgentHeaderButton({
  icon: Icon,
  label,
  onClick,
  shortcut,
  pressed,
  ref,
  className,
}: AgentHeaderButtonProps) {
  const keys = shortcut && agentShortcutLabel(shortcut, isApplePlatform());
  return (
    <Tooltip>
      <TooltipTrigger
        ref={ref}
        type="button"
        aria-label={label}
        aria-keyshortcuts={shortcut && AGENT_SHORTCUTS[shortcut]}
        aria-pressed={pressed}
        onClick={onClick}
        className={cn(agentIconButton, className)}
      >
        <Icon aria-hidden="true" className="size-4.5" />
      </TooltipTrigger>
      <TooltipContent side="bottom">
        {label}
        {keys && <span className="ms-2 text-trovela-grey">{keys}</span>}
      </TooltipContent>
    </Tooltip>
  );
}

/** Leads the focus into what opens, and back to the button that opened it. */
export function useToggleFocusReturn(isOpen: boolean) {
  const toggleRef = useRef<HTMLButtonElement>(null);
  const closeRef = useRef<HTMLButtonElement>(null);
  // Starts with the first value, so mounting moves no focus, even when the panel is open from the
  // start.
  const wasOpen = useRef(isOpen);
  useEffect(() => {
    if (isOpen === wasOpen.current) return;
    wasOpen.current = isOpen;
    // Runs after the commit, when the button of what has just opened can already be mounted. If
    // the ref is empty, the focus stays where it is.
    (isOpen ? closeRef : toggleRef).current?.focus();
  }, [isOpen]);
  return { toggleRef, closeRef };
}
