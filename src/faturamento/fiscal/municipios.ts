/*
 * Finds a municipality in the settings by IBGE code or by name, and works out its ISS rate for a
 * service item. Both sides of a comparison are normalized first, so accents, case or a leading
 * zero don't prevent a match; a lookup that fails gives null.
 */
import { paraComparar } from '@/data/texto/basico'
import type { MunicipioFiscal, ServicosFiscais } from './tipos'

export const codigoIbge = (valor: unknown): string | null => (/^\d{7}$/.test(String(valor)) ? String(valor) : null)

export const municipioPorIbge = (config: ServicosFiscais | null, ibge: unknown): MunicipioFiscal | null =>
  config?.municipios?.find(municipio => municipio.ibge === codigoIbge(ibge)) ?? null

/** Sem a UF, só responde quando há um único município com aquele nome. */
export function municipioPorNome(
  config: ServicosFiscais | null,
  cidade: string | null | undefined,
  uf?: string | null,
): MunicipioFiscal | null {
  const nome = paraComparar(cidade)
  const estado = uf?.trim().toUpperCase()
  const achados =
    config?.municipios?.filter(um => nome && (!estado || um.uf === estado) && paraComparar(um.nome) === nome) ?? []
  // With a UF the first match is enough; without it, two namesakes give null rather than a guess.
  return estado || achados.length === 1 ? (achados[0] ?? null) : null
}

/** "07.10" é "7.10" e "11.02.01" é "11.02"; nulo quando não é um item da LC 116. */
export const lerItemDaLc116 = (texto: string | null | undefined): string | null =>
  /^0*(\d{1,2}\.\d{2})/.exec(texto?.trim() ?? '')?.[1] ?? null

export function issDoItem(municipio: MunicipioFiscal, item: string | null | undefined): number | null {
  const lido = lerItemDaLc116(item)
  const doItem = Object.entries(municipio.issPorItem ?? {}).find(([um]) => lido && lerItemDaLc116(um) === lido)
  // An item's rate of 0 wins over the default, because only null or undefined falls through.
  return doItem?.[1] ?? municipio.issPct ?? null
}

export const municipioComUf = ({ nome, uf }: MunicipioFiscal): string => `${nome}/${uf}`
