/*
 * Works out a month of VR and VA as a list of items plus one total per type. Items come first from
 * the agreements in use, and the benefit profile fills in a type that no agreement item covers.
 * Totals are taken from the finished list, where a profile deduction charged by several items is
 * brought back to a single one. Months split among several rules are joined by merging their items
 * and totalling again, not by adding up the totals.
 */
import { somaDe } from '@/data/empresa/somaDe'
import type { TipoDeVale } from '../tipos'
import { descontoDeVrVa, regraDeDescontoNoPerfil } from '../transporte/regraDeDesconto'
import { itemDaConvencao } from './itemDaConvencao'
import { itemDoPerfil } from './itemDoPerfil'
import type { ItemDeAlimentacao, PedidoDosVales } from './itens'
import { porQueSemVale } from './porQueSemVale'
import { conferirRegrasDeAlimentacao, regrasDoPerfil, valoresDoPosto } from './regras'

type Somado = 'dias' | 'vales' | 'brutoCentavos' | 'descontoCentavos'

export interface TotalDoVale extends Record<Somado | 'empresaCentavos', number> {
  valorUnitarioCentavos: number
  /**
   * Filled in only when the gross is not above zero.
   */
  foraPorque: string | null
}

export interface ValesDeAlimentacao {
  recuo: boolean
  itens: ItemDeAlimentacao[]
  vr: TotalDoVale
  va: TotalDoVale
  /** Algum desconto usou um arredondamento que ninguém confirmou. */
  arredondamentoPadrao: boolean
  avisos: string[]
}

/** O desconto do perfil pode ser sobre o salário: é um só no mês, por quantas regras for. */
function descontoRepetido({ perfil, ficha }: PedidoDosVales, tipo: TipoDeVale, itens: readonly ItemDeAlimentacao[]) {
  const doPerfil = itens.filter(({ origem }) => origem === 'perfil')
  // With fewer than two profile items nothing can have been charged twice.
  if (doPerfil.length < 2) return 0
  const brutoCentavos = somaDe(doPerfil, item => item.brutoCentavos)
  const salarioCentavos = ficha.salarioBaseCentavos
  const umSo = descontoDeVrVa(regraDeDescontoNoPerfil(perfil, tipo), { brutoCentavos, salarioCentavos })
  // Returns the excess to take off. If two items carry 50_00 each and one calculation over their
  // joint gross gives 50_00, the result is 100_00 − 50_00 = 50_00.
  return somaDe(doPerfil, item => item.descontoCentavos) - umSo.centavos
}

function totalDoVale(pedido: PedidoDosVales, tipo: TipoDeVale, todos: readonly ItemDeAlimentacao[]): TotalDoVale {
  const itens = todos.filter(item => item.tipo === tipo)
  const somar = (campo: Somado) => itens.reduce((soma, item) => soma + item[campo], 0)
  const brutoCentavos = somar('brutoCentavos')
  const descontoCentavos = somar('descontoCentavos') - descontoRepetido(pedido, tipo, itens)
  // The unit value comes from the first item that has vouchers, then from the first item, then
  // falls to zero; it is not an average.
  return {
    dias: somar('dias'),
    vales: somar('vales'),
    valorUnitarioCentavos: (itens.find(({ vales }) => vales) ?? itens[0])?.valorUnitarioCentavos ?? 0,
    brutoCentavos,
    descontoCentavos,
    empresaCentavos: brutoCentavos - descontoCentavos,
    foraPorque: brutoCentavos > 0 ? null : porQueSemVale(pedido, tipo, itens),
  }
}

/** O VR e o VA do mês pela convenção; o que ela não prevê, ou sem ela, pelo perfil de benefício. */
export function valesDeAlimentacao(pedido: PedidoDosVales): ValesDeAlimentacao {
  const { politica, perfil, posto } = pedido
  const avisos: string[] = []
  const itens: ItemDeAlimentacao[] = []
  const valorNoPosto = valoresDoPosto(posto?.valeAcimaDaConvencao, avisos)
  let arredondamentoPadrao = false
  for (const usada of politica.usadas) {
    const { regras, recusadas } = conferirRegrasDeAlimentacao(usada)
    const seus = regras.map(regra => itemDaConvencao(pedido, usada, regra, valorNoPosto, avisos))
    // An unconfirmed rounding matters only if that agreement produced vouchers; once true, the
    // flag stays true for the following agreements.
    arredondamentoPadrao ||= !usada.arredondamentoConfirmado && seus.some(({ vales }) => vales)
    avisos.push(...recusadas)
    itens.push(...seus)
  }
  // An agreement item blocks the profile for its type even when it yields zero vouchers. An
  // agreement with VR alone leaves VA to the profile.
  const descobertos = (['VR', 'VA'] as const).filter(tipo => !itens.some(item => item.tipo === tipo))
  if (perfil && descobertos.length) {
    const { ativas, avisos: dasRegras } = regrasDoPerfil(perfil)
    avisos.push(...dasRegras)
    itens.push(...descobertos.flatMap(tipo => itemDoPerfil(pedido, perfil, tipo, ativas, avisos) ?? []))
  }
  return {
    recuo: politica.recuo,
    itens,
    arredondamentoPadrao,
    vr: totalDoVale(pedido, 'VR', itens),
    va: totalDoVale(pedido, 'VA', itens),
    avisos: [...new Set(avisos)],
  }
}

/** O mês de quem o passou por várias regras, a de casa primeiro: é nela que conta o que se paga por mês. */
export function juntarVales(emCasa: PedidoDosVales, partes: readonly ValesDeAlimentacao[]): ValesDeAlimentacao {
  // Index 0 must be the home part: it keeps its monthly items, while the other parts lose theirs
  // so that a monthly amount is not paid twice.
  const itens = partes.flatMap((parte, i) => parte.itens.filter(({ unidade }) => !i || unidade !== 'mes'))
  return {
    recuo: emCasa.politica.recuo,
    itens,
    arredondamentoPadrao: partes.some(({ arredondamentoPadrao }) => arredondamentoPadrao),
    vr: totalDoVale(emCasa, 'VR', itens),
    va: totalDoVale(emCasa, 'VA', itens),
    avisos: [...new Set(partes.flatMap(({ avisos }) => avisos))],
  }
}
