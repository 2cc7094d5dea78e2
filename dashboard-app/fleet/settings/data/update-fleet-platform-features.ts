import * as z from "zod/mini";
import { requestDashboardJson } from "#app/runtime";

const answerSchema = z.object({
  success: z.literal(true),
  enabled: z.boolean(),
  lockedByPlatform: z.boolean(),
  entitlements: z.array(
    z.object({
      module: z.enum(["platform_orders", "marketplace_dispatch"]),
      enabled: z.boolean(),
      config: z.record(z.string(), z.unknown()),
    }),
  ),
});

/** Whether a fleet takes part in the platform's marketplace, and whether that is its own choice. */
export type FleetPlatformFeatures = Omit<z.infer<typeof answerSchema>, "success">;

export const FLEET_PLATFORM_FEATURES_QUERY_KEY = ["fleet-platform-features"] as const;

const path = "/api/fleet/platform-features";
const withoutSuccess = ({ success: _, ...features }: z.infer<typeof answerSchema>): FleetPlatformFeatures => features;

export const getFleetPlatformFeatures = async (signal?: AbortSignal): Promise<FleetPlatformFeatures> =>
  withoutSuccess(await requestDashboardJson({ method: "GET", path, responseSchema: answerSchema, signal }));

/** Lets the open fleet take part in the platform's marketplace, or leave it. */
export const updateFleetPlatformFeatures = async (enabled: boolean): Promise<FleetPlatformFeatures> =>
  withoutSuccess(
    await requestDashboardJson({ method: "PATCH", path, body: { enabled }, responseSchema: answerSchema }),
  );
