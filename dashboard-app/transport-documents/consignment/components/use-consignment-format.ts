/*
 * Binds the reader's locale and the translated unit names into one memoized set of functions that
 * turn raw values of a note into text. The goods formatter takes the unit formatter as an
 * argument, so a unit is named the same way alone and within a goods line.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { useMemo } from "react";
import { formatMilliQuantity } from "#app/orders/goods";
import { getCountryName } from "#app/runtime";
import type { ConsignmentGoodsLine } from "#sdk/gen/documents/v1/consignments_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { isKnownUnitCode, summarizeGoodsLine } from "../rules/goods-line";
import { formatConsignmentDate, formatConsignmentTime } from "../rules/note-facts";

/** How notes write numbers, days and countries for the reader. */
export function useConsignmentFormat() {
  const t = useTranslations("consignments.units");
  const locale = useLocale();
  return useMemo(() => {
    // The code itself is the translation key, so one that isn't known is shown as it stands.
    const unit = (code: string) => (isKnownUnitCode(code) ? t(code) : code);
    return {
      locale,
      unit,
      number: (milli: bigint) => formatMilliQuantity(milli, locale),
      date: (date: string) => formatConsignmentDate(date, locale),
      time: (time: Timestamp | undefined, sameDayAs?: Timestamp) => formatConsignmentTime(time, locale, { sameDayAs }),
      // An empty code gives an empty text without a lookup.
      country: (code: string) => (code ? getCountryName(code, locale) : ""),
      goods: (line: ConsignmentGoodsLine) => joinFacts(summarizeGoodsLine(line, locale, unit).details),
    };
  }, [t, locale]);
}
