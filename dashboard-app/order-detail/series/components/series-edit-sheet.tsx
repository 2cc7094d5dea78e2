import { useId, useState } from "react";
import {
  formatCentsInput,
  fromProtoDate,
  parseMoneyInput,
  resolveTimeZone,
  todayDateKey,
  toProtoDate,
} from "#app/runtime";
import { UnsavedChangesContext, useFrameGuard, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { type TourChoices, TourResourceFields, useTourPlannerErrorToast } from "#app/tours";
import {
  SeriesFields,
  seriesOperationKey,
  tourResourcesFromSeries,
  tourTemplateFromResources,
  useUpdateSeries,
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
import { Button, Input, Label } from "#ui/foundation";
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
  choices: TourChoices;
  onOpenChange: (open: boolean) => void;
  onChanged: (series: Series) => void;
};

/** Changes a series from a day on. */
export function SeriesEditSheet({ open, series, choices, onOpenChange, onChanged }: SeriesEditSheetProps) {
  const t = useTranslations("series");
  const guard = useFrameGuard(open, () => onOpenChange(false));
  return (
    <Drawer open={open} onOpenChange={(next) => next || guard.requestClose()}>
      <DrawerBackdrop />
      <DrawerPanel>
        <DrawerPanelHeader title={t("edit.title")} closeLabel={t("actions.close")} />
        {open && (
          <UnsavedChangesContext value={guard.onChange}>
            <SeriesEditForm
              key={series.etag}
              series={series}
              choices={choices}
              onChanged={(changed) => {
                onChanged(changed);
                onOpenChange(false);
              }}
            />
          </UnsavedChangesContext>
        )}
        {guard.question}
      </DrawerPanel>
    </Drawer>
  );
}

/** An amount as it is typed: nothing for no price, undefined for what is no amount. */
function parsePrice(text: string): number | null | undefined {
  if (!text.trim()) return null;
  const cents = parseMoneyInput(text);
  return cents === null ? undefined : Number(cents);
}
const priceText = (cents: number | null) => (cents === null ? "" : formatCentsInput(BigInt(cents)));

type SeriesEditFormProps = Pick<SeriesEditSheetProps, "series" | "choices" | "onChanged">;

function SeriesEditForm({ series, choices, onChanged }: SeriesEditFormProps) {
  const t = useTranslations("series");
  const id = useId();
  const showFailure = useTourPlannerErrorToast();
  const update = useUpdateSeries();
  const timeZone = resolveTimeZone(series.timeZone);
  const today = todayDateKey(timeZone);
  const startsOn = fromProtoDate(series.rule?.startsOn);
  const order = seriesTemplateOrder(series);
  const savedPrices = order && seriesTemplatePrices(order);
  const savedResources = tourResourcesFromSeries(series);

  const [draft, setDraft] = useState(() => seriesDraftFromSeries(series));
  const [resources, setResources] = useState(savedResources);
  const [label, setLabel] = useState(series.label);
  const [effectiveFrom, setEffectiveFrom] = useState([startsOn, today].sort().at(-1) ?? today);
  const [customerPrice, setCustomerPrice] = useState(() => priceText(savedPrices?.customerCents ?? null));
  const [driverPrice, setDriverPrice] = useState(() => priceText(savedPrices?.driverCents ?? null));
  useUnsavedChanges(useIsChanged({ draft, resources, label, effectiveFrom, customerPrice, driverPrice }));
  // One edit, however often it is sent.
  const [requestId] = useState(() => seriesOperationKey("update"));

  const isTour = series.template?.kind.case === "tour";
  const customerCents = parsePrice(customerPrice);
  const driverCents = parsePrice(driverPrice);
  const isBlocked = isTour && choices.companyRules.driver(resources.memberId) !== undefined;
  const canSave =
    label.trim() && effectiveFrom && customerCents !== undefined && driverCents !== undefined && !isBlocked;

  function editedTemplate(): SeriesTemplate | undefined {
    if (customerCents === undefined || driverCents === undefined) return series.template;
    if (order) return seriesTemplateWithPrices(series, { customerCents, driverCents });
    // Untouched, the stored driver stays, whether or not the list of drivers has loaded.
    const isUntouched = JSON.stringify(resources) === JSON.stringify(savedResources);
    return isUntouched ? series.template : tourTemplateFromResources(resources, choices.drivers);
  }

  async function save(): Promise<void> {
    try {
      const { result } = await update.mutateAsync({
        id: series.id,
        etag: series.etag,
        requestId,
        label: label.trim(),
        rule: editedSeriesRule(series, draft),
        horizonDays: draft.horizonDays,
        template: editedTemplate(),
        effectiveFrom: toProtoDate(effectiveFrom),
      });
      if (result) onChanged(result);
    } catch (error) {
      showFailure(error);
    }
  }

  const priceField = (
    name: "customerPriceField" | "driverPriceField",
    value: string,
    change: (text: string) => void,
  ) => (
    <div className="flex flex-col gap-1.5">
      <Label htmlFor={`${id}-${name}`}>{t(`order.${name}`)}</Label>
      <Input
        id={`${id}-${name}`}
        className="h-10 text-sm tabular-nums"
        inputMode="decimal"
        aria-invalid={parsePrice(value) === undefined || undefined}
        placeholder={t("order.noPricePlaceholder")}
        value={value}
        disabled={update.isPending}
        onChange={({ target }) => change(target.value)}
      />
    </div>
  );
  return (
    <form
      className="contents"
      onSubmit={(event) => {
        event.preventDefault();
        save();
      }}
    >
      <DrawerPanelBody className="flex flex-col gap-5">
        <div className="flex flex-col gap-1.5">
          <Label htmlFor={`${id}-label`}>{t("form.label")}</Label>
          <Input
            id={`${id}-label`}
            className="h-10 text-sm"
            maxLength={MAX_SERIES_LABEL_LENGTH}
            value={label}
            disabled={update.isPending}
            onChange={({ target }) => setLabel(target.value)}
          />
        </div>
        <DateField
          label={t("edit.effectiveFrom")}
          description={t(order ? "order.effectiveFromHint" : "edit.effectiveFromHint")}
          size="sm"
          min={today}
          value={effectiveFrom}
          disabled={update.isPending}
          onChange={setEffectiveFrom}
        />
        {order && (
          <div className="flex flex-col gap-5">
            {priceField("customerPriceField", customerPrice, setCustomerPrice)}
            {order.assignment?.memberId && priceField("driverPriceField", driverPrice, setDriverPrice)}
          </div>
        )}
        {isTour && (
          <TourResourceFields
            repeating
            resources={resources}
            choices={choices}
            disabled={update.isPending}
            onChange={setResources}
          />
        )}
        <SeriesFields
          draft={draft}
          startsOn={startsOn}
          previewFrom={effectiveFrom}
          skipped={series.skippedDates.map((date) => fromProtoDate(date))}
          {...(order && { horizonHint: t("order.horizonHint", { days: draft.horizonDays }) })}
          timeZone={timeZone}
          disabled={update.isPending}
          onChange={setDraft}
        />
      </DrawerPanelBody>
      <DrawerPanelFooter className="py-4">
        <Button type="submit" size="sm" disabled={update.isPending || !canSave}>
          {update.isPending ? t("actions.saving") : t("edit.save")}
        </Button>
      </DrawerPanelFooter>
    </form>
  );
}
