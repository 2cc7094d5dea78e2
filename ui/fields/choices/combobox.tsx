import { Combobox as HeadlessCombobox } from "@base-ui/react/combobox";
import { cva, type VariantProps } from "class-variance-authority";
import { Check, ChevronsUpDown, X } from "lucide-react";
import { type ComponentPropsWithRef, createContext, type ReactNode, useContext, useRef, useState } from "react";
import { cn, type HeadlessProps } from "#ui/foundation";
import { menuSurface } from "#ui/overlays";
import { keepOnEscape } from "../keep-on-escape";

const SearchingContext = createContext(false);

type ComboboxProps<Value> = HeadlessCombobox.Root.Props<Value> & {
  /**
   * For entries that the platform has searched out: whether its answer to what stands in the field is still on its way. Until
   * then those show that it has found before and that fit, and Enter takes none but one that arrow keys have reached: a better
   * one may come.
   */
  isSearching?: boolean;
  /** What the platform has found shows as it comes, with `isSearching`. */
  filter?: never;
};

/**
 * One entry of a list, found by typing. Lists that are read anew bring the chosen entry as another object. As long as it is the
 * same one under the same name, the field keeps the first, or it would write that name over what is being typed.
 */
export function Combobox<Value>({ isSearching, ...props }: ComboboxProps<Value>) {
  const { value, isItemEqualToValue = Object.is, itemToStringLabel = String } = props;
  const [held, setHeld] = useState(value);
  const isSame =
    held === value ||
    (held != null &&
      value != null &&
      isItemEqualToValue(held, value) &&
      itemToStringLabel(held) === itemToStringLabel(value));
  if (!isSame) setHeld(value);
  return (
    <SearchingContext value={isSearching ?? false}>
      <HeadlessCombobox.Root
        {...props}
        filter={isSearching === false ? null : undefined}
        value={isSame ? held : value}
      />
    </SearchingContext>
  );
}
export const ComboboxList = HeadlessCombobox.List;
/** For long lists that are read in groups. @public */
export const ComboboxGroup = HeadlessCombobox.Group;
/** For long lists that are read in groups. @public */
export const ComboboxCollection = HeadlessCombobox.Collection;

const inputVariants = cva(
  [
    "w-full border border-trovela-creme bg-white ps-3 pe-16 text-trovela-navy outline-none",
    "placeholder:font-semibold placeholder:text-trovela-grey",
    "transition-colors duration-(--motion-field) ease-in-out",
    "enabled:hover:border-trovela-navy focus:border-trovela-navy focus:bg-white",
    "disabled:cursor-not-allowed disabled:opacity-50 aria-invalid:not-focus:border-field-error",
  ],
  {
    variants: {
      size: { default: "h-(--field-roomy) rounded-field text-lg", sm: "h-(--control-tool) rounded-lg text-sm" },
    },
    defaultVariants: { size: "default" },
  },
);

export type ComboboxInputProps = Omit<HeadlessProps<typeof HeadlessCombobox.Input>, "size" | "onKeyDown"> &
  VariantProps<typeof inputVariants>;

/** The text field alone. */
export function ComboboxInput({ size, className, ...props }: ComboboxInputProps) {
  const isSearching = useContext(SearchingContext);
  const isReachedByKeys = useRef(false);

  function handleKey(event: Parameters<typeof keepOnEscape>[0]): void {
    keepOnEscape(event);
    const { key, currentTarget: field } = event;
    if (key !== "Enter") isReachedByKeys.current = key === "ArrowDown" || key === "ArrowUp";
    const takesEntry = (!isSearching || isReachedByKeys.current) && field.hasAttribute("aria-activedescendant");
    if (key !== "Enter" || field.ariaExpanded !== "true" || takesEntry) return;
    // Whoever is still choosing does not send the form, which holds his earlier choice.
    event.preventDefault();
    event.preventBaseUIHandler();
  }
  return <HeadlessCombobox.Input {...props} onKeyDown={handleKey} className={cn(inputVariants({ size }), className)} />;
}

