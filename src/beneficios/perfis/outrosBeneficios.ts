/*
 * Works out what a profile's benefits, apart from the vouchers, cost the company in a month and
 * how much is discounted from the employee. Stored rows are validated first, then each benefit in
 * force is joined to the person's enrolment and becomes either an item with no amounts or a
 * calculated one. Items yield the payroll discounts, the company's total and the warnings. The
 * line-by-line view runs that same calculation and adds the benefits that did not enter, so both
 * show the same amounts.
 */
import type { AdesaoAOutroBeneficio, Funcionario } from '@/cadastro/tipos'
import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { AVOS_DO_MES, avosDoMes, emAvos } from '@/folha/salario/avosDoMes'
import type { OutroBeneficio, PerfilBeneficio, TipoDeOutroBeneficio } from '../tipos'
import { parteEmCentavos } from '../transporte/regraDeDesconto'
import { registrosDe } from '../transporte/valeTransporte'
import { type PlanosDaFicha, planosJaDescontadosNaFicha } from './descontosRecorrentes'
import { lerAdesoes, lerOutrosBeneficios, TIPOS_DE_OUTRO_BENEFICIO } from './lerOutrosBeneficios'

/**
 * Used where a benefit type has no payroll item of its own, so that a discount row still has one.
 */
const VERBA_GERAL = 'descontoRecorrente'

/** As verbas do que no mês já tinha acabado, para a pessoa ou para todos os do perfil. */
export const verbasDoQueAcabou = (
  { outrosBeneficios }: Pick<Funcionario, 'outrosBeneficios'>,
  perfil: Pick<PerfilBeneficio, 'outros'> | null,
  mes: Mes,
): Set<string> =>
  new Set(
    [...lerAdesoes(outrosBeneficios, []), ...lerOutrosBeneficios(perfil?.outros, [])].flatMap(({ tipo, ate }) => {
      // The lookup finds an entry because both readers leave only types that exist in the table.
      const { verba, verbaForaDoPat } = TIPOS_DE_OUTRO_BENEFICIO[tipo as TipoDeOutroBeneficio]
      // Strictly before the month: something ending in March still counts in March. Both payroll
      // items are returned, since whether the company is in the PAT is not known at this point.
      return ate && ate < mes ? [verba ?? VERBA_GERAL, verbaForaDoPat ?? []].flat() : []
    }),
  )

const AVISO_DO_COMBUSTIVEL =
  'o combustível pago junto com o salário tem natureza de salário quando não se presta contas dele — o contador decide como lançar; a conta do mês não o soma'
const AVISO_DA_CRECHE = 'reembolso pelo recibo da creche, até o teto — sem recibo, nada se paga'

const TETO_DO_PAT_PCT = 20

/**
 * Both ends are included, and an empty end month means it is still running. With de 2026-01 and
 * ate 2026-03, March is in and April is out.
 */
const emVigor = ({ de, ate }: { de: Mes; ate?: Mes | null }, mes: Mes): boolean => de <= mes && (!ate || ate >= mes)

/** Por que o desconto não pode ser feito; nulo quando pode. */
function faltaAutorizacao(
  { origem }: Pick<OutroBeneficio, 'origem'>,
  adesao: Pick<AdesaoAOutroBeneficio, 'autorizadoEm'> | undefined,
  mes: Mes,
): string | null {
  // A benefit that comes from a collective agreement skips the date check, even when the person
  // has no enrolment.
  if (origem?.tipo === 'convencao') return null
  const dia = adesao?.autorizadoEm
  if (!dia) return 'sem a autorização escrita do desconto marcada na ficha (CLT art. 462; Súmula 342 do TST)'
  // Only the month of the authorisation counts, so one dated 2026-03-31 already allows the whole
  // March discount.
  return dia.slice(0, 7) <= mes ? null : `a autorização escrita é de ${diaBr(dia)} — vale só daquele mês em diante`
}

/**
 * In calculated items the company's part is gross minus discount; in those marked foraDaConta all
 * three amounts are zero. The amount without authorisation is filled only when a discount was
 * calculated and then withheld.
 */
export interface ItemDeOutroBeneficio {
  beneficioId: string
  tipo: TipoDeOutroBeneficio
  nome: string
  verba: string | null
  brutoCentavos: number
  descontoCentavos: number
  empresaCentavos: number
  referencia: string
  avisos: string[]
  foraDaConta?: true
  tetoCentavos?: number
  descontoSemAutorizacaoCentavos?: number
}

export interface DescontoDeOutroBeneficio {
  id: string
  descricao: string
  valorCentavos: number
  referencia: string
  verba: string
  beneficioId: string
  tipoDoBeneficio: TipoDeOutroBeneficio
}

