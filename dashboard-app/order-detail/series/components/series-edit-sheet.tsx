/*
 * Edits a stored series in a drawer, with changes that apply from a chosen day. The record form
 * holds the values derived from the series, and saving turns them back into a rule and a template
 * under the etag of the record they belong to. A series makes either tours, whose resources need
 * the loaded choices, or orders, for which only the prices of the template can be changed here.
 * After a save the cached series are refreshed, the parent gets the new one and the drawer closes.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import {
  formatCentsInput,
  fromProtoDate,
  parseMoneyInput,
  resolveTimeZone,
  todayDateKey,
  toProtoDate,
} from "#app/runtime";
import { type Reading, readTogether } from "#app/runtime/reading";
import { isVersionConflict, readAnew, useIsChanged, useRecordForm, useUnsavedChanges } from "#app/runtime/records";
import {
  SHIFT_END,
  sameTourResources,
  type TourChoices,
  TourChoicesNotRead,
  TourResourceFields,
  useTourPlannerErrorToast,
} from "#app/tours";
import {
  refreshSeries,
  SeriesFields,
  tourResourcesFromSeries,
  tourTemplateFromResources,
  updateSeries,
  useSeriesDetail,
} from "#app/tours/series";
import {
  editedSeriesRule,
  MAX_SERIES_LABEL_LENGTH,
  seriesDraftFromSeries,
  seriesTemplateOrder,
  seriesTemplatePrices,
  seriesTemplateWithPrices,
} from "#app/tours/series/rules";
import type { Series, SeriesTemplate } from "#sdk/gen/orders/v1/series_pb";
import { useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Button, Input } from "#ui/foundation";
import {
  Drawer,
  DrawerBackdrop,
  DrawerPanel,
  DrawerPanelBody,
  DrawerPanelFooter,
  DrawerPanelHeader,
} from "#ui/overlays";

export type SeriesEditSheetProps = {
  open: boolean;
  series: Series;
  choices: Reading<TourChoices>;
  onOpenChange: (open: boolean) => void;
  onChanged: (series: Series) => void;
};

/** Changes a series from a day on. */
export function SeriesEditSheet({ open, series, choices, onOpenChange, onChanged }: SeriesEditSheetProps) {
  const t = useTranslations("series");
  // For a series of orders this passes false instead of the reading, so the form does not wait for
  // choices that it has no use for.
  const needed = readTogether({ choices: series.template?.kind.case === "tour" && choices });
  return (
    <Drawer open={open} onOpenChange={(isOpen) => isOpen || onOpenChange(false)}>
      <DrawerBackdrop />
      <DrawerPanel>
        <DrawerPanelHeader title={t("edit.title")} closeLabel={t("actions.close")} />
        {open && !needed.data && (
          <DrawerPanelBody>
            <TourChoicesNotRead choices={needed} />
          </DrawerPanelBody>
        )}
        {open && needed.data && (
          <SeriesEditForm
            key={series.id}
            series={series}
            choices={needed.data.choices}
            onChanged={(changed) => {
              onChanged(changed);
              onOpenChange(false);
            }}
          />
        )}
      </DrawerPanel>
    </Drawer>
  );
}

/** An amount as it is typed: nothing for no price, undefined for what is no amount. */
function parsePrice(text: string): number | null | undefined {
  // Empty text and wrong text must stay apart: "" gives null and is saved as no price, while "abc"
  // gives undefined and blocks saving.
  if (!text.trim()) return null;
  const cents = parseMoneyInput(text);
  return cents === null ? undefined : Number(cents);
}
const priceText = (cents: number | null) => (cents === null ? "" : formatCentsInput(BigInt(cents)));

/** What the form shows of a series. */
function valuesOf(series: Series) {
  // Undefined for a series of tours, whose two price texts then stay empty and count as valid.
  const order = seriesTemplateOrder(series);
  const { customerCents, driverCents } = order
    ? seriesTemplatePrices(order)
    : { customerCents: null, driverCents: null };
  return {
    ...seriesDraftFromSeries(series),
    ...tourResourcesFromSeries(series),
    label: series.label,
    customerPrice: priceText(customerCents),
    driverPrice: priceText(driverCents),
  };
}
/**
 * Handed to the form as one group, because these fields together describe the schedule.
 */
const SCHEDULE = ["template", "kept", "weekdays"] as const;

type SeriesEditFormProps = Pick<SeriesEditSheetProps, "series" | "onChanged"> & {
  /** Only a tour has them. */
  choices: TourChoices | undefined;
};

