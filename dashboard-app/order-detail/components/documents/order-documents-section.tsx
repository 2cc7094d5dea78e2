/*
 * Draws the papers of an order as a collapsible section with a list of entries and with messages
 * for loading and errors. The entries come ready-made from the caller; each becomes a row with a
 * main part and small icon buttons for its side actions. Whether the section is open is its own
 * state: it starts from the props, follows the user and opens again when attention is newly called
 * for.
 */
import { ChevronDown, type LucideIcon, RotateCw } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Button, cn, Spinner } from "#ui/foundation";
import { Tooltip, TooltipContent, TooltipTrigger } from "#ui/overlays";

type DocumentAction = {
  key: string;
  label: string;
  icon: LucideIcon;
  onClick: () => void;
  pending?: boolean;
  disabled?: boolean;
};

/** A document in an order's drawer. Without `onClick` it only tells how it stands. */
export type OrderDocumentButton = Omit<DocumentAction, "onClick"> & {
  description?: string | undefined;
  /** An amount. */
  meta?: string | undefined;
  /**
   * Undefined may be passed outright, so a builder can hand on a handler that might be missing.
   */
  onClick?: (() => void) | undefined;
  /**
   * Unlike the entry itself, a side action must have a click.
   */
  secondaryActions?: DocumentAction[];
  footnote?: string | undefined;
};

type OrderDocumentsSectionProps = {
  title: string;
  buttons: readonly OrderDocumentButton[];
  /**
   * Stands above the list and is enough by itself to keep the section in sight.
   */
  proofContent?: ReactNode;
  errorMessage?: string | undefined;
  loading?: boolean;
  loadingMessage: string;
  loadErrorMessage?: string | undefined;
  /**
   * The retry button needs this label, onRetry and a load error together.
   */
  retryLabel?: string;
  onRetry?: () => void;
  retrying?: boolean;
  statusLabel?: string;
  /** Something here waits for the user. */
  attention?: boolean;
  defaultOpen?: boolean;
};

/** The papers of an order. */
export function OrderDocumentsSection({
  title,
  buttons,
  proofContent,
  errorMessage,
  loading = false,
  loadingMessage,
  loadErrorMessage,
  retryLabel,
  onRetry,
  retrying = false,
  statusLabel,
  attention = false,
  defaultOpen = true,
}: OrderDocumentsSectionProps) {
  // Attention opens the section even if defaultOpen is false. Both are read here in the first
  // render only; a later change of defaultOpen has no effect.
  const [open, setOpen] = useState(defaultOpen || attention);
  const [hadAttention, setHadAttention] = useState(attention);
  // Sets state during rendering, which React answers by rendering again before it shows anything;
  // the comparison keeps that from going on forever. A change from false to true opens the
  // section. A change back leaves it as the user has it.
  if (attention !== hadAttention) {
    // Stored in both directions, or else attention that goes and comes back would not open the
    // section again.
    setHadAttention(attention);
    if (attention) setOpen(true);
  }
  // Has to come after the hooks. A section without papers still shows while it loads or has an
  // error to tell.
  if (buttons.length === 0 && !proofContent && !loading && !loadErrorMessage && !errorMessage) return null;

  // The browser opens and closes this element by itself, so onToggle copies the result into the
  // state; otherwise the two would drift apart. The status label is part of the summary and can be
  // read while the section is closed.
  return (
    <details
      open={open}
      onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
      className="group/documents border-t px-6 py-4 text-sm"
    >
      <summary className="flex cursor-pointer list-none items-center gap-1.5 rounded-sm font-semibold text-caps text-trovela-grey uppercase outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue [&::-webkit-details-marker]:hidden">
        <ChevronDown
          aria-hidden="true"
          className="size-3.5 -rotate-90 transition-transform group-open/documents:rotate-0 rtl:not-group-open/documents:rotate-90"
        />
        {title}
        <span role="status" className="ms-auto font-normal normal-case tracking-normal">
          {statusLabel}
        </span>
      </summary>
      <div className="flex flex-col gap-3 pt-3">
        {proofContent}
        {loading && (
          <p role="status" className="flex items-center gap-2 text-trovela-grey">
            <Spinner className="size-4" />
            {loadingMessage}
          </p>
        )}
        {loadErrorMessage && (
          <div role="alert" className="flex flex-wrap items-center justify-between gap-2 text-destructive">
            {loadErrorMessage}
            {onRetry && retryLabel && (
              <Button variant="outline" size="sm" disabled={retrying} onClick={onRetry}>
                {retrying ? <Spinner className="size-4" /> : <RotateCw aria-hidden="true" />}
                {retryLabel}
              </Button>
            )}
          </div>
        )}
        {buttons.length > 0 && (
          <ul className="rounded-lg border [&>*+*]:border-t">
            {buttons.map((button) => (
              <DocumentEntry {...button} key={button.key} />
            ))}
          </ul>
        )}
        {errorMessage && (
          <p role="alert" className="text-amber-text">
            {errorMessage}
          </p>
        )}
      </div>
    </details>
  );
}

