import type { OrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { isRecord, readFilledString } from "@orvanta/shared/json";

/** A failure that the page can show in the user's language, sent as an ordinary answer. */
export interface OrvantaI18nIpcFailure {
  orvantaI18nIpcFailure: true;
  error: { message: string; orvantaI18n: OrvantaI18nDescriptor };
}

export type LocalWorkflowScheduleIpcResult<Value = unknown> =
  | { ok: true; value: Value }
  | { ok: false; error: { message: string; orvantaI18n?: OrvantaI18nDescriptor } };

/** The reference that the error itself carries; those of its causes belong to other failures. */
export function readDescriptor(error: unknown): OrvantaI18nDescriptor | undefined {
  const own = typeof error === "object" && error !== null && "orvantaI18n" in error;
  const descriptor = own ? error.orvantaI18n : undefined;
  if (!isRecord(descriptor)) return undefined;
  const { namespace, key, values } = descriptor;
  if (!readFilledString(namespace) || !readFilledString(key)) return undefined;
  if (values !== undefined && !isRecord(values)) return undefined;
  return { namespace, key, ...(values && { values: { ...values } }) } as OrvantaI18nDescriptor;
}

export function readErrorMessage(error: unknown): string {
  return error instanceof Error && error.message.trim() ? error.message : String(error);
}

/** The envelope of a failure that has a translation; none for any other failure. */
export function serializeOrvantaI18nIpcFailure(error: unknown): OrvantaI18nIpcFailure | undefined {
  const orvantaI18n = readDescriptor(error);
  if (!orvantaI18n) return undefined;
  return { orvantaI18nIpcFailure: true, error: { message: readErrorMessage(error), orvantaI18n } };
}

export async function runLocalWorkflowScheduleIpc<Value>(
  action: () => Value | Promise<Value>,
): Promise<LocalWorkflowScheduleIpcResult<Value>> {
  try {
    return { ok: true, value: await action() };
  } catch (error) {
    const orvantaI18n = readDescriptor(error);
    return {
      ok: false,
      error: { message: readErrorMessage(error), ...(orvantaI18n && { orvantaI18n }) },
    };
  }
}