function SeriesEditForm({ series: known, choices, onChanged }: SeriesEditFormProps) {
  const t = useTranslations("series");
  const showFailure = useTourPlannerErrorToast();
  const detail = useSeriesDetail(known.id);
  const queryClient = useQueryClient();
  const form = useRecordForm({
    record: known,
    valuesOf,
    together: [SCHEDULE, SHIFT_END],
    // Falls back to the series from the props if the fresh answer contains none.
    read: async () => (await readAnew(detail)).series ?? known,
    // Works on the record and values it is given, so that etag, rule and template come from the
    // same version. `effectiveFrom` is declared further down, which works because this runs on
    // submit, after the render.
    save({ record, values }, attempt) {
      const changed = {
        id: record.id,
        etag: record.etag,
        label: values.label.trim(),
        rule: editedSeriesRule(record, values),
        horizonDays: values.horizonDays,
        template: editedTemplate(record, values),
        effectiveFrom: toProtoDate(effectiveFrom),
      };
      return updateSeries(changed, attempt);
    },
  });
  const { record: series, values, change } = form;
  const isSaving = form.save.isPending;
  const timeZone = resolveTimeZone(series.timeZone);
  // Today in the time zone of the series, which may be another day than in the browser's.
  const today = todayDateKey(timeZone);
  const startsOn = fromProtoDate(series.rule?.startsOn);
  const order = seriesTemplateOrder(series);
  // Date keys sort as text, so the last one is the later day: a series that has yet to start opens
  // on its first day, a running one on today. An undefined start would sort last, and then `today`
  // steps in.
  const [effectiveFrom, setEffectiveFrom] = useState([startsOn, today].sort().at(-1) ?? today);
  // This date is not part of the form's values, so it is watched for unsaved changes separately.
  useUnsavedChanges(useIsChanged({ effectiveFrom }));

  // Null passes, because an empty price is allowed; only text that is no amount fails.
  const isPriced = parsePrice(values.customerPrice) !== undefined && parsePrice(values.driverPrice) !== undefined;
  // A series of orders has no choices and is therefore not blocked here. For a tour, anything that
  // the company rules return for the driver blocks saving.
  const isBlocked = choices?.companyRules.driver(values.memberId) !== undefined;
  // A label of spaces trims to "" and disables the button, as does a cleared date.
  const canSave = values.label.trim() && effectiveFrom && isPriced && !isBlocked;

  function editedTemplate(record: Series, edited: ReturnType<typeof valuesOf>): SeriesTemplate | undefined {
    const customerCents = parsePrice(edited.customerPrice);
    const driverCents = parsePrice(edited.driverPrice);
    // The button is disabled for such text already; the check also narrows both prices to a number
    // or null for the code below.
    if (customerCents === undefined || driverCents === undefined) return record.template;
    // Orders return here with only their prices replaced, before the tour resources are looked at.
    if (seriesTemplateOrder(record)) return seriesTemplateWithPrices(record, { customerCents, driverCents });
    // Untouched, the stored driver stays, also one who has left the fleet.
    const isUntouched = sameTourResources(tourResourcesFromSeries(record), edited);
    return !choices || isUntouched ? record.template : tourTemplateFromResources(edited, choices.drivers);
  }

  const save = () =>
    form.save.mutate(undefined, {
      onSuccess(saved) {
        // Comes before `onChanged`, which closes the drawer and with it removes this form.
        refreshSeries(queryClient);
        onChanged(saved);
      },
      // A version conflict is explained in the footer, so only other errors get a toast.
      onError: (error) => isVersionConflict(error) || showFailure(error),
    });

  // Both price inputs share this, and `name` picks the text, the label and the field to change.
  // The driver's price is shown only when the order has an assigned member, yet its value goes
  // into the template either way.
  const priceField = (name: "customerPrice" | "driverPrice") => (
    <Input
      label={t(`order.${name}Field`)}
      size="sm"
      className="tabular-nums"
      inputMode="decimal"
      aria-invalid={parsePrice(values[name]) === undefined || undefined}
      placeholder={t("order.noPricePlaceholder")}
      value={values[name]}
      disabled={isSaving}
      onChange={({ target }) => change({ [name]: target.value })}
    />
  );
  // The class "contents" gives the form no box of its own, so body and footer are laid out as if
  // they stood directly in the panel.
  return (
    <form
      className="contents"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself and reloading the page.
        event.preventDefault();
        save();
      }}
    >
      <DrawerPanelBody className="flex flex-col gap-5">
        <Input
          label={t("form.label")}
          size="sm"
          maxLength={MAX_SERIES_LABEL_LENGTH}
          value={values.label}
          disabled={isSaving}
          onChange={({ target }) => change({ label: target.value })}
        />
        <DateField
          label={t("edit.effectiveFrom")}
          description={t(order ? "order.effectiveFromHint" : "edit.effectiveFromHint")}
          size="sm"
          min={today}
          value={effectiveFrom}
          disabled={isSaving}
          onChange={setEffectiveFrom}
        />
        {order && (
          <div className="flex flex-col gap-5">
            {priceField("customerPrice")}
            {order.assignment?.memberId && priceField("driverPrice")}
          </div>
        )}
        {choices && (
          <TourResourceFields repeating resources={values} choices={choices} disabled={isSaving} onChange={change} />
        )}
        <SeriesFields
          draft={values}
          startsOn={startsOn}
          previewFrom={effectiveFrom}
          skipped={series.skippedDates.map((date) => fromProtoDate(date))}
          {...(order && { horizonHint: t("order.horizonHint", { days: values.horizonDays }) })}
          timeZone={timeZone}
          disabled={isSaving}
          onChange={change}
        />
      </DrawerPanelBody>
      <DrawerPanelFooter className="py-4">
        {isVersionConflict(form.save.error) && (
          <p role="alert" className="basis-full text-destructive text-sm">
            {form.problem("")}
          </p>
        )}
        <Button type="submit" size="sm" disabled={isSaving || !canSave}>
          {isSaving ? t("actions.saving") : t("edit.save")}
        </Button>
      </DrawerPanelFooter>
    </form>
  );
}
