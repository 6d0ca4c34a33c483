/**
 * Writes an invitation, and the entry for everybody's calendar: save it as `party.ics` and open it.
 * Its form has a field of every kind, for words, numbers, choices, days, times and files.
 */
import { createCalendarEntry, type Party } from "./party";

/**
 * The field guestList below names the same file endings. A new kind of file has to be added in
 * both places.
 */
const envelopes = workflow.createFileInputNode({ name: "guest-list", accept: [".txt", ".csv"] });

const letter = workflow.createOutputNode({
  name: "invitation",
  format: ({ party, guests }: { party: Party; guests: string[] }) => {
    const { occasion, place, begins, doors, color, bring, stay, answerBy } = party;
    // Cuts "2027-06-19T18:00:00" into the day and "18:00:00", of which the letter shows "18:00".
    // Without a "T" the time is an empty text, so that slice still works.
    const [day, time = ""] = begins.split("T");
    // A detail that is unknown is an empty text or false here, and filter(Boolean) takes it out
    // before the lines are joined, so it leaves no gap in the letter. Without names the letter
    // begins with "Dear friends,".
    return [
      `Dear ${guests.join(", ") || "friends"},`,
      `come to the ${occasion} ${place} on ${day} at ${time.slice(0, 5)}!`,
      doors && `The door is open from ${doors.slice(0, 5)}.`,
      color && `Wear something ${color}.`,
      bring.length > 0 && `Please bring ${bring.join(" and ")}.`,
      stay && `There is a bed for you from ${stay.replace("/", " to ")}.`,
      answerBy && `Tell us by ${answerBy} whether you come.`,
      party.isSurprise && "And not a word to anybody: it is a surprise.",
      party.greeting,
    ]
      .filter(Boolean)
      .join("\n");
  },
});

const calendar = workflow.createOutputNode({
  name: "calendar-entry",
  // Where the output is read as Markdown, the fence keeps the line breaks and backslashes of the
  // entry as they are. The fence itself doesn't belong into the calendar file.
  format: (party: Party) => `\`\`\`ics\n${createCalendarEntry(party)}\n\`\`\``,
});

const invite = workflow.defineWorkflow({
  name: "invite",
  async run(party: Party, context) {
    // Without a guest list the text is empty. The file node is then left out, and the empty list
    // leads to the letter for "friends".
    const files = party.guestList
      ? await workflow.runNode(envelopes, party.guestList, context)
      : [];
    // The files are read at the same time, but Promise.all keeps their order, and with it the
    // order of the names.
    const texts = await Promise.all(files.map((file) => file.readBuffer()));
    // Names are parted by line breaks, commas and semicolons, so "Ada, Ben;" and a next line
    // "Cleo" give three guests. Trimming and the filter remove spaces and empty pieces; a name
    // that stands there twice is greeted twice.
    const guests = texts
      .flatMap((text) => text.toString().split(/[\r\n,;]+/))
      .map((name) => name.trim())
      .filter(Boolean);
    // One after the other, so that the letter comes out before the calendar entry. The guests are
    // named in the letter alone.
    await workflow.runNode(letter, { party, guests }, context);
    await workflow.runNode(calendar, party, context);
    return { errCode: 0, errMessage: "" };
  },
});

export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "invite",
  entrypoints: [
    workflow.defineEntrypoint({
      id: "invite",
      title: "Invite your friends",
      workflow: invite,
      params: [
        {
          name: "occasion",
          label: "Occasion",
          flag: "--occasion",
          required: true,
          defaultValue: "summer party",
        },
        {
          name: "place",
          label: "Where",
          flag: "--place",
          required: true,
          defaultValue: "in the garden",
          options: [
            { value: "in the garden", label: "Garden" },
            { value: "in the kitchen", label: "Kitchen" },
            { value: "on the balcony", label: "Balcony" },
            { value: "in the park", label: "Park" },
            { value: "by the lake", label: "Lake" },
          ],
        },
        { name: "surprise", label: "A surprise", flag: "--surprise", type: "boolean" },
        {
          name: "begins",
          label: "Begins",
          flag: "--begins",
          control: "datetime",
          required: true,
          defaultValue: "2027-06-19T18:00:00",
        },
        { name: "hours", label: "Hours", flag: "--hours", type: "number", defaultValue: "4" },
        { name: "doors", label: "Doors open", flag: "--doors", control: "time" },
        { name: "answerBy", label: "Answer by", flag: "--answer-by", control: "date" },
        { name: "stay", label: "Guests may stay", flag: "--stay", control: "date-range" },
        {
          name: "color",
          label: "Dress",
          flag: "--color",
          options: [{ value: "green" }, { value: "gold" }, { value: "striped" }],
        },
        {
          name: "bring",
          label: "To bring along",
          flag: "--bring",
          control: "checkboxes",
          options: [
            { value: "a cake", label: "Cake" },
            { value: "a song", label: "Song", description: "We have a guitar." },
            { value: "a blanket", label: "Blanket", description: "The nights are still cool." },
          ],
        },
        {
          name: "greeting",
          label: "Greeting",
          flag: "--greeting",
          control: "textarea",
          description: "What else you want to say.",
        },
        {
          name: "guestList",
          label: "Guests",
          flag: "--guest-list",
          type: "file",
          accept: [".txt", ".csv"],
          description: "A text file with their names.",
        },
        {
          name: "reminderHours",
          label: "Remind them hours before",
          flag: "--reminder-hours",
          type: "number",
          panel: "auxiliary",
          defaultValue: "3",
        },
      ],
      // Brings the values of the form into the shape that the letter and the calendar rely on:
      // texts without null or undefined, numbers as numbers, and bring as a list.
      createInput: ({ paramValues }): Party => {
        // Without the ?? a field left open would become the word "undefined" and count as filled.
        // Trimming makes a field of spaces empty, too. A misspelt name gives an empty text and no
        // error, so these names must match the params above.
        const read = (name: string) => String(paramValues[name] ?? "").trim();
        // Two fields need more than read. The surprise may come as true or "true", and as text
        // both are the same. What to bring may be missing, one value or a list, and flat() makes a
        // list of each: [], ["a cake"] or the list itself. Hours that are left empty become 0, as
        // Number("") is 0.
        return {
          occasion: read("occasion"),
          begins: read("begins"),
          hours: Number(read("hours")),
          doors: read("doors"),
          place: read("place"),
          color: read("color"),
          bring: [paramValues.bring ?? []].flat(),
          stay: read("stay"),
          answerBy: read("answerBy"),
          isSurprise: read("surprise") === "true",
          greeting: read("greeting"),
          guestList: read("guestList"),
          reminderHours: Number(read("reminderHours")),
        };
      },
    }),
  ],
});
