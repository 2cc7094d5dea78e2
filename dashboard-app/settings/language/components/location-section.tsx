/*
 * Renders the language select and, below it, a panel on the service area. A picked language leaves
 * through the callback and comes back as a prop, so the select holds no choice of its own. The
 * panel takes its words from serviceAreaTexts and its map from one of two sources: a payload
 * computed up front on the desktop surface, or a lazily loaded Google map elsewhere. Whether a map
 * is shown also decides whether the panel has two columns.
 */
import { lazy, Suspense, useId, useMemo, useState } from "react";
import { getDashboardRuntimeConfig } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import type { ServiceAreaConfig } from "#sdk/forms";
import { getSupportedLocales, isSupportedLocale, type Locale } from "#sdk/locale";
import { useSurface, useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectFieldShell, SelectItem, SelectTrigger, SelectValue } from "#ui/fields";
import { Button, cn } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { DesktopMapFrame } from "#web-maps/frame";
import { serviceAreaMap } from "../rules/service-area-map";
import { serviceAreaTexts } from "../rules/service-area-texts";

/**
 * React's lazy expects a default export, so the named one is wrapped. The import starts when the
 * component first renders, which the desktop surface never does.
 */
const ServiceAreaWebMap = lazy(async () => ({ default: (await import("./service-area-web-map")).ServiceAreaWebMap }));

/**
 * The list is cut only when it is longer than this. The five fallback areas therefore show four
 * and a button that counts 5.
 */
const FIRST_AREAS = 4;
const FALLBACK_AREAS = ["rheinRuhr", "cologne", "dusseldorf", "essen", "dortmund"] as const;

/** A language in its own words. */
const nameOf = (locale: Locale) => new Intl.DisplayNames([locale], { type: "language" }).of(locale) ?? locale;

type LocationSectionProps = {
  language: Locale;
  onUpdateLanguage: (language: Locale) => void;
  languageSaving?: boolean;
  /**
   * Null still renders the panel, with the catalog's texts and without a map.
   */
  serviceAreaConfig: ServiceAreaConfig | null;
};

/** The language of the dashboard, and where the platform drives. */
export function LocationSection({
  language,
  onUpdateLanguage,
  languageSaving = false,
  serviceAreaConfig,
}: LocationSectionProps) {
  const t = useTranslations("location");
  const id = useId();
  // The select can hand over null or a plain string, so isSupportedLocale narrows the value before
  // the callback sees it. Each language name carries its own lang and dir, since it is written in
  // that language and not in the page's.
  return (
    <section className="flex flex-col parts-4">
      <FleetTabHeader title={t("title")} />
      <AdministrationSurface>
        <SelectFieldShell id={id} label={t("language")} className="max-w-80">
          {(control) => (
            <Select
              value={language}
              disabled={languageSaving}
              onValueChange={(next: string | null) => isSupportedLocale(next) && onUpdateLanguage(next)}
            >
              <SelectTrigger {...control} size="sm">
                <SelectValue>
                  <span lang={language} dir="auto">
                    {nameOf(language)}
                  </span>
                </SelectValue>
              </SelectTrigger>
              <SelectContent position="popper">
                {getSupportedLocales().map((locale) => (
                  <SelectItem key={locale} value={locale} lang={locale} dir="auto">
                    {nameOf(locale)}
                  </SelectItem>
                ))}
              </SelectContent>
            </Select>
          )}
        </SelectFieldShell>
      </AdministrationSurface>
      <ServiceArea config={serviceAreaConfig} />
    </section>
  );
}

function ServiceArea({ config }: { config: ServiceAreaConfig | null }) {
  const t = useTranslations("location");
  const id = useId();
  const isDesktop = useSurface() === "desktop";
  const [isExpanded, setExpanded] = useState(false);
  const { googleMapsBrowserKey: apiKey, googleMapsMapId: mapId } = getDashboardRuntimeConfig();
  // Without one active zone there is nothing to draw and the map is dropped, though the texts
  // below still come from config.
  const drawn = config?.zones.some(({ isActive }) => isActive) ? config : null;
  // The payload keeps its identity while config stays the same object, so expanding the list does
  // not hand the frame a new one.
  const desktopMap = useMemo(() => (isDesktop && drawn ? serviceAreaMap(drawn) : null), [drawn, isDesktop]);
  // Has to agree with the two map branches at the end of the markup, or a column stays empty. Only
  // the browser map needs a key.
  const hasMap = drawn !== null && (isDesktop || Boolean(apiKey));
  // The catalog's words are passed even when config is present, because the choice is made for
  // each text separately.
  const { areas, intro, expanding } = serviceAreaTexts(config, {
    areas: FALLBACK_AREAS.map((area) => t(`cities.${area}`)),
    intro: t("serviceAreaDescription"),
    expanding: t("expandingMessage"),
  });
  const attribution = config?.geometryAttribution;
  const link = (href: string, text: string) => (
    <a href={href} target="_blank" rel="noreferrer" className="underline">
      {text}
    </a>
  );

  // The expanded list can outgrow its height limit, so it then becomes focusable and can be
  // scrolled by keyboard. The attribution depends on config alone and shows even where no map
  // does.
  return (
    <AdministrationSurface className={cn("grid gap-6 text-sm", hasMap && "@2xl:grid-cols-2")}>
      <div className="flex min-w-0 flex-col items-start gap-3">
        <h3 className="font-semibold text-base">{t("serviceArea")}</h3>
        <p>{intro}</p>
        <ul
          id={id}
          aria-label={t("serviceArea")}
          tabIndex={isExpanded ? 0 : undefined}
          className="thin-scrollbar max-h-55 w-full list-disc overflow-y-auto ps-5"
        >
          {(isExpanded ? areas : areas.slice(0, FIRST_AREAS)).map((area) => (
            <li key={area} className="py-0.5">
              {area}
            </li>
          ))}
        </ul>
        {areas.length > FIRST_AREAS && (
          <Button
            variant="outline"
            size="chat"
            aria-expanded={isExpanded}
            aria-controls={id}
            onClick={() => setExpanded(!isExpanded)}
          >
            {isExpanded ? t("showFewerAreas") : t("showAllAreas", { count: areas.length })}
          </Button>
        )}
        {expanding && <p className="text-trovela-grey">{expanding}</p>}
        {attribution && (
          <p className="text-trovela-grey text-xs">
            {attribution.notice} {link(attribution.sourceUrl, `© ${attribution.sourceName}`)} ·{" "}
            {link(attribution.licenseUrl, attribution.licenseName)}
            {attribution.dataSourcesUrl && <> · {link(attribution.dataSourcesUrl, t("dataSources"))}</>}
          </p>
        )}
      </div>
      {desktopMap && (
        <DesktopMapFrame payload={desktopMap} title={t("mapTitle")} className="h-55 overflow-hidden rounded-xl" />
      )}
      {!isDesktop && drawn && apiKey && (
        <Suspense>
          <ServiceAreaWebMap config={drawn} apiKey={apiKey} mapId={mapId} />
        </Suspense>
      )}
    </AdministrationSurface>
  );
}
