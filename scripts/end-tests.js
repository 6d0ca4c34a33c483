/**
 * `npm test` loads this before each test file. A test that has left something open, such as a server or a process,
 * would keep its file from ending. `--test-force-exit` would end it at once, while its last reports are still on
 * their way, and without the tests that it names after an `await`.
 */
import { after } from "node:test";

const PATIENCE_MS = 30_000;

if (process.env.NODE_TEST_CONTEXT) {
  after(() => setTimeout(() => process.exit(), PATIENCE_MS).unref());
}
