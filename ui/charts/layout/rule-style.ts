import type { RuleStyle } from "../scene/definition";

const fields = ["stroke", "strokeOpacity", "strokeWidth", "strokeDasharray", "lineCap"] as const;

/** The looks of a line that an option sets, or nothing when it sets none. */
export function ruleStyle(option: unknown): RuleStyle | undefined {
  if (typeof option !== "object" || option === null) return undefined;
  const given = Object.entries(option).filter(
    ([name, value]) => value !== undefined && (fields as readonly string[]).includes(name),
  );
  return given.length > 0 ? Object.fromEntries(given) : undefined;
}
