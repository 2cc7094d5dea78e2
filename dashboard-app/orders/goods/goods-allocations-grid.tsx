/*
 * Lets somebody split the goods of an order over its stops and says under each line what is wrong
 * with it. It keeps no draft of its own: `value` comes in, each edit goes out through `onChange`
 * as a whole new draft, and the issues are worked out again from what comes back. A line without a
 * quantity gets one choice of stop per side; any other line gets one quantity field per stop.
 * Waypoints decide by their `activity` on which side they appear, and by `locked` whether they can
 * still be changed.
 */
import type { ComponentProps } from "react";
import { useTranslations } from "#ui/environment";
import { SelectField, useNumberText } from "#ui/fields";
import { StandardInput } from "#ui/foundation";
import {
  type AllocationIssue,
  type AllocationLine,
  type AllocationWaypoint,
  type GoodsAllocationDraft,
  goodsAllocationIssues,
  WHOLE_LINE,
} from "./goods-allocations";
import { useAllocationQuantityFormatter } from "./use-allocation-texts";

export type LabelledWaypoint = AllocationWaypoint & { label: string };

type GoodsAllocationsGridProps = {
  /**
   * Each `key` must be unique, since it indexes the draft, finds the issue and builds the field
   * ids.
   */
  lines: readonly AllocationLine[];
  waypoints: readonly LabelledWaypoint[];
  /**
   * A line that is missing here is shown with empty fields.
   */
  value: GoodsAllocationDraft;
  /**
   * Gets the complete draft and not just the line that changed, so the caller can store it as it
   * is.
   */
  onChange: (draft: GoodsAllocationDraft) => void;
  disabled?: boolean;
};

const MAX_QUANTITY_LENGTH = 14;
/**
 * These words are also the `activity` values of a waypoint, which is how stops are sorted into the
 * two columns. Their order puts loading first.
 */
const SIDES = ["load", "unload"] as const;

/** Says for each line of goods where it comes on board and where it leaves, and what does not add up. */
export function GoodsAllocationsGrid({
  lines,
  waypoints,
  value,
  onChange,
  disabled = false,
}: GoodsAllocationsGridProps) {
  const t = useTranslations("goodsAllocations");
  // Needs the whole draft, because lines affect each other. With no entries at all nothing is
  // reported, but once one line has an entry, each line without any counts as unallocated. One
  // unreadable quantity holds back all other kinds of issue.
  const issues = goodsAllocationIssues(lines, waypoints, value);
  return (
    <div className="flex flex-col gap-3">
      {lines.map((line) => (
        <AllocationLineFields
          key={line.key}
          line={line}
          waypoints={waypoints}
          texts={value[line.key] ?? {}}
          onChange={(texts) => onChange({ ...value, [line.key]: texts })}
          issue={issues.find((issue) => issue.line === line.key)}
          disabled={disabled}
          sideLabels={{ load: t("load"), unload: t("unload") }}
        />
      ))}
    </div>
  );
}

type AllocationLineFieldsProps = {
  line: AllocationLine;
  waypoints: readonly LabelledWaypoint[];
  /**
   * The texts of this line alone, by waypoint key.
   */
  texts: Record<string, string>;
  /**
   * Replaces all texts of the line, so every caller has to pass on the ones it did not change.
   */
  onChange: (texts: Record<string, string>) => void;
  issue: AllocationIssue | undefined;
  disabled: boolean;
  sideLabels: Record<(typeof SIDES)[number], string>;
};

