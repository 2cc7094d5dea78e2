/*
 * Sends a chosen file to the platform as base64 inside a JSON request and returns the rows found
 * in it. The answer holds either vehicles or customers, told apart by `kind`, and the TypeScript
 * types are derived from the schemas that check it, so the two cannot drift apart. Failures are
 * thrown, and `listProblemKey` turns them into the key of a message.
 */
import { z } from "zod";
import { DashboardApiError, requestDashboardJson } from "#app/runtime";
import { FLEET_LIST_IMPORT_MAX_BODY_BYTES, FLEET_LIST_IMPORT_REQUEST } from "#sdk/forms";
import { listMediaType, toBase64 } from "../rules/list-file";

/**
 * Names and type lists are cut to these limits before sending: of 75 vehicle types, the first 60
 * go along.
 */
const MAX_FILE_NAME_LENGTH = 200;
const MAX_VEHICLE_TYPES = 60;
const MAX_NAME_LENGTH = 120;

/**
 * Text that is not there has to come as null; a field left out altogether fails the schema.
 */
const text = z.string().nullable();

const vehicleRow = z.object({
  row: z.number(),
  licensePlate: text,
  typeText: text,
  vehicleTypeId: text,
  brand: text,
  model: text,
  color: text,
  year: z.number().nullable(),
});

const customerRow = z.object({
  row: z.number(),
  name: z.string(),
  contactName: text,
  email: text,
  phone: text,
  street: text,
  postalCode: text,
  city: text,
  country: text,
});

const readingSchema = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("vehicles"), reply: z.string(), rows: z.array(vehicleRow), skippedRows: z.number() }),
  z.object({ kind: z.literal("customers"), reply: z.string(), rows: z.array(customerRow), skippedRows: z.number() }),
]);

export type ListedVehicle = z.output<typeof vehicleRow>;
export type ListedCustomer = z.output<typeof customerRow>;
/** What the platform has found in a list. */
export type ListReading = z.output<typeof readingSchema>;

type ListToRead = {
  file: File;
  locale: "de" | "en";
  /** Helps to tell which vehicle type a text means. */
  vehicleTypes: readonly { id: string; name: string }[];
  signal?: AbortSignal;
};

/** Has a fleet's own list read by the platform. */
export async function readFleetSetupList({ file, locale, vehicleTypes, signal }: ListToRead): Promise<ListReading> {
  // Settled before the file is read into memory, so an unsupported file throws without a request.
  const mediaType = listMediaType(file);
  if (!mediaType) throw new Error("Only CSV or Excel files");
  const short = (name: string) => name.slice(0, MAX_NAME_LENGTH);
  return requestDashboardJson({
    method: "POST",
    path: "/api/fleet/setup/lists/read",
    body: {
      filename: file.name.slice(0, MAX_FILE_NAME_LENGTH),
      mediaType,
      content: toBase64(new Uint8Array(await file.arrayBuffer())),
      locale,
      vehicleTypes: vehicleTypes
        .slice(0, MAX_VEHICLE_TYPES)
        .map(({ id, name }) => ({ id: short(id), name: short(name) })),
    },
    requestSchema: FLEET_LIST_IMPORT_REQUEST,
    responseSchema: readingSchema,
    maxBodyBytes: FLEET_LIST_IMPORT_MAX_BODY_BYTES,
    signal,
  });
}

/** The text for a list that could not be read. */
export function listProblemKey(error: unknown) {
  // Errors of another class have no code here and end as "unavailable", as do codes that are not
  // listed below.
  const code = error instanceof DashboardApiError ? error.code : undefined;
  if (code === "NOT_A_LIST") return "notAList";
  if (code === "UNREADABLE") return "unreadable";
  return code === "RATE_LIMITED" ? "limit" : "unavailable";
}
