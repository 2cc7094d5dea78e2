import { serviceToken, signInOnDesktop } from "./sign-in";

type Origin = { origin: string };

/**
 * Calls the platform's REST routes in the name of a person, as the desktop does. Answers status and JSON. With an id, the same
 * attempt can come again.
 */
export async function restFor(platform: Origin, email: string) {
  const { access_token: token } = await serviceToken(platform, await signInOnDesktop(platform, email));
  return async (method: string, path: string, body?: unknown, requestId?: string) => {
    const response = await fetch(platform.origin + path, {
      method,
      headers: {
        authorization: `Bearer ${token}`,
        ...(body === undefined ? {} : { "content-type": "application/json" }),
        ...(requestId && { "idempotency-key": requestId }),
      },
      body: JSON.stringify(body),
    });
    return { status: response.status, body: JSON.parse(await response.text()) };
  };
}
