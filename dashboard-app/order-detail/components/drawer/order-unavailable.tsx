import { CircleAlert, SearchX } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DrawerTitle } from "#ui/overlays";
import { EmptyState } from "#ui/tables";

type OrderUnavailableProps = { isMissing: boolean; isRetrying: boolean; onRetry: () => void; onClose: () => void };

/** Says in the drawer why there is no order to see. */
export function OrderUnavailable({ isMissing, isRetrying, onRetry, onClose }: OrderUnavailableProps) {
  const t = useTranslations("orderSheet");
  const tCommon = useTranslations("common");
  return (
    <div role="alert" className="m-auto px-6">
      <EmptyState
        icon={isMissing ? SearchX : CircleAlert}
        title={<DrawerTitle render={<span />}>{t(`unavailable.${isMissing ? "missing" : "failed"}`)}</DrawerTitle>}
        description={t(`unavailable.${isMissing ? "missingText" : "failedText"}`)}
        action={
          <div className="flex gap-2">
            {!isMissing && (
              <Button size="sm" disabled={isRetrying} onClick={onRetry}>
                {tCommon("retry")}
              </Button>
            )}
            <Button size="sm" variant="secondary" onClick={onClose}>
              {t("footer.close")}
            </Button>
          </div>
        }
      />
    </div>
  );
}
