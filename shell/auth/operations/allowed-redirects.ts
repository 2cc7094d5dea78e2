const MAX_RETURN_LENGTH = 2048;

/** The address in a password mail may only lead to the platform's own page for a new password. */
export function isAllowedPasswordResetRedirect(address: unknown, signInOrigin: string): boolean {
  const url = parseOwnAddress(address, signInOrigin);
  if (!url || !/^\/(?:de|en)\/reset-password$/.test(url.pathname)) return false;
  const names = [...url.searchParams.keys()];
  const isKnown = names.every((name) => name === "app" || name === "returnTo") && new Set(names).size === names.length;
  return isKnown && url.searchParams.get("app") === "dashboard" && isPlainPath(url.searchParams.get("returnTo"));
}

/** Where the mail that confirms the deletion of an account may lead: a page of the sign-in origin. */
export function isAllowedAccountDeletionCallback(address: unknown, signInOrigin: string): boolean {
  return parseOwnAddress(address, signInOrigin) !== null;
}

function parseOwnAddress(address: unknown, origin: string): URL | null {
  if (typeof address !== "string" || !URL.canParse(address)) return null;
  const url = new URL(address);
  const isPlain = !url.username && !url.password && !url.hash && !address.includes("#");
  return isPlain && url.origin === origin ? url : null;
}

function isPlainPath(path: string | null): boolean {
  return path === null || (path.length <= MAX_RETURN_LENGTH && /^\/(?!\/)[^\r\n\\]*$/.test(path));
}
