import type { Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';

type TaskFiles = {
  /** Refuses whoever does not see the task. */
  see: (tx: Tx, member: Member, taskId: string) => Promise<unknown>;
  /** Refuses whoever may not add to it. */
  expect: (tx: Tx, member: Member, taskId: string) => Promise<unknown>;
  add: (
    tx: Tx,
    member: Member,
    taskId: string,
    file: { assetKey: string; fileName: string; fileSize: number },
  ) => Promise<unknown>;
};

let rules: TaskFiles | undefined;

/** A task's file is seen and added by the rules of tasks, which bring them along. */
export const holdTaskFiles = (given: TaskFiles) => {
  rules = given;
};

export const taskFiles = () => {
  if (!rules) throw new Error('Nobody holds the files of tasks');
  return rules;
};
