/*
 * Draws the small pieces that a punctuality report is put together from: an explanation popover,
 * an export button, a chart of delays, a choice among options, a removable filter and a notice.
 * None of them fetches data or keeps state: values and handlers come in as props, and what the
 * user does goes back out through callbacks. The chart is the one piece that looks up its own
 * texts, in the namespace its caller picks, and it turns buckets of minutes into labelled points
 * before drawing them.
 */
import { Download, ExternalLink, X } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { buildHelpCenterUrl } from "#app/runtime";
import { CHART_PALETTE, GroupedBarChart } from "#ui/charts";
import { useLocale, useTranslations } from "#ui/environment";
import { ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { INFO_POPOVER_ACTION_CLASS, InfoPopover } from "#ui/overlays";
import { ReportPanel } from "../components/report-panel";
import { latenessBucketRange } from "../rules/punctuality-series";

const CHART_HEIGHT = 240;

type HowMeasuredProps = { label: string; rule: ReactNode; articlePath?: string };

/** The rule behind a report's numbers, with the article that explains it. */
export function HowMeasured({ label, rule, articlePath }: HowMeasuredProps) {
  const locale = useLocale();
  // Without a path there is no link, and the popover shows the rule alone.
  const article = articlePath && (
    <a
      href={buildHelpCenterUrl(locale, articlePath)}
      target="_blank"
      rel="noopener noreferrer"
      className={INFO_POPOVER_ACTION_CLASS}
    >
      {label}
      <ExternalLink aria-hidden="true" className="size-3.5" />
    </a>
  );
  return (
    <InfoPopover label={label} title={label} action={article}>
      <p>{rule}</p>
    </InfoPopover>
  );
}

type ExportButtonProps = {
  /**
   * These are the states that useCsvExport returns, so its state can be handed on as it is.
   */
  state: "idle" | "exporting" | "failed";
  label: string;
  busyLabel: string;
  failureText: string;
  onExport: () => void;
};

export function ExportButton({ state, label, busyLabel, failureText, onExport }: ExportButtonProps) {
  // Only a running export disables the button. After a failure it stays clickable below the alert,
  // so the same click tries again.
  const isBusy = state === "exporting";
  return (
    <>
      {state === "failed" && (
        <p role="alert" className="text-destructive text-sm">
          {failureText}
        </p>
      )}
      <Button variant="outline" size="chat" disabled={isBusy} onClick={onExport}>
        {isBusy ? <Spinner className="size-4" /> : <Download aria-hidden="true" />}
        {isBusy ? busyLabel : label}
      </Button>
    </>
  );
}

type LatenessChartProps = {
  namespace: "fleetPunctuality" | "facilityPunctuality";
  /**
   * A bucket without maxMinutes is open at the top.
   */
  buckets: readonly { minMinutes: number; maxMinutes?: number | undefined; count: bigint }[];
};

/** How late the late ones were. */
export function LatenessChart({ namespace, buckets }: LatenessChartProps) {
  const t = useTranslations(namespace);
  const chart = useMemo(() => {
    const points = buckets.map(({ minMinutes, maxMinutes, count }) => {
      // The key is left out, not passed as undefined, when a bucket is open. A bucket from 1 to 15
      // keeps both ends and gets the range text; an open one from 61 comes back as 60 with no end
      // and gets the "over" text.
      const { from, to } = latenessBucketRange({ minMinutes, ...(maxMinutes !== undefined && { maxMinutes }) });
      const label = to === undefined ? t("latenessOver", { from }) : t("latenessRange", { from, to });
      return { label, value: Number(count) };
    });
    return [{ name: t("outcomes.late"), color: CHART_PALETTE.danger, points }];
  }, [buckets, t]);
  return (
    <ReportPanel title={t("lateness")}>
      <GroupedBarChart series={chart} ariaLabel={t("lateness")} height={CHART_HEIGHT} />
    </ReportPanel>
  );
}

type ChoiceProps<Value extends string> = {
  label: string;
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
};

export function Choice<Value extends string>({ label, value, options, onChange }: ChoiceProps<Value>) {
  return (
    <ToggleGroup
      aria-label={label}
      value={value}
      onValueChange={(next) => {
        // A value that matches no option is ignored, so onChange only ever receives one of the
        // options. The lookup also turns the reported value back into the type Value without a
        // cast.
        const option = options.find((one) => one.value === next);
        if (option) onChange(option.value);
      }}
    >
      {options.map((option) => (
        <ToggleGroupItem key={option.value} value={option.value}>
          {option.label}
        </ToggleGroupItem>
      ))}
    </ToggleGroup>
  );
}

type FilterChipProps = { name: string; removeLabel: string; onRemove: () => void };

/** Says that a list shows only a part, and leads back to all. */
export const FilterChip = ({ name, removeLabel, onRemove }: FilterChipProps) => (
  <Button
    variant="secondary"
    size="chat"
    aria-label={removeLabel}
    title={removeLabel}
    onClick={onRemove}
    className="px-3 py-0 text-sm"
  >
    {name}
    <X aria-hidden="true" />
  </Button>
);

/** What the numbers leave out. */
export const ReportNotice = ({ children }: { children: ReactNode }) => (
  <p className="rounded-xl border border-amber-border bg-amber-bg px-4 py-3 text-amber-text text-sm">{children}</p>
);
