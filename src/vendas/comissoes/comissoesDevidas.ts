import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import type { ComissaoNaConta, ItemDeComissaoNaConta } from '@/financeiro/despesa'
import { type Movimento, movimentosDaFatura } from './movimentosDaFatura'
import { regraEfetiva } from './regraEfetiva'
import type { RegraDeComissao, RegraEfetiva } from './tipos'

export interface Vendedor {
  vendedorId: string
  vendedorNome: string
}

export interface VendasAComissionar {
  contratos: readonly Contrato[]
  /** Quem vendeu cada contrato, pelo lead de que ele veio. */
  quemVendeu: ReadonlyMap<string, Vendedor>
  regras: readonly RegraDeComissao[]
  faturas: readonly Fatura[]
}

export interface ItemDevido extends Vendedor {
  item: ItemDeComissaoNaConta
}

/** O que já se pagou por uma fatura, ou pela assinatura de um contrato, e não se muda mais. */
interface Pago extends Vendedor {
  primeiro: ItemDeComissaoNaConta
  porMes: Map<Mes, { baseCentavos: number; valorCentavos: number }>
}

/** Uma fatura ou, sem ela, a assinatura do contrato. */
interface Venda {
  chave: string
  contrato: Contrato
  fatura?: Fatura
  regra: RegraEfetiva | null
  competencia: Mes
  primeiroMes: Mes
  pago?: Pago
}

interface Pendente extends ItemDevido {
  chave: string
  em: Dia
  regra: RegraEfetiva
}

const chaveDe = (contratoId: string, faturaId = '') => `${contratoId}|${faturaId}`

function lerPagos(contas: readonly ComissaoNaConta[]): Map<string, Pago> {
  const pagos = new Map<string, Pago>()
  for (const { vendedorId, vendedorNome, itens } of contas)
    for (const item of itens) {
      const chave = chaveDe(item.contratoId, item.faturaId)
      const pago = pagos.get(chave) ?? { vendedorId, vendedorNome, primeiro: item, porMes: new Map() }
      const { baseCentavos = 0, valorCentavos = 0 } = pago.porMes.get(item.competenciaOrigem) ?? {}
      pago.porMes.set(item.competenciaOrigem, {
        baseCentavos: baseCentavos + item.baseCentavos,
        valorCentavos: valorCentavos + item.valorCentavos,
      })
      pagos.set(chave, pago)
    }
  return pagos
}

/** A regra de cada contrato vendido. A negociada que se desligou deixa valer a do vendedor. */
export function regrasDosContratos({ contratos, quemVendeu, regras }: Omit<VendasAComissionar, 'faturas'>) {
  const negociadas = new Map(regras.filter(({ contratoId, ativo }) => contratoId && ativo).map(r => [r.contratoId, r]))
  const gerais = new Map(regras.filter(({ contratoId }) => !contratoId).map(regra => [regra.vendedorId, regra]))
  return new Map(
    contratos.map(({ id }) => {
      const doContrato = quemVendeu.get(id)
      const negociada = negociadas.get(id)
      const doVendedor = gerais.get(doContrato?.vendedorId || negociada?.vendedorId || '')
      return [id, regraEfetiva({ doContrato, negociada, doVendedor })]
    }),
  )
}

function listarVendas(dados: VendasAComissionar, pagos: ReadonlyMap<string, Pago>): Venda[] {
  const regras = regrasDosContratos(dados)
  const faturasDe = agruparPor(dados.faturas, ({ contratoId }) => contratoId)
  return dados.contratos.flatMap(contrato => {
    const doContrato = (faturasDe.get(contrato.id) ?? []).map(fatura => ({
      fatura,
      competencia: competenciaDaFatura(fatura),
    }))
    const meses = doContrato.map(({ competencia }) => competencia).filter(Boolean)
    const primeiroMes = contrato.vigenciaInicio?.slice(0, 7) || meses.sort()[0] || ''
    return [{ competencia: primeiroMes, fatura: undefined }, ...doContrato].map(({ fatura, competencia }) => {
      const chave = chaveDe(contrato.id, fatura?.id)
      const regra = regras.get(contrato.id) ?? null
      return { chave, contrato, fatura, regra, competencia, primeiroMes, pago: pagos.get(chave) }
    })
  })
}

/** Uma fatura que já rendeu comissão segue a regra com que rendeu: mudar a regra não mexe no que se pagou. */
function termosDe({ pago, regra }: Venda) {
  if (!pago) return regra && { ...regra, comRetencao: regra.retencaoEntraNaBase }
  const { base, percentualPct, semRetencao } = pago.primeiro
  return { base, percentualPct, comRetencao: !semRetencao }
}

function movimentosDa(venda: Venda): Movimento[] {
  const termos = termosDe(venda)
  const { contrato, fatura, primeiroMes } = venda
  if (!termos) return []
  if (fatura) return movimentosDaFatura(fatura, termos.base, termos.comRetencao)
  const baseCentavos = contrato.valorMensalCentavos ?? 0
  return termos.base === 'assinatura' && primeiroMes ? [{ em: `${primeiroMes}-01`, baseCentavos }] : []
}

function regraVale({ ativo, prazoMeses, desligadoEm, aoDesligar }: RegraEfetiva, venda: Venda, em: Dia): boolean {
  const ultimoMes = prazoMeses ? mesAnterior(venda.primeiroMes || venda.competencia, 1 - prazoMeses) : '9999-12'
  const saiuAntes = aoDesligar === 'encerra' && !!desligadoEm && em > desligadoEm
  return ativo && venda.competencia <= ultimoMes && !saiuAntes
}

