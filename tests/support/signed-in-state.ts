import { join } from "node:path";
import { decryptIn, encryptIn } from "#electron-on-chromium/testing";
import { followSignInPage } from "#platform";
import { createDesktopAuthService } from "#shell/auth";
import { isAppRoute, openPreferencesStore } from "#shell/preferences";

type SignedInState = { userDataPath: string; apiOrigin: string; email: string };

/**
 * Signs somebody in before the application starts, with its own code and without a window: it then finds the session
 * among its files, as after any earlier sign-in.
 */
export async function writeSignedInState({ userDataPath, apiOrigin, email }: SignedInState): Promise<void> {
  let link = "";
  const auth = createDesktopAuthService({
    apiBaseUrl: new URL(apiOrigin),
    authSignInUrl: new URL(apiOrigin),
    fetch,
    secrets: {
      isAvailable: () => true,
      encrypt: (text) => encryptIn(userDataPath, text),
      decrypt: (secret) => decryptIn(userDataPath, secret),
    },
    userDataPath,
    openInBrowser: async (address) => {
      link = await followSignInPage(address, email);
    },
  });
  await auth.requestAuth("en");
  await auth.authenticateCallback(link);
}

/** Lets the application start where its user was last. False when it never remembers such an address. */
export function writeLastRoute(userDataPath: string, route: string): boolean {
  if (!isAppRoute(route)) return false;
  openPreferencesStore(join(userDataPath, "desktop-preferences.json")).update({ lastRoute: route });
  return true;
}
