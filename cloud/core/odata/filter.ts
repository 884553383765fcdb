/*
 * Turns the text of an OData filter into a tree of expressions, or throws a `QueryError` that says
 * where reading failed. `tokensOf` first cuts the text into tokens. The functions inside
 * `parseFilter` then read them by recursive descent, from `either` for `or` through `both` and
 * `comparison` down to a single `value`, and share the position `at`, the nesting `depth` and the
 * known `variables`. Names of fields are not checked here, but `namesIn` collects them from a
 * finished tree.
 */
import { QueryError } from './query-error';
import { type Comparison, COMPARISONS, type FunctionName, FUNCTIONS } from './values';

/**
 * `customer/name` has from '' and the names customer and name. Inside `panels/any(p:p/id eq 11)`,
 * `p/id` has from 'p' and the name id.
 */
interface Path {
  readonly is: 'path';
  /** The variable of an `any` with which the path begins. '' for the tested record itself. */
  readonly from: string;
  readonly names: readonly string[];
}

/** A filter as a tree. */
export type Expression =
  | Path
  | { readonly is: 'literal'; readonly value: string | number | boolean | Date | null }
  | { readonly is: 'not'; readonly what: Expression }
  | { readonly is: 'and' | 'or' | Comparison; readonly left: Expression; readonly right: Expression }
  | { readonly is: 'any'; readonly list: Path; readonly variable: string; readonly test: Expression }
  | { readonly is: 'call'; readonly name: FunctionName; readonly given: readonly Expression[] };

/** A text can have the name of an enumeration before it: `Colors.shade'DARK'`. */
const TOKEN =
  /\s*(?:(?<text>(?:\w+\.[\w.]+)?'(?:[^']|'')*')|(?<time>\d{4}-\d\d-\d\d(?:T[\d:.]+(?:Z|[+-]\d\d:\d\d))?)|(?<number>-?\d+(?:\.\d+)?)|(?<name>[a-z_]\w*)|(?<mark>[(),:/]))/iy;

interface Token {
  readonly kind: string;
  readonly text: string;
}

function tokensOf(text: string): Token[] {
  const tokens: Token[] = [];
  const source = text.trimEnd();
  // The pattern is sticky and shared, so it still points to the end of the last filter that was
  // read completely.
  TOKEN.lastIndex = 0;
  for (let at = 0; at < source.length; at = TOKEN.lastIndex) {
    const groups = TOKEN.exec(source)?.groups;
    if (!groups) throw new QueryError(`The filter can't be read from here: ${source.slice(at)}`);
    // The groups are alternatives, so one of them has matched, and its name becomes the token's
    // kind.
    const [kind, found] = Object.entries(groups).find(([, part]) => part !== undefined)!;
    tokens.push({ kind, text: found });
  }
  return tokens;
}

/**
 * Looks at own properties, so that a word like `constructor` is not taken for an operator or a
 * function.
 */
const isKeyOf = <Table extends object>(table: Table, text: string): text is Extract<keyof Table, string> =>
  Object.hasOwn(table, text);

const LONGEST_FILTER = 20_000;
/** The deepest nesting of brackets allowed. */
const DEEPEST = 50;

/** The kind of record that a relation leads to. Lists have the same name with an "s" at the end. */
export const kindOf = (relation: string): string => relation.replace(/s$/, '');

/** All fields and relations that a filter uses. */
export function namesIn(expression: Expression): readonly string[] {
  switch (expression.is) {
    case 'literal':
      return [];
    case 'path':
      return expression.names;
    case 'not':
      return namesIn(expression.what);
    case 'any':
      // The names inside the test are listed without the path to them: `panels/any(p:p/id eq 11)`
      // gives panels and id.
      return [...expression.list.names, ...namesIn(expression.test)];
    case 'call':
      return expression.given.flatMap(namesIn);
    default:
      return [...namesIn(expression.left), ...namesIn(expression.right)];
  }
}

