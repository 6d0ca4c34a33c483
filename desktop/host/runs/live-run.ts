import {
  applyEventToAnswer,
  applyRuntimeEventsToRunRecord,
  type ConversationMessage,
  type LiveRunRecord,
  type RuntimeEvent,
} from "@orvanta/shared/live-runs";

/** The message of a conversation in which a run answers. */
export interface LiveAnswer {
  conversationId: string;
  message: ConversationMessage;
}

/** A run that goes on, as far as it has come. */
export interface LiveLocalRun {
  projectId: string;
  /** By which it is cancelled, and its end awaited. */
  requestId: string;
  runRecord: LiveRunRecord;
  answer?: LiveAnswer;
}

/** Events wait until somebody reads the run, at most this many. Together they cost far less. */
const MAX_WAITING_EVENTS = 1000;

/** Builds the record of a run, and its answer, from what it tells. */
export class LiveRunState {
  #run: LiveLocalRun;
  #waiting: RuntimeEvent[] = [];

  constructor(run: LiveLocalRun) {
    this.#run = run;
  }

  add(event: RuntimeEvent): void {
    this.#waiting.push(event);
    if (this.#waiting.length >= MAX_WAITING_EVENTS) this.read();
  }

  read(): LiveLocalRun {
    const events = this.#waiting;
    this.#waiting = [];
    try {
      if (events.length > 0) this.#run = applyEvents(this.#run, events);
    } catch (error) {
      // A program has printed something like an event. It must not take those around it along.
      if (events.length === 1) console.warn("[live-runs] an event can't be read.", error);
      else {
        for (const event of events) {
          this.add(event);
          this.read();
        }
      }
    }
    return this.#run;
  }
}

function applyEvents(run: LiveLocalRun, events: RuntimeEvent[]): LiveLocalRun {
  const { projectId: workflowId, runRecord, answer } = run;
  const { conversationId, clientRequestId: requestId } = runRecord;
  const context = { workflowId, conversationId, requestId };
  return {
    ...run,
    runRecord: applyRuntimeEventsToRunRecord(runRecord, events, context),
    answer: answer && { ...answer, message: events.reduce(applyEventToAnswer, answer.message) },
  };
}
