import { z } from 'zod';
import type { RouteSchema } from '../http/app.ts';

type JsonSchema = z.core.JSONSchema.BaseSchema;

/** Input that a route's schema accepts, with `id` wherever it takes the id of a record. */
export const sampleInput = (schema: z.ZodType | undefined, id: string) =>
  schema && sample(z.toJSONSchema(schema, { io: 'input', unrepresentable: 'any' }), id);

/** The same, with this text in every field that takes it. */
export const sampleInputWith = (text: string, schema: z.ZodType | undefined, id: string) => {
  const fields = schema ? fieldsOf(z.toJSONSchema(schema, { io: 'input', unrepresentable: 'any' })) : [];
  return fields.reduce(
    (input, field) => {
      const changed = Object.assign({}, input, { [field]: text });
      return schema?.safeParse(changed).success ? changed : input;
    },
    sampleInput(schema, id),
  );
};

const fieldsOf = ({ properties = {}, anyOf = [], oneOf = [] }: JsonSchema): string[] => [
  ...Object.keys(properties),
  ...[...anyOf, ...oneOf].flatMap(fieldsOf),
];

export const takesAnId = ({ params, querystring, body }: RouteSchema) =>
  [params, querystring, body].some(schema =>
    JSON.stringify(sampleInput(schema, ID_MARK) ?? '').includes(ID_MARK),
  );

const ID_MARK = '00000000-0000-4000-8000-000000000000';

const sample = (schema: JsonSchema, id: string): unknown => {
  if (schema.format === 'uuid') return id;
  if (schema.examples?.length) return schema.examples[0];
  if (schema.const !== undefined) return schema.const;
  if (schema.enum) return schema.enum[0];
  const choices = schema.anyOf ?? schema.oneOf;
  if (choices) return sample(choices.find(choice => choice.type !== 'null') ?? {}, id);
  if (schema.allOf) return Object.assign({}, ...schema.allOf.map(part => sample(part, id)));
  switch (schema.type) {
    case 'object':
      return sampleObject(schema, id);
    case 'array':
      return [sample((schema.items ?? {}) as JsonSchema, id)];
    case 'integer':
    case 'number':
      return schema.minimum ?? 1;
    case 'boolean':
      return true;
    default:
      return sampleText(schema);
  }
};

/** What is required, and every optional id: they are what another firm's record could slip in through. */
const sampleObject = ({ properties = {}, required = [] }: JsonSchema, id: string) => {
  const values = Object.entries(properties).map(
    ([name, property]) => [name, sample(property as JsonSchema, id)] as const,
  );
  return Object.fromEntries(values.filter(([name, value]) => required.includes(name) || holds(value, id)));
};

const holds = (value: unknown, id: string) => JSON.stringify(value ?? null).includes(id);

const sampleText = ({ format, minLength = 0 }: JsonSchema) => {
  const day = '2027-04-01';
  if (format === 'email') return 'somebody@example.in';
  if (format === 'date') return day;
  if (format === 'date-time') return `${day}T00:00:00.000Z`;
  if (format === 'uri') return 'https://example.in/';
  return 'Sample text'.padEnd(minLength, '.');
};
