import { pluralizar } from '@/data/texto/basico'
import type { RessalvaDaFolha } from '../folhaFechada'

export interface AchadoDoCheckup extends RessalvaDaFolha {
  /** O que impede não se aceita; a ressalva fica gravada no mês com o nome de quem fechou. */
  nivel: 'impede' | 'ressalva' | 'nota'
  /** De quem ou de quê se trata. */
  casos: readonly string[]
  /** Onde se corrige cada caso; ausente, no contrato da ficha. */
  corrigeEm?: 'espelho' | 'ausencias' | 'ferias' | 'beneficios'
}

/** Um achado que conta casos; nenhum, quando não há caso. */
export const achado = (
  nivel: AchadoDoCheckup['nivel'],
  chave: string,
  casos: readonly string[],
  singular: string,
  plural: string,
): AchadoDoCheckup[] =>
  casos.length
    ? [{ nivel, chave, casos, quantos: casos.length, texto: `${pluralizar(casos.length, singular, plural)}.` }]
    : []

const NOMES_NO_MOTIVO = 3

function comOsNomes({ texto, casos }: AchadoDoCheckup): string {
  if (!casos.length) return texto
  const resto = casos.length - NOMES_NO_MOTIVO
  return `${texto.slice(0, -1)} (${casos.slice(0, NOMES_NO_MOTIVO).join(', ')}${resto > 0 ? ` e mais ${resto}` : ''}).`
}

export function checkupDaFolha(achados: readonly AchadoDoCheckup[]) {
  const impedem = achados.filter(({ nivel }) => nivel === 'impede')
  return {
    achados,
    pode: !impedem.length,
    motivo: impedem.map(comOsNomes).join(' '),
    /** O mesmo, sem os nomes: "2 pessoas sem salário na ficha." */
    impede: impedem.map(({ texto }) => texto).join(' '),
    ressalvas: achados
      .filter(({ nivel }) => nivel === 'ressalva')
      .map(({ chave, texto, quantos }): RessalvaDaFolha => ({ chave, texto, quantos })),
  }
}
