// Asks one address as often as it answers, over several connections, and prints how many answers came.
import { connect } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';

const [address = '', ms = '1000', ...headers] = process.argv.slice(2);
const { hostname, port, pathname } = new URL(address);
const request = [`GET ${pathname} HTTP/1.1`, `host: ${hostname}`, ...headers, '', ''].join('\r\n');

let answers = 0;
const sockets = Array.from({ length: 32 }, () => {
  const socket = connect(Number(port), hostname, () => socket.write(request));
  socket.setNoDelay();
  socket.on('data', data => {
    if (!data.includes('HTTP/1.1 200')) throw new Error(String(data));
    answers += 1;
    socket.write(request);
  });
  return socket;
});
await pause(Number(ms));
console.log(answers);
for (const socket of sockets) socket.destroy();
