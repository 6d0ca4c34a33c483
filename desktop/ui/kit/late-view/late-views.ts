import { lazy, type ComponentType, type LazyExoticComponent } from "react";

type Load<Result> = () => Promise<Result>;

/** Views of one kind, each of which is loaded when it is first shown. */
export class LateViews<Props> {
  readonly #loads: Load<unknown>[];

  /** What comes along when all are loaded, and is not shown as one of them. */
  constructor(others: Load<unknown>[] = []) {
    this.#loads = others;
  }

  add(load: Load<ComponentType<Props>>): LazyExoticComponent<ComponentType<Props>> {
    this.#loads.push(load);
    return lazy(async () => ({ default: await load() }));
  }

  /** Called when there is nothing better to do: then every view opens at once. */
  async loadAll(): Promise<void> {
    // One that can't be loaded is asked for again when it is to be shown.
    await Promise.allSettled(this.#loads.map((load) => load()));
  }
}
