/*
 * Adds up, per person and account, the acertos that orders carry, from three angles: what was
 * settled between two apurações, what the next month's orders already took from a month, and what
 * goes to payroll as a discount. The first two look only at live orders of one company and return,
 * beside the totals, a short signature per order built from the figures of its acertos. The
 * payroll side takes paying orders of any company and keeps a sentence for each discount. Amounts
 * pass through inteiro before they are added, and the month's abatement is split off by
 * parteQueConta before it can reach a balance.
 */
import { ehMes, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiro } from '@/data/texto/numeros'
import { pedidoPaga, pedidoVivo, ROTULOS_DOS_BENEFICIOS } from '../pedidos/estados'
import { type AcertoNoPedido, type PedidoBeneficio, type PrevistoForaDoSistema, SEM_POSTO } from '../pedidos/tipos'
import { chaveDaConta } from './chaveDaConta'
import { contaNoMapa, impressaoDe, noPosto, somarPorPosto } from './somas'
import { rotuloDaCompetencia } from './textos'
import type { PorPessoaEConta, PorPosto } from './tipos'

export const PREFIXO_DO_ABATIMENTO = 'mes:'

/**
 * Tolerates an order with no acertos list and null entries inside it; an entry whose funcionarioId
 * is not a string is dropped, since nobody could be credited with it.
 */
export const acertosDe = ({ acertos }: PedidoBeneficio): AcertoNoPedido[] =>
  (acertos ?? []).filter(acerto => typeof acerto?.funcionarioId === 'string')

/**
 * Turns one acerto into a line of text for the signature. The month's part is appended only when
 * there is one, so 'f1:500:0' and 'f1:500:0:2024-03:-200:' come out different even though the
 * total is the same 500.
 */
function textoDoAcerto({ funcionarioId, centavos, descontoNaFolhaCentavos, mesCorrente }: AcertoNoPedido): string {
  const proprio = `${funcionarioId}:${inteiro(centavos)}:${inteiro(descontoNaFolhaCentavos)}`
  if (!mesCorrente) return proprio
  const { competencia, centavos: abatido, fora } = mesCorrente
  const previsto = fora ? `${inteiro(fora.previstoCentavos)}/${inteiro(fora.previstoDias)}` : ''
  return `${proprio}:${competencia}:${inteiro(abatido)}:${previsto}`
}

/**
 * Sorting the texts makes the signature independent of the order in which the acertos are stored.
 * The count goes in front, in plain sight, and the hash of the joined texts follows in
 * hexadecimal.
 */
const assinaturaDosAcertos = (acertos: readonly AcertoNoPedido[]): string =>
  `${acertos.length}-${impressaoDe([acertos.map(textoDoAcerto).sort().join('|')]).toString(16)}`

/** O abatimento de um mês que ainda não foi apurado fica à parte: sem a diferença dele, viraria dívida da empresa. */
export function parteQueConta(acerto: AcertoNoPedido, apurado: (mes: Mes) => boolean) {
  const { mesCorrente } = acerto
  // Take centavos 300 with a mesCorrente of -200 for a month not yet settled: aParte is -200,
  // centavos becomes 500, and the posto of the abatement gets +200 back. Once the month is settled
  // aParte is 0 and the 300 counts whole.
  const aParte = mesCorrente && !apurado(mesCorrente.competencia) ? inteiro(mesCorrente.centavos) : 0
  return {
    aParte,
    centavos: inteiro(acerto.centavos) - aParte,
    porPosto: somarPorPosto(acerto.porPosto, noPosto(mesCorrente?.postoId, -aParte)),
    desconto: inteiro(acerto.descontoNaFolhaCentavos),
  }
}

/** O acerto e o abatimento que se anulam no cartão ainda levam o desconto, e o custo de um posto a outro. */
export const mexeNaConta = ({ centavos, desconto, porPosto }: ReturnType<typeof parteQueConta>): boolean =>
  !!centavos || !!desconto || Object.keys(porPosto).length > 0

const vivosDaEmpresa = (pedidos: readonly PedidoBeneficio[], empresaId: string) =>
  pedidos.filter(pedido => pedidoVivo(pedido) && (pedido.empresaId ?? '') === empresaId)

