/*
 * Puts together what a driver can earn beside his orders, in one of two pages chosen by
 * fleetManaged. A driver on his own gets tabs for banner, referrals and missions, and the active
 * tab lives in the address, not in state. A fleet's driver gets no tabs: he sees the banner proof
 * card if he may send photos, and his missions otherwise.
 */
import { Megaphone, Target, UserPlus } from "lucide-react";
import type { ReactNode } from "react";
import { MissionWorkspace } from "#app/fleet/missions";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { useSearchValues } from "#app/runtime/search";
import { promotionsSearch, SectionPage } from "#app/session";
import { useTranslations } from "#ui/environment";
import { FleetDriverBannerProofCard } from "../components/fleet-driver-banner-proof-card";
import { useFleetDriverBannerProofUpload } from "../data/use-fleet-driver-banner-proof-upload";
import { normalizePromotionsSection, PROMOTIONS_SECTION_PARAM } from "../rules/promotions-section";
import { BannerVehicleWorkspace } from "./banner-vehicle-workspace";

/**
 * The union makes the referrals required for a driver on his own and rules them out for a fleet's
 * driver, whose page has no place for them.
 */
type DriverPromotionsWorkspaceProps =
  | { fleetManaged: true; referrals?: undefined }
  | {
      fleetManaged?: false;
      /** What the driver earns for recommending the platform. */
      referrals: ReactNode;
    };

/** What drivers can earn beside their orders. A fleet's driver finds there what his fleet leaves to him. */
export const DriverPromotionsWorkspace = ({ fleetManaged, referrals }: DriverPromotionsWorkspaceProps) =>
  fleetManaged ? <FleetDriverPromotionsPage /> : <DriverPromotionsPage referrals={referrals} />;

function DriverPromotionsPage({ referrals }: { referrals: ReactNode }) {
  const t = useTranslations("promotionsDashboard.driver");
  const tMissions = useTranslations("missions");
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  // An absent or unknown section counts as banner, so one tab is always active.
  const active = normalizePromotionsSection(useSearchValues(promotionsSearch).section);

  function select(id: string) {
    const section = normalizePromotionsSection(id);
    if (section === active) return;
    // Works on a copy so that other parameters survive: "a=1&section=banner" becomes
    // "a=1&section=missions". Replacing the address adds no step to the browser history.
    const query = new URLSearchParams(searchParams);
    query.set(PROMOTIONS_SECTION_PARAM, section);
    router.replace(`${pathname}?${query}`, { scroll: false });
  }

  const items = [
    { id: "banner", label: t("banner.title"), icon: Megaphone },
    { id: "referrals", label: t("referrals.title"), icon: UserPlus },
    { id: "missions", label: tMissions("title"), icon: Target },
  ];
  return (
    <SectionPage items={items} activeId={active} onSelect={select}>
      {active === "banner" && <BannerVehicleWorkspace isFleet={false} />}
      {active === "referrals" && referrals}
      {active === "missions" && <MissionWorkspace />}
    </SectionPage>
  );
}

function FleetDriverPromotionsPage() {
  // Compared without the normalizer, which would turn a missing section into banner. Here any
  // other value leads to missions.
  const isBanner = useSearchValues(promotionsSearch).section === "banner";
  return (
    <div className="-mx-(--frame-side,0px) thin-scrollbar h-full overflow-y-auto p-4 lg:p-6">
      <div className="mx-auto max-w-190">{isBanner ? <FleetDriverBannerProof /> : <MissionWorkspace />}</div>
    </div>
  );
}

function FleetDriverBannerProof() {
  const t = useTranslations("promotionsDashboard.driver");
  const state = useFleetDriverBannerProofUpload(t);
  // Nothing is drawn until it is known whether he may submit; otherwise the missions would flash
  // up before the card.
  if (state.isLoading) return null;
  return state.canSubmit ? <FleetDriverBannerProofCard t={t} state={state} /> : <MissionWorkspace />;
}
