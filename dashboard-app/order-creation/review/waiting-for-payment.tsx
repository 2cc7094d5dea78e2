import { getDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";

type WaitingForPaymentProps = {
  checkoutUrl: string;
  /** What the last look at the payment has brought. */
  news: string | undefined;
  isChecking: boolean;
  onCheck: () => void;
  onChange: () => void;
};

/** The order exists, and its payment is under way on the provider's page. */
export function WaitingForPayment({ checkoutUrl, news, isChecking, onCheck, onChange }: WaitingForPaymentProps) {
  const t = useTranslations("dashboardOrderConfirm.payment");
  return (
    <div role="status" className="flex flex-col gap-3 rounded-lg border border-blue-border bg-blue-surface p-4 text-sm">
      <div className="text-blue-text">
        <p className="font-semibold">{t("waitingTitle")}</p>
        <p className="mt-1">{t("waiting")}</p>
        {news && <p className="mt-1 font-semibold">{news}</p>}
      </div>
      <Button size="sm" disabled={isChecking} onClick={onCheck}>
        {isChecking && <Spinner className="size-4" />}
        {t("checkNow")}
      </Button>
      <Button
        variant="outline"
        size="sm"
        onClick={() =>
          void getDashboardPlatform()
            .openExternal(new URL(checkoutUrl))
            .catch(() => {})
        }
      >
        {t("openAgain")}
      </Button>
      <Button variant="link" size="auto" className="self-center text-sm" onClick={onChange}>
        {t("payOtherwise")}
      </Button>
    </div>
  );
}
