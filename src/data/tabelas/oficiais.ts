/*
 * Builds both lists once, on first import, in the `codigo` and `texto` shape that
 * `useItensDaTabela` returns.
 */
import { getBanks } from '@brazilian-utils/brazilian-utils/get-banks'
import { getMunicipalities } from '@brazilian-utils/brazilian-utils/get-municipalities'

export const municipios = getMunicipalities().map(({ code, name, stateCode }) => ({
  codigo: code,
  texto: `${name} — ${stateCode}`,
}))

export const bancos = getBanks().map(({ code, name }) => ({ codigo: code, texto: `${code} — ${name}` }))
