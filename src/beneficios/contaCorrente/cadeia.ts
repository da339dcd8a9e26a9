/*
 * Decides whether each apuração of a company still stands against the orders as they are now, and
 * words the reason when it has to be redone. conferirCadeia walks each company's months in
 * ascending order and keeps the first reason found: a change in the orders or their acertos, then
 * a change recorded in mudouDepois, then a broken link to the month before. The ascending walk is
 * required, because a month reads the state already stored for its predecessor. Months are
 * 'yyyy-mm' strings, so comparing them as text is comparing them in time.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { ehMes, type Mes, somarMeses } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { inteiro } from '@/data/texto/numeros'
import { pedidoPaga } from '../pedidos/estados'
import type { CabecalhoDoPedido, PedidoBeneficio } from '../pedidos/tipos'
import { abatimentosDoMes, acertosDoPeriodo, PREFIXO_DO_ABATIMENTO } from './acertosDosPedidos'
import { rotuloDaCompetencia, valorComSinal } from './textos'
import type { ApuracaoBeneficio } from './tipos'

type MesDaEmpresa = Pick<ApuracaoBeneficio, 'competencia' | 'empresaId'>

/**
 * With the default of 13, '2024-03' becomes '2024-03-01', goes back to '2023-02-01' and is cut to
 * '2023-02'. Text that is not a month gives '0000-00', which sorts before real months, so used as
 * a lower bound it leaves none of them out.
 */
export const competenciaAtras = (mes: Mes, meses = 13): Mes =>
  ehMes(mes) ? somarMeses(`${mes}-01`, -meses).slice(0, 7) : '0000-00'

const porMes = (a: MesDaEmpresa, b: MesDaEmpresa) => a.competencia.localeCompare(b.competencia)

/**
 * The comparison is strict, so the apuração of the target month itself is not returned. filter
 * makes a new array, which lets sort run without reordering the caller's readonly list.
 */
export const ultimaApuracaoAntesDe = <T extends MesDaEmpresa>(apuracoes: readonly T[], alvo: MesDaEmpresa): T | null =>
  apuracoes
    .filter(({ empresaId, competencia }) => empresaId === alvo.empresaId && competencia < alvo.competencia)
    .sort(porMes)
    .at(-1) ?? null

/** Com o mês, só as dele. */
export function ultimaApuracaoPorEmpresa<T extends MesDaEmpresa>(apuracoes: readonly T[], mes?: Mes | null): T[] {
  const emOrdem = apuracoes.filter(({ competencia }) => !mes || competencia === mes).sort(porMes)
  // A Map keeps the last value set for a key, so the ascending sort above is what makes the latest
  // month win for each company.
  return [...new Map(emOrdem.map(apuracao => [apuracao.empresaId, apuracao])).values()]
}

/** Os meses entre os dois, sem eles, em que a empresa teve pedido que paga. */
export function mesesSemApuracao(busca: {
  empresaId: string
  de: Mes
  ate: Mes
  pedidos: readonly CabecalhoDoPedido[]
}): Mes[] {
  const { empresaId, de, ate, pedidos } = busca
  const meses = pedidos.flatMap(pedido =>
    pedido.empresaId === empresaId && pedidoPaga(pedido) ? pedido.competencia : [],
  )
  // Both ends are excluded and repeats collapse: from '2024-01' to '2024-04', with paying orders
  // in 01, 03, 03 and 04, the result is ['2024-03'].
  return [...new Set(meses)].filter(mes => mes > de && mes < ate).sort()
}

/**
 * Merges two sets of signatures: the acertos of the period that starts at the previous apuração
 * (null when there is none) and the abatements of the month itself. oQueMudouNosPedidos compares
 * the result key by key with the stored copy.
 */
export const assinaturasDaApuracao = (
  { competencia, empresaId, anterior }: MesDaEmpresa & Pick<ApuracaoBeneficio, 'anterior'>,
  pedidos: readonly PedidoBeneficio[],
): Record<string, string> => ({
  ...acertosDoPeriodo(pedidos, empresaId, anterior?.competencia ?? null, competencia).assinaturas,
  ...abatimentosDoMes(pedidos, competencia, empresaId).assinaturas,
})

/**
 * The key's prefix tells an abatement from an ordinary acerto, and what follows it is the order
 * id. No old signature means the entry appeared, no new one means it went away, and both present
 * means it changed.
 */
function mudancaNosAcertos(chave: string, antes: string | undefined, agora: string | undefined): string {
  if (chave.startsWith(PREFIXO_DO_ABATIMENTO)) {
    const id = chave.slice(PREFIXO_DO_ABATIMENTO.length)
    if (!antes) return `o pedido ${id} passou a abater este mês`
    return `o abatimento deste mês no pedido ${id} ${agora ? 'mudou' : 'saiu (pedido cancelado ou refeito?)'}`
  }
  if (!antes) return `o pedido ${chave} passou a ter acerto`
  return `os acertos do pedido ${chave} ${agora ? 'mudaram' : 'saíram (pedido cancelado?)'}`
}

