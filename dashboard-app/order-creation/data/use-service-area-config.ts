/*
 * Fetches the service areas for a language and checks the answer against a schema before anything
 * reads it. An answer that does not fit fails the query, so the config that callers get has the
 * described shape or is null.
 */
import { useQuery } from "@tanstack/react-query";
import { z } from "zod";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES, requestDashboardJson } from "#app/runtime";
import type { ServiceAreaConfig } from "#sdk/forms";

const position = z.object({ lat: z.number(), lng: z.number() });

/**
 * A circle must name its type, whereas a polygon may leave it out: { rings: [...] } alone passes
 * as a polygon.
 */
const zone = z.object({
  id: z.string(),
  areaId: z.string(),
  isActive: z.boolean(),
  priority: z.number(),
  mode: z.string(),
  geometry: z.union([
    z.object({ type: z.literal("circle"), center: position, radiusM: z.number() }),
    z.object({ type: z.literal("polygon").optional(), rings: z.array(z.array(position)) }),
  ]),
});

/**
 * Without roles the field stays undefined; a role other than the two listed fails the whole
 * answer.
 */
const area = z.object({
  id: z.string(),
  label: z.string(),
  displayOrder: z.number(),
  isActive: z.boolean(),
  roles: z.array(z.enum(["pickup", "dropoff"])).optional(),
});

/**
 * The annotation makes the compiler compare the schema with ServiceAreaConfig. looseObject keeps
 * unknown fields directly under data, while the plain objects inside drop theirs.
 */
const serviceAreaAnswer: z.ZodType<{ data: ServiceAreaConfig }> = z.object({
  data: z.looseObject({
    areas: z.array(area),
    zones: z.array(zone),
    rules: z.object({ requirePickupInside: z.boolean(), requireDropoffInside: z.boolean() }),
    introMessage: z.string().optional(),
    expandingMessage: z.string().optional(),
    showExpandingMessage: z.boolean().optional(),
    viewportFallback: z.object({ center: position, zoom: z.number() }).optional(),
    geometryAttribution: z
      .object({
        notice: z.string(),
        sourceName: z.string(),
        sourceUrl: z.string(),
        licenseName: z.string(),
        licenseUrl: z.string(),
        dataSourcesUrl: z.string().optional(),
      })
      .optional(),
  }),
});

/** Where the platform picks up and delivers. */
export function useServiceAreaConfig(locale: string) {
  // The locale is in the key because the answer is asked for by language.
  const { data, isLoading, error, refetch } = useQuery({
    queryKey: ["service-area-config", locale],
    queryFn: async ({ signal }) => {
      const answer = await requestDashboardJson({
        method: "GET",
        path: `/api/config/service-areas?locale=${encodeURIComponent(locale)}`,
        acceptLanguage: locale,
        responseSchema: serviceAreaAnswer,
        signal,
      });
      return answer.data;
    },
    staleTime: QUERY_STALE_TIMES.STATIC,
    gcTime: QUERY_GC_TIMES.STATIC,
    meta: { silent: true },
  });
  // Null both while loading and after a failure that left no data; isLoading and error tell these
  // apart.
  return { config: data ?? null, isLoading, error, refetch };
}
