/** Every piece of the kit on one page, to look at and to try. */
import { useState } from "react";
import { Button } from "../../../desktop/ui/kit/controls/index.ts";
import { MarkdownBody } from "../../../desktop/ui/kit/markdown/index.ts";
import { PageHeader } from "../../../desktop/ui/kit/sheets/index.ts";
import { Buttons, Chosen, FilledIn } from "./controls.tsx";
import styles from "./gallery.module.css";
import { Entries, GrowingPane, RunSteps } from "./lists.tsx";
import { Overlays } from "./overlays.tsx";
import { Panels } from "./panels.tsx";
import { Part } from "./part.tsx";
import { OnSheets } from "./sheets.tsx";
import { States, Tones } from "./states.tsx";

const TEXT = `## Saturday, 2 May

It stays **dry until the afternoon**, _perhaps_. The numbers come from [the ledger](https://example.com), entry \`market/2026-04-24\`.

| Bread | Sold | In the oven |
| --- | ---: | ---: |
| Rye | 78 | 02:30 |
| Wheat | 64 | 03:15 |

- Rye first, it needs the night.
- Two tables, one for the buns.

> Better one loaf too many than a long face at noon.

\`\`\`json
{ "mill": "Nordhof", "rye": 58 }
\`\`\`
`;

export function Gallery() {
  return (
    <main className={styles.page}>
      <PageHeader>
        <h1>Kit</h1>
        <TitlebarButton />
      </PageHeader>
      <Tones />
      <Buttons />
      <FilledIn />
      <Chosen />
      <Entries />
      <Overlays />
      <RunSteps />
      <GrowingPane />
      <Part title="Text that is read" className={styles.twoThirds}>
        <MarkdownBody content={TEXT} />
      </Part>
      <OnSheets />
      <States />
      <Panels />
    </main>
  );
}

function TitlebarButton() {
  const [count, setCount] = useState(0);
  return (
    <Button id="in-titlebar" onClick={() => setCount(count + 1)}>
      Pressed {count}
    </Button>
  );
}