/** Parses a filter. `now` is the current time, for "now(-7)", which means seven days ago. */
export function parseFilter(text: string, now: number): Expression {
  if (text.length > LONGEST_FILTER) throw new QueryError('The filter is too long.');
  const tokens = tokensOf(text);
  /** The variables known at this point, each with the kinds of records that lead to it. */
  const variables = new Map<string, readonly string[]>([['', []]]);
  let at = 0;
  let depth = 0;

  const nextIs = (word: string) => tokens[at]?.text === word;
  // Steps over the word only if it is next. Otherwise `at` stays, and the caller can try something
  // else.
  const take = (word: string) => nextIs(word) && Boolean(++at);
  const unexpected = (wanted: string) =>
    new QueryError(
      `The filter has ${tokens[at] ? `"${tokens[at].text}"` : 'its end'} where ${wanted} belongs: ${text}`,
    );
  function expect(mark: string): void {
    if (!take(mark)) throw unexpected(`"${mark}"`);
  }
  function takeKind(kind: string, wanted: string): string {
    if (tokens[at]?.kind !== kind) throw unexpected(wanted);
    return tokens[at++].text;
  }

  // `or` binds weaker than `and`, because its sides are read by `both`: `a or b and c` becomes `a
  // or (b and c)`.
  function either(): Expression {
    let left = both();
    while (take('or')) left = { is: 'or', left, right: both() };
    return left;
  }
  function both(): Expression {
    let left = comparison();
    while (take('and')) left = { is: 'and', left, right: comparison() };
    return left;
  }
  function comparison(): Expression {
    const left = operand();
    const is = tokens[at]?.text ?? '';
    // An operand may stand without an operator, like `contains(name,'x')` or a whole filter in
    // brackets.
    if (!isKeyOf(COMPARISONS, is)) return left;
    at++;
    return { is, left, right: operand() };
  }
  function operand(): Expression {
    // Brackets, `not`, arguments and the tests of `any` all come back through here, so this limit
    // also bounds the recursion of the parser.
    if (++depth > DEEPEST) throw new QueryError('The filter is nested too deeply.');
    const found = value();
    depth--;
    return found;
  }
  function value(): Expression {
    // `not` takes just the next operand: `not id eq 1` is read as `(not id) eq 1`, so a comparison
    // to be negated needs brackets.
    if (take('not')) return { is: 'not', what: operand() };
    if (take('(')) {
      const inner = either();
      expect(')');
      return inner;
    }
    const token = tokens[at];
    switch (token?.kind) {
      case 'text':
        at++;
        // Cuts off what precedes the first quote, so an enumeration's name is dropped, and
        // undoubles the quotes within: `'O''Neil'` gives O'Neil.
        return { is: 'literal', value: token.text.slice(token.text.indexOf("'") + 1, -1).replaceAll("''", "'") };
      case 'number':
        at++;
        return { is: 'literal', value: Number(token.text) };
      case 'time':
        at++;
        return { is: 'literal', value: time(token.text) };
      case 'name':
        return named();
      default:
        throw unexpected('a value');
    }
  }
  function time(written: string): Date {
    const moment = new Date(written);
    if (Number.isNaN(moment.getTime())) throw new QueryError(`There is no such time: ${written}`);
    return moment;
  }
  function named(): Expression {
    const name = takeKind('name', 'a name');
    if (name === 'null') return { is: 'literal', value: null };
    if (name === 'true' || name === 'false') return { is: 'literal', value: name === 'true' };
    return take('(') ? call(name) : path(name);
  }
  function call(name: string): Expression {
    if (name === 'now') {
      // The result is fixed while parsing, so all records are compared with the same moment.
      const days = nextIs(')') ? 0 : Number(takeKind('number', 'a number of days'));
      expect(')');
      return { is: 'literal', value: new Date(now + days * 24 * 60 * 60 * 1000) };
    }
    if (!isKeyOf(FUNCTIONS, name)) throw new QueryError(`The filter calls "${name}", which is not known here.`);
    const given = [either()];
    while (take(',')) given.push(either());
    expect(')');
    if (given.length !== FUNCTIONS[name].length)
      throw new QueryError(`"${name}" takes ${FUNCTIONS[name].length} values: ${text}`);
    return { is: 'call', name, given };
  }
  function path(first: string): Expression {
    // A variable's name moves to `from` and is no part of `names`. It hides a field of the tested
    // record that has the same name.
    const isVariable = variables.has(first);
    const names = isVariable ? [] : [first];
    const found: Path = { is: 'path', from: isVariable ? first : '', names };
    while (take('/')) {
      const name = takeKind('name', 'a name');
      // `any` without a bracket after it is an ordinary field. With one, it ends the path.
      if (name === 'any' && take('(')) return any(found);
      names.push(name);
    }
    return found;
  }
  function any(list: Path): Expression {
    const variable = takeKind('name', 'a variable');
    expect(':');
    // Collects the kinds of records from the tested one to this list.
    // `customers/any(c:c/panels/any(p:p/customers/any(…)))` would give customer, panel, customer,
    // and the repeated kind is refused.
    const way = [...variables.get(list.from)!, ...list.names.map(kindOf)];
    if (new Set(way).size < way.length) throw new QueryError('The filter goes in a circle.');
    if (variables.has(variable)) throw new QueryError(`The filter has two variables "${variable}".`);
    variables.set(variable, way);
    const test = either();
    // The variable is known only within its own brackets, so a later `any` beside this one may use
    // its name again.
    variables.delete(variable);
    expect(')');
    return { is: 'any', list, variable, test };
  }

  const whole = either();
  // Without this check, `id eq 1)` would pass as `id eq 1`, with the rest ignored.
  if (at < tokens.length) throw unexpected('its end');
  return whole;
}
