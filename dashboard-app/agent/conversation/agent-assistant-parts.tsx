/*
 * Turns the parts of an assistant message into a list of React blocks. Tool activity is collected
 * as lines, and these are flushed into one group whenever a block of another kind follows, such as
 * text, an approval or files; this keeps the order of the message. Finished steps can be folded
 * into a summary line, and a missing account connection is held back for one card at the very end.
 * The helpers below build a line and the details behind it.
 */
import type { ReactNode } from "react";
import { AGENT_APPROVAL_PART_TYPES, AGENT_PLAN_TOOL, agentRankingSchema, intakeDraftsResultSchema } from "#sdk/agent";
import { joinFacts } from "#sdk/locale";
import { AgentApproval, AgentPlan } from "../approvals/agent-approval";
import { buildBatchResult } from "../approvals/invoice-approvals";
import { AgentConnectCard } from "../composer/agent-connect-card";
import { AgentFileChip } from "../files/agent-file-chip";
import { AgentMarkdown } from "../markdown/agent-markdown";
import { type AgentConversation, useAgentConversation } from "../sessions/agent-conversation";
import {
  type AgentActivity,
  INVALID_RESULT,
  type MissingConnection,
  missingConnectionOf,
  toolActivity,
} from "../tools/activity";
import { AgentActivityGroup, AgentActivityLine } from "../tools/agent-activity-line";
import { planResultActivity, planStepResultLines } from "../tools/plan-result";
import { outputFilesOf } from "../tools/thread-artifacts";
import { type AgentMessage, type AgentToolPart, isAgentToolPart, toolNameOf } from "../turns/agent-message";
import { AgentIntake } from "./agent-intake";

type AgentAssistantPartsProps = {
  message: AgentMessage;
  /** The answer is complete, so its steps take one line. */
  foldSteps: boolean;
  /**
   * While set, a plan can show as running and connect cards are held back.
   */
  inFlight: boolean;
  /**
   * Only the latest answer offers to connect an account; in older ones the same part is treated as
   * ordinary activity.
   */
  isLatest: boolean;
};

/** An answer from top to bottom: what was said, what was done, what waits for the user. */
export function AgentAssistantParts(props: AgentAssistantPartsProps) {
  // The hook is called here, so the layout below is a plain function that gets everything as
  // arguments.
  return layoutAssistantParts(props, useAgentConversation());
}

/**
 * isStep marks what may be folded away; other lines stay visible.
 */
type Line = { key: string; node: ReactNode; isStep: boolean };

