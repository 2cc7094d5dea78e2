/*
 * Draws one line of the agent's activity: an icon for its state, a label, and optionally a
 * description and details that fold out. The label is a button where there are details, otherwise
 * a link where there is an `href`, otherwise plain text. Whether the details are open is state of
 * the line itself, and `AgentActivityGroup` merely stacks such lines.
 */
import { Check, ChevronDown, CircleHelp, type LucideIcon, SkipForward, X } from "lucide-react";
import { type ReactNode, type Ref, useId, useState } from "react";
import { DashboardLink } from "#app/runtime";
import { cn, Spinner } from "#ui/foundation";
import type { AgentActivityState } from "./activity";

/**
 * The type asks for an entry for each state but "running", so a new state without an icon does not
 * compile.
 */
const ICONS: Record<Exclude<AgentActivityState, "running">, [icon: LucideIcon, color: string]> = {
  done: [Check, "text-green-text"],
  error: [X, "text-red-text"],
  unknown: [CircleHelp, "text-amber-text"],
  skipped: [SkipForward, "text-trovela-grey"],
};

export function AgentStateIcon({ state }: { state: AgentActivityState }) {
  // This has to come before the lookup, because `ICONS` has no entry for a running call.
  if (state === "running") return <Spinner className="size-4 text-trovela-grey" />;
  const [Icon, color] = ICONS[state];
  return <Icon aria-hidden="true" className={cn("size-4", color)} />;
}

export type AgentActivityLineProps = {
  label: string;
  state: AgentActivityState;
  description?: string | undefined;
  /**
   * Has no effect where `details` are given, since the label is then a button.
   */
  href?: string | undefined;
  emphasis?: boolean | undefined;
  details?: ReactNode;
  /**
   * Only screen readers get these words; the eye has the arrow.
   */
  detailsLabels?: { show: string; hide: string };
  defaultOpen?: boolean | undefined;
  /**
   * Stays unset on a line without details, which has no button.
   */
  buttonRef?: Ref<HTMLButtonElement> | undefined;
};

/** One thing that the agent did, with what came of it. */
export function AgentActivityLine({
  label,
  state,
  description,
  href,
  emphasis = false,
  details,
  detailsLabels,
  defaultOpen = false,
  buttonRef,
}: AgentActivityLineProps) {
  // `defaultOpen` counts only on the first render; a later change of it neither opens nor closes
  // the line.
  const [isOpen, setOpen] = useState(defaultOpen);
  // Links the button to its details. Their box stays in the page while closed, so `aria-controls`
  // has a target, but the content is mounted only while open and loses its own state on closing.
  const detailsId = useId();
  const text = cn("text-start text-sm leading-5", emphasis ? "font-medium text-trovela-navy" : "text-trovela-grey");
  return (
    <div className="flex flex-col gap-1.5">
      <div className="flex items-start gap-2">
        <span className="flex h-5 shrink-0 items-center">
          <AgentStateIcon state={state} />
        </span>
        <div className="min-w-0">
          {details ? (
            <button
              ref={buttonRef}
              type="button"
              aria-expanded={isOpen}
              aria-controls={detailsId}
              onClick={() => setOpen(!isOpen)}
              className={cn(
                text,
                "flex w-fit items-center gap-1 rounded-sm outline-none hover:text-trovela-navy",
                "focus-visible:ring-2 focus-visible:ring-trovela-blue",
              )}
            >
              {label}
              <ChevronDown aria-hidden="true" className={cn("size-3.5 transition-transform", isOpen && "rotate-180")} />
              <span className="sr-only">{isOpen ? detailsLabels?.hide : detailsLabels?.show}</span>
            </button>
          ) : href ? (
            <DashboardLink href={href} className={cn(text, "underline-offset-2 hover:underline")}>
              {label}
            </DashboardLink>
          ) : (
            <p className={text}>{label}</p>
          )}
          {description && <p className="text-trovela-grey text-xs">{description}</p>}
        </div>
      </div>
      {details && (
        <div id={detailsId} hidden={!isOpen} className="ms-6">
          {isOpen && details}
        </div>
      )}
    </div>
  );
}

export const AgentActivityGroup = ({ children }: { children: ReactNode }) => (
  <div className="flex flex-col gap-1.5">{children}</div>
);
