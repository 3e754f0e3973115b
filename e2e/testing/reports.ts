import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { gunzipSync, inflateSync } from 'node:zlib';

const RECORDING = '{"type":"replay_recording"';

/** Each part of a recording follows two lines about it, and is packed. */
const unpackRecording = (report: Buffer) => {
  const start = report.indexOf(RECORDING);
  if (start < 0) return report.toString();
  const packed = report.indexOf('\n', report.indexOf('\n', start) + 1) + 1;
  return report.toString('utf8', 0, packed) + inflateSync(report.subarray(packed)).toString();
};

/** Stands where the application sends its error reports, and keeps their whole text. */
export const collectReports = async () => {
  const reports: string[] = [];
  const keep = async (request: IncomingMessage, response: ServerResponse) => {
    const body = await buffer(request);
    reports.push(unpackRecording(request.headers['content-encoding'] === 'gzip' ? gunzipSync(body) : body));
    response.end('{}');
  };
  const server = createServer((...exchange) => void keep(...exchange));
  const { port } = new URL(process.env.MORVELA_SENTRY_DSN!);
  await new Promise<void>(resolve => server.listen(Number(port), '127.0.0.1', resolve));
  return { text: () => reports.join('\n'), close: () => server.close().closeAllConnections() };
};
