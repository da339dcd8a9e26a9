/*
 * Holds the logic behind the list: warnings, filters, order, groups and totals. avisosDosPedidos
 * builds the map that filtrarPedidos needs for soComAviso, so it has to run first. Due-date ranges
 * come from one table that serves the filter options, the filtering and the grouping, which keeps
 * the three in agreement. The requests passed in are not changed, and hoje is a parameter, not
 * read from the clock.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { filtrarPorValores } from '@/data/ui/listas/opcoes'
import { type PedidoNaCaixa, rotulosDosTipos } from './caixa'

type Pedidos = readonly PedidoNaCaixa[]
export type AvisosPorPedido = ReadonlyMap<string, readonly string[]>

/** O pagamento que parece repetir uma conta lançada antes. */
export interface RepetidaNaCaixa {
  pedidoId: string
  /** A outra. */
  despesaId?: string
  texto: string
}

const DIAS_DA_DUPLICIDADE = 7
const comparavel = (nome: string) => nome.trim().toLowerCase()

export function avisosDosPedidos(pedidos: Pedidos, repetidas: readonly RepetidaNaCaixa[] = []): AvisosPorPedido {
  const avisos = new Map<string, string[]>()
  for (const { id, semAprovador } of pedidos)
    if (semAprovador) avisos.set(id, ['Ninguém tem a alçada para isto — veio para o Admin.'])
  const comparaveis = pedidos.filter(({ contraparte, valorCentavos }) => contraparte.trim() && valorCentavos !== null)
  const jaDitos = new Set<string>()
  const parecidos = agruparPor(comparaveis, p => `${p.tipo}|${comparavel(p.contraparte)}|${p.valorCentavos}`)
  for (const grupo of parecidos.values())
    for (const { id, alvoId, vence, contraparte } of grupo) {
      // Counts from this request's own date, itself included, so n is at least 1. With due dates
      // on days 1, 5 and 12 the counts are 2, 3 and 2, because days 1 and 12 are 11 apart. A gap
      // that comes back as null counts as 0 days, hence as close.
      const n = grupo.filter(outro => Math.abs(diasEntre(vence, outro.vence) ?? 0) <= DIAS_DA_DUPLICIDADE).length
      const aviso = `Possível duplicidade: ${n} pedidos para ${contraparte.trim()} com o mesmo valor.`
      if (n === 1) continue
      avisos.set(id, [...(avisos.get(id) ?? []), aviso])
      // Remembers the target, so that a repetida pointing at it does not warn about the same pair
      // again.
      jaDitos.add(alvoId)
    }
  for (const { pedidoId, despesaId = '', texto } of repetidas)
    if (!jaDitos.has(despesaId)) avisos.set(pedidoId, [...(avisos.get(pedidoId) ?? []), texto])
  return avisos
}

/**
 * The order matters: find takes the first range whose ate is not exceeded, so 3 days left passes
 * over -1 and 0 and lands in 'semana'. NaN compares false with every limit, so 'sem-data' is
 * reached only through the fallback, which relies on it being at index 4.
 */
export const FAIXAS_DE_VENCIMENTO = [
  { id: 'vencido', nome: 'Vencido', ate: -1 },
  { id: 'hoje', nome: 'Vence hoje', ate: 0 },
  { id: 'semana', nome: 'Nos próximos 7 dias', ate: 7 },
  { id: 'depois', nome: 'Mais adiante', ate: Number.POSITIVE_INFINITY },
  { id: 'sem-data', nome: 'Sem vencimento', ate: Number.NaN },
] as const

function faixaDoVencimento({ vence }: PedidoNaCaixa, hoje: Dia) {
  const faltam = diasEntre(hoje, vence) ?? Number.NaN
  return FAIXAS_DE_VENCIMENTO.find(({ ate }) => faltam <= ate) ?? FAIXAS_DE_VENCIMENTO[4]
}

export const diasDeEspera = ({ desde }: PedidoNaCaixa, hoje: Dia): number | null => diasEntre(diaNoFuso(desde), hoje)

export const SEM_FILTROS = {
  tipo: '',
  empresa: '',
  vencimento: '',
  solicitante: '',
  contraparte: '',
  esperaMinDias: null as number | null,
  valorMinCentavos: null as number | null,
  valorMaxCentavos: null as number | null,
  soComAviso: false,
}
export type FiltrosDaCaixa = Partial<typeof SEM_FILTROS>

