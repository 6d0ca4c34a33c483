/**
 * A story that stops at every crossroads until it is told where to go. A waiting run costs nothing:
 * it ends, and the next run comes past the same questions with the answers so far.
 */
import { ROOMS } from "./rooms";

interface Chapter {
  room: string;
}

const storyteller = workflow.createOutputNode({
  name: "what-happens",
  format: ({ room }: Chapter) => ROOMS[room].story,
});

const askTheWay = workflow.createUserInputNode({
  name: "crossroads",
  // The room names the request, so an answer can be matched to its crossroads when a later run
  // passes it again. No way in ROOMS leads back to an earlier room, so an id comes up once per
  // story.
  createRequestId: ({ room }: Chapter) => room,
  resolveRequest: ({ room }: Chapter) => ({
    title: "Where do you go?",
    params: [
      {
        name: "way",
        flag: "--way",
        label: "Your way",
        control: "radio",
        required: true,
        options: Object.keys(ROOMS[room].ways).map((value) => ({ value })),
      },
    ],
  }),
});

const treasureHunt = workflow.defineWorkflow({
  name: "treasure-hunt",
  async run(beginning: Chapter, context) {
    const ending = await workflow.runWhile(beginning, context, {
      name: "Until the story ends",
      // A room without ways is an ending. The loop stops before telling its story, which is why
      // the storyteller runs once more afterwards.
      condition: ({ room }: Chapter) => Object.keys(ROOMS[room].ways).length > 0,
      run: async (chapter: Chapter) => {
        await workflow.runNode(storyteller, chapter, context);
        const { values } = await workflow.runNode(askTheWay, chapter, context);
        // The returned chapter is the next one to be checked: from the beach, "cave" leads to the
        // cave, and "open" from there to the treasure, where the loop ends.
        return { room: follow(chapter.room, values.way) };
      },
    });
    await workflow.runNode(storyteller, ending, context);
    return { errCode: 0, errMessage: "" };
  },
});

function follow(room: string, way: string): string {
  const { ways } = ROOMS[room];
  // Only the room's own ways count; a plain lookup would also find inherited names such as
  // "constructor".
  if (Object.hasOwn(ways, way)) return ways[way];
  throw new workflow.WorkflowError({
    type: "input_validation",
    message: `There is no way "${way}" here. Choose from: ${Object.keys(ways).join(", ")}.`,
  });
}

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "begin",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "begin",
      title: "Look for the treasure",
      workflow: treasureHunt,
      createInput: (): Chapter => ({ room: "beach" }),
    }),
  ],
});