export interface PedidoDosOutrosBeneficios {
  perfil: Pick<PerfilBeneficio, 'outros'> | null
  func: Pick<Funcionario, 'outrosBeneficios' | 'descontosRecorrentes' | 'admissao' | 'desligamentoEm'>
  competencia: Mes
  /** Os trigésimos do mês com vínculo, quando quem chama já os sabe. */
  avosOuDiasDeVinculo?: number
  empresaNoPat: boolean
  /** A saída que ainda não está na ficha. */
  desligamentoEm?: Dia | null
}

/**
 * Returns null when the benefit should follow the normal calculation. Otherwise the item appears
 * with zero amounts and a reason, so it can be shown without changing the totals.
 */
function itemForaDaConta(
  beneficio: OutroBeneficio,
  adesao: AdesaoAOutroBeneficio | undefined,
  planos: PlanosDaFicha,
): ItemDeOutroBeneficio | null {
  const { id, tipo, nome, valorCentavos } = beneficio
  const comum = {
    beneficioId: id,
    tipo,
    nome,
    verba: null,
    brutoCentavos: 0,
    descontoCentavos: 0,
    empresaCentavos: 0,
    foraDaConta: true as const,
  }
  if (tipo === 'combustivel') return { ...comum, referencia: 'fora da conta', avisos: [AVISO_DO_COMBUSTIVEL] }
  if (tipo === 'creche') {
    // The person's own amount replaces the profile's ceiling, even when it is zero.
    const tetoCentavos = adesao?.valorCentavos ?? valorCentavos
    const teto = formatarCentavos(tetoCentavos)
    return { ...comum, tetoCentavos, referencia: `teto ${teto}`, avisos: [`${AVISO_DA_CRECHE} (${teto})`] }
  }
  // Only these two types are looked up among the plans the record already discounts; the remaining
  // types go on to the normal calculation.
  if ((tipo !== 'saude' && tipo !== 'odonto') || !planos[tipo].length) return null
  const descricoes = planos[tipo].map(descricao => `"${descricao}"`).join(', ')
  return {
    ...comum,
    referencia: 'já na ficha',
    avisos: [
      `a ficha já desconta ${descricoes} como desconto recorrente — o do perfil não entra, para não cobrar duas vezes. Deixe um só (o do perfil ou o da ficha).`,
    ],
  }
}

/**
 * Expects a value already reduced to the days worked. The percentage therefore applies directly,
 * and only the fixed amount is reduced here: 10% of a half-month value of 10000 is 1000, and
 * reducing it again would halve it. The limit at the value itself keeps the company's part from
 * going negative.
 */
export function descontoDoBeneficio({ desconto }: OutroBeneficio, valor: number, avos = AVOS_DO_MES): number {
  if (!desconto || desconto.modo === 'nenhum') return 0
  return Math.min(
    valor,
    desconto.modo === 'pct' ? parteEmCentavos(valor, desconto.pct) : emAvos(desconto.centavos, avos),
  )
}

export const beneficioEmVigor = ({ desde, ate }: OutroBeneficio, mes: Mes): boolean => emVigor({ de: desde, ate }, mes)

/** A creche é reembolso e o combustível é salário: nenhum dos dois tem custo nem desconto certos. */
export const entraNaConta = ({ tipo }: OutroBeneficio): boolean => tipo !== 'creche' && tipo !== 'combustivel'

interface ContextoDoMes {
  competencia: Mes
  avos: number
  empresaNoPat: boolean
}

