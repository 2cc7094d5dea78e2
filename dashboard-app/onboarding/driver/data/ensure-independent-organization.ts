/*
 * Sees to it that a driver has a workspace of type driver. An active one of that type is kept,
 * else the first one in the list is switched to, and only without either is one created from the
 * draft's name and address. It resolves to true in each case and throws when listing or creating
 * fails.
 */
import { isOrganizationCreated, newOrganization } from "#app/onboarding/customers";
import { type AuthOrganization, authClient, readAuthOrganization } from "#app/runtime";
import { keepPageDuring, switchActiveOrganization } from "#app/session";
import type { EditedDraft } from "./use-driver-onboarding-draft-form";

/** Opens the workspace in which somebody drives for himself. Who has none yet gets one in his name. */
export async function ensureIndependentOrganizationContext({ identity, profile }: EditedDraft): Promise<boolean> {
  const { data: active } = await readAuthOrganization();
  if (active?.type === "driver") return true;
  const known = await authClient.organization.list();
  if (known.error) throw new Error(known.error.message, { cause: known.error });
  const own = (known.data as AuthOrganization[] | null)?.find(({ type }) => type === "driver");
  if (own) {
    await keepPageDuring(() => switchActiveOrganization({ organizationId: own.id, expectedType: "driver" }));
    return true;
  }
  const { street = "", postalCode = "", city = "", country = "DE", placeId } = profile?.address ?? {};
  const organization = newOrganization({
    type: "driver",
    name: identity?.fullName ?? "",
    address: { street, postalCode, city, country },
    placeId,
  });
  const { error } = await keepPageDuring(() => authClient.organization.create(organization));
  // An error does not prove that nothing was created, since the answer may have been lost, so the
  // organization is looked for before this counts as a failure.
  if (error && !(await isOrganizationCreated(organization))) throw new Error(error.message, { cause: error });
  return true;
}
