import { useMemo } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { mudancasDaEdicao } from '@/data/gravacao/mudancasDaEdicao'
import { useCollection } from '@/data/leituras/ganchos'
import type { Fatura } from '../tipos'
import type { AcompanhamentoDaCobranca } from './pausaDaCobranca'

export function useAcompanhamentos(): ReadonlyMap<string, AcompanhamentoDaCobranca> {
  const { data } = useCollection('faturas_cobranca')
  return useMemo(() => new Map(data.map(um => [um.faturaId, um])), [data])
}

export type Combinado = Pick<AcompanhamentoDaCobranca, 'pausada' | 'pausaAte' | 'promessaPara' | 'observacao'>

const paraGravar = ({ pausada = false, pausaAte, promessaPara, observacao = '' }: Combinado) => ({
  pausada,
  pausaAte: (pausada && pausaAte) || null,
  promessaPara: promessaPara || null,
  observacao: observacao.trim(),
})

/** O cliente promete a um, e outro pausa a cobrança: cada um grava só o que combinou. */
export function gravarAcompanhamento({ id, clienteId }: Fatura, visto: Combinado, agora: Combinado, por: string) {
  const [antes, depois] = [paraGravar(visto), paraGravar(agora)]
  const criar = { ...mudancasDaEdicao(antes, depois, antes), faturaId: id, clienteId }
  return gravarEdicao('faturas_cobranca', id, antes, depois, { criar, sempre: { por } })
}
