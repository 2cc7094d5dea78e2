/** A conversation's title; what does not fit stands in the tooltip. */
export function ChatTitleText({ title }: { title: string }) {
  return (
    <h2 title={title} className="truncate font-semibold text-base leading-5">
      {title}
    </h2>
  );
}
