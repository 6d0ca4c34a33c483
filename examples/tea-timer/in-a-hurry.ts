/** Starts the tea timer from a program of its own, which gives it two seconds and not one more. */
import { createCliOutputStreamHooks, runLocalWorkflowWithReport } from "orvanta";

const report = await runLocalWorkflowWithReport({
  workflowDir: import.meta.dirname,
  timeoutMs: 2000,
  nodeHooks: createCliOutputStreamHooks(),
});

console.log(`\n${report.status}: ${report.result.data.errMessage}`);
