/*
 * Turns the state of a customer invitation into what a visitor sees: a banner while booking, and a
 * card once the order is sent. The two share out the states, as "pending" is silent in the banner
 * and is what the card is for. Both send people through sign-in or onboarding with a return
 * address, so that the invitation can be taken up again afterwards. Where that leads depends on
 * `tenantHost`, which also decides whether a success is announced at all.
 */
import { X } from "lucide-react";
import { useState } from "react";
import { claimPath, type FleetCustomerClaim } from "#app/customers/claims";
import { buildHostedLoginUrl, buildPlatformDashboardUrl, useDashboardRouter } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants } from "#ui/foundation";
import { useCarrierDashboard } from "../data/use-carrier-dashboard";
import { BookingNotice, BookingWaiting } from "./booking-notice";
import { type BookingFleet, BusinessConnectBanner } from "./business-connect-banner";

/** This page, with the wish to connect: where somebody comes back to after signing in. */
export const inviteConnectPath = (locale: string, token: string): string =>
  `/${locale}?invite=${encodeURIComponent(token)}&connect=1`;

export type InviteProps = {
  invitation: FleetCustomerClaim;
  token: string;
  locale: string;
  fleet: BookingFleet;
  /**
   * Affects only the "checking" state: the wait is shown to somebody who asked to connect, and
   * hidden from somebody who merely opened the page.
   */
  connectRequested: boolean;
};

/** Where the invitation stands with which a business has come to the page. */
export function InviteClaimBanner({ invitation, token, locale, fleet, connectRequested }: InviteProps) {
  const t = useTranslations("fleetBookingPage.inviteBanner");
  const tClaim = useTranslations("fleetCustomerClaim");
  const dashboard = useCarrierDashboard(fleet.tenantHost);
  const openOnboarding = useBusinessOnboarding({ token, locale, tenantHost: fleet.tenantHost });
  // Kept in this component alone, so the notice is back after a reload.
  const [isDismissed, setDismissed] = useState(false);
  const { status, claim, acceptedLink, retry } = invitation;
  // `||` rather than `??`, so that an empty name in the claim also falls back to the fleet's own.
  const fleetName = claim?.fleetName || fleet.fleetName;

  switch (status) {
    // A dead invitation does not rule out connecting, so the general offer takes its place.
    // Dismissing hides only the message about the link, not that offer.
    case "invalid":
    case "expired":
      return (
        <>
          <BusinessConnectBanner {...fleet} />
          {!isDismissed && (
            <BookingNotice
              action={
                <Button
                  variant="ghost"
                  size="icon"
                  className="size-8"
                  aria-label={t("dismiss")}
                  onClick={() => setDismissed(true)}
                >
                  <X aria-hidden="true" />
                </Button>
              }
            >
              {t("linkInvalid")}
            </BookingNotice>
          )}
        </>
      );
    // Gives `false` when no connection was requested, which React renders as nothing.
    case "checking":
      return connectRequested && <BookingWaiting>{tClaim("checking")}</BookingWaiting>;
    case "accepting":
      return <BookingWaiting>{tClaim("accepting", { fleet: fleetName })}</BookingWaiting>;
    case "success":
      // On the fleet's own host the page is about to be left.
      if (fleet.tenantHost) return null;
      return (
        <BookingNotice
          action={
            <Button size="chat" onClick={() => dashboard.open(acceptedLink?.fleetOrganizationId)}>
              {t("openDashboard")}
            </Button>
          }
        >
          {t("connected", { fleet: fleetName })}
        </BookingNotice>
      );
    // The address is shown only in its masked form, and is left blank when there is no claim.
    case "email-mismatch":
      return (
        <BookingNotice tone="warning">
          {tClaim("emailMismatch.description", { email: claim?.maskedEmail ?? "" })}
        </BookingNotice>
      );
    // On the fleet's own host the sign-in returns to the claim path and asks for a business
    // account. Elsewhere it returns to this booking page with `connect=1`, without fixing the
    // account type.
    case "requires-auth":
      return (
        <BookingNotice
          action={
            <a
              href={
                fleet.tenantHost
                  ? buildHostedLoginUrl(claimPath(locale, token), {
                      app: "dashboard",
                      locale,
                      extraParams: { type: "business" },
                    })
                  : buildHostedLoginUrl(inviteConnectPath(locale, token), { app: "dashboard", locale })
              }
              className={buttonVariants({ size: "chat" })}
            >
              {tClaim("requiresAuth.cta")}
            </a>
          }
        >
          {t("requiresAuth", { fleet: fleetName })}
        </BookingNotice>
      );
    // Here the visitor needs a business workspace first, so the button leads to onboarding instead
    // of sign-in.
    case "requires-business":
      return (
        <BookingNotice
          action={
            <Button size="chat" onClick={openOnboarding}>
              {tClaim("requiresBusiness.cta")}
            </Button>
          }
        >
          {t("requiresBusiness", { fleet: fleetName })}
        </BookingNotice>
      );
    case "error":
      return (
        <BookingNotice
          tone="warning"
          action={
            <Button variant="outline" size="chat" onClick={retry}>
              {t("retry")}
            </Button>
          }
        >
          {t("error")}
        </BookingNotice>
      );
    // Nothing is shown yet; `InvitePostSubmitCard` makes the offer after the order.
    case "pending":
      return null;
  }
}

