/*
 * Shows a carrier's profile in a drawer: name, logo, type, rating and the month since which it has
 * been a member. The company passed in fills the header at once, and the loaded profile then takes
 * precedence for the name and logo. As long as some name is known the drawer counts as ready, and
 * a missing profile shows only as a hint in the section below. Without a name, the whole drawer
 * shows a skeleton or an error.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Star } from "lucide-react";
import type { TransportCompany } from "#app/orders/favorites";
import { useTransportCompanyProfile } from "#app/orders/favorites";
import { OrgAvatar } from "#app/orders/route";
import { DISPLAY_TIME_ZONE, hasFailedToLoad } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import {
  DetailFieldList,
  DetailHint,
  DetailSection,
  DrawerCloseButton,
  DrawerErrorState,
  DrawerTitle,
  EntityDrawerShell,
} from "#ui/overlays";

type FleetDetailDrawerProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What is known of the company before its profile is there. */
  company: TransportCompany | null;
};

/** What a customer can read about a carrier, beside the list that names him. */
export function FleetDetailDrawer({ open, onOpenChange, company }: FleetDetailDrawerProps) {
  const t = useTranslations("fleetDetail");
  const tProvider = useTranslations("favoriteProviders");
  const locale = useLocale();
  // The hook has to run on each render, so it gets an empty id while no company is chosen.
  const query = useTransportCompanyProfile(company?.id ?? "", open);
  const { data: profile, isSuccess } = query;
  // Uses `||` and not `??`, so an empty name in the profile also gives way to the name already
  // known from the list.
  const name = profile?.name || company?.name || "";
  // A read that succeeds without a profile counts as failed too. `isSuccess` later tells the two
  // apart: "notFound" for an empty answer, "error" for a failed read.
  const hasFailed = hasFailedToLoad(query) || (isSuccess && !profile);
  // The time zone is fixed so that all viewers see the same month. A moment shortly before
  // midnight at the end of February could otherwise read as February for one and March for
  // another.
  const memberSince =
    profile?.memberSince &&
    timestampDate(profile.memberSince).toLocaleDateString(locale, {
      month: "long",
      year: "numeric",
      timeZone: DISPLAY_TIME_ZONE,
    });

  // The name is tested before the failure, so a profile that fails to load does not replace a
  // header that can already be shown. The section below has three outcomes of its own: the date, a
  // hint once the read has ended without one, and a skeleton until then.
  return (
    <EntityDrawerShell
      open={open}
      onOpenChange={onOpenChange}
      state={name ? "ready" : hasFailed ? "error" : "loading"}
      liveMessage={name}
      header={
        <FleetDetailHeader
          name={name}
          logoUrl={profile?.logo || company?.logo}
          typeLabel={company?.type === "driver" ? tProvider("driver") : t("typeLabel")}
          rating={profile?.rating}
        />
      }
      skeleton={<ProfileSkeleton />}
      errorContent={
        <DrawerErrorState
          variant={isSuccess ? "notFound" : "error"}
          onRetry={() => query.refetch()}
          onClose={() => onOpenChange(false)}
        />
      }
    >
      <DetailSection title={t("section.about")} first>
        {memberSince ? (
          <DetailFieldList entries={[{ label: t("memberSince"), value: memberSince }]} />
        ) : isSuccess || hasFailed ? (
          <DetailHint>{t("aboutUnavailable")}</DetailHint>
        ) : (
          <Skeleton className="h-5 w-40" />
        )}
      </DetailSection>
    </EntityDrawerShell>
  );
}

type FleetDetailHeaderProps = {
  name: string;
  logoUrl?: string | null | undefined;
  typeLabel: string;
  /**
   * The count is a bigint, so it must be compared with `0n` and not mixed with plain numbers in
   * arithmetic.
   */
  rating?: { average: number; count: bigint } | undefined;
};

function FleetDetailHeader({ name, logoUrl, typeLabel, rating }: FleetDetailHeaderProps) {
  const locale = useLocale();
  // Always one decimal, written as the locale does: in English 4 becomes "4.0" and 4.66 becomes
  // "4.7".
  const average = rating?.average.toLocaleString(locale, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
  // The rating is left out when its count is zero, as an average over no ratings says nothing. The
  // dot that separates it from the type goes with it.
  return (
    <div className="flex items-center gap-4">
      <DrawerCloseButton />
      <OrgAvatar name={name} logoUrl={logoUrl} size="lg" />
      <div className="flex min-w-0 flex-col gap-1">
        <DrawerTitle className="truncate font-semibold text-trovela-navy text-xl">{name}</DrawerTitle>
        <p className="flex items-center gap-1.5 text-sm text-trovela-grey">
          {rating && rating.count > 0n && (
            <>
              <Star aria-hidden="true" className="size-4 fill-trovela-yellow text-trovela-yellow" />
              <span className="tabular-nums">
                {average} ({rating.count.toLocaleString(locale)})
              </span>
              <span aria-hidden="true">·</span>
            </>
          )}
          {typeLabel}
        </p>
      </div>
    </div>
  );
}

/**
 * Follows the layout of the real header, a round logo beside two lines, so that little moves when
 * the content arrives. It is needed only while no name is known and nothing has failed.
 */
function ProfileSkeleton() {
  return (
    <div className="flex items-center gap-4 px-6 py-5">
      <Skeleton className="size-14 rounded-full" />
      <div className="flex flex-col gap-2">
        <Skeleton className="h-6 w-44" />
        <Skeleton className="h-4 w-28" />
      </div>
    </div>
  );
}
