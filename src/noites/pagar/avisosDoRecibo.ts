import { agruparPor } from '@/data/empresa/agruparPor'
import { emLista } from '@/data/texto/basico'
import type { PessoaNoRecibo } from '@/eventos/recibo/inss'

const NOMES_A_VISTA = 8

/** O que falta conferir de cada pessoa antes de a pagar; o mesmo aviso de muitas é dito uma vez. */
export function avisosDoRecibo(
  pessoas: readonly Pick<PessoaNoRecibo, 'presencaIds' | 'avisos'>[],
  nomes: ReadonlyMap<string, string>,
): string[] {
  const ditos = pessoas.flatMap(({ presencaIds, avisos }) =>
    avisos.map(texto => ({ texto, nome: nomes.get(presencaIds[0] ?? '') ?? 'Sem nome' })),
  )
  return [...agruparPor(ditos, ({ texto }) => texto)].map(([texto, juntos]) => {
    const deQuem = [...new Set(juntos.map(({ nome }) => nome))]
    const resto = deQuem.length - NOMES_A_VISTA
    const vistos = deQuem.slice(0, NOMES_A_VISTA)
    return `${emLista(resto > 0 ? [...vistos, `mais ${resto}`] : vistos)}: ${texto}`
  })
}
