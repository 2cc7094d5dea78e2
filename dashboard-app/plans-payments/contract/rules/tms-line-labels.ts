/*
 * Finds the text for an invoice line by its kind, with wording supplied by the caller. Module
 * names come through a callback, so tmsLineLabel needs neither price list nor locale;
 * tmsModuleDisplayName can serve as that callback once both are bound.
 */
import { type TmsInvoiceLine, TmsInvoiceLineKind } from "#sdk/gen/payments/v1/tms_contract_pb";
import type { TmsUsageMeter } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { findTmsModule, localizedTmsCopy, type TmsPriceList } from "./tms-price-list";

export type TmsLineLabels = {
  disposition: (orders: number) => string;
  proofOnly: (proofs: number) => string;
  module: (name: string, chargedDays: number, monthDays: number) => string;
  usage: (meter: TmsUsageMeter, count: number) => string;
  annualDiscount: string;
};

type Line = Pick<TmsInvoiceLine, "kind" | "quantity" | "moduleId" | "meter" | "chargedDays" | "monthDays">;

export function tmsModuleDisplayName(priceList: TmsPriceList, moduleId: string, locale: string): string {
  const module = findTmsModule(priceList, moduleId);
  // An unknown module and a copy with an empty name both fall back to the id, so the result is
  // blank only for a blank id.
  return (module && localizedTmsCopy(module.copy, locale).name) || moduleId;
}

/** What a line of an invoice or of its preview charges for. */
export function tmsLineLabel(line: Line, labels: TmsLineLabels, moduleName: (id: string) => string): string {
  // Converted once, since the labels take a plain number.
  const quantity = Number(line.quantity);
  switch (line.kind) {
    case TmsInvoiceLineKind.DISPOSITION:
      return labels.disposition(quantity);
    case TmsInvoiceLineKind.PROOF_ONLY:
      return labels.proofOnly(quantity);
    case TmsInvoiceLineKind.MODULE:
      return labels.module(moduleName(line.moduleId), line.chargedDays, line.monthDays);
    case TmsInvoiceLineKind.USAGE:
      return labels.usage(line.meter, quantity);
    case TmsInvoiceLineKind.ANNUAL_DISCOUNT:
      return labels.annualDiscount;
    default:
      // A kind without a case gets an empty label instead of an error, so the other lines can
      // still be shown.
      return "";
  }
}
