/*
 * Carries a batch from the opened preview to its result. Opening stores the chosen items, from
 * which the plan is derived; releases and new due dates feed back into that plan. Issuing reports
 * its progress, optionally groups the new invoices, publishes the result and then clears the
 * batch. The result stays until it is explicitly forgotten.
 */
import { useMemo, useState } from 'react'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { juntarFaturas } from '../../cobrar/agrupada/acoes'
import { emitirLote, type ResultadoDaLinha } from '../../emitir/emitirLote'
import { emissaoDeuCerto } from '../../emitir/resultadoDaEmissao'
import type { ItemAFaturar } from '../../emitir/tipos'
import type { LeituraDoAFaturar } from '../../emitir/useAFaturar'
import type { LiberacaoDaTriagem } from '../../tipos'
import { planoDeEmissao } from '../planoDeEmissao'
import type { Vencimentos } from './VencimentosPassados'

type Juntadas = Awaited<ReturnType<typeof juntarFaturas>>

export interface FimDoLote {
  resultados: ResultadoDaLinha[]
  /**
   * Null when grouping was not requested or there were fewer than two invoices to group.
   */
  juntadas: Juntadas | null
}

/** Falhar ao juntar não desfaz a emissão: as faturas só ficam separadas. */
async function juntarAsEmitidas(resultados: readonly ResultadoDaLinha[]): Promise<Juntadas | null> {
  // Keeps the successful results that carry an invoice id; the empty array drops the others.
  const faturaIds = resultados.filter(emissaoDeuCerto).flatMap(({ faturaId }) => faturaId || [])
  if (faturaIds.length < 2) return null
  // A rejected call is turned into the normal result shape, so issuing can go on to publish its
  // results. With three invoices it gives one failure naming all three and a count of 3 left
  // separate.
  return juntarFaturas(faturaIds).catch(erro => ({
    criadas: [],
    falhas: [{ faturaIds, motivo: mensagemDeErroDaFatura(erro, 'juntar as faturas') }],
    ficamSeparadas: faturaIds.length,
  }))
}

/** As linhas são as de quando a prévia abriu: emitidas, somem da leitura, e o lote ainda tem de falar delas. */
export function useLote(leitura: LeituraDoAFaturar, aoTerminar: () => void) {
  const { contratos, encerramentos, medicoes, faturas, controles, resultado, comVencimentos } = leitura
  const { auditoria, fechamento } = controles
  // Null means the preview is closed. Closing clears just this state, so releases and dates given
  // earlier are still there if the preview is opened again.
  const [itens, setItens] = useState<readonly ItemAFaturar[] | null>(null)
  const [liberadas, setLiberadas] = useState<ReadonlyMap<string, LiberacaoDaTriagem>>(new Map())
  const [vencimentos, mudarVencimentos] = useState<Vencimentos>(new Map())
  const [andamento, setAndamento] = useState<{ feitos: number; total: number } | null>(null)
  const [fim, setFim] = useState<FimDoLote | null>(null)

  const previa = useMemo(() => {
    if (!itens) return null
    // Each stored item is replaced by its current reading with the same key, and the stored copy
    // serves for those that have left the reading.
    const deAgora = new Map(resultado.itens.map(item => [item.chave, item]))
    const { fechadoAte } = fechamento
    const contexto = { contratos, encerramentos, medicoes, faturas, auditoria, fechadoAte, liberadas }
    const lidos = itens.map(item => deAgora.get(item.chave) ?? item)
    // The chosen due dates are applied before planning, so the plan judges each item by the date
    // it would be issued with.
    return planoDeEmissao(comVencimentos(lidos, vencimentos), contexto)
  }, [
    itens,
    resultado,
    contratos,
    encerramentos,
    medicoes,
    faturas,
    auditoria,
    fechamento,
    liberadas,
    comVencimentos,
    vencimentos,
  ])

  async function emitir(juntar: boolean) {
    // Does nothing without a plan or while a batch is running, so a second click cannot issue the
    // same lines again.
    if (!previa || andamento) return
    setAndamento({ feitos: 0, total: previa.emitiveis })
    try {
      const aoAvancar = (feitos: number, total: number) => setAndamento({ feitos, total })
      const resultados = await emitirLote({ previa, liberadas, vencimentos, controles, aoAvancar })
      // The result is set once the grouping has finished, so invoices and grouping appear
      // together.
      setFim({ resultados, juntadas: juntar ? await juntarAsEmitidas(resultados) : null })
      // Reached only if issuing did not throw. After an exception the preview stays open with its
      // releases and dates, and just the progress is cleared.
      setItens(null)
      setLiberadas(new Map())
      mudarVencimentos(new Map())
      aoTerminar()
    } finally {
      setAndamento(null)
    }
  }

  return {
    previa,
    vencimentos,
    mudarVencimentos,
    andamento,
    fim,
    emitir,
    abrir: setItens,
    // Refuses to close while issuing, as the window shows the progress.
    fechar: () => !andamento && setItens(null),
    // Copies the map, because React ignores a state update that hands back the same object.
    liberar: (chave: string, registro: LiberacaoDaTriagem) => setLiberadas(new Map(liberadas).set(chave, registro)),
    esquecerFim: () => setFim(null),
  }
}

export type Lote = ReturnType<typeof useLote>
