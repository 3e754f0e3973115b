import type { Client } from '@morvela/contract/clients';
import { askBack, rememberForLater, type Said, searchClients, searchPeople } from './said.ts';
import { inWords, plain } from './wording.ts';

/** Words of questions that name nobody. What is left of a question may be a name. */
const KNOWN_WORDS = new Set(
  `a about address all am an and any anything are as asap ask assigned at be been before by call can case check client
  clients company contact could critical day days deadline deadlines details did do does done draft due e-mail email
  every everything far filed filing filings files find for from get give go good got has have he hello help her hi high him his how i important
  if in information is it its kind know labour late later latest list login logins look low mail many may me medium mobile month now
  more most much must my need needs next no not notice notices number of often okay on one open or our out overdue overview password
  pending people phone please portal priority progress ready recent reply replies review role see send she should show since so soon
  started status summary task tasks tell than thank thanks that the their them there these they this those time to today
  tomorrow update urgent us want was we week were what when where which who whose why will with work workload would year yes yet you
  your private limited pvt ltd llp company gst tds itr mca roc esi pf epf income tax return returns payment`.split(
    /\s+/,
  ),
);

/** Joined by what stands within a name; a run of such signs takes no longer than letters. */
const WORD = /[\p{L}\p{N}&]+(?:[.'’-][\p{L}\p{N}&]+)*/gu;

const nameWords = (question: string) =>
  (question.match(WORD) ?? [])
    .map(word => word.replace(/['’]s$/, ''))
    .filter(word => word.length > 1 && !KNOWN_WORDS.has(word.toLowerCase()) && !/^[A-Z]+-?\d/.test(word));

/** What may be the name of somebody whom the firm's data doesn't know. */
export const unknownName = ({ question }: Said) => plain(nameWords(question).join(' '));

const isNamed = (question: string, name = '') => question.toLowerCase().includes(name.toLowerCase());

/** The client that a question is about; the person decides when it could be several. */
export const findClient = (said: Said): Client | undefined => {
  const client = searchClient(said);
  if (client) rememberForLater(said, `You asked about ${client.name} on ${inWords(said.today)}.`, client.id);
  return client;
};

const searchClient = (said: Said) => {
  const { question } = said;
  const words = nameWords(question);
  if (words.length === 0)
    return /\b(this|that|the same|the) client\b/i.test(question) ? latestClient(said) : undefined;
  const longestFirst = words.toSorted((one, other) => other.length - one.length);
  for (const search of new Set([words.join(' '), ...longestFirst.slice(0, 3)])) {
    const { data, meta } = searchClients(said, search);
    if (data.length > 0) return chooseClient(question, search, data, meta.total);
  }
  return undefined;
};

const chooseClient = (question: string, search: string, found: Client[], total: number) => {
  const byLength = found.toSorted((one, other) => (other.name ?? '').length - (one.name ?? '').length);
  const named = byLength.find(({ name }) => isNamed(question, name));
  if (named || found.length === 1) return named ?? found[0];
  const more = total > found.length ? ' These are the first of them.' : '';
  return askBack(
    `${total} clients fit “${search}”.${more} Which one do you mean?`,
    found.map(({ name }) => askedOf(question, search, name)),
  );
};

/** The same question again, with the whole name in it. */
const askedOf = (question: string, search: string, name: string) => {
  const at = question.toLowerCase().indexOf(search.toLowerCase());
  return at < 0 ? name : question.slice(0, at) + name + question.slice(at + search.length);
};

/** Who was spoken of last, in this chat or an earlier one. */
const latestClient = (said: Said) => {
  const name = said.memory.clients[0]?.name;
  return name ? searchClients(said, name).data[0] : undefined;
};

/** The colleague that a question names, if it names one. */
export const findColleague = (said: Said) => {
  const words = nameWords(said.question).join(' ');
  const { data } = words ? searchPeople(said, words) : { data: [] };
  return data.length === 1 ? data[0] : undefined;
};