function AllocationLineFields({
  line,
  waypoints,
  texts,
  onChange,
  issue,
  disabled,
  sideLabels,
}: AllocationLineFieldsProps) {
  const t = useTranslations("goodsAllocations");
  const formatQuantity = useAllocationQuantityFormatter();
  const issueText = useIssueText(line, waypoints);
  // The same test that parsing and validation use. Were it to differ, the fields would write texts
  // that the parser skips or cannot read.
  const isWhole = line.expectedMilli === 0n;
  // Only `QUANTITY_INVALID` and `UNLOAD_BEFORE_LOAD` name a waypoint. The other issues concern the
  // line as a whole and mark no single field.
  const wrongWaypoint = issue && "waypoint" in issue ? issue.waypoint : undefined;
  return (
    <section aria-label={line.description || "–"} className="rounded-lg border p-3 text-sm">
      <p className="break-words font-medium">{line.description || "–"}</p>
      <p className="text-trovela-grey text-xs tabular-nums">
        {isWhole ? t("wholeLine") : formatQuantity(line.expectedMilli, line.unit)}
      </p>
      <div className="mt-3 grid gap-3 sm:grid-cols-2">
        {SIDES.map((side) => {
          const places = waypoints.filter(({ activity }) => activity === side);
          const id = `allocation-${line.key}-${side}`;
          // A side where every stop is locked cannot be changed. That includes a side without
          // stops, because `every` is true for an empty list.
          if (isWhole) {
            return (
              <SelectField
                key={side}
                id={id}
                size="sm"
                label={sideLabels[side]}
                placeholder={t("choose")}
                value={places.find(({ key }) => texts[key]?.trim() === WHOLE_LINE)?.key}
                options={places.map(({ key, label, locked }) => ({ value: key, label, disabled: locked }))}
                disabled={disabled || places.every(({ locked }) => locked)}
                onValueChange={(chosen) => {
                  // Clears this side and leaves the other alone, so that a side never ends up with
                  // two stops. With `w0` and `w2` for loading, choosing `w2` turns { w0: "whole",
                  // w3: "whole" } into { w3: "whole", w2: "whole" }. If `w0` stayed, the line
                  // would be reported as `WHOLE_LINE_SPLIT`.
                  const others = Object.entries(texts).filter(([key]) => !places.some((place) => place.key === key));
                  onChange({ ...Object.fromEntries(others), [chosen]: WHOLE_LINE });
                }}
              />
            );
          }
          // An emptied field stays in the draft as an empty text, which the parser skips like a
          // stop that was never filled in.
          return (
            <fieldset key={side} className="m-0 flex min-w-0 flex-col gap-2 border-0 p-0">
              <legend className="mb-1 p-0 font-semibold text-caps text-trovela-grey uppercase">
                {sideLabels[side]}
              </legend>
              {places.map(({ key, label, locked }) => (
                <QuantityInput
                  key={key}
                  id={`allocation-${line.key}-${key}`}
                  label={label}
                  unit={line.unit}
                  kept={texts[key] ?? ""}
                  keep={(text) => onChange({ ...texts, [key]: text })}
                  disabled={disabled || locked}
                  aria-invalid={wrongWaypoint === key || undefined}
                />
              ))}
            </fieldset>
          );
        })}
      </div>
      {issue && (
        <p role="alert" className="mt-2 text-destructive">
          {issueText(issue)}
        </p>
      )}
    </section>
  );
}

type QuantityInputProps = Pick<ComponentProps<typeof StandardInput>, "id" | "label" | "disabled" | "aria-invalid"> & {
  unit: string;
  /**
   * The text as the draft holds it, which is the form the parser reads.
   */
  kept: string;
  keep: (text: string) => void;
};

function QuantityInput({ unit, kept, keep, ...props }: QuantityInputProps) {
  // The props from `useNumberText` are spread last, so they win over any of the same name.
  return (
    <StandardInput
      size="sm"
      inputMode="decimal"
      autoComplete="off"
      maxLength={MAX_QUANTITY_LENGTH}
      endIcon={<span className="text-trovela-grey text-xs">{unit}</span>}
      {...props}
      {...useNumberText(kept, keep)}
    />
  );
}

/**
 * Returns a function and does not take the issue itself: hooks have to run on every render, also
 * while the line has no issue.
 */
function useIssueText({ expectedMilli, unit }: AllocationLine, waypoints: readonly LabelledWaypoint[]) {
  const t = useTranslations("goodsAllocations.issue");
  const formatQuantity = useAllocationQuantityFormatter();
  const amount = (milli: bigint) => formatQuantity(milli, unit);
  return (issue: AllocationIssue): string => {
    const stopOf = (key: string) => waypoints.find((waypoint) => waypoint.key === key)?.label ?? "";
    switch (issue.code) {
      case "QUANTITY_INVALID":
        return t("quantityInvalid", { stop: stopOf(issue.waypoint) });
      case "UNLOAD_BEFORE_LOAD":
        return t("unloadBeforeLoad", { stop: stopOf(issue.waypoint) });
      case "OVER_ALLOCATED":
        return t("overAllocated", { total: amount(expectedMilli) });
      case "UNDER_ALLOCATED":
        // `loaded` is below the expected quantity for this code, so the difference is positive:
        // 24000 expected and 20000 loaded leave 4000 missing.
        return t("underAllocated", { missing: amount(expectedMilli - issue.loaded) });
      case "UNBALANCED":
        return t("unbalanced", { unloaded: amount(issue.unloaded), loaded: amount(issue.loaded) });
      // `LINE_UNALLOCATED` and `WHOLE_LINE_SPLIT` share this text.
      default:
        return t("unallocated");
    }
  };
}