export function filtrarPedidos(pedidos: Pedidos, filtros: FiltrosDaCaixa, avisos: AvisosPorPedido, hoje: Dia) {
  const { esperaMinDias, valorMinCentavos: minimo, valorMaxCentavos: maximo } = filtros
  // An unset limit is replaced by the value itself, which makes that side true; null amounts fail
  // once either limit is set.
  const noValor = (valor: number | null) => valor !== null && valor >= (minimo || valor) && valor <= (maximo || valor)
  return filtrarPorValores(pedidos, [
    { valor: filtros.tipo, de: pedido => pedido.tipo },
    { valor: filtros.empresa, de: pedido => pedido.empresaId },
    { valor: filtros.vencimento, de: pedido => faixaDoVencimento(pedido, hoje).id },
    { valor: filtros.solicitante, de: pedido => pedido.solicitanteNome },
    { valor: filtros.contraparte, de: pedido => pedido.contraparte },
  ]).filter(
    pedido =>
      (!esperaMinDias || (diasDeEspera(pedido, hoje) ?? -1) >= esperaMinDias) &&
      (!(minimo || maximo) || noValor(pedido.valorCentavos)) &&
      (!filtros.soComAviso || avisos.has(pedido.id)),
  )
}

/**
 * Smaller weights come first, and null goes last. In 'valor-maior', amounts of 500 and 200 weigh
 * -500 and -200, so the larger leads. In 'espera' all weights tie, which leaves the order to
 * naFila.
 */
const ORDENS = {
  espera: () => null,
  vencimento: ({ vence }) => diasEntre('2000-01-01', vence),
  'valor-maior': ({ valorCentavos }) => valorCentavos && -valorCentavos,
  'valor-menor': ({ valorCentavos }) => valorCentavos,
} satisfies Record<string, (pedido: PedidoNaCaixa) => number | null>

export type OrdemDaCaixa = keyof typeof ORDENS

export function ordenarPedidos(pedidos: Pedidos, ordem: OrdemDaCaixa = 'espera'): PedidoNaCaixa[] {
  const peso = (pedido: PedidoNaCaixa) => ORDENS[ordem](pedido) ?? Number.MAX_SAFE_INTEGER
  const naFila = ({ desde, id }: PedidoNaCaixa) => `${desde} ${id}`
  // No dia dos salários vencem também contas pequenas, que esperam há mais tempo.
  const doMaior = (a: PedidoNaCaixa, b: PedidoNaCaixa) =>
    ordem === 'vencimento' ? (b.valorCentavos ?? 0) - (a.valorCentavos ?? 0) : 0
  // The id settles equal desde values, so the result does not depend on how the input was
  // arranged.
  return pedidos.toSorted((a, b) => peso(a) - peso(b) || doMaior(a, b) || (naFila(a) < naFila(b) ? -1 : 1))
}

export type GrupoDaCaixa = 'nada' | 'tipo' | 'empresa' | 'vencimento' | 'contraparte' | 'solicitante'

export const totaisDosPedidos = (pedidos: Pedidos) => ({
  totalCentavos: pedidos.reduce((soma, { valorCentavos }) => soma + (valorCentavos ?? 0), 0),
  comValor: pedidos.some(({ valorCentavos }) => valorCentavos !== null),
})

export function agruparPedidos(pedidos: Pedidos, por: GrupoDaCaixa, hoje: Dia, nomeDaEmpresa: (id: string) => string) {
  // Groups by the cleaned name but shows the first request's spelling: ' Ana' and 'ana' fall
  // together, labelled 'Ana' if that one comes first.
  const peloNome = (nome: string) => ({ id: comparavel(nome), nome: nome.trim() || 'Sem nome' })
  const grupos: Record<GrupoDaCaixa, (pedido: PedidoNaCaixa) => { id: string; nome: string }> = {
    nada: () => ({ id: '', nome: '' }),
    tipo: ({ tipo }) => ({ id: tipo, nome: rotulosDosTipos[tipo] }),
    empresa: ({ empresaId }) => ({ id: empresaId, nome: nomeDaEmpresa(empresaId) || 'Sem empresa' }),
    vencimento: pedido => faixaDoVencimento(pedido, hoje),
    contraparte: ({ contraparte }) => peloNome(contraparte),
    solicitante: ({ solicitanteNome }) => peloNome(solicitanteNome),
  }
  // Due-date groups follow the table's order; the other groupings all get 0 here and sort by size,
  // then by label.
  const lugar = (chave: string) => (por === 'vencimento' ? FAIXAS_DE_VENCIMENTO.findIndex(({ id }) => id === chave) : 0)
  return [...agruparPor(pedidos, pedido => grupos[por](pedido).id)]
    .map(([chave, seus]) => ({ chave, rotulo: grupos[por](seus[0]!).nome, pedidos: seus, ...totaisDosPedidos(seus) }))
    .sort(
      (a, b) =>
        lugar(a.chave) - lugar(b.chave) || b.pedidos.length - a.pedidos.length || compararTexto(a.rotulo, b.rotulo),
    )
}