function layoutAssistantParts(
  { message, foldSteps, inFlight, isLatest }: AgentAssistantPartsProps,
  conversation: AgentConversation,
): ReactNode[] {
  const { say, files } = conversation;
  const blocks: ReactNode[] = [];
  let lines: Line[] = [];
  let missing: MissingConnection | undefined;

  // Closes the open group. It does nothing without lines, so two blocks in a row get no empty
  // group between them.
  const flush = () => {
    if (lines.length === 0) return;
    const steps = lines.filter(({ isStep }) => isStep);
    // Folding needs at least two steps, since a summary of one would save no line. With two
    // finished steps and one failed, the group shows a summary with count 2 and below it the
    // failed line.
    const isFolded = foldSteps && steps.length > 1;
    const shown = isFolded ? lines.filter(({ isStep }) => !isStep) : lines;
    blocks.push(
      <AgentActivityGroup key={`${message.id}-${blocks.length}`}>
        {isFolded && (
          <AgentActivityLine
            label={say({ key: "activity.steps", params: { count: steps.length } })}
            state="done"
            details={<AgentActivityGroup>{steps.map(({ node }) => node)}</AgentActivityGroup>}
            detailsLabels={detailsLabels(conversation)}
          />
        )}
        {shown.map(({ node }) => node)}
      </AgentActivityGroup>,
    );
    lines = [];
  };
  // Flushes first, so that activity from before the block also stands above it.
  const add = (block: ReactNode) => {
    flush();
    blocks.push(block);
  };

  for (const [at, entry] of message.parts.entries()) {
    // Built from the part's position, so a part keeps its key while later parts are appended.
    const key = `${message.id}-${at}`;
    // Empty text is skipped and does not split the group of lines around it.
    if (entry.type === "text" && entry.text) add(<AgentMarkdown key={key} text={entry.text} />);
    if (!isAgentToolPart(entry)) continue;
    const part: AgentToolPart = entry;
    const tool = toolNameOf(part);
    // Drafts get a block of their own once there is output. Before that the part falls through and
    // has an activity line like other tools.
    if (tool === "intake_prepare_drafts" && part.state === "output-available") {
      // Output that does not fit the schema shows an error line instead of breaking the whole
      // answer.
      const result = intakeDraftsResultSchema.safeParse(part.output).data;
      const invalid = <AgentActivityLine key={key} label={say({ key: INVALID_RESULT.labelKey })} state="error" />;
      add(result ? <AgentIntake key={key} result={result} /> : invalid);
      continue;
    }
    const isApproval = AGENT_APPROVAL_PART_TYPES.includes(part.type);
    // Only an open request gets the approval block; in its other states the part goes on to the
    // checks below.
    if (isApproval && part.state === "approval-requested") {
      add(<AgentApproval key={key} part={part} />);
      continue;
    }
    // A preliminary output means that the plan is still delivering results. Once the answer is no
    // longer in flight, the part falls through to its result line.
    if (tool === AGENT_PLAN_TOOL && inFlight && part.approval && part.preliminary) {
      add(<AgentPlan key={key} part={part} approvalId={part.approval.id} running />);
      continue;
    }
    const connection = isLatest && !inFlight ? missingConnectionOf(part) : undefined;
    if (connection) {
      // The first missing connection wins, so several tools that lack an account lead to a single
      // card. The part itself adds no line.
      missing ??= connection;
      continue;
    }
    // A plan is described by its result if there is one, and otherwise only while its input is
    // being written. In other states it can have no activity at all.
    const activity =
      tool === AGENT_PLAN_TOOL ? (planResultActivity(part) ?? toolActivityOfPlan(part)) : toolActivity(part);
    // Pushed before the files are added, so the line of the tool ends up above the files it made.
    // A part without activity can still show files.
    if (activity) lines.push(lineOf(key, part, activity, conversation));
    const made = outputFilesOf(part);
    if (made.length === 0) continue;
    add(
      <div key={`${key}-files`} className="flex flex-col gap-2">
        {made.map((file) => (
          <AgentFileChip
            key={file.fileId}
            {...file}
            onDownload={files.download && (() => files.download?.(file))}
            downloadLabel={say({ key: "files.download", params: { filename: file.filename } })}
            note={files.download ? undefined : say({ key: "files.webOnly" })}
            onOpen={files.open && (() => files.open?.(file))}
            openLabel={say({ key: "viewer.open", params: { filename: file.filename } })}
            selected={files.openFileId === file.fileId}
            unsavedLabel={files.unsavedFileIds.includes(file.fileId) ? say({ key: "files.unsaved" }) : undefined}
          />
        ))}
      </div>,
    );
  }
  // Lines after the last block would be lost without this.
  flush();
  // Placed after the final flush, so the card stands below everything else in the answer.
  if (missing) {
    blocks.push(
      <div key={`${message.id}-connect`} ref={conversation.followGrowth}>
        <AgentConnectCard
          kind={missing}
          organizationId={conversation.surface.organizationId}
          onConnected={conversation.onAskAgain}
          disabled={!conversation.canSend}
        />
      </div>,
    );
  }
  return blocks;
}

/** A plan that is being written has a line like other tools; later it speaks for itself. */
const toolActivityOfPlan = (part: AgentToolPart): AgentActivity | undefined =>
  part.state.startsWith("input") ? toolActivity(part) : undefined;

