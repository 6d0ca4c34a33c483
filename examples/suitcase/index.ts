/** Tells what to take on a journey. The nodes that know it stand in `nodes.ts`. */
import { list, wardrobe, type Journey } from "./nodes";

const pack = workflow.defineWorkflow({
  name: "pack-a-suitcase",
  async run(journey: Journey, context) {
    // Throws for a place or a number of nights that the wardrobe doesn't accept, and then no list
    // is written.
    const things = await workflow.runNode(wardrobe, journey, context);
    await workflow.runNode(list, things, context);
    return { errCode: 0, errMessage: "" };
  },
});

/**
 * The places to choose from are the keys of THINGS in `nodes.ts`. A new one has to be added there
 * as well, or the wardrobe refuses it.
 */
export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "pack",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "pack",
      title: "Pack a suitcase",
      workflow: pack,
      params: [
        {
          name: "place",
          flag: "--place",
          label: "Where do you go?",
          control: "radio",
          options: [{ value: "sea" }, { value: "mountains" }, { value: "city" }],
          defaultValue: "sea",
        },
        {
          name: "nights",
          flag: "--nights",
          label: "For how many nights?",
          type: "number",
          defaultValue: 3,
        },
      ],
      // The nights may arrive as 3 or as "3". The wardrobe adds 1 to them, which would make "31"
      // of a text, so they become a number first.
      createInput: ({ paramValues: { place, nights } }): Journey => ({
        place: String(place),
        nights: Number(nights),
      }),
    }),
  ],
});
