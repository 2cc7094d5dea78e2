import { getDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

type WaitingForPaymentProps = { checkoutUrl: string; onCheck: () => void; onChange: () => void };

/** The order exists, and its payment is under way on the provider's page. */
export function WaitingForPayment({ checkoutUrl, onCheck, onChange }: WaitingForPaymentProps) {
  const t = useTranslations("dashboardOrderConfirm.payment");
  return (
    <div role="status" className="flex flex-col gap-3 rounded-lg border border-blue-border bg-blue-surface p-4 text-sm">
      <div className="text-blue-text">
        <p className="font-semibold">{t("waitingTitle")}</p>
        <p className="mt-1">{t("waiting")}</p>
      </div>
      <Button size="sm" onClick={onCheck}>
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
