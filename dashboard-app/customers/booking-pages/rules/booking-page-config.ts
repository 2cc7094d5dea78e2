/*
 * Turns text into slugs, checks slugs, and builds the HTTPS addresses of booking pages and their
 * embedded cards. An address starts with fleetPortalOrigin, gets its path, and last passes through
 * withBookingPresentation for the query. The builders throw on a slug or origin they can't use, so
 * input that is still being typed goes through validateBookingPageSlug first.
 */
import { getDashboardRuntimeConfig } from "#app/runtime";
import { isFleetPortalSlug } from "#auth-config";
import { PUBLIC_BASE_DOMAIN } from "#sdk/addresses";
import { isSupportedLocale } from "#sdk/locale";
import type { BookingPresentation } from "../presentation";

const MIN_SLUG_LENGTH = 3;
const MAX_SLUG_LENGTH = 48;

/** A slug made of any text, such as a company's name. It may still be too long or taken. */
export const normalizeBookingPageSlug = (text: string): string =>
  text
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9-]+/g, "-")
    .replace(/-{2,}/g, "-")
    .replace(/^-|-$/g, "");

export type BookingPageSlugProblem =
  "required" | "too-short" | "too-long" | "consecutive-hyphen" | "format" | "reserved";
export type BookingPageSlugCheck = { ok: true } | { ok: false; reason: BookingPageSlugProblem };

/**
 * The order decides which reason is given: "-a" is "too-short" before its hyphen matters. The test
 * for "--" can't be left to the pattern, which allows hyphens anywhere between the first and last
 * character and would accept "nord--kurier".
 */
export function validateBookingPageSlug(slug: string): BookingPageSlugCheck {
  const refuse = (reason: BookingPageSlugProblem) => ({ ok: false as const, reason });
  if (!slug) return refuse("required");
  if (slug.length < MIN_SLUG_LENGTH) return refuse("too-short");
  if (slug.length > MAX_SLUG_LENGTH) return refuse("too-long");
  if (slug.includes("--")) return refuse("consecutive-hyphen");
  if (!/^[a-z0-9][a-z0-9-]*[a-z0-9]$/.test(slug)) return refuse("format");
  // The same test that fleetPortalOrigin makes, so a slug that passes here doesn't make it throw.
  return isFleetPortalSlug(slug) ? { ok: true } : refuse("reserved");
}

/** The host of a fleet's own, where its customers book. */
export function fleetPortalOrigin(slug: string): string {
  if (!isFleetPortalSlug(slug)) throw new TypeError("Invalid fleet portal slug");
  return `https://${slug}.${getDashboardRuntimeConfig().fleetPortalBaseDomain ?? PUBLIC_BASE_DOMAIN}`;
}

/**
 * Even a trailing slash on the origin is refused.
 */
export function bookingPageUrlOnOrigin(origin: string, locale: string): string {
  const url = URL.canParse(origin) ? new URL(origin) : undefined;
  // An origin that reads back as written has neither path nor credentials.
  if (url?.protocol !== "https:" || url.origin !== origin) {
    throw new TypeError("Booking page origin must be a canonical HTTPS origin");
  }
  return new URL(`/${locale}`, origin).href;
}

export const publicBookingPageUrl = (locale: string, slug: string, presentation?: BookingPresentation): string =>
  withBookingPresentation(bookingPageUrlOnOrigin(fleetPortalOrigin(slug), locale), presentation);

/** The card that other web sites show in a frame. */
export function bookingEmbedUrl(slug: string, locale?: string, presentation?: BookingPresentation): string {
  const url = new URL("/embed", fleetPortalOrigin(slug));
  // A locale that isn't supported is left out without an error.
  if (locale && isSupportedLocale(locale)) url.searchParams.set("locale", locale);
  return withBookingPresentation(url.href, presentation);
}

/**
 * Replaces content and layout if present and keeps other parameters, such as the locale of an
 * embedded card.
 */
export function withBookingPresentation(address: string, presentation?: BookingPresentation): string {
  if (!presentation) return address;
  const url = new URL(address);
  url.searchParams.set("content", presentation.content);
  url.searchParams.set("layout", presentation.layout);
  return url.href;
}