function oQueMudouNosPedidos(apuracao: ApuracaoBeneficio, pedidos: readonly PedidoBeneficio[]): string | null {
  const { competencia, empresaId, pedidos: contados, acertosConsiderados: antes } = apuracao
  const pagam = pedidos.filter(p => p.competencia === competencia && p.empresaId === empresaId && pedidoPaga(p))
  // This loop finds orders that began to pay or whose lines have another version. It cannot see a
  // counted order that vanished from the paying list, so the search over contados below covers
  // that direction.
  for (const { id, linhasVersao } of pagam) {
    if (!(id in contados)) return `o pedido ${id} passou a pagar`
    if (inteiro(contados[id]) !== inteiro(linhasVersao)) return `as linhas do pedido ${id} mudaram`
  }
  const parou = Object.keys(contados).find(id => !pagam.some(pedido => pedido.id === id))
  if (parou) return `o pedido ${parou} deixou de pagar`
  // Without stored signatures there is nothing to compare with, and the orders count as unchanged.
  if (!antes) return null
  const agora = assinaturasDaApuracao(apuracao, pedidos)
  // Spreading both objects gathers the keys of either side, so an entry that exists only before or
  // only now is also found. The values come from the two originals, not from the merge.
  const mudada = Object.keys({ ...agora, ...antes }).find(chave => antes[chave] !== agora[chave])
  return mudada ? mudancaNosAcertos(mudada, antes[mudada], agora[mudada]) : null
}

function oQueMudouNoMes({ mudouDepois }: ApuracaoBeneficio): string | null {
  if (!mudouDepois) return null
  const { pessoas, centavos } = mudouDepois
  return `o ponto, uma ausência ou o valor do vale mudou (${pluralizar(pessoas, 'pessoa', 'pessoas')}, ${valorComSinal(centavos)})`
}

function conferirApuracao(apuracao: ApuracaoBeneficio, pedidos: readonly PedidoBeneficio[]): string | null {
  const mudanca = oQueMudouNosPedidos(apuracao, pedidos) ?? oQueMudouNoMes(apuracao)
  return mudanca && `${mudanca} depois da apuração`
}

export function fraseDosMesesPulados(meses: readonly Mes[]): string | null {
  if (!meses.length) return null
  const [esses, eles] = meses.length > 1 ? ['esses meses', 'eles'] : ['esse mês', 'ele']
  return `falta apurar ${meses.map(rotuloDaCompetencia).join(', ')} (houve pedido que pagou) — a cadeia do saldo pularia ${esses}; apure ${eles} e refaça esta`
}

/** Os pedidos de que `conferirCadeia` precisa: cada apuração conta os acertos desde a anterior, e a primeira, os de sempre. */
export const pedidosDaCadeia = (cabecalhos: readonly Pick<ApuracaoBeneficio, 'anterior'>[]): Filtro => [
  'competencia',
  '>',
  cabecalhos.map(({ anterior }) => anterior?.competencia ?? '').sort()[0] ?? '',
]

/** Por que cada apuração tem de ser refeita; nulo na que está em dia. */
export function conferirCadeia(cabecalhos: readonly ApuracaoBeneficio[], pedidos: readonly PedidoBeneficio[]) {
  const estado = new Map<string, string | null>()

  function elo(apuracao: ApuracaoBeneficio, deAntes: ApuracaoBeneficio | undefined): string | null {
    const { empresaId, competencia: ate, anterior } = apuracao
    // The predecessor in the loaded list takes precedence over the one the apuração recorded. With
    // neither, no start month exists and skipped months are not looked for.
    const de = (deAntes ?? anterior)?.competencia
    const pulados = de && fraseDosMesesPulados(mesesSemApuracao({ empresaId, de, ate, pedidos }))
    // When the predecessor was not loaded, its version and state cannot be checked, so a gap in
    // the months is the one reason this link can give.
    if (pulados || !deAntes) return pulados || null
    const aDeAntes = `a apuração de ${rotuloDaCompetencia(deAntes.competencia)}`
    // The id alone is not enough: redoing the predecessor can keep the id and raise versao, and
    // the balance brought from it would then be old.
    if (anterior?.id !== deAntes.id || anterior.versao !== deAntes.versao)
      return `${aDeAntes} foi feita ou refeita depois desta — o saldo que esta trouxe mudou`
    // Staleness spreads forward: if January is out of date, February gets this sentence, and March
    // gets it in turn because February now has a reason stored.
    return estado.get(deAntes.id) ? `${aDeAntes} está desatualizada (refaça ela primeiro)` : null
  }

  // Entries whose competencia is not a month are dropped here and get no key in the returned map,
  // which differs from the null of an up-to-date one.
  const emOrdem = cabecalhos.filter(({ competencia }) => ehMes(competencia)).sort(porMes)
  for (const daEmpresa of agruparPor(emOrdem, ({ empresaId }) => empresaId).values())
    for (const [i, apuracao] of daEmpresa.entries())
      estado.set(apuracao.id, conferirApuracao(apuracao, pedidos) ?? elo(apuracao, daEmpresa[i - 1]))
  return estado
}
