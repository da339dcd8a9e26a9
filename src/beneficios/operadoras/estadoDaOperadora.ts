/*
 * Sums up how an operator stands for a company, for its card and for each tab, and tells whether
 * the form differs from what is saved. `usoDaOperadora` counts the people and orders that depend
 * on the operator; `estadoDaOperadora` joins that count to the resolved data and to the check of
 * `conferirDados`; `estadoDaAba` then reads the result tab by tab. Values kept outside the field
 * catalogue come in through `extrasDaAba`, shared by the tab state, the usage test and the
 * comparison of edits.
 */
import { iguais } from '@nuvem/comum/consulta'
import { ehMapa } from '@nuvem/comum/valores'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import type { TarifaVt } from '../tipos'
import { cartoesAtivos, sistemaDoTrecho } from '../transporte/cartoes'
import { registrosDe } from '../transporte/valeTransporte'
import { camposDe, obrigatorioNo } from './campos'
import { type ConferenciaDosDados, conferirDadosDaOperadora } from './conferirDados'
import type { DadosResolvidos } from './dadosDaEmpresa'
import { layoutDoPedido, OPERADORAS } from './operadoras'
import type { AbaDaOperadora, CodigoDaOperadora, DadosDaOperadora } from './tipos'
import { preenchido } from './valores'

export interface UsoDaOperadora {
  pessoas: number
  pedidos: number
}

/**
 * `falta` has no entry because its label is built from the first missing item.
 */
export const ROTULOS_DOS_ESTADOS = { 'nao-usada': 'Não usada', pronta: 'Pronta', confirmar: 'Falta o pedido-teste' }

export interface EstadoDaOperadora extends ConferenciaDosDados {
  estado: 'falta' | keyof typeof ROTULOS_DOS_ESTADOS
  rotulo: string
  homologadoEm: Dia | null
  uso: UsoDaOperadora | null
}

export type EstadoDaAba = 'falta' | 'completa' | 'confirmar' | 'opcional'

/** O que a aba guarda fora do catálogo de campos. */
function extrasDaAba(layout: CodigoDaOperadora, aba: AbaDaOperadora, dados: DadosDaOperadora): unknown[] {
  if (aba === 'homologacao') return [dados.homologado?.[layout]]
  // Outside VR, the extras are the way of buying for each of the operator's own systems, all on
  // the main tab.
  if (layout !== 'vr')
    return aba === 'essencial' ? OPERADORAS[layout].sistemas.map(sistema => dados.compraPorSistema?.[sistema]) : []
  if (aba === 'essencial') return [dados.vrProdutosContratados]
  // The final branch serves whichever VR tab is left, the one for cost centres. A new VR tab needs
  // its own case, or it would be judged by these values.
  return aba === 'entrega'
    ? [dados.vrLocais, dados.vrLocalPorPosto]
    : [dados.vrCentrosCusto, dados.vrCentroPorPosto, dados.vrCentroPadrao]
}

/**
 * `campos` narrows just the catalogue part; the extras of all the layout's tabs go in regardless.
 */
const valoresDe = (layout: CodigoDaOperadora, dados: DadosDaOperadora, campos = camposDe(layout)): unknown[] => [
  ...campos.map(({ chave }) => dados[chave]),
  ...OPERADORAS[layout].abas.flatMap(aba => extrasDaAba(layout, aba, dados)),
]

/** O endereço é de várias: preenchê-lo para uma não põe as outras em uso. */
function temDadosDe(layout: CodigoDaOperadora, dados: DadosDaOperadora): boolean {
  // Fields shared with another layout are left out: a `cep` filled in for one operator does not
  // bring `apb` into use.
  const soDela = camposDe(layout).filter(({ layouts }) => layouts.length === 1)
  return preenchido(valoresDe(layout, dados, soDela))
}

