/*
 * Finds presences whose daily rate differs from that of the slot they fill, and works out what
 * aligning them would do to the event's figures. One comparison feeds the separate lists, which
 * split by whether the payment went to the bank and whether the value was corrected by hand.
 * Nothing is saved here: the adjustments are applied to copies.
 */
import { distribuirPresencasNasVagas, numerosDoEvento } from '../noite/contasDaNoite'
import { valor } from '../noite/valores'
import { foiAoBanco, temValorCorrigido } from '../pagamentoDaPresenca'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

/**
 * de is the rate on the presence now and para the rate of its slot, both in cents.
 */
export interface AjusteDeDiaria {
  presenca: PresencaDeEvento
  de: number
  para: number
}

type Presencas = readonly PresencaDeEvento[]

function foraDaVaga(evento: Evento, presencas: Presencas): AjusteDeDiaria[] {
  const { vagaDaPresenca } = distribuirPresencasNasVagas(evento, presencas)
  return presencas.flatMap(presenca => {
    // Both rates must be above zero. A presence at 10000 in a slot of 12000 gives an adjustment,
    // but with either side at zero there is none, so aligning cannot erase a rate.
    const de = valor(presenca.diariaCentavos)
    const para = valor(vagaDaPresenca.get(presenca.id)?.diariaCentavos)
    return de > 0 && para > 0 && de !== para ? [{ presenca, de, para }] : []
  })
}

/** As que ainda não foram ao banco. */
export const diariasForaDaVaga = (evento: Evento, presencas: Presencas): AjusteDeDiaria[] =>
  foraDaVaga(evento, presencas).filter(a => !foiAoBanco(a.presenca))

/** Alinhar copia o valor da vaga, e ninguém digita preço. O que se corrigiu à mão fica. */
export const diariasParaAlinhar = (evento: Evento, presencas: Presencas): AjusteDeDiaria[] =>
  diariasForaDaVaga(evento, presencas).filter(a => !temValorCorrigido(a.presenca))

/** As que já foram ao banco: só se mostram. */
export const diariasForaDaVagaJaPagas = (evento: Evento, presencas: Presencas): AjusteDeDiaria[] =>
  foraDaVaga(evento, presencas).filter(a => foiAoBanco(a.presenca))

/** As presenças como ficam depois de alinhadas. */
export function comAjustes(presencas: Presencas, ajustes: readonly AjusteDeDiaria[]): PresencaDeEvento[] {
  // Presences without an adjustment keep their own rate, and the originals are left untouched
  // because each one is copied.
  const novas = new Map(ajustes.map(a => [a.presenca.id, a.para]))
  return presencas.map(p => ({ ...p, diariaCentavos: novas.get(p.id) ?? p.diariaCentavos }))
}

export function resumoDoAlinhamento(evento: Evento, presencas: Presencas) {
  const ajustes = diariasParaAlinhar(evento, presencas)
  // Both figures come from the same calculation, so the gap between them is due to the adjustments
  // alone.
  const antes = numerosDoEvento(evento, presencas)
  const depois = numerosDoEvento(evento, comAjustes(presencas, ajustes))
  return {
    ajustes,
    custoAntes: antes.custo,
    custoDepois: depois.custo,
    lucroAntes: antes.margem,
    lucroDepois: depois.margem,
    receita: depois.receita,
  }
}

/**
 * Only the cancelled status blocks aligning; motivo is empty when it is allowed.
 */
export const podeAlinhar = ({ status }: Pick<Evento, 'status'>): { pode: boolean; motivo: string } =>
  status === 'Cancelado'
    ? { pode: false, motivo: 'Evento cancelado não tem diária para alinhar.' }
    : { pode: true, motivo: '' }
