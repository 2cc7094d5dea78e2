/*
 * Draws the rows of the driver's list of papers. One private row sets the look, and the exported
 * ones translate their own state into its mark, status and press handler: one for a category of
 * papers, one for the live identity check. A placeholder stands in while the latter's state is
 * still loading. The rows hold no state, so what they show follows from their props alone.
 */
import { CheckCircle2, ChevronRight, IdCard, type LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { cn, Skeleton, Spinner } from "#ui/foundation";
import type { IdentityCheckRow } from "../rules/driver-identity-check-row";

type RowProps = {
  icon: LucideIcon;
  title: string;
  subtitle?: string | undefined;
  status?: string | undefined;
  /** What the status means for somebody. */
  detail?: string | undefined;
  /**
   * The sign at the row's end; "none" leaves that place empty.
   */
  mark: "done" | "busy" | "open" | "none";
  isAttention?: boolean;
  /** A row without one only informs. */
  onOpen?: (() => void) | undefined;
};

function Row({ icon: Icon, title, subtitle, status, detail, mark, isAttention = false, onOpen }: RowProps) {
  // Typed over all the marks, so a new one does not compile until it has a sign here.
  const marks: Record<RowProps["mark"], ReactNode> = {
    done: <CheckCircle2 aria-hidden="true" className="size-5 text-green-text" />,
    busy: <Spinner className="size-5" />,
    open: <ChevronRight aria-hidden="true" className="size-5 text-trovela-grey" />,
    none: null,
  };
  // Built from spans throughout, because it may land in a button, where block elements such as
  // `div` or `p` are not allowed.
  const content = (
    <>
      <span className="flex size-10 shrink-0 items-center justify-center rounded-lg bg-trovela-surface">
        <Icon aria-hidden="true" className="size-5" />
      </span>
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="font-medium">{title}</span>
        {subtitle && <span className="text-sm text-trovela-grey">{subtitle}</span>}
        {status && (
          <span className={cn("text-sm", isAttention ? "text-amber-text" : "font-medium text-trovela-blue")}>
            {status}
          </span>
        )}
        {detail && <span className="text-sm text-trovela-grey">{detail}</span>}
      </span>
      {marks[mark]}
    </>
  );
  const look = "flex w-full items-center gap-4 px-4 py-3 text-start";
  // Only a row that does something becomes a button, so keyboard and screen reader users do not
  // stop at one that merely informs.
  return onOpen ? (
    <button
      type="button"
      onClick={onOpen}
      className={cn(
        look,
        "rounded-xl outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue",
      )}
    >
      {content}
    </button>
  ) : (
    <div aria-busy={mark === "busy" || undefined} className={look}>
      {content}
    </div>
  );
}

type ComplianceCategoryRowProps = {
  icon: LucideIcon;
  title: string;
  subtitle: string;
  isComplete: boolean;
  isNext: boolean;
  isUploading: boolean;
  onOpen: () => void;
};

export function ComplianceCategoryRow({ isComplete, isNext, isUploading, ...row }: ComplianceCategoryRowProps) {
  const t = useTranslations("driverOnboarding.compliance");
  // An upload outranks completeness: replacing a paper in a finished category shows the spinner
  // first and the check mark again afterwards.
  const mark = isUploading ? "busy" : isComplete ? "done" : "open";
  // `row` still contains `onOpen`, so the category can be opened whatever its mark, even when it
  // is done.
  return <Row {...row} mark={mark} status={isNext ? t("categoryNext") : undefined} />;
}

/** Where the live check stands; it can be pressed while there is something to do. */
export function DriverIdentityCheckRow({ row, onAction }: { row: IdentityCheckRow; onAction: () => void }) {
  const t = useTranslations("driverIdentityCheck");
  // The phone app has three words more, which have no text here.
  const text = (key: string) => (t.has(key as "title") ? t(key as "title") : undefined);
  // The tone is asked before the action. A check in progress shows the spinner even if it has an
  // action, and the arrow appears only for the remaining tones when there is something to do.
  const mark =
    row.tone === "progress" ? "busy" : row.tone === "success" ? "done" : row.action ? "open" : ("none" as const);
  // Without an action `onOpen` is undefined, which makes the row plain text. A status or detail
  // without a translation is left out in the same way.
  return (
    <Row
      icon={IdCard}
      title={t("title")}
      status={text(`status.${row.status}`)}
      detail={row.detail && text(`detail.${row.detail}`)}
      isAttention={row.tone === "attention"}
      mark={mark}
      onOpen={row.action && onAction}
    />
  );
}

/**
 * Padding, gap and icon size match those of a real row, so the list hardly moves when the row
 * replaces it. The hidden text tells screen readers what the grey shapes cannot.
 */
export function DriverIdentityCheckLoadingRow() {
  const t = useTranslations("common");
  return (
    <div role="status" className="flex items-center gap-4 px-4 py-3">
      <Skeleton className="size-10 rounded-lg" />
      <Skeleton className="h-5 w-40" />
      <span className="sr-only">{t("loading")}</span>
    </div>
  );
}
