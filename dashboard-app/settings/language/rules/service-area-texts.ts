import type { ServiceAreaConfig } from "#sdk/forms";

type Texts = { areas: readonly string[]; intro: string; expanding: string };

/** What is said about where the platform drives: its own words, or those of the catalog. */
export function serviceAreaTexts(config: ServiceAreaConfig | null, catalog: Texts): Texts {
  const areas = [...(config?.areas ?? [])].sort((one, other) => one.displayOrder - other.displayOrder);
  const expanding = config?.expandingMessage?.trim() ? config.expandingMessage : catalog.expanding;
  return {
    areas: areas.length > 0 ? areas.map(({ label }) => label) : catalog.areas,
    intro: config?.introMessage?.trim() ? config.introMessage : catalog.intro,
    expanding: (config?.showExpandingMessage ?? catalog.expanding.trim() !== "") ? expanding : "",
  };
}
