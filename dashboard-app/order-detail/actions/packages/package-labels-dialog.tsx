/*
 * Previews one label for each package of an order and prints them with the browser's print
 * function. The dialog numbers the items by their place in the list, and each label shows the
 * barcode both as a QR code and as text, with further details where the item has them.
 * window.print works on the whole page, so what reaches the paper is up to the style sheets in
 * force.
 */
import { Printer } from "lucide-react";
import { formatOrderReference } from "#app/orders";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { QrCode } from "#ui/media";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import type { PackageLabelItem } from "./package-labels";
import "./package-labels.css";

const QR_SIZE_PX = 82;

type PackageLabelsDialogProps = {
  /**
   * Each item's key has to be unique in this list, as React tells the labels apart by it.
   */
  items: readonly PackageLabelItem[];
  open: boolean;
  onOpenChange: (open: boolean) => void;
};

/** The labels of an order's packages, as they will be printed. */
export function PackageLabelsDialog({ items, open, onOpenChange }: PackageLabelsDialogProps) {
  const t = useTranslations("orderSheet.packageLabels");
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent showCloseButton={false} className="max-h-[90dvh] max-w-3xl">
        <DialogHeader>
          <DialogTitle>{t("title")}</DialogTitle>
          <DialogDescription>{t("description", { count: items.length })}</DialogDescription>
        </DialogHeader>
        <ul data-package-labels className="grid gap-4 sm:grid-cols-2">
          {items.map((item, index) => (
            <PackageLabel key={item.key} item={item} number={index + 1} />
          ))}
        </ul>
        <DialogFooter>
          <Button variant="secondary" size="sm" onClick={() => onOpenChange(false)}>
            {t("close")}
          </Button>
          <Button size="sm" onClick={() => window.print()}>
            <Printer aria-hidden="true" />
            {t("print")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * The number counts from 1 and matters only for an item without a description: the second item
 * then gets the fallback text with 2.
 */
function PackageLabel({ item, number }: { item: PackageLabelItem; number: number }) {
  const t = useTranslations("orderSheet.packageLabels");
  // Pairs of label and value. Empty values stay in for now and are filtered out when the list is
  // rendered, so no label stands without a value. The weight gets its unit only if there is one:
  // 12 becomes "12 kg", and an empty weight stays empty instead of turning into a lone unit. The
  // labels are also the React keys, so the three texts must differ in every language.
  const facts = [
    [t("quantity"), item.quantity],
    [t("weight"), item.grossWeightKg && `${item.grossWeightKg} kg`],
    [t("reference"), item.referenceNumber],
  ];
  // The barcode may break at any character, since a long code without spaces could otherwise run
  // over the label's edge.
  return (
    <li className="flex flex-col gap-3 rounded-lg border p-4 text-sm shadow-sm">
      <div className="flex justify-between gap-3">
        <div className="min-w-0">
          <p className="font-semibold text-caps text-trovela-grey uppercase">{t("labelType")}</p>
          <h3 className="break-words font-semibold text-base">
            {item.description || t("fallbackDescription", { number })}
          </h3>
          <p className="font-mono">{formatOrderReference(item.orderId)}</p>
        </div>
        <QrCode value={item.barcode} sizePx={QR_SIZE_PX} label={t("qrLabel", { barcode: item.barcode })} />
      </div>
      <div>
        <p className="text-trovela-grey text-xs">{t("barcode")}</p>
        <p className="break-all font-mono">{item.barcode}</p>
      </div>
      {item.routeLabel && (
        <div>
          <p className="text-trovela-grey text-xs">{t("route")}</p>
          <p className="line-clamp-2">{item.routeLabel}</p>
        </div>
      )}
      <dl className="flex flex-wrap gap-x-6 gap-y-1">
        {facts
          .filter(([, value]) => value)
          .map(([label, value]) => (
            <div key={label}>
              <dt className="text-trovela-grey text-xs">{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
      </dl>
    </li>
  );
}