type ComboboxFieldProps = ComboboxInputProps & {
  /** Names the field, and the button that opens its list. */
  label: string;
  /** Names the button that takes the choice back. Without it, the field is emptied by hand. */
  clearLabel?: string;
  /** Stands before the text. */
  icon?: ReactNode;
};

const fieldButton =
  "flex size-6 items-center justify-center rounded-sm outline-none hover:bg-trovela-creme [&>svg]:size-4 [&>svg]:opacity-50";

/** The box to search in, with its buttons: take the choice back, open the list. */
export function ComboboxField({ label, clearLabel, icon, size = "sm", className, ...props }: ComboboxFieldProps) {
  return (
    <span className="relative flex w-full min-w-0 items-center">
      {icon && <span className="absolute start-3 flex">{icon}</span>}
      <ComboboxInput {...props} aria-label={label} size={size} className={cn(icon && "ps-11", className)} />
      <span className="absolute end-2 flex">
        {clearLabel && (
          <HeadlessCombobox.Clear aria-label={clearLabel} className={cn(fieldButton, "disabled:hidden")}>
            <X aria-hidden="true" />
          </HeadlessCombobox.Clear>
        )}
        <HeadlessCombobox.Trigger aria-label={label} tabIndex={-1} className={fieldButton}>
          <ChevronsUpDown aria-hidden="true" />
        </HeadlessCombobox.Trigger>
      </span>
    </span>
  );
}

export type ComboboxContentProps = HeadlessProps<typeof HeadlessCombobox.Popup> &
  Pick<ComponentPropsWithRef<typeof HeadlessCombobox.Positioner>, "sideOffset" | "align">;

export function ComboboxContent({ sideOffset = 4, align, className, ...props }: ComboboxContentProps) {
  return (
    <HeadlessCombobox.Portal>
      <HeadlessCombobox.Positioner
        sideOffset={sideOffset}
        align={align}
        className="z-(--layer-popup) select-none outline-none"
      >
        <HeadlessCombobox.Popup
          {...props}
          className={cn(
            menuSurface,
            "relative max-h-60 min-w-(--anchor-width) overflow-y-auto overscroll-contain p-1.5",
            className,
          )}
        />
      </HeadlessCombobox.Positioner>
    </HeadlessCombobox.Portal>
  );
}

export function ComboboxItem({ className, children, ...props }: HeadlessProps<typeof HeadlessCombobox.Item>) {
  return (
    <HeadlessCombobox.Item
      {...props}
      className={cn(
        "flex w-full cursor-default select-none items-center gap-3 rounded-lg p-2 text-base outline-none",
        "data-highlighted:not-data-selected:bg-trovela-creme data-selected:bg-trovela-navy data-selected:text-white",
        "data-disabled:pointer-events-none data-disabled:opacity-50",
        className,
      )}
    >
      {children}
      <ComboboxItemIndicator className="ms-auto" />
    </HeadlessCombobox.Item>
  );
}

function ComboboxItemIndicator({
  className,
  children = <Check aria-hidden="true" className="size-4" />,
  ...props
}: HeadlessProps<typeof HeadlessCombobox.ItemIndicator>) {
  return (
    <HeadlessCombobox.ItemIndicator {...props} className={cn("flex size-4 shrink-0 items-center", className)}>
      {children}
    </HeadlessCombobox.ItemIndicator>
  );
}

export function ComboboxEmpty({ className, ...props }: HeadlessProps<typeof HeadlessCombobox.Empty>) {
  return (
    <HeadlessCombobox.Empty
      {...props}
      className={cn("py-4 text-center text-sm text-trovela-grey empty:p-0", className)}
    />
  );
}

/** For long lists that are read in groups. @public */
export function ComboboxGroupLabel({ className, ...props }: HeadlessProps<typeof HeadlessCombobox.GroupLabel>) {
  return (
    <HeadlessCombobox.GroupLabel
      {...props}
      className={cn("px-2 pt-2 pb-1 font-semibold text-trovela-grey text-xs uppercase", className)}
    />
  );
}
