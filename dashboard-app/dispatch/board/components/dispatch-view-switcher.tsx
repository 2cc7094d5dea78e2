/*
 * Draws one button for each visible dispatch view, taken from useDispatchViewSegments: open views
 * select their segment, locked ones become links to an upsell. The mark on the current view comes
 * from the hook, not from state held here. Because a change of view can replace the whole
 * switcher, a flag at module level carries keyboard focus from the one that goes to the one that
 * comes.
 */
import { Lock } from "lucide-react";
import type { FleetUpsellLinkProps } from "#app/plans-payments/upsell";
import { createLazyClientComponent } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { useDispatchViewSegments } from "../data/use-dispatch-view-segments";
import { DISPATCH_VIEW_MODULES, type DispatchView } from "../rules/dispatch-views";

const FleetUpsellLink = createLazyClientComponent<FleetUpsellLinkProps>(() =>
  import("#app/plans-payments/upsell").then((upsell) => upsell.FleetUpsellLink),
);

/** Where a fleet without a contract buys the schedule. */
const PLAN_CHOOSER_HREF = "/fleet/billing/plans?upgradePlan=starter";

type DispatchViewSwitcherProps = { defaultView?: DispatchView; variant?: "floating" | "inline" };

/** Over a map, groups of buttons float on one plate. */
export const floatingBar = "pointer-events-auto flex gap-1 rounded-lg bg-white p-1 shadow-float";

export const barButton = cn(
  "inline-flex h-8 items-center gap-1.5 whitespace-nowrap rounded-md px-2.5 font-medium text-sm text-trovela-grey outline-none",
  "hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue [&_svg]:size-4",
  "aria-[current=page]:bg-trovela-creme aria-[current=page]:text-trovela-navy aria-pressed:bg-trovela-creme aria-pressed:text-trovela-navy",
);

/**
 * Kept outside the component because it has to outlive the switcher that sets it; state or a ref
 * would vanish on unmount.
 */
let hadFocus = false;

/** Each view has a switcher of its own: the next one takes over the keyboard's focus. */
function handFocusOver(switcher: HTMLElement): () => void {
  // When a focused element is removed, the browser falls back to the body. Any other active
  // element means that focus has moved on by itself, and it is then left there.
  if (hadFocus && document.activeElement === document.body) {
    switcher.querySelector<HTMLElement>("[aria-current=page]")?.focus({ preventScroll: true });
  }
  // Used up at once, so a switcher that mounts later for another reason does not pull focus to
  // itself.
  hadFocus = false;
  // React calls this when the nav is detached, while its buttons are still in the document, so the
  // active element can still be found inside. The ref must stay one constant function: an inline
  // one would be detached and attached again on each render.
  return () => {
    hadFocus = switcher.contains(document.activeElement);
  };
}

/** Leads from the map to the board and to the schedule. */
export function DispatchViewSwitcher({ defaultView = "workspace", variant = "floating" }: DispatchViewSwitcherProps) {
  const t = useTranslations("fleetDispatch.toolbar");
  const { view, visibleSegments, selectSegment } = useDispatchViewSegments(defaultView);
  // With one view or none there is nothing to switch between.
  if (visibleSegments.length <= 1) return null;
  return (
    <nav
      ref={handFocusOver}
      aria-label={t("views")}
      className={
        variant === "floating" ? floatingBar : "flex gap-1 rounded-lg border border-trovela-creme bg-white p-1"
      }
    >
      {visibleSegments.map((segment) => {
        const { id, label, locked, icon: Icon } = segment;
        return locked ? (
          <FleetUpsellLink
            key={id}
            module={DISPATCH_VIEW_MODULES[id]}
            planChooserHref={PLAN_CHOOSER_HREF}
            aria-current={id === view ? "page" : undefined}
            aria-label={label}
            title={label}
            className={barButton}
          >
            <Lock aria-hidden="true" />
            <span className="@max-md:hidden max-sm:hidden">{t("scheduler")}</span>
          </FleetUpsellLink>
        ) : (
          <button
            key={id}
            type="button"
            aria-current={id === view ? "page" : undefined}
            aria-label={label}
            onClick={() => selectSegment(segment)}
            className={barButton}
          >
            <Icon aria-hidden="true" />
            <span className="@max-md:hidden max-sm:hidden">{label}</span>
          </button>
        );
      })}
    </nav>
  );
}
