import { Pencil } from "lucide-react";
import type { ComponentPropsWithRef } from "react";
import { Button, type ButtonProps, cn } from "#ui/foundation";

/** The look of a small section heading, for the heading elements of screens. */
export const SECTION_HEADING_CLASS = "font-semibold text-trovela-grey text-xs uppercase";

/** The container of an administration page. */
export const ADMINISTRATION_SURFACE_CLASS = "flex w-full flex-col parts-6";

/** One white panel of an administration page. */
export function AdministrationSurface({ className, ...props }: ComponentPropsWithRef<"section">) {
  return (
    <section
      {...props}
      className={cn("rounded-2xl border border-trovela-creme/80 bg-white p-5 shadow-xs sm:p-6", className)}
    />
  );
}

export type AdministrationRowActionProps = ButtonProps & { label: string };

/** A button in a row of an administration table. It shows when its row is pointed at or focused, on a card always. */
export function AdministrationRowAction({
  label,
  onClick,
  className,
  children = <Pencil aria-hidden="true" className="size-4" />,
  ...props
}: AdministrationRowActionProps) {
  return (
    <Button
      type="button"
      variant="ghost"
      size="icon"
      aria-label={label}
      title={label}
      onClick={(event) => {
        event.stopPropagation();
        onClick?.(event);
      }}
      className={cn(
        "size-8 transition-opacity",
        "@min-[40rem]:opacity-0 @min-[40rem]:group-focus-within/row:opacity-100 @min-[40rem]:group-hover/row:opacity-100",
        className,
      )}
      {...props}
    >
      {children}
    </Button>
  );
}
