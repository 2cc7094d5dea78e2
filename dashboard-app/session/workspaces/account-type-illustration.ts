/*
 * Maps each kind of workspace to the path of its drawing, and gives unknown kinds the personal
 * one.
 */
import type { OrganizationType } from "#auth-config";

/** The drawing that stands for each kind of workspace. */
export const ACCOUNT_TYPE_ILLUSTRATIONS: Readonly<Record<OrganizationType, string>> = {
  personal: "/account-types/personal.svg",
  business: "/account-types/business.svg",
  driver: "/account-types/driver.svg",
  fleet: "/account-types/fleet.svg",
};

export function accountTypeIllustration(type: string): string {
  // Looks through the table's own entries, so a type such as "toString" does not find an inherited
  // function.
  const known = Object.entries(ACCOUNT_TYPE_ILLUSTRATIONS).find(([name]) => name === type);
  return known?.[1] ?? ACCOUNT_TYPE_ILLUSTRATIONS.personal;
}