/** Offers the invitation once the order is sent, when somebody sees what it is good for. */
export function InvitePostSubmitCard({ invitation, token, locale, fleet }: Omit<InviteProps, "connectRequested">) {
  const t = useTranslations("fleetBookingPage.inviteBanner");
  const dashboard = useCarrierDashboard(fleet.tenantHost);
  const openOnboarding = useBusinessOnboarding({ token, locale, tenantHost: fleet.tenantHost });
  const { status, claim, acceptedLink, hasSession, hasBusinessOrg } = invitation;
  const fleetName = claim?.fleetName || fleet.fleetName;

  // On the fleet's own host a success falls through to the next check and renders nothing, as in
  // the banner.
  if (status === "success" && !fleet.tenantHost) {
    return (
      <BookingNotice
        action={
          <Button variant="outline" size="chat" onClick={() => dashboard.open(acceptedLink?.fleetOrganizationId)}>
            {t("openDashboard")}
          </Button>
        }
      >
        {t("connected", { fleet: fleetName })}
      </BookingNotice>
    );
  }
  // From here on the invitation is still open. Somebody signed in without a business goes straight
  // to onboarding; everybody else gets the sign-in link, which carries the type "business" only on
  // the fleet's own host.
  if (status !== "pending") return null;
  return (
    <section className="flex flex-col items-center gap-3 rounded-2xl bg-white p-6 text-center">
      <h2 className="font-semibold text-lg">{t("postSubmit.title")}</h2>
      <p className="text-sm text-trovela-grey">{t("postSubmit.description", { fleet: fleetName })}</p>
      {hasSession && !hasBusinessOrg ? (
        <Button size="sm" className="px-4" onClick={openOnboarding}>
          {t("postSubmit.cta")}
        </Button>
      ) : (
        <a
          href={buildHostedLoginUrl(inviteConnectPath(locale, token), {
            app: "dashboard",
            locale,
            extraParams: { type: fleet.tenantHost ? "business" : undefined },
          })}
          className={buttonVariants({ size: "sm", className: "px-4" })}
        >
          {t("postSubmit.cta")}
        </a>
      )}
    </section>
  );
}

type OnboardingInput = { token: string; locale: string; tenantHost: boolean };

/** Sets up a workspace for a business, and then comes back to the invitation. */
function useBusinessOnboarding({ token, locale, tenantHost }: OnboardingInput): () => void {
  const router = useDashboardRouter();
  // The return path has a query of its own, so it is encoded as a whole; otherwise its
  // `&connect=1` would be read as a parameter of the onboarding page. A token "a b" is thus
  // encoded twice: `invite=a%20b` in the path becomes `invite%3Da%2520b` here, and each decoding
  // takes off one layer.
  const returnTo = encodeURIComponent(tenantHost ? claimPath(locale, token) : inviteConnectPath(locale, token));
  const path = `/onboarding/business?returnTo=${returnTo}`;
  // From the fleet's own host the way leads to the platform's dashboard, with the locale put in
  // front of the path. Elsewhere the router gets the path without a locale.
  return () => router.push(tenantHost ? buildPlatformDashboardUrl(`/${locale}${path}`) : path);
}
