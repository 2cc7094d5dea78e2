import { type GatewayResume, MAX_RESUME_TOPICS } from "#sdk/gateway";

type Cursors = { watermarks: Record<string, number>; streamInstances: Record<string, string> };

/**
 * Asks for what was missed of some topics, in as many commands as the gateway's limit wants. The desktop's host adds tokens
 * itself and takes nothing but the watermarks.
 */
export function buildResumeCommands(
  topics: readonly string[],
  { watermarks, streamInstances }: Cursors,
  tokens: Record<string, string>,
  isDesktop: boolean,
): GatewayResume[] {
  const known = topics.filter((topic) => watermarks[topic] !== undefined);
  const commands: GatewayResume[] = [];
  for (let start = 0; start < known.length; start += MAX_RESUME_TOPICS) {
    const part = known.slice(start, start + MAX_RESUME_TOPICS);
    const command: GatewayResume = { type: "resume", watermarks: pick(watermarks, part) };
    if (!isDesktop) {
      command.stream_instances = pick(streamInstances, part);
      command.auth_tokens = pick(tokens, part);
    }
    commands.push(command);
  }
  return commands;
}

function pick<Value>(record: Record<string, Value>, keys: readonly string[]): Record<string, Value> {
  return Object.fromEntries(Object.entries(record).filter(([key]) => keys.includes(key)));
}