const detailsLabels = ({ say }: AgentConversation) => ({
  show: say({ key: "activity.showDetails" }),
  hide: say({ key: "activity.hideDetails" }),
});

/**
 * Joins the activity of a tool with the details behind it. The key is set on the node itself,
 * because groups render the nodes as plain arrays.
 */
function lineOf(key: string, part: AgentToolPart, activity: AgentActivity, conversation: AgentConversation): Line {
  const { labelKey, params, state, emphasis = false, open } = activity;
  const { say, approvals } = conversation;
  const details = detailsOf(part, conversation);
  const node = (
    <AgentActivityLine
      key={key}
      label={say({ key: labelKey, params })}
      state={state}
      emphasis={emphasis}
      defaultOpen={open}
      details={details}
      detailsLabels={detailsLabels(conversation)}
      buttonRef={part.approval && approvals.targetRef(part.approval.id)}
    />
  );
  // Only finished lines without emphasis may be folded, so running, failed and emphasised ones
  // remain in sight.
  return { key, node, isStep: state === "done" && !emphasis };
}

/** What stands behind a line: the result of each piece, or the drivers that were compared. */
function detailsOf(part: AgentToolPart, { say, index, locale, onFocusDriver }: AgentConversation): ReactNode {
  // Before this state there is no final output to read. Undefined means that the line has no
  // details.
  if (part.state !== "output-available") return undefined;
  const tool = toolNameOf(part);
  if (tool === AGENT_PLAN_TOOL) {
    // A plan lists one line per step result; with none, it returns undefined rather than an empty
    // group.
    const results = planStepResultLines(part, index);
    if (results.length === 0) return undefined;
    return (
      <AgentActivityGroup>
        {results.map(({ labelKey, descriptionKey, params, state }, at) => (
          <AgentActivityLine
            // biome-ignore lint/suspicious/noArrayIndexKey: a step is its place in the plan.
            key={at}
            label={say({ key: labelKey, params })}
            description={descriptionKey && say({ key: descriptionKey })}
            state={state}
          />
        ))}
      </AgentActivityGroup>
    );
  }
  if (tool === "drivers_rank_for_order") {
    // Output that does not fit the schema is treated like a ranking without candidates, so the
    // line simply has no details.
    const candidates = agentRankingSchema.safeParse(part.output).data?.candidates ?? [];
    if (candidates.length === 0) return undefined;
    return (
      <ul className="flex flex-col gap-1 text-sm">
        {candidates.map(({ driverId, driverName, reasons }) => (
          <li key={driverId} className="flex flex-wrap gap-x-2">
            <span className="font-medium">{driverName}</span>
            <button
              type="button"
              onClick={() => onFocusDriver(driverId)}
              className="rounded-sm text-trovela-blue outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
            >
              {reasons[1] ?? reasons[0] ?? ""}
            </button>
          </li>
        ))}
      </ul>
    );
  }
  // Every other tool comes here. The batch builder gets the tool's name with the output, and an
  // empty result again means no details.
  const results = buildBatchResult(tool, part.output, index, locale);
  if (results.length === 0) return undefined;
  return (
    <AgentActivityGroup>
      {results.map(({ subject, level, amount, outcomeKey, errorKey, invoiceId, state }, at) => (
        <AgentActivityLine
          // biome-ignore lint/suspicious/noArrayIndexKey: a result is its place in the batch.
          key={at}
          label={joinFacts([
            subject,
            level && say({ key: `invoice.reminderLevel.${level}` }),
            amount,
            say({ key: outcomeKey }),
          ])}
          description={errorKey && say({ key: errorKey })}
          href={invoiceId && `/fleet/invoices/${encodeURIComponent(invoiceId)}`}
          state={state}
        />
      ))}
    </AgentActivityGroup>
  );
}
