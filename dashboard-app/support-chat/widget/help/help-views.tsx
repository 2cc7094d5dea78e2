/*
 * Renders the widget's help search, a single help article and the news list. Each view takes its
 * source from the chat configuration, reads it through a cached query and shows a spinner, a
 * problem or the content. The search reads the index once for a locale and filters it in memory
 * while the reader types. An article's markup is cleaned before it goes into the page, and its
 * footer leads to the support thread with a draft already staged.
 */
import { useQuery } from "@tanstack/react-query";
import { ChevronRight, CircleHelp, ExternalLink } from "lucide-react";
import { useMemo, useState } from "react";
import { dateFormats, hasFailedToLoad } from "#app/runtime";
import { chatQueryKeys } from "#app/support-chat/client";
import { webAddress } from "#app/support-chat/messages";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn, Spinner } from "#ui/foundation";
import { LoadFailure, SearchField } from "#ui/tables";
import { useSupportChatContext } from "../session";
import { stageSupportComposerDraft, UNRESOLVED_SCOPE } from "../thread";
import { cleanHelpMarkup } from "./help-markup";
import { type HelpIndexEntry, searchHelp } from "./help-source";

const FRESH_MS = 300_000;
/**
 * Shared by the three queries: an answer counts as fresh for 300,000 ms, which is five minutes,
 * and a failed read is not repeated automatically.
 */
const query = { staleTime: FRESH_MS, retry: false, meta: { silent: true } } as const;

function Connecting() {
  const t = useTranslations("supportChat");
  return (
    <p role="status" className="flex flex-1 items-center justify-center gap-2 p-6 text-sm text-trovela-grey">
      <Spinner className="size-5" />
      {t("connecting")}
    </p>
  );
}

/**
 * With onRetry this is a load that failed and may be tried again; without it, plain text for a
 * case where asking again would not help.
 */
function LoadProblem({ onRetry }: { onRetry?: (() => void) | undefined }) {
  const t = useTranslations("supportChat");
  if (onRetry) return <LoadFailure message={t("helpLoadError")} onRetry={onRetry} />;
  return (
    <p role="alert" className="p-6 text-center text-sm">
      {t("helpLoadError")}
    </p>
  );
}

const row =
  "flex w-full items-center gap-3 px-4 py-3 text-start text-sm outline-none hover:bg-[var(--scw-hover,#f4f5f7)] focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset";

type HelpViewProps = { locale: string; onOpenArticle: (entry: HelpIndexEntry) => void };

/** Searches the help centre. */
export function HelpView({ locale, onOpenArticle }: HelpViewProps) {
  const t = useTranslations("supportChat");
  const { help } = useSupportChatContext().config;
  const [text, setText] = useState("");
  // The typed text is not part of the key, so typing filters the loaded index and sends no
  // request.
  const { data, isLoading, isError, refetch } = useQuery({
    ...query,
    queryKey: chatQueryKeys.helpIndex(locale),
    // The empty list only satisfies the types; without a configured source the query is switched
    // off below.
    queryFn: () => help?.fetchSearchIndex(locale) ?? [],
    enabled: help !== undefined,
  });
  // Before anything is typed this already holds the first eight entries, so the view opens with a
  // list and not with an empty page.
  const found = useMemo(() => searchHelp(data ?? [], text), [data, text]);

  // The order of the checks matters. While the index is loading, found is empty as well, and
  // without the earlier checks that would read as a search with no match.
  const results = () => {
    if (isLoading) return <Connecting />;
    if (isError) return <LoadProblem onRetry={refetch} />;
    if (found.length === 0) return <p className="p-6 text-center text-sm text-trovela-grey">{t("helpEmpty")}</p>;
    // The second line of a row is the description or, without one, the collection's name. The name
    // gets a third line only when both exist, so it is not shown twice.
    return (
      <ul className="thin-scrollbar min-h-0 flex-1 divide-y overflow-y-auto">
        {found.map((entry) => (
          <li key={entry.slug}>
            <button type="button" onClick={() => onOpenArticle(entry)} className={row}>
              <span className="flex min-w-0 flex-1 flex-col">
                <span className="font-medium">{entry.title}</span>
                <span className="text-trovela-grey text-xs">{entry.description || entry.collectionName}</span>
                {entry.description && entry.collectionName && (
                  <span className="text-[11px] text-trovela-grey">{entry.collectionName}</span>
                )}
              </span>
              <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
            </button>
          </li>
        ))}
      </ul>
    );
  };
  // The search field stays outside the changing part, so it keeps its focus and text while
  // results, spinner and messages replace each other.
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="p-4">
        <SearchField label={t("helpSearchPlaceholder")} value={text} onChange={setText} />
      </div>
      {results()}
    </div>
  );
}

type HelpArticleViewProps = {
  locale: string;
  entry: HelpIndexEntry;
  onOpenThread: () => void;
  storageScopeKey?: string;
};

