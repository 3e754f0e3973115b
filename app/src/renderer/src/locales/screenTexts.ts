import { addTexts } from './catalogue.ts';
import { enHrms } from './enHrms.ts';
import { enInbox } from './enInbox.ts';
import { enTaskTriage } from './enTaskTriage.ts';
import { enWidgets } from './enWidgets.ts';

addTexts({ taskTriage: enTaskTriage, widgets: enWidgets, inbox: enInbox, hrms: enHrms });
