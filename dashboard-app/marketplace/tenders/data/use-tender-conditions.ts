/*
 * Turns the data of a tender and its lots into short, translated texts. useTenderConditions
 * returns the writers for single values, and useTenderConditionRows applies them to the values its
 * lots have in common and adds what holds for the whole invitation. Rules elsewhere choose a key
 * with its values, and useTenderText writes it out in the user's language. An empty string means
 * that there is nothing to say, and rows with an empty value are dropped at the end.
 */
import { useMemo } from "react";
import { useVehicleTypeCards } from "#app/order-detail/components";
import {
  TenderBillingCycle,
  TenderBillingMethod,
  TenderCostInclusion,
  type TenderGoods,
  type TenderInvitation,
  type TenderLot,
  TenderLotKind,
  TenderPriceUnit,
  type TenderSchedule,
  TenderStopRole,
} from "#sdk/gen/orders/v1/tender_pb";
import { joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { formatCalendarDate, formatMinuteOfDay, formatShortNumber, isValidDate } from "../rules/calendar-date";
import { commonLotValues, tenderLotNoun } from "../rules/lot-fields";
import { type ScheduleSummary, tenderScheduleSummary } from "../rules/schedule-summary";
import { bidDeviationDefaults } from "../rules/tender-bid";
import type { TenderText } from "../rules/tender-text";

/** Writes out a text that a rule has chosen. */
export function useTenderText(): (text: TenderText | null | undefined) => string {
  // The keys are chosen at run time, so the typed translator can't check them; the cast below
  // gives up that check. A key that lacks a message shows up only when it is written.
  const t = useTranslations("tenders");
  // Rules give each key the values that its message takes.
  const write = t as unknown as (key: string, values?: TenderText["values"]) => string;
  return (text) => (text ? write(text.key, text.values) : "");
}

/**
 * The satisfies clause makes the type check fail when a unit is added to the enum without a word
 * here. A number from the wire that is not listed falls back to "unknown" in priceUnit.
 */
const priceUnits = {
  [TenderPriceUnit.UNSPECIFIED]: "unknown",
  [TenderPriceUnit.TOTAL]: "total",
  [TenderPriceUnit.PER_TOUR]: "per_tour",
  [TenderPriceUnit.PER_DAY]: "per_day",
  [TenderPriceUnit.PER_HOUR]: "per_hour",
  [TenderPriceUnit.PER_KM]: "per_km",
  [TenderPriceUnit.PER_MONTH]: "per_month",
} as const satisfies Record<TenderPriceUnit, string>;

/** The few lines by which carriers compare tenders. */
export function useTenderConditions() {
  const t = useTranslations("tenders.invitation.conditions");
  const tTender = useTranslations("tenders");
  const tScreen = useTranslations("tenderScreen");
  const equipmentName = useEquipmentName();
  const vehicleTypes = useVehicleTypeCards();
  const write = useTenderText();
  const locale = useLocale();

  // Needs a schedule with a start that exists and a shape that is set; otherwise the result is
  // null, which write turns into an empty string.
  const summaryOf = ({ schedule }: TenderLot): ScheduleSummary | null =>
    schedule && isValidDate(schedule.startsOn) && schedule.shape.case
      ? tenderScheduleSummary(schedule, {
          locale,
          last: tScreen("lastWeekday"),
          periodName: (period) => tTender(`demandPeriods.${period}`),
        })
      : null;
  // A tender names its vehicles in the language of whoever wrote it.
  const vehicleName = ({ vehicleTypeId: id, vehicleTypeName }: Pick<TenderLot, "vehicleTypeId" | "vehicleTypeName">) =>
    vehicleTypes.get(id)?.name || vehicleTypeName || id;
  const equipment = (ids: readonly string[]) => joinWords(ids.map(equipmentName));

  // Takes the first stop with the pickup role. Minutes count from midnight, and 0 for both means
  // that no time was given. From 480 to 600 gives a window from eight to ten; 480 with 0 gives
  // only "from eight", since the end does not lie after the start.
  function pickupWindow({ stops }: Pick<TenderLot, "stops">): string {
    const { fromMinute = 0, toMinute = 0 } = stops.find(({ role }) => role === TenderStopRole.PICKUP) ?? {};
    if (fromMinute === 0 && toMinute === 0) return "";
    const from = formatMinuteOfDay(fromMinute);
    return toMinute > fromMinute
      ? t("pickupWindow", { from, to: formatMinuteOfDay(toMinute) })
      : t("pickupFrom", { time: from });
  }

  // The upper bound decides: 0 to 120 is written as a range, while a maximum of 0 gives nothing,
  // whatever the minimum is.
  function kilometers({ schedule }: { schedule?: TenderSchedule | undefined }): string {
    const { kmMin: min = 0, kmMax: max = 0 } = schedule?.occurrenceEstimate ?? {};
    return max > 0 ? t("distanceValue", { min, max }) : "";
  }

  return {
    write,
    // An end that exists is required on top of what summaryOf asks for, so a schedule without an
    // end has no period but may still have a rhythm.
    period: (lot: TenderLot) => (isValidDate(lot.schedule?.endsOn) ? write(summaryOf(lot)?.period) : ""),
    scheduleLine: (lot: TenderLot) => write(summaryOf(lot)?.line),
    rhythm: (lot: TenderLot) => {
      const summary = summaryOf(lot);
      return joinWords([write(summary?.line), write(summary?.holidays)]);
    },
    vehicleName,
    // The values may be those common to several lots, so the name is looked up in the first lot
    // with the same vehicle type. If no lot matches, the whole text stays empty, the equipment
    // too. Three vehicles in a tender of two lots give the counted name followed by the "per lot"
    // words; a single vehicle is named without a number.
    vehicles: (values: TenderLot, lotCount: number, lots: readonly TenderLot[]) => {
      const named = lots.find(({ vehicleTypeId }) => vehicleTypeId === values.vehicleTypeId);
      const vehicle = named && vehicleName(named);
      if (!vehicle) return "";
      const count = values.schedule?.vehiclesPerOccurrence ?? 0;
      const name = count > 1 ? t("vehicleCount", { count, vehicle }) : vehicle;
      // Becomes false for a single lot, and the filter below then drops it, so no stray space
      // follows the name.
      const perLot = lotCount > 1 && t("perLot", { noun: tenderLotNoun(lots) });
      return joinWords([[name, perLot].filter(Boolean).join(" "), equipment(values.requiredEquipmentIds)]);
    },
    hours: (lot: Pick<TenderLot, "stops" | "schedule">) => {
      const hours = lot.schedule?.hoursPerOccurrence ?? 0;
      return joinWords([hours > 0 && t("hoursValue", { hours: formatShortNumber(hours, locale) }), pickupWindow(lot)]);
    },
    goods: (goods: TenderGoods | undefined) =>
      goods
        ? joinWords([
            goods.description.trim(),
            goods.weightKg > 0 && t("goodsWeight", { weight: formatShortNumber(goods.weightKg, locale) }),
            goods.pallets > 0 && t("goodsPallets", { count: goods.pallets }),
            goods.loadingMeters > 0 &&
              t("goodsLoadingMeters", { meters: formatShortNumber(goods.loadingMeters, locale) }),
          ])
        : "",
    kilometers,
    // Kilometers and stops are judged apart, so an estimate with only one of them still gives a
    // text.
    distance: ({ schedule }: Pick<TenderLot, "schedule">) => {
      const { stopsMin = 0, stopsMax = 0 } = schedule?.occurrenceEstimate ?? {};
      return joinWords([
        kilometers({ schedule }),
        stopsMax > 0 && tTender("stops.range", { min: stopsMin, max: stopsMax }),
      ]);
    },
    equipment,
    priceUnit: (unit: TenderPriceUnit) => tTender(`priceUnits.${priceUnits[unit] ?? "unknown"}`),
    costs: ({ toll, fuel }: Pick<TenderLot, "toll" | "fuel">) =>
      joinWords([
        toll !== TenderCostInclusion.UNSPECIFIED && tTender(`costs.toll.${costWord(toll)}`),
        fuel !== TenderCostInclusion.UNSPECIFIED && tTender(`costs.fuel.${costWord(fuel)}`),
      ]),
  };
}

/**
 * Whatever is not INCLUDED reads as extra, UNSPECIFIED as well. Callers have to sort out
 * UNSPECIFIED first, as costs does; otherwise a tender that says nothing would seem to charge
 * extra.
 */
const costWord = (inclusion: TenderCostInclusion) =>
  inclusion === TenderCostInclusion.INCLUDED ? "included" : "extra";

/**
 * Looks the id up among the words of the vehicle form, body styles before equipment options, so a
 * body style wins if both know the id. An id without a word gives an empty string instead of a raw
 * key.
 */
function useEquipmentName(): (id: string) => string {
  const t = useTranslations("fleetManagement.vehicles.form");
  return (id) => {
    for (const group of ["bodyStyles", "equipmentOptions"] as const) {
      const key = `${group}.${id}` as Parameters<typeof t>[0];
      if (t.has(key)) return t(key);
    }
    return "";
  };
}

/**
 * Null marks a method that was not stated; paymentTexts leaves out its line.
 */
const billingMethods = {
  [TenderBillingMethod.UNSPECIFIED]: null,
  [TenderBillingMethod.INVOICE]: "invoice",
  [TenderBillingMethod.SELF_BILLING]: "self_billing",
} as const;
const billingCycles = {
  [TenderBillingCycle.UNSPECIFIED]: null,
  [TenderBillingCycle.PER_ORDER]: "per_order",
  [TenderBillingCycle.WEEKLY]: "weekly",
  [TenderBillingCycle.MONTHLY]: "monthly",
} as const;

/**
 * No terms give no text at all. Terms with neither method nor cycle give only "unknown", and the
 * days are left out. INVOICE, WEEKLY and 30 days give three texts in that order, the first with
 * the owner's name.
 */
function paymentTexts({ paymentTerms, ownerDisplayName: owner }: TenderInvitation): TenderText[] {
  if (!paymentTerms) return [];
  const method = billingMethods[paymentTerms.billingMethod];
  const cycle = billingCycles[paymentTerms.billingCycle];
  if (!method && !cycle) return [{ key: "paymentTerms.unknown" }];
  return [
    ...(method ? [{ key: `paymentTerms.${method}`, values: { owner } } as const] : []),
    ...(cycle ? [{ key: `paymentTerms.${cycle}` } as const] : []),
    { key: "paymentTerms.days", values: { count: paymentTerms.dueDays } },
  ];
}

export type ConditionRow = { key: string; label: string; value: string; wide: boolean };

/** What holds for the whole tender, line by line. */
export function useTenderConditionRows(invitation: TenderInvitation): ConditionRow[] {
  const t = useTranslations("tenders.invitation.conditions");
  const locale = useLocale();
  const conditions = useTenderConditions();
  const { lots } = invitation;
  // Worked out anew only when the array of lots is replaced, not on each render.
  const common = useMemo(() => commonLotValues(lots), [lots]);
  const [first] = lots;
  // A date of service is shown only when the tender is one single one-off lot; with two lots no
  // one date could speak for both.
  const only = lots.length === 1 && first?.kind === TenderLotKind.ONE_OFF ? first : undefined;
  // The binding period is taken from the first lot's defaults for a bid. A tender without lots has
  // none, and its row falls away.
  const defaults = first && bidDeviationDefaults(first, invitation);
  // The order of these keys is the order of the rows, and each key also names the label's message.
  // Whoever adds a row here needs a message of the same name.
  const values = {
    serviceDate: isValidDate(only?.serviceDate) ? formatCalendarDate(only.serviceDate, locale) : "",
    period: conditions.period(common),
    rhythm: conditions.rhythm(common),
    vehicles: conditions.vehicles(common, lots.length, lots),
    hours: conditions.hours(common),
    goods: conditions.goods(common.goods),
    distance: conditions.distance(common),
    payment: joinWords(paymentTexts(invitation).map(conditions.write)),
    bindingPeriod: defaults ? formatCalendarDate(defaults.validUntil, locale) : "",
    subcontracting: invitation.ownFleetOnly ? t("ownFleetOnly") : "",
    requirements: common.requirements.trim(),
  };
  // An empty value drops its row, label included. The two rows marked wide may hold longer
  // sentences.
  return (Object.keys(values) as (keyof typeof values)[]).flatMap((key) =>
    values[key]
      ? [{ key, label: t(key), value: values[key], wide: key === "subcontracting" || key === "requirements" }]
      : [],
  );
}
