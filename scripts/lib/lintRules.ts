import { analyse } from 'scslre';

type RegExpLiteral = { regex?: { pattern: string; flags: string } };
type Context = { report: (problem: { node: RegExpLiteral; message: string }) => void };

/** Rules of our own for the linter. */
export default {
  meta: { name: 'morvela' },
  rules: {
    'no-backtracking': {
      create: (context: Context) => ({
        Literal: (node: RegExpLiteral) => {
          if (!node.regex) return;
          const { pattern: source, flags } = node.regex;
          if (analyse({ source, flags }).reports.length === 0) return;
          const message =
            'This expression reads some texts again and again: one long text would hold up everybody. Let each character fit one place only, and let nothing but the first of a run begin a match.';
          context.report({ node, message });
        },
      }),
    },
  },
};
