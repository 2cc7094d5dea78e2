/*
 * Draws a read-only card with one entry per intake draft: its name, its route, and the customer
 * and schedule where known. It has no handlers and keeps no state, taking wording and locale from
 * the conversation context. Missing addresses are spelled out, whereas missing facts are left out,
 * so a gap in the route stays visible. A note is added at the end when the check for duplicates
 * was not complete.
 */
import type { IntakeDraftsResult } from "#sdk/agent";
import { AgentApprovalFacts, agentCard } from "../approvals/agent-approval-card";
import { AgentRoute } from "../approvals/agent-route";
import { formatAgentDateTime } from "../tools/agent-phrase";
import { useAgentConversation } from "./agent-conversation";

/** The orders that the agent has read out of a file or an e-mail. None of them is created yet. */
export function AgentIntakeSummary({ result: { drafts, duplicateCheckComplete } }: { result: IntakeDraftsResult }) {
  const { say, locale } = useAgentConversation();
  return (
    <section className={agentCard}>
      <h3 className="font-semibold text-base">{say({ key: "intake.summary", params: { count: drafts.length } })}</h3>
      <ul className="flex flex-col gap-3">
        {drafts.map(({ id, fields, additionalStops }, at) => {
          // Empty strings count as missing too, since the fallbacks below use `||`. A first draft
          // without a reference is called number 1, as `at` starts at 0.
          const { pickupAddress, dropoffAddress, reference, customerName, pickupDate, pickupTime } = fields;
          // Each key also names its label, so `customer` reads `approval.field.customer`. Entries
          // with an empty value are dropped when the list is drawn.
          const facts = [
            { key: "customer", value: customerName },
            { key: "schedule", value: formatAgentDateTime(pickupDate, pickupTime, locale) },
          ];
          return (
            <li key={id} className="flex flex-col gap-1 text-sm">
              <p className="font-medium">
                {reference || say({ key: "intake.draftNumbered", params: { number: at + 1 } })}
              </p>
              <AgentRoute
                pickup={pickupAddress || say({ key: "intake.missingPickup" })}
                stops={additionalStops.map(({ address }) => address || say({ key: "intake.missingStop" }))}
                dropoff={dropoffAddress || say({ key: "intake.missingDropoff" })}
              />
              <dl className="grid grid-cols-3 gap-x-3">
                <AgentApprovalFacts
                  facts={facts.flatMap(({ key, value }) =>
                    value ? [{ key, label: say({ key: `approval.field.${key}` }), value }] : [],
                  )}
                />
              </dl>
            </li>
          );
        })}
      </ul>
      {!duplicateCheckComplete && (
        <p className="text-sm text-trovela-grey">{say({ key: "intake.partialDuplicateCheck" })}</p>
      )}
    </section>
  );
}
