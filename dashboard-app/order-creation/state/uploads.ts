import { create } from "zustand";

/** Whose files are on their way to the platform. The order waits for them, also when its form was closed and opened again. */
export const useUploads = create<Record<string, boolean>>(() => ({}));
