const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

class Html {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
}

/** Markup with every inserted value escaped, except for other pieces of `html`. */
export const html = (parts: TemplateStringsArray, ...values: (string | number | Html)[]) =>
  new Html(
    parts
      .map((part, index) => {
        const value = values[index] ?? '';
        return (
          part +
          (value instanceof Html ? value.text : String(value).replaceAll(/[&<>"']/g, c => ENTITIES[c] ?? c))
        );
      })
      .join(''),
  );

export type { Html };
