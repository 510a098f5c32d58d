/** What a visitor is expected to type. */
export enum ECharacterType {
  Alphanumeric = 'Alphanumeric',
  Alphabetic = 'Alphabetic',
  Numeric = 'Numeric',
  Email = 'Email',
}

/** The kind of entry field. */
export enum EInputType {
  Text = 'text',
  Number = 'number',
  Email = 'email',
}

export interface TextInputFormat {
  inputType: EInputType;
  wholeText: RegExp;
  /** One character as visitors count them, be it one unit of the text or two. */
  character: RegExp;
}

const domain = String.raw`[\w.\-&]+`;
/** Latin, Devanagari, Chinese, Cyrillic, Greek and German letters, and the signs that a mailbox may have. */
const name = String.raw`\u0900-\u097F\w.\-&\u4E00-\u9FFFЁёА-яα-ωΑ-ΩäöüÄÖÜß!#$%'*+/=?^\x60{|}~`;

/** By character type. */
export const textInputFormats: ReadonlyMap<string, TextInputFormat> = new Map([
  [
    ECharacterType.Alphanumeric,
    { inputType: EInputType.Text, wholeText: /^(.*)$/u, character: /^.$/u },
  ],
  [
    ECharacterType.Alphabetic,
    { inputType: EInputType.Text, wholeText: /^([^0-9]*)$/u, character: /^[^0-9]$/u },
  ],
  [
    ECharacterType.Numeric,
    { inputType: EInputType.Number, wholeText: /^([0-9.,]+)$/u, character: /^[0-9.,]$/u },
  ],
  [
    ECharacterType.Email,
    {
      inputType: EInputType.Email,
      wholeText: new RegExp(String.raw`^[${name}]+@${domain}\.${domain}$`, 'u'),
      character: new RegExp(`^[${name}@]$`, 'u'),
    },
  ],
]);
