/*
 * Renders the fleet's settings as a table of category, name and control. The rows are plain data
 * that say which control they need, while the values sit in one draft that reaches the cells
 * through a context. A control does not keep its value: it reads the draft and reports a full new
 * draft through onChange, and the caller decides what to do with it. All controls but the switches
 * go through SettingChoice, which maps typed values to the strings of a select.
 */
import { createContext, type ReactNode, useContext, useMemo } from "react";
import { normalizeTimeSlotMinutes, TIME_SLOT_MINUTES } from "#app/fleet/settings";
import { InternalOrderVehicleLayout, TrackingLinkChatMode } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue, Switch } from "#ui/fields";
import { Badge } from "#ui/foundation";
import { InfoPopover } from "#ui/overlays";
import { DataTable, type DataTableColumn } from "#ui/tables";
import {
  type FleetOperationsDraft,
  type FleetOperationsSwitch,
  TIME_MODES,
  TIME_WINDOW_TOLERANCE_MINUTES,
  timeModeOf,
  withTimeMode,
} from "../rules/fleet-operations-draft";

/**
 * The kind decides which case of SettingControl renders the row. Just the switches carry a key,
 * since one case serves every yes-or-no field; each other kind is tied to its own part of the
 * draft.
 */
type SettingControl =
  | { kind: "timeMode" | "timeWindowTolerance" | "timeSlot" | "trackingLinkChatMode" | "vehicleLayout" }
  | { kind: "switch"; key: FleetOperationsSwitch };

export type FleetOperationsSettingRow = {
  /**
   * Serves as the row's key and as part of its element ids, so it must be unique in the table. It
   * must hold no spaces either, because aria-labelledby reads a space as the start of another id.
   */
  id: string;
  /** Stands at the first row of a group; the others leave it empty. */
  category: string;
  label: string;
  /** The plan's module that the setting belongs to. */
  module?: string | undefined;
  info?: { label: string; title: string; paragraphs: string[] };
  description?: string | undefined;
  control: SettingControl;
};

export type FleetOperationsSettingsTableProps = {
  draft: FleetOperationsDraft;
  rows: readonly FleetOperationsSettingRow[];
  ariaLabel: string;
  categoryHeader: string;
  settingHeader: string;
  policyHeader: string;
  enabledLabel: string;
  disabledLabel: string;
  /**
   * Locks every control, so a caller can also set it for members who may look but not change.
   */
  isUpdating: boolean;
  /**
   * When false, the chat mode still shows its value but cannot be changed.
   */
  trackingLinkChatAvailable: boolean;
  /**
   * Receives the whole draft with the change merged in, not the changed fields alone.
   */
  onChange: (draft: FleetOperationsDraft) => void;
};

const labelIdOf = ({ id }: FleetOperationsSettingRow) => `fleet-setting-${id}`;
/**
 * Undefined without a description, so that aria-describedby does not point at an element that is
 * not rendered. With one, the row "tolerance" gives "fleet-setting-tolerance-text".
 */
const descriptionIdOf = (row: FleetOperationsSettingRow) => (row.description ? `${labelIdOf(row)}-text` : undefined);

type Controls = Omit<
  FleetOperationsSettingsTableProps,
  "rows" | "ariaLabel" | "categoryHeader" | "settingHeader" | "policyHeader"
>;

/** What the controls need. Through the columns it would mount them anew at each change, and the focus would be lost. */
const ControlsContext = createContext<Controls | null>(null);

