/*
 * Works out what a person's extra benefits cost in a month and how much is taken from the salary.
 * Profile and adhesions come in as loose data, so the readers check them line by line, refuse the
 * bad ones and add a notice to a shared list. outrosBeneficiosDoMes then keeps what is in force
 * and adhered to, and turns it into items, discounts and company cost. linhasDosOutrosBeneficios
 * runs that same sum and adds the benefits that did not enter, with the reason.
 */
import type { AdesaoABeneficio, Funcionario } from '@/cadastro/tipos'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { normalizarTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { avosDoMes } from '@/folha/contrato/avosDoMes'
import type { OutroBeneficio, PerfilBeneficio, TipoDeOutroBeneficio } from './tipos'

interface TipoDeBeneficio {
  nome: string
  porAdesao: boolean
  /** A verba da folha em que o desconto entra. */
  verba: string | null
}

export const TIPOS_DE_OUTRO_BENEFICIO: Readonly<Record<TipoDeOutroBeneficio, TipoDeBeneficio>> = {
  cesta: { nome: 'Cesta básica', porAdesao: false, verba: 'descontoCesta' },
  creche: { nome: 'Auxílio-creche', porAdesao: true, verba: null },
  combustivel: { nome: 'Auxílio-combustível', porAdesao: true, verba: null },
  saude: { nome: 'Plano de saúde', porAdesao: true, verba: 'descontoPlanoDeSaude' },
  odonto: { nome: 'Plano odontológico', porAdesao: true, verba: 'descontoPlanoOdontologico' },
  seguro: { nome: 'Seguro de vida', porAdesao: false, verba: 'descontoSeguroDeVida' },
  outro: { nome: 'Outro benefício', porAdesao: false, verba: null },
}
/**
 * Takes the discounts of types with no verba of their own, such as outro.
 */
const VERBA_GERAL = 'descontoRecorrente'

const AVISO_DO_COMBUSTIVEL =
  'o combustível pago junto com o salário tem natureza de salário quando não se presta contas dele — o contador decide como lançar; a conta do mês não o soma'
const AVISO_DA_CRECHE = 'reembolso pelo recibo da creche, até o teto — sem recibo, nada se paga'

const TETO_DO_PAT_PCT = 20

type Avisos = string[]

const ehInteiro = (valor: unknown): valor is number => Number.isInteger(valor) && Number(valor) >= 0
/**
 * Zero is a filled-in value here and must not fall among the blanks.
 */
const vazio = (valor: unknown): boolean => valor === undefined || valor === null || valor === ''

/**
 * Both end months count, and no ate means no end. Months are written year first, so comparing them
 * as text follows the calendar.
 */
const emVigor = ({ de, ate }: { de: Mes; ate?: Mes | null }, mes: Mes): boolean => de <= mes && (!ate || ate >= mes)

/**
 * The answer is the reason for refusal, or null when the discount will do; no discount at all is
 * fine. A missing pct fails the comparison and is refused.
 */
function problemaNoDesconto(desconto: OutroBeneficio['desconto'] | undefined): string | null {
  if (vazio(desconto)) return null
  if (typeof desconto !== 'object' || desconto === null) return 'desconto ilegível'
  if (desconto.modo === 'pct')
    return desconto.pct >= 0 && desconto.pct <= 100 ? null : `percentual de desconto fora de 0 a 100 (${desconto.pct})`
  if (desconto.modo === 'fixo')
    return ehInteiro(desconto.centavos) ? null : `desconto fixo ilegível (${desconto.centavos})`
  return desconto.modo === 'nenhum' ? null : `modo de desconto desconhecido (${(desconto as { modo?: unknown }).modo})`
}

/**
 * The order of the tests matters: desde is known to be a month before ate is compared with it.
 * tipo is checked with hasOwn so that names inherited by objects, such as toString, do not pass.
 */
function problemaNoBeneficio(linha: Partial<OutroBeneficio>, vistos: ReadonlySet<string>): string | null {
  const { id, tipo, desde, ate, valorCentavos, desconto } = linha
  if (!id) return 'sem identificador'
  if (vistos.has(id)) return 'identificador repetido no mesmo perfil'
  if (!Object.hasOwn(TIPOS_DE_OUTRO_BENEFICIO, tipo ?? '')) return `tipo desconhecido (${tipo})`
  if (!ehMes(desde)) return `"desde" ilegível (${desde}) — o mês de início é obrigatório`
  if (!vazio(ate) && !ehMes(ate)) return `"até" ilegível (${ate})`
  if (ehMes(ate) && ate < desde) return `"até" (${ate}) antes do "desde" (${desde})`
  if (!ehInteiro(valorCentavos)) return `valor ilegível (${valorCentavos}) — tem de ser centavos inteiros, zero ou mais`
  return problemaNoDesconto(desconto)
}

/**
 * One bad line does not bring down the others; only a value that is not a list loses everything.
 */
export function lerOutrosBeneficios(lista: unknown, avisos: Avisos): OutroBeneficio[] {
  if (vazio(lista)) return []
  if (!Array.isArray(lista)) {
    avisos.push('Os outros benefícios do perfil estão ilegíveis (não são uma lista) — nenhum entrou na conta.')
    return []
  }
  const vistos = new Set<string>()
  return lista.flatMap((linha: Partial<OutroBeneficio> | null) => {
    const registro = typeof linha === 'object' && linha !== null
    const motivo = registro ? problemaNoBeneficio(linha, vistos) : 'a linha não é um registro'
    if (motivo || !registro) {
      const nome = (registro && (linha.nome || linha.id)) || '?'
      avisos.push(`Benefício "${nome}" do perfil recusado: ${motivo} — não entra na conta até ser corrigido no perfil.`)
      return []
    }
    const lido = linha as OutroBeneficio
    const padrao = TIPOS_DE_OUTRO_BENEFICIO[lido.tipo]
    // Ids are noted only after acceptance, so a refused line does not turn a later correct one
    // into a repeat.
    vistos.add(lido.id)
    // Blank fields get one fixed form here, so the sums need not tell undefined from null. A
    // boolean porAdesao in the line wins over the type's; proporcional holds only when exactly
    // true.
    return [
      {
        ...lido,
        nome: lido.nome || padrao.nome,
        ate: lido.ate || null,
        desconto: lido.desconto ?? null,
        porAdesao: typeof lido.porAdesao === 'boolean' ? lido.porAdesao : padrao.porAdesao,
        proporcional: lido.proporcional === true,
        origem: lido.origem ?? null,
        fornecedor: lido.fornecedor ?? null,
      },
    ]
  })
}

function problemaNaAdesao({ beneficioId, de, ate, valorCentavos }: Partial<AdesaoABeneficio>): string | null {
  if (!beneficioId) return 'sem o benefício'
  if (!ehMes(de)) return `"de" ilegível: ${de}`
  if (!vazio(ate) && (!ehMes(ate) || ate < de)) return `"até" ilegível: ${ate}`
  return vazio(valorCentavos) || ehInteiro(valorCentavos) ? null : `valor próprio ilegível: ${valorCentavos}`
}

export function lerAdesoes(lista: unknown, avisos: Avisos): AdesaoABeneficio[] {
  if (vazio(lista)) return []
  if (!Array.isArray(lista)) {
    avisos.push('As adesões da ficha aos outros benefícios estão ilegíveis — nenhuma valeu.')
    return []
  }
  return lista.flatMap((adesao: AdesaoABeneficio | null) => {
    const motivo = problemaNaAdesao(adesao ?? {})
    if (!adesao || motivo) {
      avisos.push(`Adesão da ficha recusada (${motivo}) — confira na aba Benefícios.`)
      return []
    }
    // The first ten characters are enough, so a date with a time is read too. An unreadable one
    // becomes null and the adhesion stays, but faltaAutorizacao then bars the discount unless the
    // convention sets it.
    const autorizadoEm = adesao.autorizadoEm ? lerDataIso(adesao.autorizadoEm.slice(0, 10)) : null
    if (adesao.autorizadoEm && !autorizadoEm)
      avisos.push(`A data da autorização escrita (${adesao.autorizadoEm}) está ilegível — conta como SEM autorização.`)
    return [{ ...adesao, ate: adesao.ate || null, autorizadoEm }]
  })
}

type Recorrente = NonNullable<Funcionario['descontosRecorrentes']>[number]

/**
 * Years become twelve months each: from 2025-11 to 2026-02 is 12 + 2 − 11 = 3.
 */
const mesesEntre = (de: Mes, ate: Mes): number =>
  (Number(ate.slice(0, 4)) - Number(de.slice(0, 4))) * 12 + Number(ate.slice(5)) - Number(de.slice(5))

/** Qual das parcelas cai no mês; nula quando nenhuma, zero quando o desconto é de todo mês. */
export function parcelaNoMes({ ativo, valorCentavos, inicio, parcelas }: Recorrente, mes: Mes): number | null {
  // Written as a negated comparison so that a value that is not a number is refused too.
  if (ativo === false || !(Math.round(valorCentavos) > 0)) return null
  const comeco = ehMes(inicio) ? inicio : mes
  if (comeco > mes) return null
  if (!parcelas || parcelas <= 0) return 0
  // Starting in 2026-01 with 3 parcelas, March gives 2 + 1 = 3, the last one, and April gives 4,
  // so null.
  const numero = mesesEntre(comeco, mes) + 1
  return numero <= parcelas ? numero : null
}

/**
 * Expects text already normalised. A word such as saude is not enough alone: plano or convenio
 * must come before it, while coparticipacao counts by itself.
 */
const PLANOS_CONHECIDOS =
  /\b(plano|convenio)\b.*\b(saude|medic|odonto|dental)|assistencia (medica|odonto)|\b(coparticipacao|copart)\b/

type PlanosDaFicha = Record<'saude' | 'odonto', string[]>

/** Os planos que a ficha já desconta por conta própria: cobrar de novo pelo perfil seria cobrar duas vezes. */
export function planosJaDescontadosNaFicha(
  descontos: readonly Recorrente[],
  mes: Mes,
  fornecedores: readonly { tipo: TipoDeOutroBeneficio; nome: string }[],
): PlanosDaFicha {
  const planos: PlanosDaFicha = { saude: [], odonto: [] }
  const anotar = (tipo: keyof PlanosDaFicha, descricao: string) => {
    if (!planos[tipo].includes(descricao)) planos[tipo].push(descricao)
  }
  for (const desconto of descontos) {
    const texto = normalizarTexto(desconto.descricao).replace(/\s+/g, ' ')
    // Only what falls due in this month can be charged twice. parcelaNoMes gives 0 for open-ended
    // discounts, so the test must be against null.
    if (parcelaNoMes(desconto, mes) === null || desconto.sindical || texto.includes('previd')) continue
    // Names under four letters are ignored, as they could turn up inside other words by chance.
    const doFornecedor = fornecedores.filter(
      ({ nome }) => nome.trim().length >= 4 && texto.includes(normalizarTexto(nome).trim().replace(/\s+/g, ' ')),
    )
    for (const { tipo } of doFornecedor) if (tipo === 'saude' || tipo === 'odonto') anotar(tipo, desconto.descricao)
    // A known supplier settles the matter and the wording is then not looked at; this also holds
    // when the supplier belongs to another type of benefit.
    if (doFornecedor.length || !PLANOS_CONHECIDOS.test(texto)) continue
    const odonto = /odonto|dental/.test(texto)
    if (odonto) anotar('odonto', desconto.descricao)
    // One description can count for both: 'plano saude e odonto' goes into the two lists, 'plano
    // odontologico' into odonto only, and 'coparticipacao', naming neither, into saude.
    if (!odonto || /saude|medic|hospital/.test(texto)) anotar('saude', desconto.descricao)
  }
  return planos
}

/** Por que o desconto não pode ser feito; nulo quando pode. */
export function faltaAutorizacao(
  { origem }: Pick<OutroBeneficio, 'origem'>,
  adesao: Pick<AdesaoABeneficio, 'autorizadoEm'> | undefined,
  mes: Mes,
): string | null {
  if (origem?.tipo === 'convencao') return null
  const dia = adesao?.autorizadoEm
  if (!dia) return 'sem a autorização escrita do desconto marcada na ficha (CLT art. 462; Súmula 342 do TST)'
  // Compared by month: an authorisation of 2026-03-20 covers all of March but not February.
  return dia.slice(0, 7) <= mes ? null : `a autorização escrita é de ${diaBr(dia)} — vale só daquele mês em diante`
}

/**
 * brutoCentavos is what the discount and the company's share add up to. Items with foraDaConta
 * carry zeros and exist to be shown with their notices.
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
  avosDeVinculo?: number
  empresaNoPat: boolean
}

const AVOS = 30

/**
 * Null means the benefit goes on to itemDoMes. The others come back with zero amounts, so the
 * totals can add them without a special case.
 */
function itemForaDaConta(
  beneficio: OutroBeneficio,
  adesao: AdesaoABeneficio | undefined,
  planos: PlanosDaFicha,
): ItemDeOutroBeneficio | null {
  const { id, tipo, nome, valorCentavos } = beneficio
  const comum = {
    ...{ beneficioId: id, tipo, nome, verba: null, brutoCentavos: 0, descontoCentavos: 0, empresaCentavos: 0 },
    foraDaConta: true as const,
  }
  if (tipo === 'combustivel') return { ...comum, referencia: 'fora da conta', avisos: [AVISO_DO_COMBUSTIVEL] }
  if (tipo === 'creche') {
    const tetoCentavos = adesao?.valorCentavos ?? valorCentavos
    const teto = formatarCentavos(tetoCentavos)
    return { ...comum, tetoCentavos, referencia: `teto ${teto}`, avisos: [`${AVISO_DA_CRECHE} (${teto})`] }
  }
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
 * valor has already been prorated, so fracao is applied to the fixed discount alone. For 20000 at
 * 15 avos, valor is 10000: 10% takes 1000, and a fixed 3000 takes 1500. The result stays between 0
 * and valor, so the company's share is never negative.
 */
function descontoDoBeneficio({ desconto }: OutroBeneficio, valor: number, fracao: number): number {
  if (!desconto || desconto.modo === 'nenhum') return 0
  const cheio =
    desconto.modo === 'pct' ? Math.round((valor * desconto.pct) / 100) : Math.round(desconto.centavos * fracao)
  return Math.min(valor, Math.max(0, cheio))
}

interface ContextoDoMes {
  competencia: Mes
  avos: number
  empresaNoPat: boolean
}

function itemDoMes(
  beneficio: OutroBeneficio,
  adesao: AdesaoABeneficio | undefined,
  { competencia, avos, empresaNoPat }: ContextoDoMes,
): ItemDeOutroBeneficio {
  // The fraction needs both proporcional and fewer than 30 avos; otherwise the full value applies
  // even to a broken month.
  const parcial = beneficio.proporcional && avos < AVOS
  const fracao = parcial ? avos / AVOS : 1
  const valor = Math.round((adesao?.valorCentavos ?? beneficio.valorCentavos) * fracao)
  const calculado = descontoDoBeneficio(beneficio, valor, fracao)
  const falta = calculado > 0 ? faltaAutorizacao(beneficio, adesao, competencia) : null
  // Without authorisation the person pays nothing and the company's share rises to the whole
  // value; the amount held back is kept in descontoSemAutorizacaoCentavos.
  const descontoCentavos = falta ? 0 : calculado
  // Multiplied out to avoid a division: 2500 of 10000 compares 250000 with 200000 and passes the
  // limit, while 2000 is exactly 20% and does not. It only adds a notice; descontoCentavos is
  // unchanged.
  const passaDoPat = beneficio.tipo === 'cesta' && empresaNoPat && descontoCentavos * 100 > valor * TETO_DO_PAT_PCT
  return {
    beneficioId: beneficio.id,
    tipo: beneficio.tipo,
    nome: beneficio.nome,
    verba: TIPOS_DE_OUTRO_BENEFICIO[beneficio.tipo].verba,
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
const adesaoNoMes = (adesoes: readonly AdesaoABeneficio[], id: string, mes: Mes): AdesaoABeneficio | undefined =>
  adesoes
    .filter(adesao => adesao.beneficioId === id && emVigor(adesao, mes))
    .sort((a, b) => b.de.localeCompare(a.de))[0]

export interface OutrosBeneficiosDoMes {
  itens: ItemDeOutroBeneficio[]
  descontos: DescontoDeOutroBeneficio[]
  custoEmpresaCentavos: number
  avisos: string[]
}

/** O que o perfil dá à pessoa no mês além dos vales: quanto custa e quanto se desconta dela. */
export function outrosBeneficiosDoMes(pedido: PedidoDosOutrosBeneficios): OutrosBeneficiosDoMes {
  const { perfil, func, competencia, empresaNoPat } = pedido
  const avisos: Avisos = []
  const beneficios = lerOutrosBeneficios(perfil?.outros, avisos)
  // Holds the same avisos array the readers fill, so the early returns below still carry the
  // refusals found so far.
  const nada = { itens: [], descontos: [], custoEmpresaCentavos: 0, avisos }
  if (!ehMes(competencia) || !beneficios.length) return nada
  const adesoes = lerAdesoes(func.outrosBeneficios, avisos)
  // Avos given by the caller are rounded and held between 0 and 30; without them they come from
  // admission and dismissal.
  const avos = Number.isFinite(pedido.avosDeVinculo)
    ? Math.min(AVOS, Math.max(0, Math.round(pedido.avosDeVinculo!)))
    : avosDoMes(competencia, func.admissao, func.desligamentoEm).avos
  // No avos in the month means no benefits, not even those that are not proportional.
  if (!avos) return nada

  const fornecedores = beneficios.map(({ tipo, fornecedor }) => ({ tipo, nome: fornecedor?.nome ?? '' }))
  const planos = planosJaDescontadosNaFicha(func.descontosRecorrentes ?? [], competencia, fornecedores)
  const itens = beneficios.flatMap(beneficio => {
    if (!emVigor({ de: beneficio.desde, ate: beneficio.ate }, competencia)) return []
    const adesao = adesaoNoMes(adesoes, beneficio.id, competencia)
    if (beneficio.porAdesao && !adesao) return []
    return [
      itemForaDaConta(beneficio, adesao, planos) ?? itemDoMes(beneficio, adesao, { competencia, avos, empresaNoPat }),
    ]
  })
  // The creche notice stays on its item and is left out of the general list.
  avisos.push(
    ...itens.flatMap(item => (item.tipo === 'creche' ? [] : item.avisos.map(aviso => `${item.nome}: ${aviso}`))),
  )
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

export interface LinhaDeOutroBeneficio {
  beneficio: OutroBeneficio
  situacao: 'entra' | 'fora-da-conta' | 'nao-aderiu' | 'fora-da-vigencia'
  adesao: AdesaoABeneficio | undefined
  item: ItemDeOutroBeneficio | undefined
  pedeAutorizacao: boolean
}

/**
 * Looks at the rule in the profile, not at the month's sum, so it holds even when the benefit did
 * not enter.
 */
const temDesconto = ({ desconto }: OutroBeneficio): boolean =>
  (desconto?.modo === 'pct' && desconto.pct > 0) || (desconto?.modo === 'fixo' && desconto.centavos > 0)

/** A conta do mês linha a linha, com os benefícios que a pessoa ainda não tem. */
export function linhasDosOutrosBeneficios(pedido: PedidoDosOutrosBeneficios) {
  const { competencia, perfil, func } = pedido
  const conta = outrosBeneficiosDoMes(pedido)
  // Both lists are read a second time with throwaway arrays: the notices were already gathered in
  // conta and would otherwise be repeated.
  const adesoes = lerAdesoes(func.outrosBeneficios, [])
  const linhas = lerOutrosBeneficios(perfil?.outros, []).map((beneficio): LinhaDeOutroBeneficio => {
    const adesao = adesaoNoMes(adesoes, beneficio.id, competencia)
    const item = conta.itens.find(({ beneficioId }) => beneficioId === beneficio.id)
    const vigora = ehMes(competencia) && emVigor({ de: beneficio.desde, ate: beneficio.ate }, competencia)
    const situacao = () => {
      if (!vigora) return 'fora-da-vigencia'
      if (item) return item.foraDaConta ? 'fora-da-conta' : 'entra'
      // In force but with no item: either the adhesion is missing or, for instance, the month had
      // no avos.
      return beneficio.porAdesao && !adesao ? 'nao-aderiu' : 'fora-da-vigencia'
    }
    // Says whether the benefit calls for an authorisation at all, not whether one is on file.
    // Creche and combustível are left out because itemForaDaConta gives them no discount.
    const pedeAutorizacao =
      temDesconto(beneficio) &&
      beneficio.origem?.tipo !== 'convencao' &&
      beneficio.tipo !== 'creche' &&
      beneficio.tipo !== 'combustivel'
    return { beneficio, situacao: situacao(), adesao, item, pedeAutorizacao }
  })
  return {
    linhas,
    custoEmpresaCentavos: conta.custoEmpresaCentavos,
    descontoCentavos: conta.descontos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
    avisos: conta.avisos,
  }
}
