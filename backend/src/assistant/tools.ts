import { z } from 'zod';
import { causeOf } from '../database/causeOf.ts';
import type { Member } from '../http/member.ts';
import { Refusal } from '../http/refusals.ts';

/** Something that the language model can ask for while it answers. */
export type Tool = {
  name: string;
  description: string;
  /** A JSON schema. */
  input: object;
  /** Never fails: a model that is told what went wrong can ask differently. */
  run: (member: Member, input: unknown) => { step: string; result: Promise<unknown> };
};

export const makeTool = <Schema extends z.ZodType>(tool: {
  name: string;
  description: string;
  input: Schema;
  /** What the person reads meanwhile. */
  step: (input: z.output<Schema>) => string;
  run: (member: Member, input: z.output<Schema>) => unknown;
}): Tool => ({
  name: tool.name,
  description: tool.description,
  input: z.toJSONSchema(tool.input),
  run: (member, given) => {
    const { data: input, error } = tool.input.safeParse(given);
    if (error) return { step: 'Trying again…', result: Promise.resolve({ error: z.prettifyError(error) }) };
    return { step: tool.step(input), result: runSafely(() => tool.run(member, input)) };
  },
});

const runSafely = async (run: () => unknown) => {
  try {
    return await run();
  } catch (error) {
    if (error instanceof Refusal) return { error: error.message };
    console.error('A tool of the assistant failed:', causeOf(error));
    return { error: 'This could not be looked up right now.' };
  }
};
