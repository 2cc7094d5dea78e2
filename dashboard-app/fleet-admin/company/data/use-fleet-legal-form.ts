/*
 * Tells what legal form the open fleet has, along with its name and its answer on heavy vehicles.
 * It reads through the same query options as the company form, so a save there shows up here too.
 * People whose roles do not allow managing access get empty values.
 */
import { useQuery } from "@tanstack/react-query";
import { canManageFleetPlatformAccessFromRoles, useActiveMemberRoles } from "#app/session";
import { readinessPaymentsClient, useActiveFleetOrganizationId } from "#app/verification/readiness";
import { deriveBusinessProfile, hasHeavyVehicles, savedLegalForm } from "../rules/business-profile";
import { legalFormStructure } from "../rules/legal-forms";
import { businessProfileQueryOptions } from "./business-profile-client";

/** What kind of company the open fleet is, for whoever may apply for it. */
export function useFleetLegalForm() {
  const organizationId = useActiveFleetOrganizationId();
  const { roles } = useActiveMemberRoles(Boolean(organizationId));
  const enabled = Boolean(organizationId) && canManageFleetPlatformAccessFromRoles(roles);
  const { data, isLoading } = useQuery({
    ...businessProfileQueryOptions(readinessPaymentsClient(), organizationId),
    enabled,
  });
  // A disabled query can still return cached data, so the permission is checked again before the
  // record is used.
  const record = enabled ? data : undefined;
  const legalForm = savedLegalForm(record);
  // Here legalForm is strictly what was saved. expectedLegalForm falls back to a form derived as
  // unsaved, which may be guessed from the company's name, so it suits expectations and not facts.
  return {
    legalForm,
    expectedLegalForm: legalForm || (record ? deriveBusinessProfile(record.profile, false).legalForm : ""),
    structure: legalFormStructure(legalForm),
    legalName: (record?.saved && record.profile?.legalName) || "",
    heavyVehicles: hasHeavyVehicles(record),
    pending: enabled && isLoading,
  };
}
