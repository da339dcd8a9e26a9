/*
 * Runs a batch from its preview: records the opening, separates the lines to skip from those to
 * send, issues the queue and closes the record with a summary. The id obtained at opening ties the
 * two ends together. Choices made on screen reach each request through maps looked up by the
 * item's key.
 */
import type { Dia } from '@/data/calendario/dias'
import type { Quem } from '../aprovar/tipos'
import { abrirLoteDeEmissao, concluirLoteDeEmissao, type EscolhasDaEmissao } from '../fechamento/lotesDeEmissao'
import { emitirFaturasEmLotes } from './emitirFaturas'
import { pedidoDeEmissao } from './pedidoDeEmissao'
import { resumoDoLote, semFatura } from './resultadoDaEmissao'
import type { ItemAFaturar, PedidoDeEmissao, ResultadoDaEmissao } from './tipos'

export type ResultadoDaLinha = ResultadoDaEmissao & { item: ItemAFaturar }

export interface LoteAEmitir {
  previa: { linhas: readonly { item: ItemAFaturar; emitivel: boolean; oQueFaz: string }[]; emitiveis: number }
  liberadas: ReadonlyMap<string, { justificativa: string }>
  vencimentos: ReadonlyMap<string, Dia>
  controles: { quem: Quem }
  escolhas?: EscolhasDaEmissao
  aoAvancar?: (feitos: number, total: number) => void
}

/** Primeiro as linhas puladas, depois as respostas do servidor. */
export async function emitirLote({
  previa,
  liberadas,
  vencimentos,
  controles,
  escolhas,
  aoAvancar,
}: LoteAEmitir): Promise<ResultadoDaLinha[]> {
  // One entry per issuable line, so a month shared by several lines appears several times.
  const competencias = previa.linhas.filter(({ emitivel }) => emitivel).map(({ item }) => item.competencia)
  const loteId = await abrirLoteDeEmissao({ competencias, total: previa.emitiveis, escolhas }, controles.quem)
  const resultados: ResultadoDaLinha[] = []
  const fila: { item: ItemAFaturar; pedido: PedidoDeEmissao }[] = []
  for (const { item, emitivel, oQueFaz } of previa.linhas) {
    // A line the preview rejected keeps the preview's text as its reason. The justification and
    // due date are optional: a key absent from either map passes undefined.
    const ordem = emitivel
      ? pedidoDeEmissao(item, liberadas.get(item.chave)?.justificativa, vencimentos.get(item.chave))
      : { pulada: oQueFaz }
    if ('pedido' in ordem) fila.push({ item, ...ordem })
    else resultados.push({ ...semFatura(item.chave, 'pulada', ordem.pulada), item })
  }
  // Announces zero before the first batch answers. The total is the queue's length, which leaves
  // out skipped lines.
  aoAvancar?.(0, fila.length)
  const respostas = await emitirFaturasEmLotes(
    fila.map(({ pedido }) => pedido),
    aoAvancar,
  )
  // `chave` comes after the spread, so the preview's key replaces the one in the answer and the
  // line stays traceable to its item.
  resultados.push(...fila.map(({ item }, i) => ({ ...respostas[i]!, chave: item.chave, item })))
  // Comes last because the summary needs the skipped lines as well as the answered ones.
  await concluirLoteDeEmissao(loteId, resumoDoLote(resultados))
  return resultados
}
