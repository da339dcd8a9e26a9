import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { ComissaoNaConta, ItemDeComissaoNaConta } from '@/data/lancamentos/despesa'
import { todosNaData } from '@/data/passado/passado'
import { valorReajustadoDoMes } from '@/faturamento/contratos/valorDoMes'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Contrato, Fatura } from '@/faturamento/tipos'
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
  /** Por vendedor, o último dia que a ficha dele diz; o da regra, escrito à mão, vale primeiro. */
  saidas?: ReadonlyMap<string, Dia>
  faturas: readonly Fatura[]
}

export interface ItemDevido extends Vendedor {
  item: ItemDeComissaoNaConta
}

/** O que já se pagou por uma fatura, ou pela assinatura de um contrato, e não se muda mais. */
interface Pago extends Vendedor {
  primeiro: ItemDeComissaoNaConta
  /** Quase sempre um só. */
  porMes: { mes: Mes; baseCentavos: number; valorCentavos: number }[]
}

/** Uma fatura ou, sem ela, a assinatura do contrato. */
interface Venda {
  contrato: Contrato
  fatura?: Fatura
  regra: RegraEfetiva | null
  regraDoMes: (mes: Mes) => RegraEfetiva | null
  competencia: Mes
  primeiroMes: Mes
  pago?: Pago
  termos: Termos | null
}

interface Termos extends Pick<RegraEfetiva, 'base' | 'percentualPct'> {
  comRetencao: boolean
}

interface Pendente extends ItemDevido {
  em: Dia
  /** A do mês em que a base surgiu, de que é o teto; nula na venda já paga que ficou sem regra. */
  regra: RegraEfetiva | null
}

interface ItemPago {
  conta: ComissaoNaConta
  item: ItemDeComissaoNaConta
}

/** Por fatura, os de um contrato. */
function lerPagos(itens: readonly ItemPago[]): Map<string | undefined, Pago> {
  const pagos = new Map<string | undefined, Pago>()
  for (const { conta, item } of itens) {
    const { vendedorId, vendedorNome } = conta
    const { faturaId, competenciaOrigem: mes, baseCentavos, valorCentavos } = item
    const pago = pagos.get(faturaId)
    const doMes = pago?.porMes.find(parte => parte.mes === mes)
    if (doMes) {
      doMes.baseCentavos += baseCentavos
      doMes.valorCentavos += valorCentavos
    } else if (pago) pago.porMes.push({ mes, baseCentavos, valorCentavos })
    else
      pagos.set(faturaId, { vendedorId, vendedorNome, primeiro: item, porMes: [{ mes, baseCentavos, valorCentavos }] })
  }
  return pagos
}

/**
 * A última é a que vale: das em vigor, a mais antiga. Quem faz uma nova desliga a antiga, e até o mês em que a desligou ainda era
 * ela.
 */
const aQueValeNoFim = (regras: readonly RegraDeComissao[]): RegraDeComissao[] =>
  regras.toSorted((a, b) => Number(a.ativo) - Number(b.ativo) || (paraMs(b.criadoEm) || 0) - (paraMs(a.criadoEm) || 0))

/** Por vendedor, a regra sem contrato. */
export const regrasGerais = (regras: readonly RegraDeComissao[]): Map<string, RegraDeComissao> =>
  new Map(aQueValeNoFim(regras.filter(({ contratoId }) => !contratoId)).map(regra => [regra.vendedorId, regra]))

