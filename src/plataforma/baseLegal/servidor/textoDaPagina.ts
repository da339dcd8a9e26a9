import { createHash } from 'node:crypto'
import { resolverEntidades } from '@/data/texto/entidades'

const FIM_DE_LINHA = /<(?:br|\/(?:p|div|tr|li|h[1-6]|table|section|article))\b[^>]*>/gi

/** As linhas que se leem na página; as células de uma tabela ficam na linha delas. */
export const linhasDaPagina = (html: string): string[] =>
  resolverEntidades(
    html
      .replace(/<(script|style)\b[\s\S]*?<\/\1\s*>/gi, ' ')
      .replace(/<!--[\s\S]*?-->/g, ' ')
      .replace(/\s+/g, ' ')
      .replace(FIM_DE_LINHA, '\n')
      .replace(/<[^>]*>/g, ' '),
  )
    .split('\n')
    .map(linha => linha.replace(/\s+/g, ' ').trim())
    .filter(Boolean)

const marcaDa = (linha: string) => createHash('sha256').update(linha).digest('base64url').slice(0, 8)

/** O que basta guardar de uma página para saber depois que linhas dela são novas. */
export const marcasDasLinhas = (linhas: readonly string[]): string => [...new Set(linhas.map(marcaDa))].join('')

const VIZINHAS = 2

/** As linhas que a página não tinha, com as vizinhas: é por elas que se sabe de que artigo são. */
export function trechosNovos(linhas: readonly string[], marcas: string): string {
  const antigas = new Set(marcas.match(/.{8}/g))
  const novas = linhas.flatMap((linha, i) => (antigas.has(marcaDa(linha)) ? [] : i))
  const aLer = new Set(novas.flatMap(i => Array.from({ length: 2 * VIZINHAS + 1 }, (_, n) => i - VIZINHAS + n)))
  return linhas.filter((_, i) => aLer.has(i)).join('\n')
}
