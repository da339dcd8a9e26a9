import { useMemo } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { mudancasDaEdicao } from '@/data/gravacao/mudancasDaEdicao'
import { useCollection } from '@/data/leituras/ganchos'
import type { Fatura } from '../tipos'
import type { AcompanhamentoDaCobranca } from './pausaDaCobranca'

/** Enquanto não se leem, quem prometeu pagar passaria por quem se tem de cobrar. */
export function useAcompanhamentos() {
  const { data, ...leitura } = useCollection('faturas_cobranca')
  const combinados = useMemo(
    (): ReadonlyMap<string, AcompanhamentoDaCobranca> => new Map(data.map(um => [um.faturaId, um])),
    [data],
  )
  return { combinados, ...leitura }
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
