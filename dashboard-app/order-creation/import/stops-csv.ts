import { parseCsv, platformNow } from "#app/runtime";
import { emptyStopContact, type OrderStop } from "../rules/order-stop";

export const MAX_IMPORTED_STOPS = 20;

/** Why a list of addresses is no route. */
export class StopsCsvError extends Error {
  override name = "StopsCsvError";
  constructor(
    readonly code: "too-few-stops" | "missing-address-column",
    message: string,
  ) {
    super(message);
  }
}

const TEMPLATE = [
  "address,latitude,longitude",
  "123 Pickup St,40.7128,-74.0060",
  "456 Dropoff Ave,40.7589,-73.9851",
].join("\n");

/** A list to fill in. */
export const addressTemplate = () => new Blob([TEMPLATE], { type: "text/csv" });

/** The stops of a route, one for each row of a list, from its pickup to its drop-off. */
export function parseStopsCsv(text: string, now = platformNow()): OrderStop[] {
  const { header, rows } = parseCsv(text, MAX_IMPORTED_STOPS);
  if (rows.length < 2) throw new StopsCsvError("too-few-stops", "CSV must contain at least two address rows");
  const columns = header.map((cell) =>
    cell
      .replace(/^\uFEFF/, "")
      .trim()
      .toLowerCase(),
  );
  const address = columns.indexOf("address");
  if (address < 0) throw new StopsCsvError("missing-address-column", "CSV must contain an address column");

  const places = [columns.indexOf("latitude"), columns.indexOf("longitude")];
  /** Without coordinates, what stands in their columns is the rest of an address that has commas. */
  function placeIn(row: readonly string[]) {
    const [latitude, longitude] = places.map((column) => Number(row[column]?.trim().replace(",", ".") || Number.NaN));
    const written = row[address] ?? "";
    if (Number.isFinite(latitude) && Number.isFinite(longitude)) return { address: written, latitude, longitude };
    const rest = row.filter((cell, column) => cell && (places.includes(column) || column >= columns.length));
    return { address: [written, ...rest].filter(Boolean).join(", ") };
  }
  return rows.map((row, index) => {
    const type = index === 0 ? "pickup" : index === rows.length - 1 ? "dropoff" : "stop";
    return {
      id: type === "stop" ? `stop-${now + index}` : type,
      type,
      ...placeIn(row),
      deliveryInfo: emptyStopContact(),
    };
  });
}
