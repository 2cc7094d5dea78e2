/*
 * Draws the common frame of the cards that settle a next step inside the guide: a header with the
 * way back, the settings in the middle, and a footer to save or to open the full page. It holds no
 * state. The card around it owns the edits and the saving, and hands in flags and callbacks.
 */
import { ArrowLeft, ArrowRight } from "lucide-react";
import type { ReactNode } from "react";
import { DashboardLink, useDashboardLocation } from "#app/runtime";
import { NotRead, type Reading } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import type { NextStepItem } from "../rules/next-steps";

type NextStepCardFrameProps = {
  step: NextStepItem;
  allLabel: string;
  /** The fleet's settings; without them there is nothing to decide. */
  settings: Reading;
  /**
   * Blocks the save button and shows the spinner. The inputs are the card's own, so it has to
   * disable them itself.
   */
  isSaving: boolean;
  /**
   * Chooses between the labels "save" and "keep" and does not disable the button: a fleet may
   * accept the settings as they are, and onSave runs then too.
   */
  isChanged: boolean;
  onBack: () => void;
  onOpenAll: () => void;
  onSave: () => void;
  children: ReactNode;
};

/** Around a few settings that a fleet can decide inside the guide. */
export function NextStepCardFrame(props: NextStepCardFrameProps) {
  // As long as settings.data is missing, the children are replaced by the waiting or failed state
  // and saving is disabled. The way back and the link to the full page keep working.
  const { step, allLabel, settings, isSaving, isChanged, onBack, onOpenAll, onSave, children } = props;
  const t = useTranslations("fleetGettingStarted.next");
  const tSettings = useTranslations("settingsPage.fleetSettings");
  const { locale } = useDashboardLocation();
  return (
    <section aria-label={t(`steps.${step.id}.title`)} className="flex flex-col gap-4">
      <header className="flex items-center gap-2">
        <Button variant="ghost" size="icon" className="size-9" aria-label={t("cards.back")} onClick={onBack}>
          <ArrowLeft aria-hidden="true" />
        </Button>
        <h3 className="font-semibold text-base">{t(`steps.${step.id}.title`)}</h3>
      </header>
      {settings.data ? (
        <div className="flex flex-col divide-y divide-trovela-creme">{children}</div>
      ) : (
        <NotRead of={settings} inline failed={tSettings("loadError")} waiting={<Skeleton className="h-36 w-full" />} />
      )}
      <footer className="flex flex-wrap items-center gap-3">
        <Button size="chat" disabled={!settings.data || isSaving} aria-busy={isSaving} onClick={onSave}>
          {isSaving && <Spinner className="size-4" />}
          {t(isChanged ? "cards.save" : "cards.keep")}
        </Button>
        <DashboardLink
          href={`/${locale}${step.href}`}
          onClick={onOpenAll}
          className="inline-flex items-center gap-1 text-sm text-trovela-blue hover:underline"
        >
          {allLabel}
          <ArrowRight aria-hidden="true" className="size-4" />
        </DashboardLink>
      </footer>
    </section>
  );
}

type NextStepSettingRowProps = { label: ReactNode; hint?: ReactNode; children: ReactNode };

/**
 * One setting with its label on the left and its controls on the right. A hint of false leaves its
 * line out, so callers can write a condition in place.
 */
export function NextStepSettingRow({ label, hint, children }: NextStepSettingRowProps) {
  return (
    <div className="flex items-center justify-between gap-4 py-3 text-sm">
      <div className="min-w-0">
        <p className="font-medium">{label}</p>
        {hint && <p className="text-trovela-grey text-xs">{hint}</p>}
      </div>
      <div className="flex shrink-0 items-center gap-2">{children}</div>
    </div>
  );
}
