/*
 * Lists options as rows with a checkbox in a drawer whose state belongs entirely to the caller. A
 * tick sends the option's id to `onSelect`, and the row changes only when the caller passes new
 * `selectedIds` back. Since nothing is held until the end, the done button merely asks to close,
 * and closing in another way loses no choice.
 */
import type { ReactNode } from "react";
import { Button, cn } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { Checkbox } from "../choices";
import type { SelectionOption } from "./selection-chip-field";

export type SelectionDrawerProps = {
  open: boolean;
  /**
   * Hears the drawer's own requests as well as the done button, which passes false. The drawer
   * stays as `open` says until the caller changes it.
   */
  onOpenChange: (open: boolean) => void;
  title: ReactNode;
  description?: ReactNode;
  /**
   * Also the text of the done button when no `doneLabel` is given.
   */
  closeLabel: string;
  options: readonly SelectionOption[];
  /**
   * An id without a matching option ticks no row, yet still counts as a selection when the clear
   * button is decided.
   */
  selectedIds: readonly string[];
  /** Adds an option to the selection or takes it out. */
  onSelect: (id: string) => void;
  /**
   * The clear button needs this, a `clearLabel` and at least one selected id; if one of them is
   * lacking, it is left out.
   */
  onClear?: () => void;
  clearLabel?: ReactNode;
  doneLabel?: ReactNode;
};

/**
 * Chooses several records from a list that is too long for a menu. Every tick counts at once. Opens from a
 * `SelectionChipField`.
 * @public
 */
export function SelectionDrawer({
  open,
  onOpenChange,
  title,
  description,
  closeLabel,
  options,
  selectedIds,
  onSelect,
  onClear,
  clearLabel,
  doneLabel = closeLabel,
}: SelectionDrawerProps) {
  // Each row is a `label` around its checkbox, so the icon and the text belong to the click area
  // too. The checkbox's new state is not passed on: `onSelect` gets only the id, and the caller
  // works out from its own selection whether to add or remove it.
  return (
    <Drawer open={open} onOpenChange={onOpenChange}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader title={title} description={description} closeLabel={closeLabel} />
        <DrawerPanelBody className="flex flex-col gap-2">
          {options.map((option) => {
            const selected = selectedIds.includes(option.id);
            return (
              <label
                key={option.id}
                className={cn(
                  "flex items-center gap-3 rounded-lg border-2 p-3 transition-colors",
                  option.disabled ? "cursor-not-allowed opacity-60" : "cursor-pointer hover:border-trovela-navy",
                  selected ? "border-trovela-navy" : "border-trovela-creme",
                )}
              >
                {option.icon}
                <span className="flex min-w-0 flex-1 flex-col">
                  <span className="font-medium text-sm">{option.label}</span>
                  {option.description && <span className="text-trovela-grey text-xs">{option.description}</span>}
                </span>
                <Checkbox checked={selected} disabled={option.disabled} onCheckedChange={() => onSelect(option.id)} />
              </label>
            );
          })}
        </DrawerPanelBody>
        <DrawerPanelFooter>
          <Button size="sm" onClick={() => onOpenChange(false)}>
            {doneLabel}
          </Button>
          {onClear && clearLabel && selectedIds.length > 0 && (
            <Button size="sm" variant="secondary" onClick={onClear}>
              {clearLabel}
            </Button>
          )}
        </DrawerPanelFooter>
      </DrawerPanel>
    </Drawer>
  );
}
