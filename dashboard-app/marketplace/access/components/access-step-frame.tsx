/*
 * Lays out one step page: heading, optional description and notice, the form passed in as
 * children, and a footer with the buttons. It holds no state: the caller decides through the props
 * which buttons exist and what they do. Three of the buttons come from one local helper and differ
 * only in variant, while the back button is built apart.
 */
import type { ReactNode } from "react";
import type { ReadinessFormAction } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

export type PlatformAccessStepFrameProps = {
  title: string;
  description?: ReactNode;
  notice?: ReactNode;
  children: ReactNode;
  /** One line above the buttons. */
  footnote?: ReactNode;
  onBack?: (() => void) | undefined;
  later?: ReadinessFormAction | undefined;
  secondary?: ReadinessFormAction | undefined;
  primary?: ReadinessFormAction | undefined;
};

/** One page of a fleet's application: what it is about, its form, and the ways on. */
export function PlatformAccessStepFrame({
  title,
  description,
  notice,
  children,
  footnote,
  onBack,
  later,
  secondary,
  primary,
}: PlatformAccessStepFrameProps) {
  const t = useTranslations("common");
  // A missing action gives undefined, which React renders as nothing, so callers leave a button
  // out by leaving out its prop.
  const button = (action: ReadinessFormAction | undefined, variant: "link" | "outline" | "default") =>
    action && (
      <Button
        variant={variant}
        size="sm"
        className="px-5"
        disabled={action.disabled}
        onClick={() => {
          // Called without the click event, so an action's handler gets no argument; onBack
          // further down is passed on as it is.
          action.onClick();
        }}
      >
        {action.label}
      </Button>
    );
  // The footer's not-has-[button]:hidden class hides all of it when it holds no button, so a
  // footnote passed without any action is not seen.
  return (
    <article className="flex flex-col gap-6">
      <header className="flex flex-col gap-2">
        <h1 className="font-semibold text-2xl">{title}</h1>
        {description && <p className="text-base text-trovela-grey">{description}</p>}
      </header>
      {notice}
      {children}
      <footer className="flex flex-wrap items-center gap-2 border-trovela-creme-dark border-t pt-5 not-has-[button]:hidden">
        {footnote && (
          <p role="status" className="w-full pb-2 text-sm text-trovela-grey">
            {footnote}
          </p>
        )}
        {onBack && (
          <Button variant="ghost" size="sm" className="px-4" onClick={onBack}>
            {t("back")}
          </Button>
        )}
        <span className="ms-auto flex flex-wrap justify-end gap-2">
          {button(later, "link")}
          {button(secondary, "outline")}
          {button(primary, "default")}
        </span>
      </footer>
    </article>
  );
}
