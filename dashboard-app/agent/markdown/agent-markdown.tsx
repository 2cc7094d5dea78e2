import { Fragment, type MouseEvent, type ReactNode, useMemo } from "react";
import { getOptionalDashboardPlatform } from "#app/runtime";
import { cn } from "#ui/foundation";
import {
  type CellAlignment,
  type MarkdownBlock,
  type MarkdownSpan,
  parseAgentInline,
  parseAgentMarkdown,
} from "./parse-markdown";

type AgentMarkdownProps = { text: string; className?: string };

/** An answer of the agent. Whatever is not of its small dialect shows as it was written. */
export function AgentMarkdown({ text, className }: AgentMarkdownProps) {
  const blocks = useMemo(() => parseAgentMarkdown(text), [text]);
  return (
    <div className={cn("wrap-anywhere flex flex-col gap-3 text-trovela-navy leading-relaxed", className)}>
      {blocks.map((block, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: blocks have no other name, and only the last one grows.
        <Block key={index} block={block} />
      ))}
    </div>
  );
}

const ALIGNMENTS: Record<NonNullable<CellAlignment>, string> = {
  left: "text-start",
  center: "text-center",
  right: "text-end",
};

const alignment = (align: CellAlignment) => (align ? ALIGNMENTS[align] : "text-start");

function Block({ block }: { block: MarkdownBlock }): ReactNode {
  switch (block.kind) {
    case "code":
      return (
        <pre className="thin-scrollbar overflow-x-auto rounded-lg bg-trovela-surface p-3 font-mono text-[0.9em]">
          {block.text}
        </pre>
      );
    case "heading":
      return block.level <= 2 ? (
        <h3 className="font-semibold text-[1.125em]">{inline(block.text)}</h3>
      ) : (
        <h4 className="font-semibold">{inline(block.text)}</h4>
      );
    case "rule":
      return <hr className="border-trovela-creme" />;
    case "table":
      return <Table block={block} />;
    case "list": {
      const items = block.items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two items may say the same.
        <li key={index}>{inline(item)}</li>
      ));
      return block.ordered ? (
        <ol start={block.start} className="flex list-decimal flex-col gap-1 ps-5">
          {items}
        </ol>
      ) : (
        <ul className="flex list-disc flex-col gap-1 ps-5">{items}</ul>
      );
    }
    case "quote":
      return (
        <blockquote className="border-trovela-creme-dark border-s-2 ps-3 text-trovela-grey">
          <Lines lines={block.lines} />
        </blockquote>
      );
    case "paragraph":
      return (
        <p>
          <Lines lines={block.lines} />
        </p>
      );
  }
}

const Lines = ({ lines }: { lines: readonly string[] }) =>
  lines.map((line, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same.
    <Fragment key={index}>
      {index > 0 && <br />}
      {inline(line)}
    </Fragment>
  ));

function Table({ block: { head, align, rows } }: { block: Extract<MarkdownBlock, { kind: "table" }> }) {
  return (
    // Scrolls sideways, and so has to be reached by keyboard.
    // biome-ignore lint/a11y/noNoninteractiveTabindex: see above.
    <div tabIndex={0} className="thin-scrollbar overflow-x-auto rounded-lg border border-trovela-creme">
      {/* A column is as wide as its longest word. */}
      <table className="wrap-break-word w-full border-collapse text-[0.93em]">
        <thead className="bg-trovela-surface text-trovela-grey">
          <tr>
            {head.map((cell, column) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a column is its place.
              <th key={column} scope="col" className={cn("px-2.5 py-1.5 font-medium", alignment(align[column]))}>
                {inline(cell)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two rows may say the same.
            <tr key={index} className="border-trovela-creme border-t">
              {head.map((_, column) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a column is its place.
                <td key={column} className={cn("px-2.5 py-1.5 align-top", alignment(align[column]))}>
                  {inline(row[column] ?? "")}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

const inline = (text: string): ReactNode => drawSpans(parseAgentInline(text));

const drawSpans = (spans: readonly MarkdownSpan[]): ReactNode =>
  spans.map((span, index) => {
    if (typeof span === "string") return span;
    const key = `${index}-${span.kind}`;
    if (span.kind === "code") {
      return (
        <code key={key} className="rounded bg-trovela-surface px-1 py-0.5 font-mono text-[0.9em]">
          {span.text}
        </code>
      );
    }
    if (span.kind === "strong") {
      return (
        <strong key={key} className="font-semibold">
          {drawSpans(span.spans)}
        </strong>
      );
    }
    if (span.kind === "emphasis") return <em key={key}>{drawSpans(span.spans)}</em>;
    return (
      <AgentMarkdownLink key={key} href={span.href}>
        {span.text}
      </AgentMarkdownLink>
    );
  });

/** Leads out of the dashboard, in the system's own browser where there is a host. */
export function AgentMarkdownLink({ href, children }: { href: string; children: ReactNode }) {
  const open = (event: MouseEvent) => {
    const platform = getOptionalDashboardPlatform();
    if (!platform || event.metaKey || event.ctrlKey || event.shiftKey) return;
    event.preventDefault();
    // The host decides which addresses may be opened, and says so itself.
    platform.openExternal(new URL(href)).catch(() => {});
  };
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      onClick={open}
      className="text-trovela-blue underline underline-offset-2"
    >
      {children}
    </a>
  );
}
