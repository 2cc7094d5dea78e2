/*
 * Shows a rate as a figure, with a bar and a legend for the counts behind it and, if given, a
 * marker for the target. The rate comes ready from the caller and is not worked out from the
 * segments, so the two must be kept in agreement there.
 */
import { useLocale } from "#ui/environment";
import { formatRate } from "../rules/punctuality-rates";

export type SummarySegment = { key: string; count: bigint; color: string; legend: string };

type PunctualitySummaryCardProps = {
  title: string;
  rate: number | null;
  change?: string | undefined;
  segments: readonly SummarySegment[];
  /** Says what the bar shows, to whoever cannot see it. */
  compositionLabel: string;
  target?: { rate: number; label: string } | undefined;
};

/**
 * Takes a share from 0 to 1 and holds it within the bar: 0.25 gives "25%", 1.2 gives "100%".
 */
const percent = (share: number) => `${Math.min(Math.max(share, 0), 1) * 100}%`;

/** A rate with what it is made of, and the rate that was promised. */
export function PunctualitySummaryCard({
  title,
  rate,
  change,
  segments,
  compositionLabel,
  target,
}: PunctualitySummaryCardProps) {
  const locale = useLocale();
  // Starts from 0n because a bigint cannot be added to a number. Counts of 3n and 1n give 4n and
  // widths of 75% and 25%. With a total of zero no segment is drawn, as the division would give
  // NaN.
  const total = segments.reduce((sum, { count }) => sum + count, 0n);
  // The marker stands outside the clipped bar because it reaches above and below it. It is placed
  // from the side where reading starts, so the shift by half its width turns around in
  // right-to-left languages. The legend is hidden from screen readers, which get
  // `compositionLabel` instead.
  return (
    <section className="flex flex-col gap-3 rounded-xl border border-trovela-creme bg-white p-4">
      <h3 className="font-semibold text-sm text-trovela-navy">{title}</h3>
      <div>
        <p className="flex items-baseline gap-2">
          <span className="font-semibold text-2xl text-trovela-navy tabular-nums">{formatRate(rate, locale)}</span>
          {target && <span className="text-trovela-grey text-xs">{target.label}</span>}
        </p>
        {change && <p className="text-trovela-grey text-xs">{change}</p>}
      </div>
      <div role="img" aria-label={compositionLabel} className="relative h-2">
        <div className="flex h-full overflow-hidden rounded-full bg-trovela-creme">
          {total > 0n &&
            segments.map(({ key, count, color }) => (
              <span key={key} style={{ width: percent(Number(count) / Number(total)), backgroundColor: color }} />
            ))}
        </div>
        {target && (
          <span
            data-testid="summary-target-marker"
            className="absolute -inset-y-1 w-0.5 -translate-x-1/2 rounded-full rtl:translate-x-1/2 bg-trovela-navy"
            style={{ insetInlineStart: percent(target.rate) }}
          />
        )}
      </div>
      <ul aria-hidden="true" className="flex flex-wrap gap-x-4 gap-y-1 text-trovela-grey text-xs">
        {segments.map(({ key, color, legend }) => (
          <li key={key} className="flex items-center gap-1.5">
            <span className="size-2 rounded-full" style={{ backgroundColor: color }} />
            {legend}
          </li>
        ))}
      </ul>
    </section>
  );
}
