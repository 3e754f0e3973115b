import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer, json } from 'node:stream/consumers';
import { onTestFinished } from 'vitest';
import { settings } from '../settings.ts';
import { endEarlierJobs } from './endEarlierJobs.ts';
import { testBackend } from './testBackend.ts';

export const LANGUAGE_MODEL_KEY = 'key-of-the-firm';

type Request = {
  messages: { role: string; content: string }[];
  tools?: { function: { name: string } }[];
  stream?: boolean;
  /** A recording to write down, with the name of the model. */
  form?: FormData;
  isGivenUp: boolean;
};
export type Delta = { content?: string; refusal?: string; tool_calls?: object[] };

/** Pieces with the reason why there are no more; without one when the model breaks off. Silence never ends. */
export type EndingAnswer = { pieces: Delta[]; ending: 'stop' | 'length' | 'silence' | null };

/** What is no answer to a question: a transcript, or a key for live ones. */
export type OtherAnswer = { body: object };

/**
 * Speaks the protocol of language models, for this test. Each request gets the next answer: pieces of it, a status that
 * refuses, or silence.
 */
export const aLanguageModel = async (
  ...answers: (Delta[] | EndingAnswer | OtherAnswer | number | 'silence')[]
) => {
  const requests: Request[] = [];
  const reply = async (request: IncomingMessage, response: ServerResponse) => {
    const received = { ...(await readRequest(request)), isGivenUp: false };
    requests.push(received);
    response.on('close', () => (received.isGivenUp = !response.writableEnded));
    const isKnown = request.headers.authorization === `Bearer ${LANGUAGE_MODEL_KEY}`;
    const answer = isKnown ? answers.shift() : 401;
    if (answer === 'silence') return;
    if (typeof answer !== 'object') {
      response.writeHead(answer ?? 500, { 'content-type': 'application/json' });
      response.end(JSON.stringify({ error: { message: `Wrong key ${LANGUAGE_MODEL_KEY}` } }));
      return;
    }
    if ('body' in answer) {
      response.writeHead(200, { 'content-type': 'application/json' });
      response.end(JSON.stringify(answer.body));
      return;
    }
    const { pieces, ending } = Array.isArray(answer) ? { pieces: answer, ending: 'stop' } : answer;
    if (!received.stream) {
      response.writeHead(200, { 'content-type': 'application/json' });
      response.end(JSON.stringify({ choices: [{ message: pieces[0] }] }));
      return;
    }
    response.writeHead(200, { 'content-type': 'text/event-stream' });
    const write = (delta: Delta, finish_reason: string | null = null) =>
      response.write(`data: ${JSON.stringify({ choices: [{ index: 0, delta, finish_reason }] })}\n\n`);
    for (const delta of pieces) write(delta);
    if (ending === 'silence') return;
    if (ending) write({}, ending);
    response.end('data: [DONE]\n\n');
  };
  const server = createServer((request, response) => void reply(request, response));
  await once(server.listen(0, '127.0.0.1'), 'listening');
  await testBackend();
  // Some of them ask it, too, and would take an answer.
  await endEarlierJobs();
  const usual = settings.languageModel;
  onTestFinished(() => {
    settings.languageModel = usual;
    server.closeAllConnections();
    server.close();
  });
  const { port } = server.address() as AddressInfo;
  settings.languageModel = {
    key: LANGUAGE_MODEL_KEY,
    name: 'some-model',
    url: `http://127.0.0.1:${port}/v1`,
    speech: 'some-ears',
    liveSpeech: 'some-quick-ears',
  };
  return requests;
};

const readRequest = async (request: IncomingMessage): Promise<Omit<Request, 'isGivenUp'>> => {
  const type = request.headers['content-type'] ?? '';
  if (type.startsWith('application/json')) return (await json(request)) as Request;
  const headers = { 'content-type': type };
  return { messages: [], form: await new Response(await buffer(request), { headers }).formData() };
};
