/** Far more than anything that a screen sends. */
const MOST_DEPTH = 50;

/** To read lists within each other, a million deep, takes a second, and everybody waits meanwhile. */
export const isTooDeep = (json: string) => {
  let [depth, isInText] = [0, false];
  for (let at = 0; at < json.length; at++) {
    const character = json[at];
    if (character === '"') isInText = !isInText;
    else if (isInText) at += character === '\\' ? 1 : 0;
    else if (character === ']' || character === '}') depth -= 1;
    else if ((character === '[' || character === '{') && ++depth > MOST_DEPTH) return true;
  }
  return false;
};
