import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import type { PaymentWish } from "../payment/use-order-submission";

type WaitingForPaymentProps = {
  /** What the last look at the payment has brought. */
  news: string | undefined;
  /** What the payer has asked for just now. */
  wish: PaymentWish | undefined;
  onWish: (wish: PaymentWish) => void;
  onChange: () => void;
};

/** The order exists, and its payment is under way on the provider's page. */
export function WaitingForPayment({ news, wish, onWish, onChange }: WaitingForPaymentProps) {
  const t = useTranslations("dashboardOrderConfirm.payment");
  return (
    <div role="status" className="flex flex-col gap-3 rounded-lg border border-blue-border bg-blue-surface p-4 text-sm">
      <div className="text-blue-text">
        <p className="font-semibold">{t("waitingTitle")}</p>
        <p className="mt-1">{t("waiting")}</p>
        {news && <p className="mt-1 font-semibold">{news}</p>}
      </div>
      <Button size="sm" disabled={wish !== undefined} onClick={() => onWish("news")}>
        {wish === "news" && <Spinner className="size-4" />}
        {t("checkNow")}
      </Button>
      <Button variant="outline" size="sm" disabled={wish !== undefined} onClick={() => onWish("page")}>
        {wish === "page" && <Spinner className="size-4" />}
        {t("openAgain")}
      </Button>
      <Button variant="link" size="auto" className="self-center text-sm" onClick={onChange}>
        {t("payOtherwise")}
      </Button>
    </div>
  );
}