/** The fleet's settings, a line for each, with its control at the end. */
export function FleetOperationsSettingsTable({
  rows,
  ariaLabel,
  categoryHeader,
  settingHeader,
  policyHeader,
  ...controls
}: FleetOperationsSettingsTableProps) {
  // Depends on the three header texts alone, so the cell functions stay the same while the draft
  // changes.
  const columns = useMemo<DataTableColumn<FleetOperationsSettingRow>[]>(
    () => [
      {
        id: "category",
        header: categoryHeader,
        cell: ({ row }) => <span className="text-trovela-grey">{row.original.category}</span>,
        meta: { headerClassName: "w-28 sm:w-42", className: "align-top leading-9 sm:leading-10" },
      },
      { id: "setting", header: settingHeader, cell: ({ row }) => <SettingName row={row.original} /> },
      {
        id: "policy",
        header: policyHeader,
        cell: ({ row }) => <SettingCell row={row.original} />,
        meta: { headerClassName: "w-44 sm:w-76" },
      },
    ],
    [categoryHeader, settingHeader, policyHeader],
  );
  return (
    <ControlsContext value={controls}>
      <DataTable
        columns={columns}
        data={[...rows]}
        getRowId={({ id }) => id}
        appearance="administration"
        size="compact"
        ariaLabel={ariaLabel}
      />
    </ControlsContext>
  );
}

function SettingCell({ row }: { row: FleetOperationsSettingRow }) {
  const controls = useContext(ControlsContext);
  // The context is null outside the table, and then nothing is rendered.
  return controls && <SettingControl {...controls} row={row} />;
}

/**
 * The ids set here on the name and the description are the ones that the control in the last
 * column refers to. Both sides have to build them with the same helpers, or the control loses its
 * accessible name.
 */
function SettingName({ row }: { row: FleetOperationsSettingRow }) {
  const { label, module, info, description } = row;
  return (
    <div className="min-w-0 whitespace-normal py-1">
      <div className="flex flex-wrap items-center gap-x-2">
        <span id={labelIdOf(row)} className="font-medium">
          {label}
        </span>
        {module && <Badge variant="outline">{module}</Badge>}
        {info && (
          <InfoPopover label={info.label} title={info.title}>
            {info.paragraphs.map((paragraph) => (
              <p key={paragraph}>{paragraph}</p>
            ))}
          </InfoPopover>
        )}
      </div>
      {description && (
        <p id={descriptionIdOf(row)} className="text-trovela-grey text-xs">
          {description}
        </p>
      )}
    </div>
  );
}

type SettingControlProps = Controls & { row: FleetOperationsSettingRow };

