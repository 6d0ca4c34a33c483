import { lateModules } from "../../base/late-modules/index.ts";
import type { WorkflowContext } from "../../core/run/context.ts";
import type { WorkflowLLMProvider } from "./types.ts";

/** The same provider; the tokens of each call are reported to the run. */
export function createTokenUsageReportingLLMProvider(
  provider: WorkflowLLMProvider,
  context: WorkflowContext,
  nodeName: string,
): WorkflowLLMProvider {
  return {
    name: provider.name,
    async chat(input) {
      const result = await provider.chat(input);
      await reportLLMTokenUsage(context, nodeName, provider, result.usage);
      return result;
    },
    async *stream(input) {
      let isReported = false;
      for await (const chunk of provider.stream(input)) {
        yield chunk;
        if (chunk.type !== "finish" || isReported) continue;
        isReported = await reportLLMTokenUsage(context, nodeName, provider, chunk.usage);
      }
    },
  };
}

/** Tells the run what one call used; false when the vendor said nothing that can be read. */
export async function reportLLMTokenUsage(
  context: WorkflowContext,
  nodeName: string,
  provider: WorkflowLLMProvider,
  usage: unknown,
): Promise<boolean> {
  if (usage === undefined || usage === null) return false;
  const { readTokenUsageReportInput } = lateModules.tokenUsage();
  const input = readTokenUsageReportInput(usage, { nodeName, providerName: provider.name });
  if (!input) return false;
  await context.tokenUsage?.report(input);
  return true;
}
