/*
 * Builds the help page of a workspace from the hotline, the latest orders, the support cases and
 * tiles for getting in touch or reading up. The address holds its state: `chat=open` opens the
 * support widget and is then removed, while `case` together with `order` opens the sheet of one
 * case. Choosing a case writes those two parameters, which brings up the sheet, and closing the
 * sheet takes them out again. The context decides the order and inbox paths and the help centre
 * collection.
 */
import { BookOpen, Inbox, Mail, MessageCircle, Package } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { useOrdersQuery } from "#app/orders";
import {
  buildHelpCenterUrl,
  DashboardLink,
  openSupportEmail,
  useDashboardLocation,
  useDashboardPlatform,
  useDashboardRouter,
} from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { openSupportWidget } from "#app/runtime/support-widget";
import { SupportCaseSheet } from "#app/support-chat/cases/overlays";
import { SUPPORT_EMAIL } from "#sdk/addresses";
import { useLocale, useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { toast } from "#ui/toast";
import { HelpCard } from "../components/help-card";
import { HelpActionTile } from "../components/help-tile";
import { RecentOrderHelpRow } from "../components/recent-order-help-row";
import { SupportCasesCard } from "../components/support-cases-card";
import { SupportHotline } from "../components/support-hotline";
import { HELP_CENTER_COLLECTIONS, HELP_WORKSPACE_PATHS, type HelpContext, hrefWith } from "../rules/help-workspace";

/** Help for a workspace. It begins with the orders, since support then knows what a question is about. */
export function SupportHomePage({ context }: { context: HelpContext }) {
  const t = useTranslations("helpSupport");
  const locale = useLocale();
  const router = useDashboardRouter();
  const { capabilities } = useDashboardPlatform();
  const { pathname, searchParams } = useDashboardLocation();
  const paths = HELP_WORKSPACE_PATHS[context];
  // A missing parameter becomes an empty string, and the sheet below needs both values: `?case=7`
  // without `order` shows no sheet.
  const caseId = searchParams.get("case") ?? "";
  const caseOrderId = searchParams.get("order") ?? "";

  const asksForChat = searchParams.get("chat") === "open";
  // An effect event reads the current path and parameters when it runs, so the effect can depend
  // on the flag alone. With the parameters among its dependencies, a change to an unrelated one
  // could run it again.
  const openChat = useEffectEvent(() => {
    openSupportWidget();
    // Takes out `chat` and keeps the rest: `?chat=open&case=7&order=9` becomes `?case=7&order=9`.
    // The history entry is replaced, so that going back does not return to an address that opens
    // the chat again.
    router.replace(hrefWith(pathname, searchParams, { chat: null }), { scroll: false });
  });
  // Once `chat` is gone the flag is false, so a later link with `chat=open` turns it true and
  // opens the widget once more.
  useEffect(() => {
    if (asksForChat) openChat();
  }, [asksForChat]);

  // If the mail program cannot be launched the promise rejects, and the toast names the address so
  // that the user can still write by hand.
  const writeEmail = () =>
    openSupportEmail().catch(() => toast.error(t("caseSheet.emailLaunchFailed", { email: SUPPORT_EMAIL })));

  return (
    <div className="thin-scrollbar h-full overflow-y-auto">
      <div className="mx-auto flex max-w-180 flex-col gap-6 px-4 py-8 sm:px-6">
        <h1 className="font-semibold text-2xl">{t("title")}</h1>
        <SupportHotline context={context} variant="help" />
        <RecentOrders context={context} />
        <SupportCasesCard
          onOpen={({ id, orderId }) =>
            router.push(hrefWith(pathname, searchParams, { case: id, order: orderId }), { scroll: false })
          }
        />
        {caseId && caseOrderId && (
          <SupportCaseSheet
            key={caseId}
            orderId={caseOrderId}
            issueId={caseId}
            open
            onOpenChange={(open) => {
              if (open) return;
              // Opening a case pushed a history entry. Closing replaces that entry instead of
              // adding another, so going back afterwards does not bring the sheet up again.
              router.replace(hrefWith(pathname, searchParams, { case: null, order: null }), { scroll: false });
            }}
            ordersHref={paths.orders}
          />
        )}
        <div className="grid gap-3 sm:grid-cols-3">
          {capabilities.supportChat ? (
            <HelpActionTile
              icon={MessageCircle}
              title={t("chatWithTeam")}
              description={t("chatWithTeamDescription")}
              onClick={() => openSupportWidget()}
            />
          ) : (
            <HelpActionTile icon={Mail} title={t("emailSupport")} description={SUPPORT_EMAIL} onClick={writeEmail} />
          )}
          <HelpActionTile
            icon={Inbox}
            title={t("supportMessages")}
            description={t("supportMessagesDescription")}
            href={paths.inbox}
          />
          <HelpActionTile
            icon={BookOpen}
            title={t("helpCenter")}
            description={t("helpCenterDescription")}
            href={buildHelpCenterUrl(locale, HELP_CENTER_COLLECTIONS[context])}
          />
        </div>
      </div>
    </div>
  );
}

/**
 * Asks for the first page with three orders to a page. `list` chooses between the waiting or
 * failed state, the empty text and the rows, while the card and its link to the orders page stay
 * in place around them.
 */
function RecentOrders({ context }: { context: HelpContext }) {
  const t = useTranslations("helpSupport");
  const tOrders = useTranslations("ordersList");
  const query = useOrdersQuery({ page: 1, pageSize: 3, scope: "customer" });
  const list = () => {
    // Missing data can mean loading or failure, so NotRead gets the query along with what to show
    // for either. Testing the data and not an error keeps rows that are already held on the
    // screen.
    if (!query.data) {
      const waiting = (
        <div aria-busy="true" className="flex flex-col gap-px">
          <Skeleton className="h-19 w-full rounded-none" />
          <Skeleton className="h-19 w-full rounded-none" />
        </div>
      );
      return <NotRead of={query} inline className="p-5" failed={tOrders("loadFailed")} waiting={waiting} />;
    }
    const { orders } = query.data;
    if (orders.length === 0) {
      return (
        <p className="flex flex-col items-center gap-2 px-5 py-8 text-trovela-grey">
          <Package aria-hidden="true" className="size-6" />
          {t("noRecentOrders")}
        </p>
      );
    }
    return (
      <ul className="divide-y">
        {orders.map((order) => (
          <RecentOrderHelpRow key={order.id} order={order} context={context} />
        ))}
      </ul>
    );
  };
  return (
    <HelpCard
      title={t("recentOrders")}
      action={
        <DashboardLink href={HELP_WORKSPACE_PATHS[context].orders} className="underline underline-offset-2">
          {t("viewAllOrders")}
        </DashboardLink>
      }
    >
      {list()}
    </HelpCard>
  );
}
