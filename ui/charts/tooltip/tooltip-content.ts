/*
 * Decides what a tooltip says, from formatted strings supplied by the options down to a default
 * title with rows. Several points become one row each, with a value common to all moved into the
 * title; a single point becomes one row per item or per axis. Text callbacks get the same context
 * of axis labels and primary point throughout. The structured result can also be flattened into
 * one string for a label.
 */
import { axisTitle } from "../layout/axes";
import { type ChartScene, type FocusPoint, SCENE_SOURCE } from "../scene/scene";
import { sameValue, valueText } from "../scene/value-text";
import type { ContentContext, TooltipContent, TooltipItem, TooltipOptions, TooltipRow } from "./tooltip-types";

type Channel = "x" | "y";
type ChannelItem = Extract<TooltipItem, { channel: string }>;

/** What a tooltip says of the focused points, the primary one among them. */
export function tooltipContent(
  primaryPoint: FocusPoint,
  points: readonly FocusPoint[],
  scene: ChartScene,
  { format, formatGroup, items }: TooltipOptions,
): TooltipContent {
  // The group formatter needs at least two points. With several points and only `format`, the text
  // tells of the primary point alone.
  if (points.length > 1 && formatGroup) return formatGroup(points);
  if (format) return format(primaryPoint);
  const context = { xLabel: titleOf(scene, "x") ?? "X", yLabel: titleOf(scene, "y") ?? "Y", primaryPoint };
  return defaultContent(points, scene, items, context);
}

/** The title of a chart's axis, when it has one. */
function titleOf(scene: ChartScene, channel: Channel): string | undefined {
  return axisTitle(scene[SCENE_SOURCE].definition.scales[channel]?.axis)?.text;
}

function defaultContent(
  points: readonly FocusPoint[],
  scene: ChartScene,
  items: readonly TooltipItem[] | undefined,
  context: ContentContext,
): Exclude<TooltipContent, string> {
  const [first] = points;
  if (!first) return { rows: [] };
  // Finds the first item for a channel, be it a bare name or an object. Items for fields or ids
  // have no channel and therefore play no part when several points are shown.
  const itemOf = (channel: Channel | "group") => items?.map(channelItem).find((item) => item?.channel === channel);
  const text = (point: FocusPoint, channel: Channel) => channelText(point, channel, itemOf(channel), context);

  if (points.length > 1) {
    const shares = (channel: Channel) =>
      points.every((point) => sameValue(channelValue(point, channel), channelValue(first, channel)));
    // x is tried first, so it becomes the title when both are shared. Points (May, 3) and (May, 5)
    // under an axis titled "Month" give "Month: May" with the values 3 and 5.
    const shared = (["x", "y"] as const).find(shares);
    const rows = points.map((point) => ({
      label: point.groupLabel,
      value: shared ? text(point, shared === "x" ? "y" : "x") : `${text(point, "x")} · ${text(point, "y")}`,
      color: point.color,
      active: point === context.primaryPoint,
    }));
    if (!shared) return { rows };
    // The placeholder "X" or "Y" is not used here: without a label or an axis title, the value
    // stands alone.
    const label = itemOf(shared)?.label ?? titleOf(scene, shared);
    return { title: label ? `${label}: ${text(first, shared)}` : text(first, shared), rows };
  }

  // The group serves as the title unless an item already asks for it, which would say it twice.
  const named = first.group !== null && first.group !== undefined && !itemOf("group");
  const rows = items
    ? items.flatMap((item) => itemRow(item, first, context) ?? [])
    : [
        { label: context.xLabel, value: text(first, "x") },
        { label: context.yLabel, value: text(first, "y") },
      ];
  return named ? { title: first.groupLabel, color: first.color, rows } : { rows };
}

function channelItem(item: TooltipItem): ChannelItem | undefined {
  if (typeof item === "string") return { channel: item };
  return "channel" in item ? item : undefined;
}

function itemRow(item: TooltipItem, point: FocusPoint, context: ContentContext): TooltipRow | undefined {
  const ofChannel = channelItem(item);
  if (ofChannel) {
    const { channel, label, text } = ofChannel;
    const own = text?.(point, context);
    // A callback that returns undefined removes the row. Without a callback, the usual text is
    // used.
    if (text && own === undefined) return undefined;
    if (channel === "group") return { label: label ?? "Group", value: own ?? point.groupLabel, color: point.color };
    const usual = channel === "x" ? context.xLabel : context.yLabel;
    // No item is passed on, because its callback has already been called above.
    return { label: label ?? usual, value: own ?? channelText(point, channel, undefined, context) };
  }
  if (typeof item === "object" && "field" in item) {
    const value = (point.datum as Record<string, unknown> | null | undefined)?.[item.field];
    // A datum without the field gives no row, and its callback is not called. Values such as 0 and
    // false are kept.
    if (value === null || value === undefined) return undefined;
    const text = item.text ? item.text(point, context) : valueText(value);
    return text === undefined ? undefined : { label: item.label ?? item.field, value: text };
  }
  if (typeof item === "object" && "id" in item) {
    // There is no value to fall back to, so the callback alone decides whether the row exists.
    const text = item.text(point, context);
    return text === undefined ? undefined : { label: item.label ?? item.id, value: text };
  }
  return undefined;
}

function channelValue(point: FocusPoint, channel: Channel): unknown {
  return channel === "x" ? point.xValue : point.yValue;
}

function channelText(
  point: FocusPoint,
  channel: Channel,
  item: ChannelItem | undefined,
  context: ContentContext,
): string {
  // Undefined means the usual text here, as a point among several keeps its row whatever the
  // callback says.
  const own = item?.text?.(point, context);
  if (own !== undefined) return own;
  const [start, end, interval] =
    channel === "x" ? [point.x1Value, point.x2Value, point.xInterval] : [point.y1Value, point.y2Value, point.yInterval];
  // An interval from 3 to 8 reads "5" as a difference and "3–8" as a range. Without two numbers, a
  // difference falls through to the point's plain value.
  if (interval === "difference" && typeof start === "number" && typeof end === "number") return valueText(end - start);
  const hasBoth = start !== null && start !== undefined && end !== null && end !== undefined;
  // Equal ends would read like "3–3", so they are told as a single value.
  if (interval === "range" && hasBoth && !sameValue(start, end)) return `${valueText(start)}–${valueText(end)}`;
  return valueText(channelValue(point, channel));
}

/** The content as one text, for people who hear it. */
export function contentText(content: TooltipContent): string {
  if (typeof content === "string") return content;
  // A missing title is dropped before joining: title "Month: May" with a row A of 3 gives "Month:
  // May, A: 3".
  return [content.title, ...content.rows.map(({ label, value }) => `${label}: ${value}`)].filter(Boolean).join(", ");
}
