/*
 * Covers the rules that are easy to break unnoticed: how accounts and platform companies merge
 * into groups, which contact a snapshot accepts, and when a plate keeps its country. The functions
 * under test are pure, so plain messages and texts are enough and no service is called.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { CrmAccountSchema, CrmContactSchema, PartnerLinkStatus } from "#sdk/gen/crm/v1/crm_pb";
import { TransportCompanySchema, TransportServiceType } from "#sdk/gen/orders/v1/order_pb";
import {
  EMPTY_SUBCONTRACT_PLATES,
  isPlateInvalid,
  normalizeSubcontractPlate,
  withVehicleCountry,
} from "./subcontract-form";
import { groupSubcontractorDirectory, subcontractorSnapshot } from "./subcontractor-directory";

it("lists a connected partner once, as the fleet that it is", () => {
  const partnerLink = { state: PartnerLinkStatus.CONNECTED, partnerOrganizationId: "p" };
  const accounts = [{ id: "a", partnerLink }, { id: "b" }].map((fields) => create(CrmAccountSchema, fields));
  // "p" is already connected through account "a", "own" is the asking fleet, and "new" is unknown
  // to it, so just "new" may remain as registered.
  const companies = ["p", "own", "new"].map((id) =>
    create(TransportCompanySchema, { id, type: TransportServiceType.FLEET }),
  );
  const groups = groupSubcontractorDirectory(accounts, companies, "own");
  expect(groups.map(({ id, entries }) => [id, ...entries.map(({ key }) => key)].join(" "))).toEqual([
    "partners carrier:p",
    "registered carrier:new",
    "saved crm:b",
  ]);
});

it("refuses a contact of somebody else", () => {
  const [account, contact] = [create(CrmAccountSchema, { id: "a" }), create(CrmContactSchema, { accountId: "b" })];
  expect(() => subcontractorSnapshot(account, contact)).toThrow("Contact belongs to another account.");
});

it("keeps a country only with its plate", () => {
  expect(normalizeSubcontractPlate(" ", "AT")).toEqual({ plate: "", country: "" });
  expect(normalizeSubcontractPlate("w 1234 a", "AT").country).toBe("AT");
  // "Austria" is not a country code that is recognised, so the plate stays and the country is
  // dropped.
  expect(normalizeSubcontractPlate("K-AB 12", "Austria").country).toBe("");
  expect([isPlateInvalid(""), isPlateInvalid("K-AB 1234"), isPlateInvalid("!")]).toEqual([false, false, true]);
  // Both countries start out empty and therefore equal, so the trailer follows the vehicle to
  // "AT".
  const german = withVehicleCountry(EMPTY_SUBCONTRACT_PLATES, "AT");
  expect(german.trailerPlateCountry).toBe("AT");
  // Here the trailer's "PL" differs from the vehicle's "AT", so clearing the vehicle's country
  // leaves it alone.
  expect(withVehicleCountry({ ...german, trailerPlateCountry: "PL" }, "").trailerPlateCountry).toBe("PL");
});
