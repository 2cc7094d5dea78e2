import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { cn, keepClear } from "#ui/foundation";
import { OrderUnderWay } from "./order-under-way";
import { ReviewHeader, type ReviewPresentation } from "./review-header";

/** The review scrolls by itself, so that price and button can stay in view. */
const VIEWPORT_HEIGHT = "max-h-(--booking-viewport-height,calc(100dvh-var(--dashboard-header-height,64px)))";

type ReviewFrameProps = {
  title: string;
  presentation: ReviewPresentation;
  /** The order is on its way; nothing can be changed. */
  isBusy: boolean;
  onBack: () => void;
  price: ReactNode;
  /** The way on, under the price. */
  foot: ReactNode;
  children: ReactNode;
};

/** The parts of an order on one side, its price and the way on beside them. */
export function ReviewFrame({ title, presentation, isBusy, onBack, price, foot, children }: ReviewFrameProps) {
  const t = useTranslations("dashboardOrderConfirm");
  return (
    <section aria-label={title} className={cn("relative h-full", VIEWPORT_HEIGHT)}>
      {/* Beside what scrolls, so that it is seen from everywhere. */}
      {isBusy && <OrderUnderWay className="absolute inset-0 z-10" />}
      <div className={cn("relative h-full overflow-y-auto", VIEWPORT_HEIGHT, isBusy && "overflow-hidden")}>
        {/* It stays in place: the bank may still ask something of the card form. */}
        <div inert={isBusy} className={cn("@container mx-auto max-w-272 px-4 @4xl:pb-8", isBusy && "opacity-0")}>
          <ReviewHeader
            title={title}
            backLabel={t("back")}
            presentation={presentation}
            onBack={onBack}
            disabled={isBusy}
          />
          <div className="flex flex-col gap-4 @4xl:grid @4xl:items-start @4xl:grid-cols-[minmax(0,1fr)_25rem] @4xl:gap-6">
            <div className="flex min-w-0 flex-col gap-4">{children}</div>
            <div className="contents @4xl:sticky @4xl:top-4 @4xl:block">
              {price}
              {/* The foot of the price; in narrow windows the foot of the window, so that the way on stays in view. */}
              <div
                ref={keepClear}
                data-page-foot=""
                className="-mx-4 sticky bottom-0 flex flex-col gap-3 border-trovela-creme-dark/70 border-t bg-white p-4 pe-[max(1rem,var(--launcher-room,0px))] @4xl:static @4xl:mx-0 @4xl:rounded-b-2xl @4xl:border @4xl:border-t-0 @4xl:p-6 @4xl:pt-4"
              >
                {foot}
              </div>
            </div>
          </div>
        </div>
      </div>
    </section>
  );
}
