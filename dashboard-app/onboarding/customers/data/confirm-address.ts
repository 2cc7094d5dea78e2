import { type AddressIssue, localAddressIssue, validateOnboardingAddress } from "#app/onboarding/address-check";
import type { PostalAddress } from "../rules/billing-address";

export type TypedAddress = PostalAddress & { /** Of a place that was picked from the list. */ placeId: string };

/** Makes sure of an address that was typed by hand: as the map writes it, as it was typed, or what is wrong with it. */
export async function confirmAddress(
  typed: TypedAddress,
  language: string,
): Promise<{ address: TypedAddress } | { issue: AddressIssue }> {
  const isPicked = typed.postalCode && typed.city && typed.country && typed.placeId;
  if (!typed.street || isPicked) return { address: typed };

  const result = await validateOnboardingAddress({ ...typed, language });
  if (result.status === "valid") return { address: { ...typed, ...result.address } };
  const issue = result.status === "missing_api_key" ? undefined : localAddressIssue(typed, result);
  return issue ? { issue } : { address: typed };
}
