import { useMemo } from 'react'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { type FiltrosDasPessoas, filtrarPessoas, type PessoaParaConversa } from './pessoasParaConversa'

/** As pessoas de um filtro, da que melhor serve à busca à que menos serve. */
export function usePessoasFiltradas(
  pessoas: readonly PessoaParaConversa[],
  { busca, quem, posto, cliente, empresa, funcao, situacao }: FiltrosDasPessoas & { busca: string },
): PessoaParaConversa[] {
  const filtradas = useMemo(
    () => filtrarPessoas(pessoas, { quem, posto, cliente, empresa, funcao, situacao }),
    [pessoas, quem, posto, cliente, empresa, funcao, situacao],
  )
  return useMemo(
    () => buscarEOrdenar(filtradas, busca, ({ nome }) => nome, { extraDe: ({ funcoes }) => funcoes[0] }),
    [filtradas, busca],
  )
}
