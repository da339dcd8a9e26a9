import { agruparPor } from '@/data/empresa/agruparPor'
import type { PessoaNoRecibo } from '../recibo/inss'
import { nomesAVista } from './nomesAVista'

/** O que falta conferir de cada pessoa antes de a pagar; o mesmo aviso de muitas é dito uma vez. */
export function avisosDoRecibo(
  pessoas: readonly Pick<PessoaNoRecibo, 'presencaIds' | 'avisos'>[],
  nomes: ReadonlyMap<string, string>,
): string[] {
  const ditos = pessoas.flatMap(({ presencaIds, avisos }) =>
    avisos.map(texto => ({ texto, nome: nomes.get(presencaIds[0] ?? '') ?? 'Sem nome' })),
  )
  return [...agruparPor(ditos, ({ texto }) => texto)].map(([texto, juntos]) => {
    return `${nomesAVista(juntos.map(({ nome }) => nome))}: ${texto}`
  })
}
