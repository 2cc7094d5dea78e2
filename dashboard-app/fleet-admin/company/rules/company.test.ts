/*
 * Pins down the rules of company registration with fixed data: which legal form a profile is read
 * as, which fields it still lacks, how register data is merged in, and what state its papers are
 * in. Small builders supply a complete profile or paper, and the cases override only what they are
 * about. Paper states are judged at the fixed moment `now`, so the results do not shift with the
 * clock.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import type { VerificationDocument } from "#app/verification/readiness";
import { BusinessProfileSchema } from "#sdk/gen/payments/v1/identity_verification_pb";
import {
  deriveBusinessProfile,
  mergeRegisterProfile,
  missingCompanyFields,
  toBusinessProfile,
} from "./business-profile";
import {
  carrierDocumentPages,
  documentPageDefinition,
  documentPageState,
  validityDateRange,
} from "./registration-documents";
import { sampleDocumentPreview } from "./sample-documents";

const address = { line1: "Ring 1", postalCode: "50667", city: "Köln", countryCode: "DE" };
/**
 * `profile` is spread last, so a case can replace the whole address, as the Dutch one does.
 */
const stored = (profile: object = {}) =>
  create(BusinessProfileSchema, { legalName: "Lindner GmbH", registeredAddress: address, ...profile });

it.each([
  { says: "what its name tells", profile: {}, saved: false, form: { legalForm: "gmbh" } },
  { says: "nothing it has not saved", profile: { legalForm: "B.V." }, saved: false, form: { legalForm: "gmbh" } },
  {
    says: "free text that it has saved",
    profile: { legalForm: "Stiftung" },
    saved: true,
    form: { legalForm: "other", otherLegalForm: "Stiftung" },
  },
  {
    says: "a form of its own country",
    profile: { legalForm: "B.V.", registeredAddress: { ...address, countryCode: "NL" } },
    saved: true,
    form: { legalForm: "foreign", otherLegalForm: "B.V." },
  },
])("reads of a company $says", ({ profile, saved, form }) => {
  const read = deriveBusinessProfile(stored(profile), saved);
  expect(read).toMatchObject(form);
  // A round trip: `Stiftung` is split into `other` plus its text for the form and has to come back
  // as the same string. Unsaved profiles are left out, since their form comes from the name and
  // not from `profile.legalForm`.
  if (saved) expect(toBusinessProfile(read).legalForm).toBe(profile.legalForm);
});

it.each([
  { legalForm: "einzelunternehmen", missing: ["contactEmail", "heavyVehicles"] },
  { legalForm: "kg", missing: ["registerCourt", "registerNumber", "contactEmail", "heavyVehicles"] },
  { legalForm: "gmbh", missing: ["registerCourt", "registerNumber", "directors", "contactEmail", "heavyVehicles"] },
  {
    legalForm: "ag",
    missing: ["registerCourt", "registerNumber", "directors", "supervisoryBoardChair", "contactEmail", "heavyVehicles"],
  },
])("misses $missing of a company of the form $legalForm", ({ legalForm, missing }) => {
  // `true` marks the profile as saved, so the form of the row counts and not the GmbH at the end
  // of the name.
  const form = deriveBusinessProfile(stored({ legalForm }), true);
  // `toEqual` compares the order too, so the fields have to come in the sequence listed. Both
  // options are on, yet a `kg` is not asked for directors.
  expect(missingCompanyFields(form, { directors: true, vehicles: true })).toEqual(missing);
});

it("takes from the register what it knows, and an address only as a whole", () => {
  // Without a postal code none of this address may be taken: mixing it in would put Hafen 3 in
  // Bonn under 50667, the code of Köln.
  const picked = create(BusinessProfileSchema, {
    legalName: "Lindner Logistik GmbH",
    registerNumber: "HRB 7",
    registeredAddress: { line1: "Hafen 3", city: "Bonn" },
  });
  expect(mergeRegisterProfile(stored({ legalForm: "gmbh" }), picked)).toMatchObject({
    legalName: "Lindner Logistik GmbH",
    legalForm: "gmbh",
    registerNumber: "HRB 7",
    registeredAddress: address,
  });
});

