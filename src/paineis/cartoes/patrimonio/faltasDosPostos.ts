/*
 * Crosses the coverage lines of each post with the promises made for it, and flattens the outcome
 * into one queue plus totals for the card. Promises are grouped by post first, so one for a post
 * outside the given list is not counted. Posts are sorted before flattening, which keeps the lines
 * of a post together in the queue.
 */
import {
  cruzarFaltasComPromessas,
  faltaDaLinha,
  promessaVencida,
  totaisDasFaltas,
} from '@/almoxarifado/conferir/patrimonioFaltas'
import type { LinhaDaCobertura } from '@/almoxarifado/postos/patrimonioPosto'
import type { PromessaDeFalta } from '@/almoxarifado/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'

interface PostoComLinhas {
  posto: { id: string; nome: string }
  linhas: readonly LinhaDaCobertura[]
}

/** O que falta em cada posto, o que já venceu primeiro, e as promessas de um tipo que ele deixou de esperar. */
export function faltasDosPostos(postos: readonly PostoComLinhas[], promessas: readonly PromessaDeFalta[], hoje: Dia) {
  const doPosto = agruparPor(promessas, ({ postoId }) => postoId)
  const comFalta = postos
    .map(({ posto, linhas }) => {
      const dele = doPosto.get(posto.id) ?? []
      const cruzadas = cruzarFaltasComPromessas(linhas, dele, hoje)
      // The totals come from the unfiltered crossed lines, while linhas keeps just those still
      // short. A post with no shortfall stays if it has orphan promises: it adds nothing to fila
      // but counts in orfas.
      return {
        posto,
        linhas: cruzadas.filter(linha => faltaDaLinha(linha) > 0),
        ...totaisDasFaltas(cruzadas, dele),
      }
    })
    .filter(({ linhas, orfas }) => linhas.length || orfas.length)
    .sort(
      (a, b) =>
        b.vencidos - a.vencidos || b.semJustificativa - a.semJustificativa || compararTexto(a.posto.nome, b.posto.nome),
    )
  const orfas = comFalta.flatMap(dele => dele.orfas)
  return {
    fila: comFalta.flatMap(({ posto, linhas }) => linhas.map(linha => ({ posto, linha }))),
    vencidos: somaDe(comFalta, dele => dele.vencidos),
    justificados: somaDe(comFalta, dele => dele.justificados),
    semJustificativa: somaDe(comFalta, dele => dele.semJustificativa),
    orfas: orfas.length,
    orfasVencidas: orfas.filter(promessa => promessaVencida(promessa, hoje)).length,
  }
}
