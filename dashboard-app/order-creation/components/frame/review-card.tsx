/*
 * Frames its children as a white section and passes other section attributes through to the
 * element.
 */
import type { ComponentPropsWithRef, ReactNode } from "react";
import { cn } from "#ui/foundation";

/**
 * HTML's own `title` takes only a string, so it gives way to a heading of any content. `action`
 * appears only beside a title.
 */
type ReviewCardProps = Omit<ComponentPropsWithRef<"section">, "title"> & { title?: ReactNode; action?: ReactNode };

/** One white part of the review. */
export function ReviewCard({ title, action, className, children, ...props }: ReviewCardProps) {
  return (
    <section
      {...props}
      className={cn("rounded-2xl border border-trovela-creme-dark/70 bg-white p-4 sm:p-6", className)}
    >
      {title && (
        <div className="mb-4 flex items-center justify-between gap-4">
          <h3 className="font-semibold text-lg">{title}</h3>
          {action}
        </div>
      )}
      {children}
    </section>
  );
}
