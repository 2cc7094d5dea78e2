import { DashboardLink, useDashboardLocation } from "#app/runtime";
import { buttonVariants } from "#ui/foundation";
import { bilingual } from "./bilingual";

const TEXTS = {
  en: { notYet: "This page is not part of the dashboard yet.", toOrders: "Go to orders" },
  de: { notYet: "Diese Seite gibt es im Dashboard noch nicht.", toOrders: "Zu den Aufträgen" },
};

/** The lists of orders, the most particular address first. */
const ORDER_PAGES = {
  "/fleet/driver/": "assignments",
  "/fleet/": "orders",
  "/driver/": "orders",
  "/business/": "orders",
};

/** Stands in for every page whose feature is still to come. Some workspaces begin with one, so it leads on. */
export function UnbuiltPage() {
  const { locale, pathname } = useDashboardLocation();
  const { notYet, toOrders } = bilingual(TEXTS, locale);
  const [workspace, orders] = Object.entries(ORDER_PAGES).find(([start]) => pathname.startsWith(start)) ?? [];
  return (
    <div className="flex flex-col items-center gap-4 p-8 text-center">
      <p className="text-trovela-grey">{notYet}</p>
      {workspace && (
        <DashboardLink href={`${workspace}${orders}`} className={buttonVariants({ variant: "outline" })}>
          {toOrders}
        </DashboardLink>
      )}
    </div>
  );
}
