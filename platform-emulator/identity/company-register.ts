/*
 * Answers the calls of a company search from a fixed list of entries. Starting stores a lookup
 * among the backend's values, the other calls read it back, and choosing an entry replaces it with
 * a copy that holds the choice. No timer runs: `describe` works out the state from the clock and
 * the stored times, so a client has to ask again to see progress. Before a lookup is read or
 * stored, `ownerIn` settles who asks and for which organization.
 */
import { randomUUID } from "node:crypto";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type IdentityVerificationService,
  IdentityVerificationLookupStatus as Status,
} from "#sdk/gen/payments/v1/identity_verification_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { forbidden, invalid, notFound } from "../rpc/refusal";

type Entry = {
  id: string;
  name: string;
  number: string;
  court: string;
  /**
   * The key of the form, such as `gmbh`, which goes into the profile; `label` is what the
   * candidate list shows for it.
   */
  legalForm: string;
  label: string;
  /**
   * Passed on to the candidate list as it stands; nothing here chooses by it.
   */
  status: string;
  street: string;
  postalCode: string;
  city: string;
  directors: string[];
};

const entry = (
  id: string,
  name: string,
  form: [id: string, label: string],
  rest: Omit<Entry, "id" | "name" | "legalForm" | "label">,
): Entry => ({
  id,
  name,
  legalForm: form[0],
  label: form[1],
  ...rest,
});
const gmbh: [string, string] = ["gmbh", "GmbH"];

const REGISTER: Entry[] = [
  entry("lindner-transporte", "Lindner Transporte GmbH", gmbh, {
    number: "HRB 118204",
    court: "Amtsgericht Köln",
    status: "Active",
    street: "Lindenallee 12",
    postalCode: "50674",
    city: "Köln",
    directors: ["Nora Lindner"],
  }),
  entry("lindner-umzuege", "Lindner Umzüge UG (haftungsbeschränkt)", ["ug", "UG (haftungsbeschränkt)"], {
    number: "HRB 90311",
    court: "Amtsgericht Bonn",
    status: "Struck Off",
    street: "Hafenstraße 4",
    postalCode: "53111",
    city: "Bonn",
    directors: ["Paul Lindner"],
  }),
  entry("rheinland", "Rheinland Transporte GmbH", gmbh, {
    number: "HRB 104418",
    court: "Amtsgericht Köln",
    status: "Active",
    street: "Robert-Perthel-Straße 24",
    postalCode: "50739",
    city: "Köln",
    directors: ["Sabine Kessler"],
  }),
  entry("hansen", "Hansen Logistik GmbH", gmbh, {
    number: "HRB 21877",
    court: "Amtsgericht Kiel",
    status: "Active",
    street: "Werftstraße 110",
    postalCode: "24143",
    city: "Kiel",
    directors: ["Ole Hansen"],
  }),
  entry("ahrens", "Spedition Ahrens GmbH & Co. KG", ["gmbh_co_kg", "GmbH & Co. KG"], {
    number: "HRA 5527",
    court: "Amtsgericht Hamburg",
    status: "Active",
    street: "Werftstraße 31",
    postalCode: "20457",
    city: "Hamburg",
    directors: ["Jonas Ahrens"],
  }),
];

const SEARCH_MS = 2_000;
const READING_MS = 1_500;
/**
 * Counted from the start of the search; choosing an entry doesn't extend it.
 */
const LIFETIME_MS = 10 * 60_000;

/**
 * `query` is kept in the form that `plain` gives, ready to compare. `chosenAt` means nothing until
 * an entry has been chosen.
 */
type Lookup = { organizationId: string; query: string; startedAt: number; chosen: string; chosenAt: number };

/**
 * Makes spelling matter less: `HRB 118204` and `hrb-118204` both become `hrb118204`. Umlauts stay,
 * so `umzuege` doesn't find `Umzüge`.
 */
const plain = (text: string) => text.toLowerCase().replace(/[^\p{L}\d]/gu, "");

type RegisterMethods = "startCompanyRegisterLookup" | "getCompanyRegisterLookup" | "selectCompanyRegisterCandidate";