/** O que os pedidos acertaram depois da apuração anterior, até o mês que se apura. */
export function acertosDoPeriodo(
  pedidos: readonly PedidoBeneficio[],
  empresaId: string,
  anterior: Mes | null,
  mes: Mes,
) {
  const porPessoa: PorPessoaEConta<{ centavos: number; porPosto: PorPosto; desconto: number }> = new Map()
  const assinaturas: Record<string, string> = {}
  for (const pedido of vivosDaEmpresa(pedidos, empresaId)) {
    // The window is open at the start and closed at the end: with anterior 2024-03 and mes
    // 2024-05, the orders of April and May count. Without an anterior there is no lower bound.
    // Comparing as text works because months are written year first.
    if (pedido.competencia > mes || (anterior && pedido.competencia <= anterior)) continue
    // A zero total is kept when it carries a mesCorrente, because splitting that part off can
    // leave a non-zero amount behind.
    const acertos = acertosDe(pedido).filter(({ centavos, mesCorrente }) => inteiro(centavos) || mesCorrente)
    // Signed before mexeNaConta filters anything, so an acerto that moves nothing in the account
    // still counts in the signature.
    if (acertos.length) assinaturas[pedido.id] = assinaturaDosAcertos(acertos)
    for (const acerto of acertos) {
      // A month counts as settled here only up to the previous apuração; an abatement for a later
      // month, or any abatement when there is no previous one, is set aside.
      const parte = parteQueConta(acerto, abatido => !!anterior && abatido <= anterior)
      if (!mexeNaConta(parte)) continue
      const { centavos, porPosto, desconto } = parte
      const vazia = () => ({ centavos: 0, porPosto: {}, desconto: 0 })
      // The object returned is the one held in the map, so the additions below accumulate over
      // several orders of the same person and account.
      const conta = contaNoMapa(porPessoa, acerto.funcionarioId, chaveDaConta(pedido), vazia)
      conta.centavos += centavos
      conta.desconto += desconto
      conta.porPosto = somarPorPosto(conta.porPosto, porPosto)
    }
  }
  return { porPessoa, assinaturas }
}

/**
 * What one account had taken from it in advance: the sum, the posto, the purchase made outside the
 * system if one was remembered, and the ids of the orders involved.
 */
export interface AbatidoNoMes {
  centavos: number
  postoId: string
  fora: PrevistoForaDoSistema | null
  pedidos: string[]
}

const lerPrevisto = (fora: PrevistoForaDoSistema): PrevistoForaDoSistema => ({
  previstoCentavos: inteiro(fora.previstoCentavos),
  previstoDias: inteiro(fora.previstoDias),
  valorDiaCentavos: inteiro(fora.valorDiaCentavos),
  postoId: fora.postoId || null,
})

/** O que os pedidos do mês seguinte já tiraram deste. */
export function abatimentosDoMes(pedidos: readonly PedidoBeneficio[], mes: Mes, empresaId: string) {
  const porPessoa: PorPessoaEConta<AbatidoNoMes> = new Map()
  const assinaturas: Record<string, string> = {}
  // A malformed month yields false, which no order's competencia equals, so the result is empty
  // instead of an error in the month arithmetic.
  const seguinte = ehMes(mes) && proximaCompetencia(mes)
  for (const pedido of vivosDaEmpresa(pedidos, empresaId)) {
    if (pedido.competencia !== seguinte) continue
    const acertos = acertosDe(pedido).filter(({ mesCorrente }) => mesCorrente?.competencia === mes)
    // The prefix keeps these keys apart from those of acertosDoPeriodo, which uses the bare order
    // id.
    if (acertos.length) assinaturas[PREFIXO_DO_ABATIMENTO + pedido.id] = assinaturaDosAcertos(acertos)
    for (const { funcionarioId, mesCorrente } of acertos) {
      // The filter above only lets through acertos whose mesCorrente is of this month, hence the
      // assertion.
      const { centavos, postoId, fora } = mesCorrente!
      const vazio = (): AbatidoNoMes => ({ centavos: 0, postoId: postoId || SEM_POSTO, fora: null, pedidos: [] })
      const abatido = contaNoMapa(porPessoa, funcionarioId, chaveDaConta(pedido), vazio)
      abatido.centavos += inteiro(centavos)
      // The first outside purchase found wins; later ones for the same account do not replace or
      // add to it, while centavos keeps adding up. The posto also comes from the first acerto.
      abatido.fora ??= fora ? lerPrevisto(fora) : null
      abatido.pedidos.push(pedido.id)
    }
  }
  return { porPessoa, assinaturas }
}

export interface DescontoDosAcertos {
  vrCentavos: number
  vaCentavos: number
  explicacao: string[]
}

/** O desconto de um vale creditado a mais só entra na folha do mês em que o crédito é carregado. */
export function descontosNaFolhaDoMes(pedidos: readonly PedidoBeneficio[], mes: Mes) {
  const porPessoa = new Map<string, DescontoDosAcertos>()
  for (const pedido of pedidos) {
    // Transport never reaches payroll by this path, and the order must pass pedidoPaga, a
    // different test from the pedidoVivo used above.
    if (pedido.competencia !== mes || pedido.beneficio === 'VT' || !pedidoPaga(pedido)) continue
    for (const { funcionarioId, descontoNaFolhaCentavos } of acertosDe(pedido)) {
      const desconto = inteiro(descontoNaFolhaCentavos)
      if (!desconto) continue
      const dela = porPessoa.get(funcionarioId) ?? { vrCentavos: 0, vaCentavos: 0, explicacao: [] }
      // With VT already skipped, whatever is not VA goes to the VR total.
      dela[pedido.beneficio === 'VA' ? 'vaCentavos' : 'vrCentavos'] += desconto
      dela.explicacao.push(
        `${ROTULOS_DOS_BENEFICIOS[pedido.beneficio]}: ${formatarCentavos(desconto)} de desconto do vale a mais creditado no pedido de ${rotuloDaCompetencia(mes)} (${pedido.id}) — dobra ou folga trabalhada de meses anteriores (o desconto acompanha o crédito).`,
      )
      porPessoa.set(funcionarioId, dela)
    }
  }
  return porPessoa
}
