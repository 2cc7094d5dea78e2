import { cva, type VariantProps } from "class-variance-authority";
import type { ComponentPropsWithRef } from "react";
import { cn } from "#ui/foundation";

/** A table that scrolls inside its own frame when it is wider than its place. Its pieces ask with `@` sizes how wide that is. */
export function Table({ className, ...props }: ComponentPropsWithRef<"table">) {
  return (
    <div className="@container relative w-full overflow-auto">
      <table {...props} className={cn("w-full caption-bottom text-base", className)} />
    </div>
  );
}

export function TableHeader({ className, ...props }: ComponentPropsWithRef<"thead">) {
  return <thead {...props} className={cn("[&_tr]:border-b", className)} />;
}

export function TableBody({ className, ...props }: ComponentPropsWithRef<"tbody">) {
  return <tbody {...props} className={cn("[&_tr:last-child]:border-0", className)} />;
}

/** The look of the row that names the columns of a list, for its `TableRow`. */
export const TABLE_HEAD_ROW_CLASS = "bg-trovela-creme/25 text-xs [&>th]:h-10";

/** A checkbox stands close to what it selects. Looking for one in every cell takes time, so long tables ask first. */
export const TABLE_CHECKBOX_CELL_CLASS = "[&:has([role=checkbox])]:pe-0";

/** The look of rows and cells, for tables that draw hundreds of them at once. */
export const tableRowVariants = cva("border-b transition-colors hover:bg-muted/50 data-[state=selected]:bg-muted", {
  variants: {
    tone: {
      default: "",
      brand: [
        "border-trovela-creme hover:bg-trovela-creme/25",
        "data-[state=selected]:bg-trovela-creme/40 data-[state=selected]:hover:bg-trovela-creme/25",
      ],
    },
  },
  defaultVariants: { tone: "default" },
});

export type TableRowProps = ComponentPropsWithRef<"tr"> & VariantProps<typeof tableRowVariants>;

export function TableRow({ tone, className, ...props }: TableRowProps) {
  return <tr {...props} className={cn(tableRowVariants({ tone }), className)} />;
}

const headVariants = cva("text-start align-middle font-medium text-muted-foreground [&:has([role=checkbox])]:pe-0", {
  variants: { size: { default: "h-12 px-4", compact: "h-10 px-4" } },
  defaultVariants: { size: "default" },
});

export type TableHeadProps = ComponentPropsWithRef<"th"> & VariantProps<typeof headVariants>;

export function TableHead({ size, className, ...props }: TableHeadProps) {
  return <th {...props} className={cn(headVariants({ size }), className)} />;
}

/** The cells' padding given to a whole `TableBody`, for long tables. What a cell itself says wins over it. */
export const tableBodyCellVariants = cva("", {
  variants: {
    size: {
      default: "[:where(&>tr>td)]:p-4",
      compact: "[:where(&>tr>td)]:px-4 [:where(&>tr>td)]:py-1.5",
    },
  },
  defaultVariants: { size: "default" },
});

const cellVariants = cva("align-middle", {
  variants: { size: { default: "p-4", compact: "px-4 py-1.5" } },
  defaultVariants: { size: "default" },
});

export type TableCellProps = ComponentPropsWithRef<"td"> & VariantProps<typeof cellVariants>;

export function TableCell({ size, className, ...props }: TableCellProps) {
  return <td {...props} className={cn(cellVariants({ size }), TABLE_CHECKBOX_CELL_CLASS, className)} />;
}