function montarItem(venda: Venda, mes: Mes, baseCentavos: number, valorCentavos: number): ItemDeComissaoNaConta {
  const { base, percentualPct, comRetencao } = termosDe(venda)!
  return {
    contratoId: venda.contrato.id,
    clienteId: venda.contrato.clienteId,
    ...(venda.fatura && { faturaId: venda.fatura.id }),
    base,
    competenciaOrigem: mes,
    baseCentavos,
    percentualPct,
    valorCentavos,
    ...(baseCentavos < 0 && { estorno: true as const }),
    ...(!comRetencao && { semRetencao: true as const }),
  }
}

/** O que já se lançou no mês conta primeiro: o que chega depois fica com o que sobra do teto. */
function aplicarTeto(pendentes: readonly Pendente[], vendas: readonly Venda[]): void {
  const usado = new Map<string, number>()
  const somar = (chave: string, centavos: number) => usado.set(chave, (usado.get(chave) ?? 0) + centavos)
  for (const { regra, pago } of vendas)
    if (regra?.tetoNoMesCentavos)
      for (const [mes, { valorCentavos }] of pago?.porMes ?? []) somar(`${regra.id}|${mes}`, valorCentavos)
  for (const { regra, item } of pendentes.toSorted((a, b) => (a.em < b.em ? -1 : Number(a.em > b.em)))) {
    if (!regra.tetoNoMesCentavos) continue
    const chave = `${regra.id}|${item.competenciaOrigem}`
    const resta = Math.max(0, regra.tetoNoMesCentavos - (usado.get(chave) ?? 0))
    item.valorCentavos = Math.min(item.valorCentavos, resta)
    somar(chave, item.valorCentavos)
  }
}

const parteDe = (valorCentavos: number, parte: number, inteiro: number): number =>
  inteiro ? Math.round((valorCentavos * parte) / inteiro) : 0

/** A base de um mês já pago mudou: um recebimento entrou atrasado, ou foi desfeito. */
function diferencasDoPago(venda: Venda, porMes: ReadonlyMap<Mes, Movimento[]>): ItemDevido[] {
  const { pago } = venda
  return [...(pago?.porMes ?? [])].flatMap(([mes, { baseCentavos, valorCentavos }]) => {
    const agora = (porMes.get(mes) ?? []).reduce((soma, movimento) => soma + movimento.baseCentavos, 0)
    const mudou = agora - baseCentavos
    if (!mudou) return []
    const valor = baseCentavos
      ? parteDe(valorCentavos, mudou, baseCentavos)
      : Math.round((mudou * pago!.primeiro.percentualPct) / 100)
    const { vendedorId, vendedorNome } = pago!
    return { vendedorId, vendedorNome, item: montarItem(venda, mes, mudou, valor) }
  })
}

/** Tudo o que se deve a quem vendeu até o fim do mês, menos o que `contas`, que já não mudam, pagaram. */
export function comissoesDevidas(
  dados: VendasAComissionar,
  contas: readonly ComissaoNaConta[],
  ate: Mes,
): ItemDevido[] {
  const vendas = listarVendas(dados, lerPagos(contas))
  const lidas = vendas.map(venda => {
    const movimentos = movimentosDa(venda).filter(({ em }) => em.slice(0, 7) <= ate)
    const porMes = agruparPor(movimentos, ({ em }) => em.slice(0, 7))
    const novos = movimentos.filter(({ em }) => !venda.pago?.porMes.has(em.slice(0, 7)))
    return { venda, porMes, novos }
  })

  const pendentes = lidas.flatMap(({ venda, novos }) =>
    novos.flatMap(({ em, baseCentavos }): Pendente[] => {
      const { regra, chave } = venda
      const percentualPct = termosDe(venda)?.percentualPct ?? 0
      if (baseCentavos <= 0 || percentualPct <= 0 || !regra || !regraVale(regra, venda, em)) return []
      const item = montarItem(venda, em.slice(0, 7), baseCentavos, Math.round((baseCentavos * percentualPct) / 100))
      return [{ chave, em, regra, item, vendedorId: regra.vendedorId, vendedorNome: regra.vendedorNome }]
    }),
  )
  aplicarTeto(pendentes, vendas)

  const pendentesDe = agruparPor(pendentes, ({ chave }) => chave)
  const resto = lidas.flatMap(({ venda, porMes, novos }): ItemDevido[] => {
    const renderam = [
      ...(pendentesDe.get(venda.chave) ?? []).map(({ item }) => item),
      ...(venda.pago?.porMes.values() ?? []),
    ].filter(({ baseCentavos }) => baseCentavos > 0)
    const base = renderam.reduce((soma, { baseCentavos }) => soma + baseCentavos, 0)
    const valor = renderam.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
    const deQuem = venda.pago ?? venda.regra
    const estornos = novos.flatMap(({ em, baseCentavos }) => {
      if (baseCentavos >= 0 || !base || !deQuem) return []
      const { vendedorId, vendedorNome } = deQuem
      const item = montarItem(venda, em.slice(0, 7), baseCentavos, parteDe(valor, baseCentavos, base))
      return [{ vendedorId, vendedorNome, item }]
    })
    return [...estornos, ...diferencasDoPago(venda, porMes)]
  })
  return [...pendentes.map(({ vendedorId, vendedorNome, item }) => ({ vendedorId, vendedorNome, item })), ...resto]
}