/** One article, and the way to a person for whoever it did not help. */
export function HelpArticleView(props: HelpArticleViewProps) {
  // A caller that names no scope has its draft staged under the unresolved one.
  const { locale, entry, onOpenThread, storageScopeKey = UNRESOLVED_SCOPE } = props;
  const t = useTranslations("supportChat");
  const { help } = useSupportChatContext().config;
  const { data, isLoading, isError, refetch } = useQuery({
    ...query,
    queryKey: chatQueryKeys.helpArticle(locale, entry.slug),
    // Null is a proper answer here: the source gives it for an article that does not exist, and it
    // is cached like any other.
    queryFn: () => help?.fetchArticle(locale, entry.slug) ?? null,
    enabled: help !== undefined,
  });
  // This address serves twice, as the base for short links in the markup and as the target of the
  // footer's link. When webAddress yields nothing, the footer link is left out and the addresses
  // in the markup stay as they are.
  const fullPage = webAddress(help?.articleUrl?.(entry, locale));
  // Cleaning parses the whole article, so it is repeated only when the article or its address
  // changes.
  const markup = useMemo(() => (data ? cleanHelpMarkup(data.html, fullPage) : ""), [data, fullPage]);
  if (isLoading) return <Connecting />;
  // The check asks for data and not for isError, so an article already at hand stays on screen
  // when a later refresh fails. Without data, a failure offers a retry, while a missing article
  // does not.
  if (!data) return <LoadProblem onRetry={isError ? refetch : undefined} />;

  function askSupport(): void {
    // An empty title in the article falls back to the one from the index, which || does and ??
    // would not.
    const text = t("helpHandoffDraft", { title: data?.title || entry.title });
    // Staged before the thread is opened, so the draft is already there when the thread's view
    // appears.
    stageSupportComposerDraft(text, storageScopeKey, { requireEditing: true });
    onOpenThread();
  }

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <article className="thin-scrollbar min-h-0 flex-1 overflow-y-auto p-5 text-sm">
        <h3 className="pb-3 font-semibold text-lg">{data.title}</h3>
        <div
          className="scw-article"
          // biome-ignore lint/security/noDangerouslySetInnerHtml: only formatting is left in it.
          dangerouslySetInnerHTML={{ __html: markup }}
        />
      </article>
      <footer className="flex flex-col gap-2 border-t p-4">
        {fullPage && (
          <a
            href={fullPage}
            target="_blank"
            rel="noopener noreferrer"
            className={cn(buttonVariants({ variant: "outline", size: "chat" }), "h-10 w-full")}
          >
            <ExternalLink aria-hidden="true" />
            {t("helpOpenFull")}
          </a>
        )}
        <Button size="chat" className="h-10 w-full" onClick={askSupport}>
          <CircleHelp aria-hidden="true" />
          {t("helpNotHelpful")}
        </Button>
      </footer>
    </div>
  );
}

/** What is new on the platform. */
export function NewsView({ locale }: { locale: string }) {
  const t = useTranslations("supportChat");
  const { news } = useSupportChatContext().config;
  const reading = useQuery({
    ...query,
    queryKey: chatQueryKeys.newsTeasers(locale),
    queryFn: () => news?.fetchTeasers(locale) ?? [],
    enabled: news !== undefined,
  });
  // Failure and loading are handled before the list is counted, because both would otherwise look
  // like a page without news.
  if (hasFailedToLoad(reading)) return <LoadProblem onRetry={reading.refetch} />;
  if (reading.isLoading) return <Connecting />;
  // A teaser whose href webAddress does not accept is dropped whole, as its row is nothing but a
  // link. If none is left, the empty text is shown.
  const teasers = (reading.data ?? []).filter(({ href }) => webAddress(href));
  if (teasers.length === 0) return <p className="p-6 text-center text-sm text-trovela-grey">{t("newsEmpty")}</p>;
  return (
    <ul className="thin-scrollbar flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto p-4">
      {teasers.map(({ slug, title, excerpt, date, href }) => (
        <li key={slug}>
          <a
            href={href}
            target="_blank"
            rel="noopener noreferrer"
            className="flex items-center gap-3 rounded-xl border bg-white p-4 text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            <span className="flex min-w-0 flex-1 flex-col">
              <span className="text-trovela-grey text-xs">{formatNewsDate(date, locale)}</span>
              <span className="font-medium">{title}</span>
              {excerpt && <span className="line-clamp-2 text-trovela-grey">{excerpt}</span>}
            </span>
            <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
          </a>
        </li>
      ))}
    </ul>
  );
}

function formatNewsDate(text: string | undefined, locale: string): string {
  const date = new Date(text ?? "");
  // Text that cannot be read as a date gives a Date whose time is NaN. The teaser then appears
  // without a date, and the formatter is not called.
  return Number.isNaN(date.getTime()) ? "" : dateFormats(locale).date(date);
}
