/*
 * Serves and changes the signed-in user's own data, and prepares uploads for his picture and for
 * organization logos. A profile is put together from two places: the auth service's user row, and
 * preferences kept in the store under the user's id. An update splits its fields between the two
 * and then answers with the same function that serves the GET route, so both have one shape.
 */
import { z } from "zod";
import { userProfileUpdateSchema } from "#sdk/forms";
import type { Row } from "../auth/auth-tables";
import type { Backend } from "../backend";
import { workspacesOf } from "./onboarding-status";
import { notFound, type RestRequest, type RestRoute, route, routeWithBody } from "./rest-route";

/** What the auth service does not keep about a user. */
type Preferences = { e_receipt_email?: string; e_receipt_enabled?: boolean; proof_of_delivery_enabled?: boolean };

/**
 * At most 5 MiB: 5 × 1024 × 1024 = 5,242,880 bytes.
 */
const pictureBody = z.strictObject({
  contentLength: z.int().min(0).max(5_242_880),
  contentType: z.string().trim().min(4).max(255),
});

const preferencesKey = (userId: string) => `profile/${userId}`;

/** The signed-in user's own data, and where to send pictures. */
export function profileRoutes(backend: Backend): RestRoute[] {
  const { accounts, store, clock, images } = backend;

  // Returns the table's own row, not a copy; the update below works by changing it.
  const userOf = ({ person }: Pick<RestRequest, "person">): Row => {
    const user = accounts.user.find((row) => row.id === person.userId);
    if (!user) throw notFound("user");
    return user;
  };

  const profile = (request: Pick<RestRequest, "person" | "caller">) => {
    const user = userOf(request);
    // Null fields become undefined, which JSON leaves out. The stored preferences are spread after
    // the two defaults and so win over them; put before, they would have no effect.
    return {
      id: user.id,
      email: user.email,
      accountType: request.caller?.organizationType ?? "personal",
      activeOrganizationId: request.caller?.organizationId,
      avatar_url: user.image ?? undefined,
      first_name: user.firstName ?? undefined,
      last_name: user.lastName ?? undefined,
      name: user.name,
      language: user.locale ?? undefined,
      phone_number: user.phoneNumber ?? undefined,
      e_receipt_enabled: false,
      proof_of_delivery_enabled: true,
      ...(store.values.get(preferencesKey(String(user.id))) as Preferences | undefined),
      created_at: user.createdAt,
      updated_at: user.updatedAt,
      organizations: workspacesOf(accounts, String(user.id)),
    };
  };

  return [
    route("GET", "/api/users/profile", profile),

    routeWithBody("PUT", "/api/users/profile", userProfileUpdateSchema, (request) => {
      const user = userOf(request);
      // Whatever is not named here lands in preferences, so a new field that belongs to the user
      // row has to be pulled out by name.
      const { first_name: firstName, last_name: lastName, name, language, phone_number, ...preferences } = request.body;
      // Both parts are needed to rebuild the full name. A name sent along is applied afterwards
      // and wins.
      if (firstName && lastName) Object.assign(user, { firstName, lastName, name: `${firstName} ${lastName}` });
      if (name) user.name = name;
      if (language) user.locale = language;
      // A new number has to be proved with a code first.
      if (phone_number !== undefined && phone_number !== user.phoneNumber) {
        Object.assign(user, { phoneNumber: phone_number || null, phoneNumberVerified: false });
      }
      user.updatedAt = clock.now();
      const key = preferencesKey(String(user.id));
      // Merged over the earlier values, so sending one preference leaves the others as they were.
      store.values.set(key, { ...(store.values.get(key) as Preferences | undefined), ...preferences });
      return profile(request);
    }),

    routeWithBody("POST", "/api/users/avatar/upload-url", pictureBody, (request) => {
      const user = userOf(request);
      // The row gets its image through this callback, not from the route itself. The logo route
      // below passes none, so no record is changed there.
      const picture = images.prepareUpload((imageUrl) => Object.assign(user, { image: imageUrl }));
      return { ...picture, imageUrlLarge: picture.imageUrl, success: true };
    }),

    routeWithBody("POST", "/api/users/organization-logo/upload-url", pictureBody, () => ({
      ...images.prepareUpload(),
      success: true,
    })),
  ];
}
