/*
 * Presents the banner programme beside a fleet picture, with its benefits and a button to apply.
 * All wording comes from the texts of the given scope, and the application itself is left to the
 * parent through onApply.
 */
import { Check } from "lucide-react";
import { Button } from "#ui/foundation";
import { DashboardImage, Logo } from "#ui/media";
import { type BannerCopyScope, useBannerTexts } from "./banner-texts";

type BannerProgramIntroCardProps = {
  /**
   * Without this right the button stays visible but disabled, and a line beside it explains that a
   * manager is needed.
   */
  canManage: boolean;
  onApply: () => void;
  copyScope: BannerCopyScope;
  /** What there is to earn. */
  highlight?: string | undefined;
};

/** Says what the banner programme is to those who do not take part yet. */
export function BannerProgramIntroCard({ canManage, onApply, copyScope, highlight }: BannerProgramIntroCardProps) {
  const t = useBannerTexts(copyScope);
  // The translated text doubles as the React key of its list item, so the four texts of a scope
  // must differ from one another.
  const points = [t("onboarding.bullet1"), t("onboarding.bullet2"), t("onboarding.bullet3"), t("onboarding.bullet4")];
  // The picture column is hidden below the lg breakpoint, where the text takes the whole width.
  // The picture element offers WebP first and leaves the PNG to browsers that cannot show it.
  return (
    <section className="grid overflow-hidden rounded-2xl bg-white shadow-xs lg:grid-cols-2">
      <div className="flex flex-col items-start gap-5 p-6 sm:p-8">
        <Logo variant="blue" className="h-7" />
        <div>
          <h3 className="font-semibold text-2xl">{t("onboarding.title")}</h3>
          <p className="mt-2 text-trovela-grey">{t("onboarding.subtitle")}</p>
        </div>
        {highlight && <p className="font-semibold">{highlight}</p>}
        <ul className="flex flex-col gap-2 text-sm">
          {points.map((point) => (
            <li key={point} className="flex items-start gap-2">
              <Check aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-green-text" />
              {point}
            </li>
          ))}
        </ul>
        <div className="flex flex-wrap items-center gap-3">
          <Button disabled={!canManage} onClick={onApply}>
            {t("onboarding.cta")}
          </Button>
          {!canManage && <p className="text-sm text-trovela-grey">{t("onboarding.managerOnly")}</p>}
        </div>
      </div>
      <div className="relative hidden min-h-80 lg:block">
        <picture>
          <source srcSet="/fleet/banner-promotion-fleet.webp" type="image/webp" />
          <DashboardImage src="/fleet/banner-promotion-fleet.png" alt="Trovela branded fleet vehicles" fill priority />
        </picture>
      </div>
    </section>
  );
}
