import { useEffect, useRef } from "react";
import type { IdentityFieldPath } from "../rules/driver-identity-profile";
import { IDENTITY_FIELD_IDS } from "./identity-field-ids";

export type FieldFocusRequest = { id: number; path: IdentityFieldPath };

type FocusConditions = {
  /** Fields that are being sent take no focus. */
  isBusy: boolean;
  isAddressExpanded: boolean;
};

/** Leads to a field once for each request. One that is not on the page yet is found when the rest of the address shows. */
export function useDriverFieldFocusRequest(
  request: FieldFocusRequest | null,
  { isBusy, isAddressExpanded }: FocusConditions,
): void {
  const handled = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: more fields show with the address.
  useEffect(() => {
    if (!request || isBusy || request.id === handled.current) return;
    const field = document.getElementById(IDENTITY_FIELD_IDS[request.path]);
    if (!field) return;
    handled.current = request.id;
    field.focus({ preventScroll: true });
    const isCalm = window.matchMedia("(prefers-reduced-motion: reduce)").matches;
    field.scrollIntoView({ block: "center", behavior: isCalm ? "auto" : "smooth" });
  }, [request, isBusy, isAddressExpanded]);
}
