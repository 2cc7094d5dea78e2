/*
 * Gives the public note pages their common frame: a header with the reference, a narrow column
 * and, if asked for, a footer with actions. The column gets more space at its bottom when there is
 * a footer. Remaining props land on the main element.
 */
import type { ComponentPropsWithRef, ReactNode } from "react";
import { PublicOrderFooter, PublicOrderHeader } from "#app/transport-documents/public-orders";
import { Spinner } from "#ui/foundation";

type PublicNoteLayoutProps = ComponentPropsWithRef<"main"> & { reference?: string | undefined; footer?: ReactNode };

/** A page about one paper, for people without an account. */
export const PublicNoteLayout = ({ reference, footer, children, ...props }: PublicNoteLayoutProps) => (
  <div className="min-h-dvh bg-white">
    <PublicOrderHeader reference={reference} />
    <main {...props} className={`mx-auto flex w-full max-w-lg flex-col gap-6 px-4 pt-6 ${footer ? "pb-32" : "pb-12"}`}>
      {children}
    </main>
    {footer && <PublicOrderFooter>{footer}</PublicOrderFooter>}
  </div>
);

export const PageSpinner = ({ label }: { label: string }) => (
  <Spinner role="status" aria-label={label} className="mx-auto my-20 size-10" />
);
