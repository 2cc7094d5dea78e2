import { english, type HostTexts, type PlatformText } from "./english";
import { german } from "./german";

export type HostLanguage = "de" | "en";

export const HOST_TEXTS: Record<HostLanguage, HostTexts> = { de: german, en: english };

/** German when the first usable tag is German; the host speaks English to everyone else. */
export function pickHostLanguage(tags: readonly string[]): HostLanguage {
  for (const tag of tags) {
    const [code = ""] = tag.trim().toLowerCase().split(/[-_]/);
    if (/^[a-z]{2,3}$/.test(code)) return code === "de" ? "de" : "en";
  }
  return "en";
}

/** Fills in the `{placeholders}` that have a value; the others stay. */
export function fillTemplate(text: string, values: Record<string, string>): string {
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}

/** The wording for the system that the host runs on. */
export function wordFor(text: PlatformText, platform: NodeJS.Platform): string {
  return platform === "darwin" ? text.darwin : text.other;
}