/**
 * Draws one entry, as a button if it has a click and otherwise as a status element with the same
 * content.
 */
function DocumentEntry({
  label,
  icon: Icon,
  description,
  meta,
  onClick,
  pending = false,
  disabled = false,
  secondaryActions = [],
  footnote,
}: Omit<OrderDocumentButton, "key">) {
  // Shared by both forms, so that entries line up whether or not they can be clicked.
  const look = "flex min-h-11 min-w-0 flex-1 items-start gap-2.5 rounded-lg px-3 py-2.5 text-start";
  // The spinner takes the icon's place at the same size, so the text does not move. Line breaks in
  // the description are kept, which the two-line texts of tax documents rely on.
  const content = (
    <>
      {pending ? (
        <Spinner className="mt-0.5 size-4 shrink-0" />
      ) : (
        <Icon aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-trovela-grey" />
      )}
      <span className="min-w-0 flex-1">
        <span className="flex justify-between gap-3">
          <span className="font-medium">{label}</span>
          {meta && <span className="shrink-0 tabular-nums">{meta}</span>}
        </span>
        {description && (
          <span className="block whitespace-pre-line break-words text-trovela-grey text-xs">{description}</span>
        )}
      </span>
    </>
  );
  // Pending and disabled both block the click, but only disabled fades the entry, as the spinner
  // already tells the rest. Side actions sit beside the main button because buttons must not be
  // nested. They go by their own flags, so a resend can be clicked while the main file is still
  // being made.
  return (
    <li>
      <div className="flex items-center pe-1">
        {onClick ? (
          <button
            type="button"
            disabled={disabled || pending}
            onClick={onClick}
            className={cn(
              look,
              "outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue enabled:hover:bg-trovela-surface",
              disabled && "opacity-50",
            )}
          >
            {content}
          </button>
        ) : (
          <div role="status" className={look}>
            {content}
          </div>
        )}
        {secondaryActions.map((action) => (
          <SecondaryAction {...action} key={action.key} />
        ))}
      </div>
      {footnote && <p className="ps-9.5 pe-3 pb-2.5 text-trovela-grey text-xs">{footnote}</p>}
    </li>
  );
}

/**
 * Keeps labels from flashing up when the pointer merely crosses the icons.
 */
const TOOLTIP_DELAY_MS = 150;

/**
 * Shows nothing but an icon, so the label is given both to screen readers and as a tooltip.
 */
function SecondaryAction({
  label,
  icon: Icon,
  onClick,
  pending = false,
  disabled = false,
}: Omit<DocumentAction, "key">) {
  return (
    <Tooltip>
      <TooltipTrigger
        delay={TOOLTIP_DELAY_MS}
        aria-label={label}
        disabled={disabled || pending}
        onClick={onClick}
        className="flex size-9 shrink-0 items-center justify-center rounded-full text-trovela-grey outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50"
      >
        {pending ? <Spinner className="size-4" /> : <Icon aria-hidden="true" className="size-4" />}
      </TooltipTrigger>
      <TooltipContent side="top">{label}</TooltipContent>
    </Tooltip>
  );
}
