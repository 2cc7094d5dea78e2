/*
 * Shows a banner that leads from the dashboard to the phone app. The hook asks the rules whether
 * it may appear and hands back a way to dismiss it; the component only draws what the hook allows.
 */
import { X } from "lucide-react";
import { useEffect, useState } from "react";
import { MOBILE_APP_LINKS, type PlatformApp } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { mobileAppBannerRules } from "./mobile-app-banner-rules";

export function useMobileAppBanner(app: PlatformApp, enabled = true) {
  // Starts hidden, because the window is read only in the effect and never during rendering.
  const [isVisible, setVisible] = useState(false);
  useEffect(() => setVisible(enabled && mobileAppBannerRules.isVisible(app, window)), [app, enabled]);
  // Checking enabled here as well hides the banner in the same render in which it is switched off,
  // not one effect later.
  return {
    visible: enabled && isVisible,
    // Hides the banner at once, then stores the time, so it disappears even where storage refuses
    // to write.
    dismiss() {
      setVisible(false);
      mobileAppBannerRules.dismiss(app, window);
    },
  };
}

/** Points somebody on a phone to the app that is made for it. */
export function DashboardMobileAppBanner({ app, href }: { app: PlatformApp; href?: string }) {
  const t = useTranslations("mobileAppBanner");
  const { visible, dismiss } = useMobileAppBanner(app);
  if (!visible) return null;
  // The app's name picks the texts and the icon file, so a new app needs both. A given href goes
  // before the app's general link.
  return (
    <section aria-label={t(`${app}.title`)} className="flex items-center gap-3 border-b bg-white px-4 py-2">
      <button
        type="button"
        aria-label={t("dismiss")}
        onClick={dismiss}
        className="flex size-8 shrink-0 items-center justify-center rounded-full text-trovela-grey hover:bg-trovela-creme"
      >
        <X aria-hidden="true" className="size-4" />
      </button>
      <img src={`/app-icons/${app}.svg`} alt="" width={40} height={40} className="shrink-0 rounded-[10px]" />
      <div className="min-w-0 flex-1">
        <p className="truncate font-semibold text-sm">{t(`${app}.title`)}</p>
        <p className="truncate text-trovela-grey text-xs">{t(`${app}.description`)}</p>
      </div>
      <a
        href={href ?? MOBILE_APP_LINKS[app].universalLink}
        className={cn(buttonVariants({ size: "chat" }), "rounded-full")}
      >
        {t("action")}
      </a>
    </section>
  );
}
