/*
 * Holds a draft of a time window until the user saves, removes or leaves it. The editor changes
 * window and mode in the draft, and the parent hears nothing of that. Save and Remove both go
 * through finish, which reports the result and then closes; closing by other means reports
 * nothing.
 */
import { Trash2 } from "lucide-react";
import { useState } from "react";
import { isTimeWindowValid, type TimeWindowMode, timeWindowDraft } from "#app/order-creation";
import type { TimeWindowInput } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { StopTimeWindowEditor } from "./stop-time-window-editor";

export type TimeWindowSettings = {
  /** Where a new window begins. */
  defaultStart: Date;
  timeZone: string;
  defaultMode?: TimeWindowMode;
  /** A point in time is no choice. */
  windowOnly?: boolean;
  slotMinutes?: number;
};

type StopTimeWindowPanelProps = TimeWindowSettings & {
  value: TimeWindowInput | undefined;
  onChange: (window: TimeWindowInput | undefined) => void;
  onClose: () => void;
};

/** Edits a copy of a time window. Only Save hands it over. */
export function StopTimeWindowPanel({ value, onChange, onClose, ...settings }: StopTimeWindowPanelProps) {
  const t = useTranslations("timeWindows");
  // The initializer runs on the first render alone. A value or setting that changes while the
  // panel is mounted does not reach the draft, so typing is not overwritten.
  const [draft, setDraft] = useState(() => timeWindowDraft(value, settings));
  const { windowOnly, slotMinutes } = settings;

  // Undefined stands for a removed window, which is why Remove needs no valid draft.
  function finish(window: TimeWindowInput | undefined): void {
    onChange(window);
    onClose();
  }

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        // React passes events up the component tree, even out of a portal. An order form that
        // holds this field would otherwise take the submit for its own.
        event.preventDefault();
        // The form around the popover is not meant.
        event.stopPropagation();
        // The same test disables Save. An invalid draft is not handed over, and the panel stays
        // open.
        if (isTimeWindowValid(draft.window, draft.mode)) finish(draft.window);
      }}
    >
      <StopTimeWindowEditor
        value={draft.window}
        onChange={(window) => setDraft((current) => ({ ...current, window }))}
        mode={draft.mode}
        onModeChange={(mode) => setDraft((current) => ({ ...current, mode }))}
        {...(windowOnly && { windowOnly })}
        {...(slotMinutes && { slotMinutes })}
      />
      <div className="flex items-center justify-end gap-2">
        {value && (
          <Button
            variant="ghost"
            aria-label={t("remove")}
            title={t("remove")}
            onClick={() => finish(undefined)}
            className="me-auto size-11 text-trovela-grey"
          >
            <Trash2 aria-hidden="true" />
          </Button>
        )}
        <Button type="submit" size="sm" className="px-6" disabled={!isTimeWindowValid(draft.window, draft.mode)}>
          {t("save")}
        </Button>
      </div>
    </form>
  );
}
