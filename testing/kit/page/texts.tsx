/** Text that is read, with everything that can stand in it, and text that is searched. */
import { SquareTerminal } from "lucide-react";
import { useState } from "react";
import { Button } from "../../../desktop/ui/kit/controls/index.ts";
import { MarkdownContent } from "../../../desktop/ui/kit/markdown/index.ts";
import { CollapsibleSection, SectionTitle } from "../../../desktop/ui/kit/sheets/index.ts";
import { CollapsibleText, DiagnosticText } from "../../../desktop/ui/kit/text-viewer/index.ts";
import styles from "./gallery.module.css";
import { Part } from "./part.tsx";

/**
 * Put together once, when the module is loaded, which already calls drawPicture and so needs a
 * browser's `document`. Backticks and the inner `${need}` are escaped so that they reach the
 * Markdown as they stand. The first picture is a data URL, the second has a remote address.
 */
const TEXT = `## Saturday, 2 May

It stays **dry until the afternoon**, _perhaps_. The numbers come from [the ledger](https://example.com), entry \`market/2026-04-24\`.

| Bread | Sold | In the oven |
| --- | ---: | ---: |
| Rye | 78 | 02:30 |
| Wheat | 64 | 03:15 |

- Rye first, it needs the night.
- Two tables, one for the buns.

> Better one loaf too many than a long face at noon.

\`\`\`ts
/** Flour for the day, in kilograms. */
const need = loaves.reduce((sum, { weight }) => sum + weight * 0.62, 0);
if (need > 40) console.log(\`\${need} kg: ask the mill\`);
\`\`\`

<details>
<summary>[list] What the **mill** sent</summary>

1. Rye, 58 kg
2. Wheat, 120 kg
</details>

![The square](${drawPicture()})

![The road to the mill](https://example.com/road.png)
`;

/** The text can be replaced from outside, as one that streams is. */
export function Texts() {
  const [text, setText] = useState(TEXT);
  // This runs at each drawing, but React keeps the same setter, so nothing changes by it. A script
  // in the page can call `setText("new")` to replace the whole text, or `setText((text) => text +
  // "more")` to add to it.
  Object.assign(window, { setText });
  return (
    <Part title="Text that is read" className={styles.twoThirds}>
      <div id="text">
        <MarkdownContent content={text} />
      </div>
    </Part>
  );
}

/**
 * The index starts at 0, so one is added: the lines run from "Loaf 1" to "Loaf 40", with no line
 * break after the last.
 */
const LOG = Array.from({ length: 40 }, (_, loaf) => `Loaf ${loaf + 1} is in the oven`).join("\n");

export function Searched() {
  return (
    <Part title="Text that is searched" className={styles.third}>
      <SectionTitle
        icon={<SquareTerminal />}
        title="What the oven said"
        action={<Button size="sm">Open folder</Button>}
      />
      <CollapsibleText title="stdout" content={LOG} defaultOpen />
      <CollapsibleSection title="Flour" meta="2 sorts" defaultOpen>
        {() => <DiagnosticText ariaLabel="Flour" text="Rye, 58 kg" />}
      </CollapsibleSection>
    </Part>
  );
}

function drawPicture(): string {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width: 480, height: 200 });
  const context = canvas.getContext("2d")!;
  const sky = context.createLinearGradient(0, 0, 0, 200);
  // The places are 0 / 2, 1 / 2 and 2 / 2, that is 0, 0.5 and 1. A colour stop beyond 1 throws, so
  // a fourth colour needs 3 as the divisor.
  for (const [place, colour] of ["#8dbcec", "#f0bc66", "#1c654c"].entries()) {
    sky.addColorStop(place / 2, colour);
  }
  context.fillStyle = sky;
  context.fillRect(0, 0, 480, 200);
  return canvas.toDataURL();
}
