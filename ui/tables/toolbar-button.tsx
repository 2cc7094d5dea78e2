import type { LucideIcon } from "lucide-react";
import { type ComponentPropsWithoutRef, cloneElement, type MouseEvent, type ReactElement } from "react";
import { createPortal } from "react-dom";
import { buttonVariants, cn } from "#ui/foundation";
import { Hint } from "#ui/overlays";
import { useToolbarPlace } from "./toolbar-place";

type ToolbarButtonProps = Omit<ComponentPropsWithoutRef<"button">, "children"> & {
  icon: LucideIcon;
  label: string;
  /** Says more than the label, when one points at it. */
  hint?: string;
  /** The page's main button always says what it does. */
  isMain?: boolean;
  /** Shows its sign alone in wide toolbars too. */
  isSign?: boolean;
  /** What it is instead of a button, such as a link. */
  render?: ReactElement<ComponentPropsWithoutRef<"button">>;
};

/** What one can do with a list. */
export function ToolbarButton({
  icon: Icon,
  label,
  hint,
  isMain = false,
  isSign = false,
  render = <button type="button" />,
  className,
  ...props
}: ToolbarButtonProps) {
  const { room, sheet, closeSheet } = useToolbarPlace() ?? { room: "wide" };
  const look = cn(
    buttonVariants({ variant: isMain ? "default" : "outline", size: "chat" }),
    "h-(--control-tool)",
    isMain ? "min-w-0 px-3 py-0 text-sm" : "border-white",
    className,
  );
  const sign = <Icon aria-hidden="true" />;

  if (isMain || (room === "wide" && !isSign)) {
    return cloneElement(
      render,
      { ...props, title: hint, className: look },
      sign,
      <span key="label" className="truncate">
        {label}
      </span>,
    );
  }
  if (room !== "phone") {
    return (
      <Hint
        label={hint ? `${label}. ${hint}` : label}
        className={look}
        render={cloneElement(render, { ...props, "aria-label": label })}
      >
        {sign}
      </Hint>
    );
  }
  // The button may belong to a dialog, which stays when the sheet closes. So only what is pressed goes into the sheet.
  const press = (event: MouseEvent<HTMLButtonElement>) => {
    closeSheet?.();
    (props.onClick ?? render.props.onClick)?.(event);
  };
  return (
    sheet &&
    createPortal(
      cloneElement(
        render,
        { ...props, onClick: press, className: cn(look, "h-11 justify-start border-trovela-creme") },
        sign,
        label,
      ),
      sheet,
    )
  );
}
