/*
 * Shows the push status of this browser and offers one button that switches it on or off. The hook
 * holds the state, and the card words it and reports the outcome in a toast.
 */
import { useBrowserPush } from "#app/support-chat/web-push";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { toast } from "#ui/toast";

/** Whether this browser tells of news while the dashboard is closed. */
export function BrowserPushCard() {
  const t = useTranslations("notification.browserPush");
  const { status, busy, enable, disable } = useBrowserPush();
  const isOn = status === "enabled";

  async function toggle(): Promise<void> {
    try {
      // A falsy result passes without a toast. The value of isOn dates from the render that was
      // clicked, so the message fits the action taken.
      if (await (isOn ? disable() : enable())) toast.success(t(isOn ? "disabledSuccess" : "enabledSuccess"));
    } catch {
      toast.error(t("actionFailed"));
    }
  }

  // Any status besides "enabled" and "not_enabled" leaves just its text, without a button.
  return (
    <AdministrationSurface className="flex flex-wrap items-center justify-between gap-4 text-sm">
      <div className="min-w-0 flex-1 basis-64">
        <h3 className="font-semibold text-lg">{t("title")}</h3>
        <p role="status" className="text-trovela-grey">
          {t(`status.${status}`)}
        </p>
      </div>
      {(isOn || status === "not_enabled") && (
        <Button variant="outline" size="chat" className="h-10" disabled={busy} onClick={toggle}>
          {busy && <Spinner className="size-4" />}
          {t(isOn ? "disable" : "enable")}
        </Button>
      )}
    </AdministrationSurface>
  );
}
