import { isUnanswered } from "../queries/classify-client-error";
import { MAX_RETRIES } from "../queries/query-defaults";

/** The `retry` of a change that only sets a value: it is sent again until the platform has answered, but for a few times only. */
export const whileUnanswered = (failures: number, error: Error): boolean =>
  failures < MAX_RETRIES && isUnanswered(error);