export function estadoDaOperadora(
  layout: CodigoDaOperadora,
  resolvidos: DadosResolvidos,
  noPat: boolean | undefined,
  uso: UsoDaOperadora | null,
): EstadoDaOperadora {
  if (!resolvidos.ok) {
    // The short name depends on the wording of the refusal in `dadosDaOperadoraDaEmpresa`.
    // Changing "CNPJ válido" there silently changes this label.
    const curto = resolvidos.motivo.includes('CNPJ válido') ? 'CNPJ da empresa' : 'dados desta empresa'
    const faltas = [{ curto, texto: resolvidos.motivo, aba: 'essencial' as const }]
    return { estado: 'falta', rotulo: `Falta: ${curto}`, faltas, avisos: [], homologadoEm: null, uso }
  }
  const conferencia = conferirDadosDaOperadora(layout, resolvidos, noPat)
  const homologadoEm = diaNoFuso(resolvidos.dados.homologado?.[layout]?.em) || null
  const comum = { ...conferencia, homologadoEm, uso }
  const como = (estado: keyof typeof ROTULOS_DOS_ESTADOS) => ({ ...comum, estado, rotulo: ROTULOS_DOS_ESTADOS[estado] })
  // Comes before the gaps are looked at, so an operator nobody uses is not shown as lacking data.
  // The gaps still travel in `faltas`. A null `uso` weighs the same as zero people and zero
  // orders.
  if (!uso?.pessoas && !uso?.pedidos && !temDadosDe(layout, resolvidos.dados)) return como('nao-usada')
  const [primeira, ...outras] = conferencia.faltas
  // Warnings do not hold the operator back: with no gaps, the accepted test alone separates
  // `pronta` from `confirmar`.
  if (!primeira) return como(homologadoEm ? 'pronta' : 'confirmar')
  // The label names the first gap and counts the others: three gaps give "Falta: Código da empresa
  // na operadora e mais 2".
  return {
    ...comum,
    estado: 'falta',
    rotulo: `Falta: ${primeira.curto}${outras.length ? ` e mais ${outras.length}` : ''}`,
  }
}

export function estadoDaAba(
  layout: CodigoDaOperadora,
  aba: AbaDaOperadora,
  dados: DadosDaOperadora,
  { faltas, homologadoEm }: EstadoDaOperadora,
): EstadoDaAba {
  // A gap outranks everything else, including an accepted test.
  if (faltas.some(falta => falta.aba === aba)) return 'falta'
  if (aba === 'homologacao') return homologadoEm ? 'completa' : 'confirmar'
  // A required field left empty would already have put its tab in `faltas`, so meeting one here
  // means it is filled. `opcional` is left for tabs with nothing required and nothing entered.
  const temCampo = camposDe(layout, aba).some(campo => obrigatorioNo(layout, campo) || preenchido(dados[campo.chave]))
  return temCampo || preenchido(extrasDaAba(layout, aba, dados)) ? 'completa' : 'opcional'
}

/** Ausente, nulo e vazio são a mesma coisa. */
function semVazios(valor: unknown): unknown {
  // A list with items is kept as it is, even if they are blank: adding an empty place is a change
  // to save. Maps lose their empty parts, so `{ cais: null }` equals no map at all. `false`
  // survives, being a real choice.
  if (Array.isArray(valor)) return valor.length ? valor : null
  if (!ehMapa(valor)) return valor === '' ? null : (valor ?? null)
  return preenchido(valor) ? Object.fromEntries(Object.entries(valor).filter(([, parte]) => preenchido(parte))) : null
}

/**
 * Looks solely at the values of this layout, so editing how `riocard` is bought does not mark
 * `jae` as unsaved.
 */
export const operadoraMudou = (
  layout: CodigoDaOperadora,
  editados: DadosDaOperadora,
  guardados: DadosDaOperadora,
): boolean => !iguais(valoresDe(layout, editados).map(semVazios), valoresDe(layout, guardados).map(semVazios))

export interface QuemUsa {
  pessoas: readonly Funcionario[]
  pedidos: readonly Pick<CabecalhoDoPedido, 'empresaId' | 'estado' | 'beneficio' | 'operadora'>[]
  empresaId: string
  tabela: readonly TarifaVt[]
  hoje: Dia
}

export function usoDaOperadora(
  layout: CodigoDaOperadora,
  { pessoas, pedidos, empresaId, tabela, hoje }: QuemUsa,
): UsoDaOperadora {
  const { sistemas } = OPERADORAS[layout]
  const daqui = ({ sistema }: { sistema: string | null }) => sistema !== null && sistemas.includes(sistema)
  // Either an active card or a leg of the route is enough, and a person with both counts once. A
  // leg without a mode is treated as a bus when its system is looked up.
  const usa = ({ valeTransporte: vale }: Funcionario) =>
    cartoesAtivos(vale?.cartoes).some(daqui) ||
    registrosDe(vale?.trechos).some(trecho =>
      daqui(sistemaDoTrecho({ ...trecho, modo: trecho.modo || 'onibus' }, tabela, hoje)),
    )
  // An operator with no transport systems has no people to count, so the list is not walked.
  // Orders count in any state except cancelled.
  return {
    pessoas: sistemas.length
      ? pessoas.filter(pessoa => pessoa.empresaId === empresaId && estaAtivaEm(pessoa, hoje) && usa(pessoa)).length
      : 0,
    pedidos: pedidos.filter(
      pedido => pedido.empresaId === empresaId && pedido.estado !== 'cancelado' && layoutDoPedido(pedido) === layout,
    ).length,
  }
}
