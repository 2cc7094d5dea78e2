import type { ComponentPropsWithRef, ElementType } from "react";

/** The properties of a headless part whose class list the kit merges, so it must be plain text. */
export type HeadlessProps<Part extends ElementType> = Omit<ComponentPropsWithRef<Part>, "className"> & {
  className?: string | undefined;
};
