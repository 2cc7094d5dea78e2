import { z } from "zod";
import { hasValidCoordinates } from "#app/runtime";
import { normalizeSizePreset } from "../rules/shipment-items";

/** A route, goods and a promotion code that a link brings along, for one kind of workspace. */
export type BookingHandoff = z.output<typeof handoffSchema>;

export const BOOKING_HANDOFF_MAX_LENGTH = 24_000;

const text = (maxLength: number) => z.string().max(maxLength);
const count = (max: number) => z.int().min(0).max(max).default(0);
const flag = z.boolean().default(false);

const stopSchema = z
  .object({
    address: text(500),
    name: text(200),
    phone: text(80),
    email: text(254),
    details: text(2000),
    latitude: z.unknown().optional(),
    longitude: z.unknown().optional(),
  })
  .transform(({ latitude, longitude, ...stop }) => {
    // A position that cannot be right is looked up again.
    const position = { latitude: latitude as number, longitude: longitude as number };
    return hasValidCoordinates(position) ? { ...stop, ...position } : stop;
  });

const itemSchema = z.object({
  categoryKey: z
    .string()
    .regex(/^[\w-]{0,100}$/)
    .optional()
    .transform((key) => key || undefined),
  description: text(200).default(""),
  sizePreset: z
    .string()
    .default("")
    .refine((preset) => normalizeSizePreset(preset) === preset)
    .transform(normalizeSizePreset),
  quantity: count(10_000),
  unitWeightGrams: count(100_000_000),
  dimensions: z.object({ lengthMm: count(50_000), widthMm: count(50_000), heightMm: count(50_000) }).optional(),
  fragile: flag,
  keepUpright: flag,
  noStacking: flag,
});

const extraSchema = z.object({
  extraId: text(100).min(1),
  optionIds: z.array(text(100).min(1)).max(20),
  quantity: z.int().min(1).max(999).optional(),
});

const handoffSchema = z.object({
  accountType: z.enum(["personal", "business"]),
  promoCode: z
    .string()
    .transform((code) => code.trim().toUpperCase())
    .pipe(z.string().regex(/^[A-Z\d][A-Z\d_-]{0,31}$/)),
  prefill: z.object({
    version: z.literal(1),
    stops: z.array(stopSchema).min(2).max(20),
    customer: z.object({ name: text(200), email: text(254), phone: text(80) }),
    pickupDate: z.string().regex(/^(?:\d{4}-\d{2}-\d{2})?$/),
    pickupTime: z.string().regex(/^(?:(?:[01]\d|2[0-3]):[0-5]\d)?$/),
    vehicleTypeId: text(100),
    items: z.array(itemSchema).max(20).default([]),
    extras: z
      .array(extraSchema)
      .max(20)
      .refine((extras) => new Set(extras.map(({ extraId }) => extraId)).size === extras.length)
      .optional()
      .transform((extras) => (extras?.length ? extras : undefined)),
  }),
});

/** Reads what a link brings along. Whatever is wrong with it, nothing of it counts. */
export function parseBookingHandoff(encoded: string | undefined): BookingHandoff | undefined {
  if (!encoded || encoded.length > BOOKING_HANDOFF_MAX_LENGTH || !/^[\w-]+$/.test(encoded)) return undefined;
  try {
    const bytes = Uint8Array.from(atob(encoded.replaceAll("-", "+").replaceAll("_", "/")), (char) =>
      char.charCodeAt(0),
    );
    return handoffSchema.safeParse(JSON.parse(new TextDecoder("utf-8", { fatal: true }).decode(bytes))).data;
  } catch {
    return undefined;
  }
}

function encode(handoff: BookingHandoff): string {
  const bytes = new TextEncoder().encode(JSON.stringify(handoff));
  const characters = Array.from(bytes, (byte) => String.fromCharCode(byte)).join("");
  return btoa(characters).replaceAll("+", "-").replaceAll("/", "_").replace(/=+$/, "");
}

/** The end of a link that carries a booking. For sites that send a customer on with what he has entered. @public */
export function encodeBookingHandoff(handoff: BookingHandoff): string {
  const encoded = encode(handoff);
  if (encoded.length > BOOKING_HANDOFF_MAX_LENGTH) {
    throw new Error("Shorten the booking details before creating a link.");
  }
  return `#booking=${encoded}`;
}

/** Where a booking is taken over once the right workspace is open. */
export const bookingHandoffPath = (locale: string, handoff: BookingHandoff): string =>
  `/${locale}/${handoff.accountType === "business" ? "business-booking" : "booking"}?${new URLSearchParams({ booking: encode(handoff) })}`;
