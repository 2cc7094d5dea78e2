/*
 * Draws a row of the readiness list as a round marker, a title with its subtitle and, for rows
 * that open something, an arrow. The status picks the marker's classes and icon from one table,
 * while the two flags decide the badge, the subtitle's weight and the arrow. A highlighted row
 * shows its arrow all the time, any other only while the pointer is over it.
 */
import { ArrowRight, Check, CircleAlert, Clock } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import type { ReadinessItemStatus } from "../rules/readiness-record";

const DONE = "border-green-text bg-green-text text-white";
// These icons are rings themselves.
const RUNNING = "border-transparent text-sky-text [&_svg]:size-6";
/**
 * The descendant rule for svg outweighs the icon's own size-3.5, so the symbol grows to the
 * marker's full size-6 and takes the place of the transparent border.
 */
const NEEDS_SOMEBODY = "border-transparent text-amber-text [&_svg]:size-6";

/**
 * As a Record over the status union, this stops compiling when a status is added without a look. A
 * status without an icon, such as missing, leaves an empty ring.
 */
const MARKERS: Record<ReadinessItemStatus, [look: string, Icon?: typeof Check]> = {
  complete: [DONE, Check],
  not_applicable: [DONE, Check],
  ready: ["border-green-text text-green-text", Check],
  scanning: [RUNNING, Clock],
  pending: [RUNNING, Clock],
  missing: ["border-trovela-grey-muted"],
  action_required: [NEEDS_SOMEBODY, CircleAlert],
  unavailable: [NEEDS_SOMEBODY, CircleAlert],
};

type ReadinessRowContentProps = {
  /** The row opens something. */
  actionable: boolean;
  /** The row is what comes next. */
  highlighted?: boolean;
  status: ReadinessItemStatus;
  title: ReactNode;
  subtitle: ReactNode;
};

/** One thing on a list of what a company hands in, with how far it is. */
export function ReadinessRowContent({
  actionable,
  highlighted = false,
  status,
  title,
  subtitle,
}: ReadinessRowContentProps) {
  const t = useTranslations("fleetMarketplaceReadiness.drawer");
  const [look, Icon] = MARKERS[status];
  return (
    <span className="group/row flex min-w-0 flex-1 items-center gap-3 text-start">
      <span className={cn("flex size-6 shrink-0 items-center justify-center rounded-full border-2", look)}>
        {Icon && <Icon aria-hidden="true" className="size-3.5 shrink-0" />}
      </span>
      <span className="flex min-w-0 flex-1 flex-col gap-0.5">
        <span className="flex flex-wrap items-center gap-2 font-medium text-sm">
          {title}
          {highlighted && <Badge variant="info">{t("nextBadge")}</Badge>}
        </span>
        <span className={cn("text-xs", highlighted ? "font-medium text-trovela-navy" : "text-trovela-grey")}>
          {subtitle}
        </span>
      </span>
      {actionable && (
        <ArrowRight
          aria-hidden="true"
          className={cn("size-4 shrink-0", !highlighted && "opacity-0 group-hover/row:opacity-100")}
        />
      )}
    </span>
  );
}
