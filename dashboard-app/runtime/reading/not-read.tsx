import type { ComponentProps, ReactNode } from "react";
import { LoadFailure } from "#ui/tables";
import { hasFailed, type Readable } from "./read-together";

type NotReadProps = Omit<ComponentProps<typeof LoadFailure>, "message" | "onRetry"> & {
  of: Readable;
  /** What is missing, such as "The orders could not be loaded". */
  failed: ReactNode;
  /** Keeps the place while nobody knows yet. */
  waiting: ReactNode;
};

/** Stands where there is no data yet: it waits, or says that reading has failed and tries again. */
export const NotRead = ({ of, failed, waiting, ...failure }: NotReadProps) =>
  hasFailed(of) ? <LoadFailure {...failure} message={failed} onRetry={of.refetch} /> : waiting;
