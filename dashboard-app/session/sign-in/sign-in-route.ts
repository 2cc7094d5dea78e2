import { isInternalHref } from "#app/runtime/navigation";
import { isSupportedLocale } from "#sdk/locale";

/** The sign-in page, which leads back to where the user was. */
export function buildSignInRoute(locale: string, returnTo?: string | null): string {
  return `/${locale}/sign-in?returnTo=${encodeURIComponent(isInternalHref(returnTo) ?? `/${locale}`)}`;
}

export function isSignInPath(pathname: string): boolean {
  const [start, locale, page, ...rest] = pathname.split("/");
  return start === "" && isSupportedLocale(locale) && page === "sign-in" && rest.length === 0;
}
