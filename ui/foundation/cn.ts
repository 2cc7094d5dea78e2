import { type ClassValue, clsx } from "clsx";
import { extendTailwindMerge } from "tailwind-merge";

// Without their names the merger would take our own sizes for colors and drop them.
const mergeClasses = extendTailwindMerge<"parts">({
  extend: {
    theme: { text: ["caps", "label"], radius: ["field"], shadow: ["float", "panel"] },
    classGroups: { parts: [{ parts: [(size: string) => /^\d+$/.test(size)] }] },
  },
});

/** Joins class lists. Where two classes set the same property, the last one stays, so a caller's classes win. */
export function cn(...classes: ClassValue[]): string {
  return mergeClasses(clsx(classes));
}
