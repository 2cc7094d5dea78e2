import { z } from "zod";

const MAX_LIST_BYTES = 1_048_576;

/** A list of that size as text, with everything that goes beside it: more than other requests may hold. */
export const FLEET_LIST_IMPORT_MAX_BODY_BYTES = 1_500_000;

const vehicleTypes = z.array(z.strictObject({ id: z.string().max(120), name: z.string().max(120) })).max(60);
const locale = z.enum(["de", "en"]);

/** What a new fleet tells about itself in its own words. */
export const FLEET_SETUP_STEP_REQUEST = z.strictObject({
  step: z.enum(["company", "usage", "fleet_facts", "platform_questions"]),
  text: z.string().min(1).max(1000),
  locale,
  vehicleTypes: vehicleTypes.optional(),
});

/** A fleet's own list of vehicles or customers, to be read by the platform. */
export const FLEET_LIST_IMPORT_REQUEST = z.strictObject({
  filename: z.string().min(1).max(200),
  mediaType: z.enum(["text/csv", "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"]),
  content: z.base64().max(4 * Math.ceil(MAX_LIST_BYTES / 3)),
  locale,
  vehicleTypes,
});

export type FleetSetupStepRequest = z.infer<typeof FLEET_SETUP_STEP_REQUEST>;
export type FleetListImportRequest = z.infer<typeof FLEET_LIST_IMPORT_REQUEST>;
