import { en } from "#/i18n/en";
import { loadString } from "./strings";

export interface Country {
  readonly code: string;
  readonly name: string;
}

const parse = (list: string): Country[] =>
  list
    .split(",")
    .map((item) => item.split(":"))
    .filter((pieces) => pieces.length === 2)
    .map(([code, name]) => ({ code, name }));

/** Every country with its name in the current language. */
export const loadCountries = (): Country[] => parse(loadString("country_list"));

const codes = new Set(parse(en.country_list).map((country) => country.code));

/** The name of the country's flag picture; nothing for what is no country's code. */
export const getCountryIconByShortName = (code: string): string | undefined =>
  codes.has(code) ? code.toLowerCase() : undefined;
