import { cva } from "class-variance-authority";

/** The look of a select's button, which may stand before the select has loaded. */
export const selectTriggerVariants = cva(
  [
    "flex w-full items-center justify-between gap-2 border-2 border-trovela-creme bg-white px-3 text-start text-trovela-navy",
    "outline-none transition-[border-color,box-shadow] duration-(--motion-field) ease-in-out",
    "not-data-disabled:hover:border-trovela-navy focus:border-trovela-navy focus:bg-white",
    "data-disabled:cursor-not-allowed data-disabled:opacity-50 [&>span]:line-clamp-1",
  ],
  {
    variants: {
      size: { default: "h-(--field-roomy) rounded-field text-lg", sm: "h-(--control-tool) rounded-lg text-sm" },
    },
    defaultVariants: { size: "default" },
  },
);