const now = Date.parse("2026-03-10T12:00:00Z");
const paper = (change: Partial<VerificationDocument>): VerificationDocument => ({
  id: "d1",
  documentType: "liability_insurance",
  filename: "a.pdf",
  contentType: "application/pdf",
  sizeBytes: 1,
  scanStatus: "clean",
  reviewStatus: "",
  completedAt: "2026-01-01",
  createdAt: "2026-01-01",
  validUntil: null,
  reviewReason: "",
  reviewNote: "",
  ...change,
});
const accepted = (validUntil: string) => paper({ reviewStatus: "accepted", validUntil });
/**
 * Created two months after `d1` and under another id, so next to an accepted paper it is picked as
 * the renewal.
 */
const newer = (change: Partial<VerificationDocument>) => paper({ id: "d2", createdAt: "2026-03-01", ...change });

// The last day still counts: at noon on 10 March a paper valid until 2026-03-10 is `expiring`, one
// valid until 2026-03-09 is `expired`. The two infected rows differ in the accepted paper behind
// them, which keeps `done` true in the first.
it.each([
  { documents: [], state: "missing", done: false },
  { documents: [paper({ completedAt: null })], state: "missing", done: false },
  { documents: [accepted("2026-03-09")], state: "expired", done: false },
  { documents: [accepted("2026-03-10")], state: "expiring", done: true },
  { documents: [accepted("2026-03-09"), newer({})], state: "renewal_in_review", done: true },
  { documents: [accepted("2026-03-09"), newer({ reviewStatus: "rejected" })], state: "renewal_declined", done: false },
  { documents: [accepted("2027-03-09"), newer({ scanStatus: "infected" })], state: "scan_failed", done: true },
  { documents: [newer({ scanStatus: "infected" })], state: "scan_failed", done: false },
])("sees an insurance that is $state", ({ documents, state, done }) => {
  const page = documentPageDefinition("liability_insurance", "", true);
  expect(documentPageState(page, documents, now)).toMatchObject({ state, done });
  // Who has not said that he runs heavy vehicles needs none.
  expect(documentPageState(documentPageDefinition("liability_insurance", ""), documents, now).done).toBe(true);
});

it.each([
  ["", ["gewerbeanmeldung", "handelsregisterauszug"]],
  ["gmbh", ["handelsregisterauszug"]],
  ["foreign", ["handelsregisterauszug"]],
  ["freiberufler", ["gewerbeanmeldung"]],
])("asks a company of the form %j for %j", (legalForm, types) => {
  expect(documentPageDefinition("business_registration", legalForm).documentTypes).toEqual(types);
});

it("asks for papers of heavy vehicles unless there are none", () => {
  // `null` means that the fleet has not answered yet, and it is shown as many pages as one that
  // said yes.
  expect([null, true, false].map((heavy) => carrierDocumentPages(heavy).length)).toEqual([3, 3, 1]);
});

it("lets a paper run out within its usual time", () => {
  // Five years after 29 February 2024 would be 29 February 2029, a day that does not exist, so the
  // date rolls over to 1 March.
  expect(validityDateRange("liability_insurance", new Date("2024-02-29T12:00:00Z"))).toEqual({
    min: "2024-02-29",
    max: "2029-03-01",
  });
  expect(validityDateRange("vehicle_registration")).toBeNull();
});

it.each([
  ["einzelunternehmen", "C.1.1   Mustermann"],
  ["ug", "C.1.1   Muster Transporte UG (haftungsbeschränkt)"],
])("shows whose name a vehicle's papers bear: %s", (legalForm, text) => {
  expect(sampleDocumentPreview("vehicle_registration", legalForm)?.blocks).toContainEqual({
    kind: "field",
    text,
    highlight: true,
  });
});