function itemDoMes(
  beneficio: OutroBeneficio,
  adesao: AdesaoAOutroBeneficio | undefined,
  { competencia, avos, empresaNoPat }: ContextoDoMes,
): ItemDeOutroBeneficio {
  // A short month reduces only the benefits marked proportional; the others are due in full even
  // for a few days.
  const parcial = beneficio.proporcional && avos < AVOS_DO_MES
  const devidos = parcial ? avos : AVOS_DO_MES
  const valor = emAvos(adesao?.valorCentavos ?? beneficio.valorCentavos, devidos)
  const calculado = descontoDoBeneficio(beneficio, valor, devidos)
  // Authorisation is examined only when there is something to discount, so a benefit given for
  // free raises no warning about it.
  const falta = calculado > 0 ? faltaAutorizacao(beneficio, adesao, competencia) : null
  const descontoCentavos = falta ? 0 : calculado
  // Where a type has no separate item for companies outside the PAT, the default repeats the
  // ordinary one.
  const { verba, verbaForaDoPat = verba } = TIPOS_DE_OUTRO_BENEFICIO[beneficio.tipo]
  // Comparing products avoids a division. On a value of 20000 the limit is 400000: a discount of
  // 4000 reaches it and passes, while 5000 gives 500000 and warns. A discount withheld for lack of
  // authorisation is zero here and does not trigger it.
  const passaDoPat = beneficio.tipo === 'cesta' && empresaNoPat && descontoCentavos * 100 > valor * TETO_DO_PAT_PCT
  return {
    beneficioId: beneficio.id,
    tipo: beneficio.tipo,
    nome: beneficio.nome,
    verba: empresaNoPat ? verba : verbaForaDoPat,
    brutoCentavos: valor,
    descontoCentavos,
    empresaCentavos: valor - descontoCentavos,
    referencia: parcial ? `${avos}/30 avos` : 'mensal',
    ...(falta && { descontoSemAutorizacaoCentavos: calculado }),
    avisos: [
      ...(falta
        ? [
            `${falta} — a folha NÃO cortou ${formatarCentavos(calculado)} do salário; a empresa segue pagando o valor inteiro. Registre a data da autorização na aba Benefícios da ficha.`,
          ]
        : []),
      ...(passaDoPat
        ? [
            `empresa inscrita no PAT: o desconto da cesta (${formatarCentavos(descontoCentavos)}) passa de 20% do custo (${formatarCentavos(valor)}) — no PAT o teto é 20%. A folha não cortou nada; confira o perfil.`,
          ]
        : []),
    ],
  }
}

/** A adesão que vale no mês; com mais de uma, a que começou por último. */
const adesaoNoMes = (
  adesoes: readonly AdesaoAOutroBeneficio[],
  id: string,
  mes: Mes,
): AdesaoAOutroBeneficio | undefined =>
  adesoes
    .filter(adesao => adesao.beneficioId === id && emVigor(adesao, mes))
    .sort((a, b) => b.de.localeCompare(a.de))[0]

export interface OutrosBeneficiosDoMes {
  itens: ItemDeOutroBeneficio[]
  descontos: DescontoDeOutroBeneficio[]
  custoEmpresaCentavos: number
  avisos: string[]
}

/** Quem troca de perfil continua no plano, e a fatura dele continua a vir: o desconto não pode parar sem se dizer. */
function avisosDosPlanosSemPerfil({ perfil, func, competencia }: PedidoDosOutrosBeneficios): string[] {
  // Uses the profile's rows as stored, not the validated ones. A row refused for a bad amount
  // still counts as present, and its own warning comes from the reader.
  const doPerfil = new Set(registrosDe(perfil?.outros).map(({ id }) => id))
  // The reader's warnings are thrown away here because outrosBeneficiosDoMes reads the same
  // enrolments again and keeps them.
  return lerAdesoes(func.outrosBeneficios, []).flatMap(adesao => {
    const { nome, porAdesao } = TIPOS_DE_OUTRO_BENEFICIO[adesao.tipo as TipoDeOutroBeneficio]
    // The three exits are types that need no enrolment, plans the current profile still has, and
    // enrolments not in force this month.
    if (!porAdesao || doPerfil.has(adesao.beneficioId) || !emVigor(adesao, competencia)) return []
    return `${nome}: a ficha aderiu em ${mesBr(adesao.de)}, e o perfil de benefício dela não o tem — nada se desconta nem se conta. Se a pessoa continua nele, adira ao do perfil de agora; se saiu, diga até quando, na aba Benefícios.`
  })
}

