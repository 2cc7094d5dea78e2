/*
 * Holds a company's fields, their problems and the way the address is shown, and moves the three
 * together. Typing, free text and a picked place all write into the same values; confirm trims
 * them, looks the address up where needed, and returns the company or undefined. A placeId belongs
 * to the address parts it came with, so editing them without bringing a new one clears it. An
 * empty placeId in turn makes confirm look the address up again.
 */
import { useEffect, useState } from "react";
import { localAddressIssue, validateOnboardingAddress } from "#app/onboarding/address-check";
import type { FleetCompany } from "#app/onboarding/fleet/record";
import { type PickedAddress, useDashboardLocation } from "#app/runtime";
import {
  COMPANY_FIELD_IDS,
  type CompanyField,
  type CompanyProblem,
  checkCompany,
  problemsOfSearch,
} from "../rules/fleet-company";

/** One field that finds the address, a field for each part, or the address that was found. */
export type AddressMode = "search" | "fields" | "summary";

type Problem = CompanyProblem | "missingHouseNumber" | "unableToVerify";
type Problems = Partial<Record<CompanyField, Problem | undefined>>;

/**
 * The order of these names decides which of several faulty fields gets the focus.
 */
const fieldNames = Object.keys(COMPANY_FIELD_IDS) as CompanyField[];
const addressParts = ["street", "postalCode", "city", "country"] as const;

/** The form for a fleet's company. */
export function useCompanyForm(initial: FleetCompany, isBusy: boolean) {
  const { locale } = useDashboardLocation();
  const modeFor = ({ street }: FleetCompany): AddressMode => (street ? "summary" : "search");
  const [values, setValues] = useState(initial);
  const [problems, setProblems] = useState<Problems>({});
  const [mode, setMode] = useState(modeFor(initial));
  // Kept as state because the field may only be rendered after the mode has changed; the effect
  // below then focuses it.
  const [faulty, setFaulty] = useState<CompanyField>();

  // Fields that are being checked take no focus.
  useEffect(() => {
    if (!faulty || isBusy) return;
    document.getElementById(COMPANY_FIELD_IDS[faulty])?.focus();
    // Cleared so that a later busy phase does not pull the focus back to the same field.
    setFaulty(undefined);
  }, [faulty, isBusy]);

  /** Takes what somebody typed; what was wrong with those fields no longer counts. */
  function change(changed: Partial<FleetCompany>): void {
    // Typing a city alone empties placeId, while pick names a placeId itself and keeps it.
    const isAddressTyped = addressParts.some((part) => part in changed) && !("placeId" in changed);
    setValues((current) => ({ ...current, ...(isAddressTyped && { placeId: "" }), ...changed }));
    const answered = Object.fromEntries(Object.keys(changed).map((name) => [name, undefined]));
    setProblems((current) => ({ ...current, ...answered }));
  }

  /** Takes what the free text was understood to say. */
  function fill(proposed: Partial<Record<CompanyField, string | null>>): void {
    // Null and empty proposals are left out, so they do not erase what is already in the form.
    const given = Object.entries(proposed).filter(([, value]) => value);
    const hasAddress = addressParts.some((part) => proposed[part]);
    setValues((current) => ({ ...current, ...Object.fromEntries(given), ...(hasAddress && { placeId: "" }) }));
    if (hasAddress) setMode("fields");
    setProblems({});
  }

  function pick({ street, streetNumber, postalCode, city, country, placeId }: PickedAddress): void {
    // A place without a house number, postal code or city opens the separate fields, and its
    // placeId is dropped.
    const isWhole = Boolean(streetNumber && postalCode && city);
    change({ street, postalCode, city, country: country || values.country, placeId: isWhole ? placeId : "" });
    setMode(isWhole ? "summary" : "fields");
  }

  // Returns undefined so that validate and confirm can show problems and end in one statement.
  function show(found: Problems, nextMode: AddressMode): undefined {
    setProblems(found);
    setMode(nextMode);
    const field = fieldNames.find((name) => found[name]);
    setFaulty(field);
  }

  // Company and mode are passed in because values and mode set during the same call are not
  // readable before the next render.
  function validate(company: FleetCompany, currentMode: AddressMode): FleetCompany | undefined {
    const checked = checkCompany(company);
    if ("company" in checked) {
      setProblems({});
      // These two are carried over from the given company, whatever the check returned for the
      // rest.
      const { placeId, logo } = company;
      setValues({ ...checked.company, placeId, logo });
      return { ...checked.company, placeId, logo };
    }
    // Without a street the search stays open, with the problems rewritten for its single field.
    if (currentMode === "search" && !company.street) return show(problemsOfSearch(checked.problems), "search");
    const { street, postalCode, city, country } = checked.problems;
    // A faulty city opens the separate fields; a faulty name alone leaves the mode as it is.
    return show(checked.problems, street || postalCode || city || country ? "fields" : currentMode);
  }

  /** The company with an address that can be found. Nothing while something is missing or wants a second look. */
  async function confirm(): Promise<FleetCompany | undefined> {
    const trimmed = Object.entries(values).map(([name, value]) => [name, value.trim()]);
    const company = Object.fromEntries(trimmed) as FleetCompany;
    // An address with all of these parts and a placeId needs no new lookup, and without a street
    // there is nothing to look up.
    const isKnown = company.postalCode && company.city && company.country && company.placeId;
    if (!company.street || isKnown) return validate(company, mode);

    const result = await validateOnboardingAddress({ ...company, language: locale });
    if (result.status === "valid") {
      const found = { ...company, ...result.address };
      setValues(found);
      // In search mode the address found is shown as a summary first and nothing is returned, so
      // it takes a second confirm to go on.
      if (mode !== "search") return validate(found, mode);
      setMode("summary");
      validate(found, "summary");
      return undefined;
    }
    // When the map is not set up, the checks on the fields alone decide.
    if (result.status === "missing_api_key") return validate(company, mode);
    // A whole address in one line cannot be judged without the map.
    const issue = mode === "search" ? result.status : localAddressIssue(company, result);
    if (!issue) return validate(company, mode);
    return show({ street: issue === "missing_house_number" ? "missingHouseNumber" : "unableToVerify" }, "fields");
  }

  // Puts back values and mode together, since a restored address needs the view it was shown in.
  function reset(company: FleetCompany, nextMode: AddressMode): void {
    setValues(company);
    setProblems({});
    setMode(nextMode);
  }

  return { values, problems, mode, setMode, change, fill, pick, confirm, reset };
}

export type CompanyForm = ReturnType<typeof useCompanyForm>;
