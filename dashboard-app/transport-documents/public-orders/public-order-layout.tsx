import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "#ui/foundation";
import { DashboardImage } from "#ui/media";

const COLUMN = "mx-auto w-full max-w-lg px-4";

type PublicOrderHeaderProps = {
  title?: string | undefined;
  /** The number by which people know the document. */
  reference?: string | undefined;
  back?: { label: string; disabled?: boolean; onClick: () => void } | undefined;
};

/** The head of a page that somebody opens from a link, about one order or document. */
export function PublicOrderHeader({ title, reference, back }: PublicOrderHeaderProps) {
  return (
    <header className="border-trovela-creme-dark border-b bg-white">
      <div className={`${COLUMN} flex min-h-15 items-center gap-2 py-2`}>
        {back && (
          <Button
            variant="ghost"
            size="icon"
            className="-ms-2 size-11"
            aria-label={back.label}
            disabled={back.disabled}
            onClick={back.onClick}
          >
            <ArrowLeft aria-hidden="true" />
          </Button>
        )}
        {title ? (
          <h1 className="min-w-0 flex-1 font-semibold text-lg">{title}</h1>
        ) : (
          <DashboardImage src="/logo/trovela-logo-blue.svg" alt="Trovela" width={115} height={24} priority />
        )}
        {reference && (
          <span title={reference} className="ms-auto max-w-40 truncate text-sm text-trovela-grey">
            {reference}
          </span>
        )}
      </div>
    </header>
  );
}

/** The actions of such a page, always within reach of a thumb. */
export const PublicOrderFooter = ({ children }: { children: ReactNode }) => (
  <footer className="fixed inset-x-0 bottom-0 z-10 border-trovela-creme-dark border-t bg-white pt-3 pb-[max(0.75rem,env(safe-area-inset-bottom))]">
    <div className={`${COLUMN} flex flex-col gap-2`}>{children}</div>
  </footer>
);

type PublicOrderTitleProps = { title: string; subtitle?: ReactNode; children?: ReactNode };

/** The head of a page that customers open from a link. @public */
export const PublicOrderTitle = ({ title, subtitle, children }: PublicOrderTitleProps) => (
  <div className="flex flex-col gap-2">
    <h1 className="font-semibold text-2xl">{title}</h1>
    {subtitle && <p className="text-trovela-grey">{subtitle}</p>}
    {children}
  </div>
);
