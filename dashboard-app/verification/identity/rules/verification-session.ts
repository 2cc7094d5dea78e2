import { IDENTITY_CHECK_ORIGIN } from "#sdk/addresses";

/** Whether an address is that of the vendor's page for just this session. Nothing else is framed or passed on. */
export function isTrustedVerificationSessionUrl(url: string, token: string): boolean {
  // The token comes first, for it becomes a part of the pattern.
  if (!/^[A-Za-z0-9_-]{8,128}$/.test(token) || !URL.canParse(url)) return false;
  const { origin, username, password, search, hash, pathname, href } = new URL(url);
  if (origin !== IDENTITY_CHECK_ORIGIN || username || password || search || hash || /[?#]/.test(href)) return false;
  return new RegExp(`^/(?:[A-Za-z-]+/)?session/${token}/?$`).test(pathname);
}