/** Searches the commercial register. Both the search and the reading of an entry go on after the answer. */
export function companyRegisterMethods({
  store: { values },
  clock,
}: Backend): Pick<ServiceImpl<typeof IdentityVerificationService>, RegisterMethods> {
  const keyOf = (id: string) => `company-register/${id}`;

  // Gives back the organization of the caller that was found, and callers of this function go on
  // with that one rather than with the request's.
  function ownerIn(context: HandlerContext, organizationId: string, actorId: string): string {
    const caller = callerWith(context, "fleetAdministration", organizationId);
    if (caller.userId !== actorId) throw forbidden("somebody else is signed in");
    return caller.organizationId;
  }

  function find(organizationId: string, id: string): Lookup {
    const lookup = values.get(keyOf(id)) as Lookup | undefined;
    // A lookup of another organization gets the same answer as one that doesn't exist, so an id
    // tells outsiders nothing.
    if (lookup?.organizationId !== organizationId) throw notFound("lookup");
    return lookup;
  }

  function describe(lookupId: string, { query, startedAt, chosen, chosenAt }: Lookup) {
    const now = clock.now().getTime();
    // Names match on a part, numbers only as a whole: `lindner` finds two entries, `hrb118204`
    // finds one and `118204` none.
    const found = REGISTER.filter(({ name, number }) => plain(name).includes(query) || plain(number) === query);
    // An id that isn't in the register finds no company, and the lookup then goes on as if nothing
    // had been chosen.
    const company = REGISTER.find(({ id }) => id === chosen);
    const candidates = found.map(({ id, name, number, label, status }) => ({
      candidateId: id,
      name,
      registrationNumber: number,
      legalFormLabel: label,
      status,
    }));
    // Comes before the other states, so even a finished profile is no longer given out after ten
    // minutes.
    if (now - startedAt > LIFETIME_MS) return { lookup: { lookupId, status: Status.EXPIRED } };
    if (!company) {
      // After 1,999 ms the search still runs, after 2,000 it is ready. When nothing matches, the
      // status is `FOUND` all the same, with an empty list.
      const isReady = now - startedAt >= SEARCH_MS;
      return {
        lookup: { lookupId, ...(isReady ? { status: Status.FOUND, candidates } : { status: Status.SEARCHING }) },
      };
    }
    // Counted from the choice: an entry chosen 3,000 ms after the start is being read until 4,499
    // and has its profile from 4,500 on.
    if (now - chosenAt < READING_MS) return { lookup: { lookupId, status: Status.SELECTING } };
    const { name, legalForm, court, number, street, postalCode, city, directors } = company;
    const profile = {
      legalName: name,
      legalForm,
      registerCourt: court,
      registerNumber: number,
      registeredAddress: { line1: street, postalCode, city, countryCode: "DE" },
      managingDirectors: directors,
    };
    return { lookup: { lookupId, status: Status.SELECTED, profile } };
  }

  return {
    startCompanyRegisterLookup: (request, context) => {
      const organizationId = ownerIn(context, request.organizationId, request.expectedActorId);
      // The number wins when both are given. Text without letters or digits, such as `--`, shrinks
      // to nothing and is refused below, as it would otherwise be part of every name.
      const query = plain(request.registrationNumber || request.name);
      if (!query) throw invalid("say what to search for");
      const id = randomUUID();
      const lookup = { organizationId, query, startedAt: clock.now().getTime(), chosen: "", chosenAt: 0 };
      values.set(keyOf(id), lookup);
      return describe(id, lookup);
    },

    getCompanyRegisterLookup: ({ organizationId, expectedActorId, lookupId }, context) =>
      describe(lookupId, find(ownerIn(context, organizationId, expectedActorId), lookupId)),

    selectCompanyRegisterCandidate: ({ organizationId, expectedActorId, lookupId, candidateId }, context) => {
      const lookup = find(ownerIn(context, organizationId, expectedActorId), lookupId);
      // Checked before anything is stored. Choosing too late is an error, whereas merely asking
      // for an expired lookup answers with a status.
      if (clock.now().getTime() - lookup.startedAt > LIFETIME_MS) {
        throw new ConnectError("the search has expired", Code.FailedPrecondition);
      }
      // Choosing again replaces the earlier choice and starts the reading anew, while `startedAt`
      // stays as it was.
      const chosen = { ...lookup, chosen: candidateId, chosenAt: clock.now().getTime() };
      values.set(keyOf(lookupId), chosen);
      return describe(lookupId, chosen);
    },
  };
}