/** O que o perfil dá à pessoa no mês além dos vales: quanto custa e quanto se desconta dela. */
export function outrosBeneficiosDoMes(pedido: PedidoDosOutrosBeneficios): OutrosBeneficiosDoMes {
  const { perfil, func, competencia, empresaNoPat } = pedido
  const avisos: string[] = []
  const beneficios = lerOutrosBeneficios(perfil?.outros, avisos)
  // Holds the same avisos array and not a copy, so warnings added after this line still reach the
  // caller through the early returns.
  const nada = { itens: [], descontos: [], custoEmpresaCentavos: 0, avisos }
  if (!ehMes(competencia)) return nada
  // A count supplied by the caller is rounded and kept between zero and the full month, so 31 days
  // become 30. Otherwise it is derived from the admission and leaving dates, with the date in the
  // request taking precedence over the one in the record.
  const avos = Number.isFinite(pedido.avosOuDiasDeVinculo)
    ? Math.min(AVOS_DO_MES, Math.max(0, Math.round(pedido.avosOuDiasDeVinculo!)))
    : avosDoMes(competencia, func.admissao, pedido.desligamentoEm || func.desligamentoEm).avos
  // With no days of employment in the month nothing is due, and the warning about plans missing
  // from the profile is skipped too.
  if (!avos) return nada
  // Has to come before the exit for an empty list: someone left without a profile has no benefits,
  // and is among those this warning is meant for.
  avisos.push(...avisosDosPlanosSemPerfil(pedido))
  if (!beneficios.length) return nada

  const adesoes = lerAdesoes(func.outrosBeneficios, avisos)
  const fornecedores = beneficios.map(({ tipo, fornecedor }) => ({ tipo, nome: String(fornecedor?.nome ?? '') }))
  // Receives the suppliers of all valid benefits in the profile, including those not in force this
  // month.
  const planos = planosJaDescontadosNaFicha(func, competencia, fornecedores)
  const itens = beneficios.flatMap(beneficio => {
    if (!beneficioEmVigor(beneficio, competencia)) return []
    const adesao = adesaoNoMes(adesoes, beneficio.id, competencia)
    // An enrolment refused by the reader is the same as none, so the benefit is left out and only
    // the warning remains.
    if (beneficio.porAdesao && !adesao) return []
    return [
      itemForaDaConta(beneficio, adesao, planos) ?? itemDoMes(beneficio, adesao, { competencia, avos, empresaNoPat }),
    ]
  })
  // The daycare notice stays on its item and is kept out of the general list. Other warnings get
  // the benefit's name in front, because the list mixes several benefits.
  avisos.push(
    ...itens.flatMap(item => (item.tipo === 'creche' ? [] : item.avisos.map(aviso => `${item.nome}: ${aviso}`))),
  )
  // Items without a discount remain in itens but create no discount row. The row id comes from the
  // benefit id, which the reader keeps unique within a profile.
  return {
    itens,
    descontos: itens
      .filter(({ descontoCentavos }) => descontoCentavos > 0)
      .map(({ beneficioId, nome, descontoCentavos, referencia, verba, tipo }) => ({
        id: `ob:${beneficioId}`,
        descricao: nome,
        valorCentavos: descontoCentavos,
        referencia,
        verba: verba ?? VERBA_GERAL,
        beneficioId,
        tipoDoBeneficio: tipo,
      })),
    custoEmpresaCentavos: itens.reduce((soma, { empresaCentavos }) => soma + empresaCentavos, 0),
    avisos,
  }
}

/**
 * The item is undefined when the benefit did not enter the month, while the enrolment may exist
 * regardless. pedeAutorizacao says that the discount requires authorisation, not that it is
 * missing.
 */
export interface LinhaDeOutroBeneficio {
  beneficio: OutroBeneficio
  situacao: 'entra' | 'fora-da-conta' | 'nao-aderiu' | 'fora-da-vigencia'
  adesao: AdesaoAOutroBeneficio | undefined
  item: ItemDeOutroBeneficio | undefined
  pedeAutorizacao: boolean
}

/**
 * A discount set to zero counts as none, so it does not ask for an authorisation.
 */
const temDesconto = ({ desconto }: OutroBeneficio): boolean =>
  (desconto?.modo === 'pct' && desconto.pct > 0) || (desconto?.modo === 'fixo' && desconto.centavos > 0)

/** A conta do mês linha a linha, com os benefícios que a pessoa ainda não tem. */
export function linhasDosOutrosBeneficios(pedido: PedidoDosOutrosBeneficios) {
  const { competencia, perfil, func } = pedido
  const conta = outrosBeneficiosDoMes(pedido)
  // Both lists are read again with throwaway warning arrays, because conta already carries those
  // messages and they would otherwise appear twice.
  const adesoes = lerAdesoes(func.outrosBeneficios, [])
  const linhas = lerOutrosBeneficios(perfil?.outros, []).map((beneficio): LinhaDeOutroBeneficio => {
    const adesao = adesaoNoMes(adesoes, beneficio.id, competencia)
    const item = conta.itens.find(({ beneficioId }) => beneficioId === beneficio.id)
    const vigora = ehMes(competencia) && beneficioEmVigor(beneficio, competencia)
    const situacao = () => {
      if (!vigora) return 'fora-da-vigencia'
      if (item) return item.foraDaConta ? 'fora-da-conta' : 'entra'
      // Reached when the benefit is in force but produced no item. If enrolment is not what is
      // missing, the person had no days of employment in the month, and that is shown as outside
      // the period.
      return beneficio.porAdesao && !adesao ? 'nao-aderiu' : 'fora-da-vigencia'
    }
    const pedeAutorizacao = temDesconto(beneficio) && beneficio.origem?.tipo !== 'convencao' && entraNaConta(beneficio)
    return { beneficio, situacao: situacao(), adesao, item, pedeAutorizacao }
  })
  return {
    linhas,
    custoEmpresaCentavos: conta.custoEmpresaCentavos,
    descontoCentavos: conta.descontos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
    avisos: conta.avisos,
  }
}