/** A regra de cada contrato vendido. A negociada que se desligou deixa valer a do vendedor. */
export function regrasDosContratos({ contratos, quemVendeu, regras, saidas }: Omit<VendasAComissionar, 'faturas'>) {
  const negociadas = new Map(
    aQueValeNoFim(regras.filter(({ contratoId, ativo }) => contratoId && ativo)).map(r => [r.contratoId, r]),
  )
  const gerais = regrasGerais(regras)
  return new Map(
    contratos.map(({ id, vendedorId }) => {
      const negociada = negociadas.get(id)
      // Quem tem hoje o lead não leva a comissão que se combinou com outra pessoa, se o contrato não diz quem o vendeu.
      const doContrato = negociada && !vendedorId ? undefined : quemVendeu.get(id)
      const doVendedor = gerais.get(doContrato?.vendedorId || negociada?.vendedorId || '')
      const regra = regraEfetiva({ doContrato, negociada, doVendedor })
      const desligadoEm = regra?.desligadoEm || saidas?.get(regra?.vendedorId ?? '') || null
      return [id, regra && { ...regra, desligadoEm }]
    }),
  )
}

/** A regra com que cada contrato rende em cada mês. */
function lerRegrasDosMeses(dados: VendasAComissionar) {
  const dosMeses = new Map<Mes, ReturnType<typeof regrasDosContratos>>()
  const deHoje = regrasDosContratos(dados)
  function lerDoMes(mes: Mes) {
    const regras = todosNaData(dados.regras, mes && `${mes}-01`)
    return regras === dados.regras ? deHoje : regrasDosContratos({ ...dados, regras })
  }
  return (contratoId: string, mes: Mes): RegraEfetiva | null => {
    if (!dosMeses.has(mes)) dosMeses.set(mes, lerDoMes(mes))
    return dosMeses.get(mes)!.get(contratoId) ?? null
  }
}

/** Uma fatura que já rendeu comissão segue a regra com que rendeu: mudar a regra não mexe no que se pagou. */
function termosDe(pago: Pago | undefined, regra: RegraEfetiva | null): Termos | null {
  if (pago) {
    const { base, percentualPct, semRetencao } = pago.primeiro
    return { base, percentualPct, comRetencao: !semRetencao }
  }
  return regra && { base: regra.base, percentualPct: regra.percentualPct, comRetencao: regra.retencaoEntraNaBase }
}

/** Encerrou-se antes do primeiro dia: o cliente não paga mensalidade nenhuma. */
const nuncaComecou = ({ vigenciaInicio, vigenciaFim }: Contrato): boolean =>
  !!vigenciaInicio && !!vigenciaFim && vigenciaFim < vigenciaInicio

const primeiraMensalidade = (contrato: Contrato, primeiroMes: Mes): number =>
  primeiroMes && !nuncaComecou(contrato) ? valorReajustadoDoMes(contrato, primeiroMes).valorCentavos : 0

/** O mês em que se fatura diz sobre o quê se ganha; o primeiro em que isso rende, quanto. */
function regraAoRender(fatura: Fatura, regraDoMes: (mes: Mes) => RegraEfetiva | null): RegraEfetiva | null {
  const aoFaturar = regraDoMes(competenciaDaFatura(fatura))
  if (!aoFaturar) return null
  const { base, retencaoEntraNaBase } = aoFaturar
  const [primeiro] = movimentosDaFatura(fatura, base, retencaoEntraNaBase)
    .map(({ em }) => em.slice(0, 7))
    .sort()
  const doMes = primeiro ? regraDoMes(primeiro) : aoFaturar
  return doMes && { ...doMes, base, retencaoEntraNaBase }
}

function* vendasDo(
  contrato: Contrato,
  faturas: readonly Fatura[],
  regraDoMes: (mes: Mes) => RegraEfetiva | null,
  pagos: ReadonlyMap<string | undefined, Pago>,
): Generator<Venda> {
  const meses = () => faturas.map(competenciaDaFatura).filter(Boolean).sort()
  const primeiroMes = contrato.vigenciaInicio?.slice(0, 7) || meses()[0] || ''
  const aoComecar = regraDoMes(primeiroMes)
  const rendePelaAssinatura =
    aoComecar?.base === 'assinatura' && aoComecar.percentualPct > 0 && primeiraMensalidade(contrato, primeiroMes) > 0
  for (const fatura of [undefined, ...faturas]) {
    const competencia = fatura ? competenciaDaFatura(fatura) : primeiroMes
    const pago = pagos.get(fatura?.id)
    const regra = fatura ? regraAoRender(fatura, regraDoMes) : aoComecar
    // Quem ganha pela assinatura não ganha também pelas faturas do mesmo contrato, nem o contrário.
    const rendeDeOutroJeito = pagos.size > 0 ? pagos.has(undefined) === !!fatura : !!fatura && rendePelaAssinatura
    const termos = !pago && rendeDeOutroJeito ? null : termosDe(pago, regra)
    yield { contrato, fatura, regra, regraDoMes, competencia, primeiroMes, pago, termos }
  }
}

