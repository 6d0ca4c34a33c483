/** For tests: a workflow's values in memory, where every write can be looked at or made to fail. */
import type { JsonValue } from "@orvanta/shared/json";

import { createWorkflowKVContext } from "../key-values/index.ts";
import type { WorkflowKVStore } from "../key-values/index.ts";

export function createTestContext(values = new Map<string, JsonValue>()) {
  const writes: string[] = [];
  const store: WorkflowKVStore = {
    getValue: async ({ key }) => values.get(key),
    async setValue({ key, value }) {
      writes.push(key);
      values.set(key, JSON.parse(JSON.stringify(value)) as JsonValue);
    },
    withNamespaceLock: async (_, operation) => operation(),
  };
  const persistentValue = createWorkflowKVContext({ store, workflowName: "test" });
  return { persistentValue, store, values, writes };
}