function SettingControl({ row, draft, onChange, isUpdating, ...props }: SettingControlProps) {
  const t = useTranslations("promotionsDashboard.fleetOperations.internalOrders");
  const { control } = row;
  // Merges onto the current draft, so a control names just the fields that it changes.
  const change = (changes: Partial<FleetOperationsDraft>) => onChange({ ...draft, ...changes });
  // Spread first into each choice, which lets a later prop replace it, as the chat mode does with
  // disabled.
  const choice = { row, disabled: isUpdating };

  switch (control.kind) {
    case "switch": {
      // The text beside the switch is hidden from screen readers, because the switch announces its
      // state itself.
      const isOn = draft[control.key];
      return (
        <span className="flex min-h-10 items-center gap-3">
          <Switch
            checked={isOn}
            disabled={isUpdating}
            aria-labelledby={labelIdOf(row)}
            aria-describedby={descriptionIdOf(row)}
            onCheckedChange={(next) => change({ [control.key]: next })}
          />
          <span aria-hidden="true" className="text-trovela-grey">
            {isOn ? props.enabledLabel : props.disabledLabel}
          </span>
        </span>
      );
    }
    // The mode is worked out from the draft by timeModeOf and turned back into draft fields by
    // withTimeMode. The two have to stay inverse to each other, or the menu would show another
    // mode than the one just chosen.
    case "timeMode": {
      const labels = { point: t("timeModePoint"), both: t("timeModeBoth"), window: t("timeModeWindow") };
      return (
        <SettingChoice
          {...choice}
          value={timeModeOf(draft)}
          options={TIME_MODES.map((mode) => [mode, labels[mode]])}
          onChoose={(mode) => change(withTimeMode(mode))}
        />
      );
    }
    // Zero gets a wording of its own instead of "0 minutes". If the draft held 7 and 7 were no
    // option, the trigger would show the fallback text with 7, and the draft would keep it until
    // somebody chooses.
    case "timeWindowTolerance":
      return (
        <SettingChoice
          {...choice}
          value={draft.timeWindowToleranceMinutes}
          options={TIME_WINDOW_TOLERANCE_MINUTES.map((minutes) => [
            minutes,
            minutes === 0 ? t("toleranceNone") : t("toleranceMinutes", { minutes }),
          ])}
          // A tolerance from elsewhere is shown as it is.
          fallback={t("toleranceMinutes", { minutes: draft.timeWindowToleranceMinutes })}
          onChoose={(timeWindowToleranceMinutes) => change({ timeWindowToleranceMinutes })}
        />
      );
    // Normalized for display and again on choosing. Showing the value does not write it back, so
    // the draft keeps what it was given until a slot is picked. An hour has its own wording in
    // place of 60 minutes.
    case "timeSlot":
      return (
        <SettingChoice
          {...choice}
          value={normalizeTimeSlotMinutes(draft.timeSlotMinutes)}
          options={TIME_SLOT_MINUTES.map((minutes) => [
            minutes,
            minutes === 60 ? t("timeSlotHour") : t("timeSlotMinutes", { minutes }),
          ])}
          onChoose={(minutes) => change({ timeSlotMinutes: normalizeTimeSlotMinutes(minutes) })}
        />
      );
    // Locked by the plan as well as by a running update. The value from the draft stays visible,
    // so a mode that was set earlier does not look as if it were off.
    case "trackingLinkChatMode":
      return (
        <SettingChoice
          {...choice}
          disabled={isUpdating || !props.trackingLinkChatAvailable}
          value={draft.trackingLinkChatMode}
          options={[
            [TrackingLinkChatMode.OFF, t("trackingLinkChatOff")],
            [TrackingLinkChatMode.DISPATCH, t("trackingLinkChatDispatch")],
            [TrackingLinkChatMode.DISPATCH_AND_DRIVER, t("trackingLinkChatDispatchAndDriver")],
          ]}
          onChoose={(trackingLinkChatMode) => change({ trackingLinkChatMode })}
        />
      );
    // The options carry the enum values themselves, and these go into the draft unchanged.
    case "vehicleLayout":
      return (
        <SettingChoice
          {...choice}
          value={draft.internalOrderVehicleLayout}
          options={[
            [InternalOrderVehicleLayout.CAROUSEL, t("vehicleLayoutCarousel")],
            [InternalOrderVehicleLayout.TILES, t("vehicleLayoutTiles")],
          ]}
          onChoose={(internalOrderVehicleLayout) => change({ internalOrderVehicleLayout })}
        />
      );
  }
}

type SettingChoiceProps<Value extends string | number> = {
  row: FleetOperationsSettingRow;
  value: Value;
  options: readonly (readonly [value: Value, label: string])[];
  /**
   * Stands in the trigger when the value is none of the options. It is not offered in the menu.
   */
  fallback?: ReactNode;
  disabled: boolean;
  onChoose: (value: Value) => void;
};

/**
 * The select works with strings, while values may be numbers or enum members. They are turned into
 * text for the select and found again by that text, so no two options may read the same as
 * strings.
 */
function SettingChoice<Value extends string | number>(props: SettingChoiceProps<Value>) {
  const { row, value, options, fallback, disabled, onChoose } = props;
  // The trigger is labelled by two ids, the setting's name and the shown value, so a screen reader
  // hears both.
  return (
    <Select
      value={String(value)}
      disabled={disabled}
      onValueChange={(next: string | null) => {
        // With an option 30 the select reports "30", and the match hands on the number 30. A null
        // or an unknown text matches nothing and changes nothing.
        const chosen = options.find(([option]) => String(option) === next);
        if (chosen) onChoose(chosen[0]);
      }}
    >
      <SelectTrigger
        size="sm"
        className="w-full"
        aria-labelledby={`${labelIdOf(row)} ${labelIdOf(row)}-value`}
        aria-describedby={descriptionIdOf(row)}
      >
        <SelectValue id={`${labelIdOf(row)}-value`}>
          {options.find(([option]) => option === value)?.[1] ?? fallback}
        </SelectValue>
      </SelectTrigger>
      <SelectContent position="popper">
        {options.map(([option, label]) => (
          <SelectItem key={option} value={String(option)} className="text-sm">
            {label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
