/*
 * Carries out one parsed request on a board's configurations. The exported function checks the
 * outer shape and picks an entry of the operation table by its name. The entry checks its input,
 * for a change against the snapshot it has just loaded, and then calls the board. The snapshot
 * that comes back goes through one shaping step, so all four operations answer in the same form,
 * and a change also names the id it touched.
 */
import { isRecord } from "@orvanta/shared/json";
import {
  createInjectedKanbanParams,
  type KanbanInjectedConfiguration,
  type KanbanParam,
} from "@orvanta/shared/kanban-project";
import type { KanbanConfigurationSnapshot } from "../../boards/index.ts";
import { findConfiguration } from "./choice.ts";
import { validationError } from "./errors.ts";
import { assertAllowedFields, readOptionalString } from "./input.ts";
import type { BoardConfigurations } from "./types.ts";
import { normalizeConfigurationValues } from "./values.ts";

type Operation = (input: Record<string, unknown>, board: BoardConfigurations) => Promise<View>;

/** What every operation answers: the configurations as they stand after it. */
interface View {
  action: "get" | "create" | "update" | "delete";
  /**
   * Undefined when the state has no active configuration; JSON then leaves the key out of the
   * answer.
   */
  activeConfigurationId?: string;
  createdConfigurationId?: string;
  updatedConfigurationId?: string;
  deletedConfigurationId?: string;
  definitions: KanbanParam[];
  configurations: {
    id: string;
    name: string;
    active: boolean;
    params: KanbanInjectedConfiguration["params"];
    updatedAt: string;
  }[];
}

const OPERATIONS: Record<string, Operation> = {
  async "kanban.configuration.get"(input, board) {
    assertAllowedFields(input, []);
    return present("get", await board.loadKanbanConfiguration());
  },

  async "kanban.configuration.create"(input, board) {
    const { manifest } = await board.loadKanbanConfiguration();
    assertAllowedFields(input, ["name", "values"]);
    // A missing manifest and one with an empty parameter list are refused alike, as there would be
    // nothing to configure.
    if (!manifest?.params.length) {
      throw validationError("This Kanban project does not define host-managed parameters.");
    }
    const name = readOptionalString(input.name, "name");
    const values = normalizeConfigurationValues(manifest, input.values);
    const created = await board.createKanbanConfiguration({ name, values });
    return present("create", created, { createdConfigurationId: created.configurationId });
  },

  async "kanban.configuration.update"(input, board) {
    const { manifest, state } = await board.loadKanbanConfiguration();
    assertAllowedFields(input, ["configurationId", "configurationName", "name", "values"]);
    // Naming no configuration means the active one here, whereas a delete has to name its target.
    const { id } = findConfiguration(state, input, { orActive: true });
    const name = readOptionalString(input.name, "name");
    const given = normalizeConfigurationValues(manifest, input.values);
    // An empty object counts as no values, so `{ values: {} }` without a name is refused below
    // instead of passing as a change that changes nothing.
    const values = Object.keys(given).length > 0 ? given : undefined;
    if (name === undefined && !values) {
      throw validationError(
        "Kanban configuration update requires a new name or at least one value.",
      );
    }
    const updated = await board.updateKanbanConfiguration(id, { name, values });
    return present("update", updated, { updatedConfigurationId: id });
  },

  async "kanban.configuration.delete"(input, board) {
    const { state } = await board.loadKanbanConfiguration();
    assertAllowedFields(input, ["configurationId", "configurationName"]);
    const { id } = findConfiguration(state, input);
    // Comes after the lookup, so an unknown id or name gets its own message even when a single
    // configuration is left.
    if (state.configurations.length <= 1) {
      throw validationError("The last Kanban configuration cannot be deleted.");
    }
    const left = await board.deleteKanbanConfiguration(id);
    return present("delete", left, { deletedConfigurationId: id });
  },
};

/** Nothing is changed before all of the call has been checked. */
export async function carryOutHostBridgeCall(
  call: unknown,
  board: BoardConfigurations,
): Promise<View> {
  if (!isRecord(call)) throw validationError("The host configuration request must be an object.");
  assertAllowedFields(call, ["operation", "input"]);
  const { operation, input } = call;
  // Own keys alone count: a plain lookup would also find inherited members such as "toString" and
  // try to run them as operations.
  if (typeof operation !== "string" || !Object.hasOwn(OPERATIONS, operation)) {
    throw validationError("The host configuration operation is unsupported.");
  }
  if (!isRecord(input)) throw validationError("The host configuration input must be an object.");
  return OPERATIONS[operation]!(input, board);
}

/**
 * Turns the board's snapshot into the answer. Without a manifest the definitions are an empty
 * list, and the stored texts of each configuration become typed parameters by way of those
 * definitions.
 */
function present(
  action: View["action"],
  { manifest, state }: KanbanConfigurationSnapshot,
  touched: Partial<View> = {},
): View {
  const definitions = manifest?.params ?? [];
  const { activeConfigurationId } = state;
  return {
    action,
    activeConfigurationId,
    ...touched,
    definitions,
    configurations: state.configurations.map(({ id, name, values, updatedAt }) => ({
      id,
      name,
      active: id === activeConfigurationId,
      params: createInjectedKanbanParams(definitions, values),
      updatedAt,
    })),
  };
}
