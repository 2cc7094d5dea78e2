/*
 * Draws grey blocks in the outline of a person's details: a header with a round avatar, bordered
 * sections and a footer. The title is hidden from sight but tells screen readers that the details
 * are loading, and the close button already works, so nobody has to wait to leave.
 */
import { useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { DrawerTitle } from "#ui/overlays";

/**
 * The length of rows sets how many lines a section draws, and the strings serve as React keys.
 * Location and fleet get two lines, orders and customer one, six in all.
 */
const SECTIONS = [
  { id: "location", rows: ["1", "2"] },
  { id: "orders", rows: ["1"] },
  { id: "customer", rows: ["1"] },
  { id: "fleet", rows: ["1", "2"] },
];

/** Holds the place of a person's details. */
export function PersonDetailSkeleton({ onClose }: { onClose: () => void }) {
  const t = useTranslations("personDetail");
  return (
    <div className="flex h-full flex-col">
      <DrawerTitle className="sr-only">{t("loading.label")}</DrawerTitle>
      <div className="flex items-center gap-4 border-trovela-creme border-b px-6 py-5">
        <Skeleton className="size-14 rounded-full" />
        <div className="flex flex-col gap-2">
          <Skeleton className="h-5 w-40" />
          <Skeleton className="h-4 w-52" />
        </div>
      </div>
      <div className="flex-1">
        {SECTIONS.map(({ id, rows }) => (
          <div key={id} className="flex flex-col gap-3 border-trovela-creme border-b px-6 py-5">
            {rows.map((row) => (
              <div key={row} className="flex items-center gap-3">
                <Skeleton className="size-8" />
                <Skeleton className="h-4 w-48" />
              </div>
            ))}
          </div>
        ))}
      </div>
      <div className="border-trovela-creme border-t px-6 py-4">
        <Button variant="secondary" size="chat" className="h-10" onClick={onClose}>
          {t("actions.close")}
        </Button>
      </div>
    </div>
  );
}
