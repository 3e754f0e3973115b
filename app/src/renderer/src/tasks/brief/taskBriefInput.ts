import type { Client, ClientCredential } from '@morvela/contract/clients';
import type { TaskComment, TaskDetail, TriageTask } from '../taskRecords.ts';
import type { TaskPlaybook } from '../playbooks/taskPlaybook.ts';

type BriefComment = Pick<TaskComment, 'author' | 'time' | 'text'>;

/** What the task page knows. */
export type TaskBriefRequest = {
  detail: TaskDetail;
  assigneeName: string;
  creatorName?: string;
  timeline: { text: string; time: string }[];
  comments: BriefComment[];
  /** On the thread that is shared with the client. */
  clientComments?: BriefComment[];
  reviewer?: { name: string; role: string };
};

/** All that the brief is written from. What could not be looked up is absent. */
export type TaskBriefInput = TaskBriefRequest & {
  client?: Pick<
    Client,
    'name' | 'gstin' | 'pan' | 'type' | 'city' | 'state' | 'email' | 'phone' | 'contactPerson'
  >;
  credentials?: Pick<ClientCredential, 'portalType' | 'username' | 'isActive'>[];
  /** Whether the person may see the client's portal logins. */
  credentialsVisible: boolean;
  relatedTasks?: (Pick<TriageTask, 'title' | 'due'> & { ref: string; status: string })[];
  notices?: BriefNotice[];
  /** False when the notices could not be looked up. */
  noticesChecked?: boolean;
  source?: BriefSource;
  /** By the attachment's id. */
  attachmentExcerpts: ReadonlyMap<string, string>;
  /** False when no attachment could be read; absent when there was none to read. */
  attachmentsRead?: boolean;
  playbook?: TaskPlaybook;
};

export type BriefNotice = {
  portalType: string;
  ref: string;
  noticeType?: string;
  subject?: string;
  authority?: string;
  proceeding?: string;
  period?: string;
  issuedOn?: string;
  responseDueOn?: string;
  /** Negative when the response is overdue. */
  daysToRespond?: number;
  portalStatus?: string;
  documentUrl?: string;
};

/** What the task was made from, line by line. */
export type BriefSource = { kind: string; lines: string[]; unavailableReason?: string };

export type TaskBrief = { prompt: string; followUps: string[] };
