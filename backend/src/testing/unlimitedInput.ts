import { z } from 'zod';

type JsonSchema = z.core.JSONSchema.BaseSchema;

/** Formats that end by themselves. */
const SHORT_FORMATS = new Set(['uuid', 'date']);

/** Where a schema takes texts, lists or records of any length. */
export const unlimitedInput = (schema: z.ZodType | undefined) =>
  schema ? unlimitedIn(z.toJSONSchema(schema, { io: 'input', unrepresentable: 'any' }), '') : [];

const unlimitedIn = (schema: JsonSchema, path: string): string[] => {
  const { type, enum: values, const: value, maxLength, maxItems, format = '' } = schema;
  if (values || value !== undefined) return [];
  const choices = [schema.anyOf, schema.oneOf, schema.allOf].flatMap(list => list ?? []);
  if (choices.length > 0) return [...new Set(choices.flatMap(choice => unlimitedIn(choice, path)))];
  switch (type) {
    case 'string':
      return maxLength === undefined && !SHORT_FORMATS.has(format) ? [path] : [];
    case 'array':
      return [
        ...(maxItems === undefined ? [path] : []),
        ...unlimitedIn((schema.items ?? {}) as JsonSchema, `${path}[]`),
      ];
    case 'object': {
      const { properties = {}, additionalProperties: others, propertyNames: names } = schema;
      return [
        ...Object.entries(properties).flatMap(([name, property]) =>
          unlimitedIn(property as JsonSchema, `${path}.${name}`),
        ),
        ...(others ? unlimitedIn(others as JsonSchema, `${path}.*`) : []),
        ...(names ? unlimitedIn(names as JsonSchema, `${path}.* (name)`) : []),
      ];
    }
    case undefined:
      return [path];
    default:
      return [];
  }
};