function movimentosDa(venda: Venda): Movimento[] {
  const { contrato, fatura, primeiroMes, termos, pago } = venda
  if (!termos) return []
  if (fatura) return movimentosDaFatura(fatura, termos.base, termos.comRetencao)
  // A primeira mensalidade se paga uma vez: o que o contrato passou a valer depois não a muda.
  const baseCentavos = pago || termos.base !== 'assinatura' ? 0 : primeiraMensalidade(contrato, primeiroMes)
  return baseCentavos ? [{ em: `${primeiroMes}-01`, baseCentavos }] : []
}

function regraVale({ ativo, prazoMeses, desligadoEm, aoDesligar }: RegraEfetiva, venda: Venda, em: Dia): boolean {
  const ultimoMes = prazoMeses ? mesAnterior(venda.primeiroMes || venda.competencia, 1 - prazoMeses) : '9999-12'
  const saiuAntes = aoDesligar === 'encerra' && !!desligadoEm && em > desligadoEm
  return ativo && venda.competencia <= ultimoMes && !saiuAntes
}

function montarItem(venda: Venda, mes: Mes, baseCentavos: number, valorCentavos: number): ItemDeComissaoNaConta {
  const { base, percentualPct, comRetencao } = venda.termos!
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

/** Por regra e mês, o que já se gastou do teto. */
type TetosUsados = Map<string, number>

const gastarDoTeto = (usados: TetosUsados, regra: RegraEfetiva, mes: Mes, centavos: number) =>
  usados.set(`${regra.id}|${mes}`, (usados.get(`${regra.id}|${mes}`) ?? 0) + centavos)

/** O que já se lançou no mês contou primeiro: o que chega depois fica com o que sobra. */
function aplicarTeto(pendentes: readonly Pendente[], usados: TetosUsados): void {
  for (const { regra, item } of [...pendentes].sort((a, b) => (a.em < b.em ? -1 : Number(a.em > b.em)))) {
    if (!regra?.tetoNoMesCentavos) continue
    const mes = item.competenciaOrigem
    const resta = Math.max(0, regra.tetoNoMesCentavos - (usados.get(`${regra.id}|${mes}`) ?? 0))
    item.valorCentavos = Math.min(item.valorCentavos, resta)
    gastarDoTeto(usados, regra, mes, item.valorCentavos)
  }
}

const parteDe = (valorCentavos: number, parte: number, inteiro: number): number =>
  inteiro ? Math.round((valorCentavos * parte) / inteiro) : 0

const somarBases = (partes: readonly { baseCentavos: number }[]): number =>
  partes.reduce((soma, { baseCentavos }) => soma + baseCentavos, 0)

/**
 * A base de um mês já pago mudou: um recebimento entrou atrasado, ou foi desfeito. O que entra rende o percentual: na
 * proporção do que se pagou, a parte de uns centavos que se arredondou valeria para tudo.
 */
function diferencasDoPago(venda: Venda, pago: Pago, movimentos: readonly Movimento[]): Pendente[] {
  return pago.porMes.flatMap(({ mes, baseCentavos, valorCentavos }) => {
    const mudou = somarBases(movimentos.filter(({ em }) => em.startsWith(mes))) - baseCentavos
    if (!mudou) return []
    const valor =
      mudou < 0 && baseCentavos > 0
        ? parteDe(valorCentavos, mudou, baseCentavos)
        : Math.round((mudou * pago.primeiro.percentualPct) / 100)
    const { vendedorId, vendedorNome } = pago
    const item = montarItem(venda, mes, mudou, valor)
    return { em: `${mes}-01`, regra: venda.regraDoMes(mes), vendedorId, vendedorNome, item }
  })
}

function pendenteDe(venda: Venda, { em, baseCentavos }: Movimento): Pendente[] {
  const mes = em.slice(0, 7)
  const regra = venda.regraDoMes(mes)
  const percentualPct = venda.termos?.percentualPct ?? 0
  if (percentualPct <= 0 || !regra || !regraVale(regra, venda, em)) return []
  const { vendedorId, vendedorNome } = regra
  const item = montarItem(venda, mes, baseCentavos, Math.round((baseCentavos * percentualPct) / 100))
  return [{ em, regra, item, vendedorId, vendedorNome }]
}

/** Estorna-se na proporção do que a venda rendeu, e só depois de se saber quanto foi. */
function estornoDe(venda: Venda, { em, baseCentavos }: Movimento, pendentes: readonly Pendente[]): ItemDevido[] {
  const deQuem = venda.pago ?? venda.regra
  const renderam = [...pendentes.map(({ item }) => item), ...(venda.pago?.porMes ?? [])].filter(
    parte => parte.baseCentavos > 0,
  )
  const base = somarBases(renderam)
  if (!base || !deQuem) return []
  const valor = renderam.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  const { vendedorId, vendedorNome } = deQuem
  return [
    {
      vendedorId,
      vendedorNome,
      item: montarItem(venda, em.slice(0, 7), baseCentavos, parteDe(valor, baseCentavos, base)),
    },
  ]
}

/** Tudo o que se deve a quem vendeu até o fim do mês, menos o que `contas`, que já não mudam, pagaram. */
export function comissoesDevidas(
  dados: VendasAComissionar,
  contas: readonly ComissaoNaConta[],
  ate: Mes,
): ItemDevido[] {
  const faturas = mapaPorId(dados.faturas)
  // A fatura pode ter mudado de contrato depois de render.
  const pagosDe = agruparPor(
    contas.flatMap(conta => conta.itens.map((item): ItemPago => ({ conta, item }))),
    ({ item }) => faturas.get(item.faturaId ?? '')?.contratoId ?? item.contratoId,
  )
  const regraDe = lerRegrasDosMeses(dados)
  const faturasDe = agruparPor(dados.faturas, ({ contratoId }) => contratoId)
  const usados: TetosUsados = new Map()
  const pendentes: Pendente[] = []
  const porEstornar: [venda: Venda, movimento: Movimento][] = []
  for (const contrato of dados.contratos) {
    const { id } = contrato
    const pagos = lerPagos(pagosDe.get(id) ?? [])
    for (const venda of vendasDo(contrato, faturasDe.get(id) ?? [], mes => regraDe(id, mes), pagos)) {
      const { pago } = venda
      const movimentos = movimentosDa(venda).filter(({ em }) => em.slice(0, 7) <= ate)
      if (pago && venda.fatura) pendentes.push(...diferencasDoPago(venda, pago, movimentos))
      for (const { mes, valorCentavos } of pago?.porMes ?? []) {
        const regra = regraDe(id, mes)
        if (regra?.tetoNoMesCentavos) gastarDoTeto(usados, regra, mes, valorCentavos)
      }
      for (const movimento of movimentos) {
        if (pago?.porMes.some(({ mes }) => movimento.em.startsWith(mes))) continue
        if (movimento.baseCentavos > 0) pendentes.push(...pendenteDe(venda, movimento))
        else porEstornar.push([venda, movimento])
      }
    }
  }
  aplicarTeto(pendentes, usados)
  const pendentesDe = agruparPor(porEstornar.length ? pendentes : [], ({ item }) => item.faturaId)
  const estornos = porEstornar.flatMap(([venda, movimento]) =>
    estornoDe(venda, movimento, pendentesDe.get(venda.fatura?.id) ?? []),
  )
  return [...pendentes, ...estornos]
}
