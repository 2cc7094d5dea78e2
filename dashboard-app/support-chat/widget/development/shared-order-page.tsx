import { useEffect } from "react";
import { useDashboardLocation } from "#app/runtime";
import { openSupportWidget, publishSharedOrderChatTarget } from "#app/runtime/support-widget";

/** Stands for the page behind an order's tracking link: `?order=` names the order, `?fleet=` and `?color=` its brand. */
export function SharedOrderPage() {
  const { searchParams } = useDashboardLocation();
  const shareToken = searchParams.get("order") ?? "";
  const name = searchParams.get("fleet") ?? "Rheinland Transporte";
  const color = searchParams.get("color") ?? "#0f766e";
  useEffect(() => {
    const takeBack = publishSharedOrderChatTarget({ shareToken, brand: { name, color } });
    openSupportWidget();
    return takeBack;
  }, [shareToken, name, color]);
  return (
    <main className="p-8">
      <h1 className="font-semibold text-2xl">{name}</h1>
    </main>
  );
}
