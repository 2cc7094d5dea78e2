/*
 * Serves two requests of a fleet's setup: one turns a free answer into form fields, the other
 * turns an uploaded file into rows of vehicles or customers. The parsing is done by
 * understandAnswer and readList; here their results become replies in the caller's language or
 * refusals with status 422. Nothing is stored.
 */
import { REST_BODY_SCHEMAS } from "#sdk/forms";
import type { Backend } from "../backend";
import { memberWith, RestRefusal, type RestRoute, routeWithBody } from "../rest/rest-route";
import { type ReadList, readList } from "./read-list";
import { understandAnswer } from "./understand-answer";

const REPLIES = {
  de: {
    understood: "Verstanden. Prüfe bitte die Felder.",
    vehicles: (count: number) => `${count} ${count === 1 ? "Fahrzeug" : "Fahrzeuge"} gefunden.`,
    customers: (count: number) => `${count} Kunden gefunden.`,
  },
  en: {
    understood: "Got it. Please check the fields.",
    vehicles: (count: number) => `${count} ${count === 1 ? "vehicle" : "vehicles"} found.`,
    customers: (count: number) => `${count} ${count === 1 ? "customer" : "customers"} found.`,
  },
};

/** Helps a new fleet with its first answers: reads what it says in its own words, and the lists it already has. */
export function fleetSetupRoutes({ store }: Backend): RestRoute[] {
  function readVehicleType(row: ReadList["rows"][number]) {
    const text = row.typeText?.toLowerCase();
    const types = store.vehicleTypes.list();
    // A name that begins with the text wins over one that only contains it: "van" finds "Van XL"
    // before "Minivan", whatever their order. Without a text or a match the id is null.
    const type =
      text &&
      (types.find(({ name }) => name.toLowerCase().startsWith(text)) ??
        types.find(({ name }) => name.toLowerCase().includes(text)));
    return { ...row, vehicleTypeId: type ? type.id : null };
  }

  return [
    routeWithBody("POST", "/api/fleet/setup/interpret", REST_BODY_SCHEMAS.fleetSetupInterpret, ({ body }) => {
      const fields = understandAnswer(body);
      if (!fields) throw new RestRefusal(422, "NOT_UNDERSTOOD", "the answer says nothing about this step");
      return { step: body.step, fields, reply: REPLIES[body.locale].understood };
    }),

    routeWithBody("POST", "/api/fleet/setup/lists/read", REST_BODY_SCHEMAS.fleetSetupListRead, (request) => {
      memberWith(request, "fleetAdministration");
      const { content, mediaType, locale } = request.body;
      let list: ReadList | undefined;
      try {
        // Whatever isn't text/csv is read as a spreadsheet. A damaged file throws, while a
        // readable one without known columns gives undefined, hence the two different refusals.
        list = readList(Buffer.from(content, "base64"), mediaType !== "text/csv");
      } catch {
        throw new RestRefusal(422, "UNREADABLE", "the file is damaged");
      }
      if (!list) throw new RestRefusal(422, "NOT_A_LIST", "the file has no columns of vehicles or customers");
      const reply = REPLIES[locale][list.kind](list.rows.length);
      if (list.kind === "customers") return { ...list, reply };
      // "2019" becomes 2019; a missing year gives 0 and words give NaN, and both turn into null.
      const rows = list.rows.map((row) => ({ ...readVehicleType(row), year: Number(row.year) || null }));
      return { ...list, rows, reply };
    }),
  ];
}
