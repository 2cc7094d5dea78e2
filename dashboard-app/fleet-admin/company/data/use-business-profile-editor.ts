/*
 * Holds a company's details while they are edited, next to the baseline they started from and the
 * case version a save must name. The first loaded record and the prefill start the editing; after
 * that the held copy leads, and newer records reach it only through a save or a reset. From the
 * held form it derives on each render what is missing, what is required and whether anything
 * changed. A save replaces form, baseline and version together, which keeps the three in step.
 */
import { useRef, useState } from "react";
import { sameJson } from "#app/runtime";
import { type FieldGroups, laidOver } from "#app/runtime/records";
import type { BusinessProfileRecord } from "#sdk/gen/payments/v1/onboarding_pb";
import {
  type BusinessProfileForm,
  companyRequirements,
  deriveBusinessProfile,
  missingCompanyFields,
} from "../rules/business-profile";
import { type CompanySaveProblem, companySaveProblem } from "./business-profile-client";

/** What is known of a company that was never saved. */
export type BusinessProfilePrefill = Partial<BusinessProfileForm>;

/**
 * The version belongs to the record that the baseline came from; sending a newer one with an old
 * baseline would hide a conflict.
 */
type Edited = { organizationId: string; form: BusinessProfileForm; baseline: BusinessProfileForm; version: bigint };

function begin(
  organizationId: string,
  { profile, saved, caseVersion }: BusinessProfileRecord,
  prefill?: BusinessProfilePrefill,
): Edited {
  if (!profile) throw new Error("Company editor requires a loaded profile");
  const stored = deriveBusinessProfile(profile, saved);
  // Prefilled values overwrite those of a record that was never saved, key by key, but do not
  // touch a saved one. They become part of the baseline too, so a form that is merely prefilled
  // does not count as dirty.
  const form = saved ? stored : { ...stored, ...prefill };
  return { organizationId, form, baseline: form, version: caseVersion };
}

/** What a company's name and address consist of. */
const TOGETHER: FieldGroups<BusinessProfileForm> = [
  ["legalForm", "otherLegalForm", "legalName", "registerCourt", "registerNumber"],
  ["line1", "line2", "postalCode", "city", "region", "countryCode"],
];

type EditorOptions = {
  organizationId: string;
  record: BusinessProfileRecord | undefined;
  /** Nothing while it is being gathered. */
  prefill: BusinessProfilePrefill | undefined;
  askDirectors: boolean;
  askVehicles: boolean;
  save: (form: BusinessProfileForm, version: bigint) => Promise<BusinessProfileRecord | undefined>;
  onSaved: (record: BusinessProfileRecord) => void;
};

/** A company's details while they are edited. Nothing until they are loaded. */
export function useBusinessProfileEditor(options: EditorOptions) {
  const { organizationId, record, prefill, askDirectors, askVehicles, save, onSaved } = options;
  const [held, setHeld] = useState<Edited>();
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState<CompanySaveProblem>();
  const isRunning = useRef(false);

  // Details held for another organization are ignored, so a switch starts afresh and cannot save
  // one company's form under another's id.
  let edited = held?.organizationId === organizationId ? held : undefined;
  if (!edited && record?.profile && prefill) {
    edited = begin(organizationId, record, prefill);
    // Setting state during render is fine here because the condition is false on the next pass,
    // once the held copy matches the organization.
    setHeld(edited);
  }
  if (!edited || !record) return undefined;

  const { baseline, version } = edited;
  const { editable } = record;
  // A record that is closed to editing is shown as stored, whatever had been typed before.
  const form = editable ? edited.form : deriveBusinessProfile(record.profile, record.saved);
  const asksDirectors = askDirectors && !record.directorsFromPeople;
  const missing = missingCompanyFields(form, { directors: asksDirectors, vehicles: askVehicles });

  async function submit(): Promise<boolean> {
    // The ref changes at once, whereas the saving state arrives with the next render. Two quick
    // presses would both see saving as false, but the second is stopped by the ref.
    if (isRunning.current || !editable || missing.length > 0) return false;
    isRunning.current = true;
    setSaving(true);
    setError(undefined);
    try {
      const saved = await save(form, version);
      if (!saved?.profile) throw new Error("Company save did not return a profile");
      // Starts over from the answer, so the next save names the new case version. On failure this
      // line is not reached, and the typed form stays for another attempt.
      setHeld(begin(organizationId, saved));
      onSaved(saved);
      return true;
    } catch (failure) {
      setError(companySaveProblem(failure));
      return false;
    } finally {
      isRunning.current = false;
      setSaving(false);
    }
  }

  return {
    form,
    baseline,
    update: (changed: Partial<BusinessProfileForm>) =>
      setHeld((current) => current && { ...current, form: { ...current.form, ...changed } }),
    /** Takes the details as somebody else has saved them, under what was typed here. */
    reset(fresh: BusinessProfileRecord): void {
      // A reset during a save is dropped, since the answer to that save would replace the held
      // details anyway.
      if (!fresh.profile || isRunning.current) return;
      setError(undefined);
      const now = begin(organizationId, fresh, prefill);
      // The form is combined from the old baseline, the typed form and the fresh baseline, with
      // TOGETHER naming the fields that form one unit. The version comes from the fresh record, so
      // the next save is measured against what was just loaded.
      setHeld({ ...now, form: laidOver(baseline, form, now.baseline, TOGETHER) });
    },
    submit,
    saving,
    error,
    editable,
    missing,
    asksDirectors,
    directorsFromPeople: askDirectors && record.directorsFromPeople,
    asksVehicles: askVehicles,
    requirements: companyRequirements(form),
    dirty: editable && !sameJson(form, baseline),
    canSave: editable && !saving && missing.length === 0,
  };
}

export type BusinessProfileEditor = NonNullable<ReturnType<typeof useBusinessProfileEditor>>;
