import { EventEmitter } from 'node:events';

export class Notification extends EventEmitter {
  static isSupported = () => false;
  show() {}
}
