/*
 * Works out the INSS withheld from each provider's entries and the company's own share, up to the
 * monthly ceiling. calcularReciboDoLote groups entries by person and month, reads the legal base
 * for that month, settles whether the person is exempt and has inssPelaOrdemDasNoites fill the
 * ceiling night by night, sharing within a night by largest remainder. resumoDoReciboDoLote then
 * reduces the result to what is kept with the payment. Nothing is remembered between calls: the
 * caller passes what earlier remittances withheld and what did not fit. Amounts are whole cents
 * and rates are millionths.
 */
import type { Empresa } from '@/cadastro/tipos'
import { consultarBase, type PendenciaDaBase } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { valor } from '../noite/valores'
import type { DadosFiscaisDoPrestador, RespostaDeOutraFonte } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

export const respostasDeOutraFonte = ['nao', 'sim_no_teto', 'sim_em_parte', 'nao_sei'] as const
/**
 * Typed as plain strings so that `includes` also accepts values read from the form or the record.
 * These are the answers that require a month and a checked proof.
 */
export const respostasDeQuemContribui: readonly string[] = ['sim_no_teto', 'sim_em_parte']

/**
 * Used when the full rule applies without a more specific reason to show.
 */
const AVISO_DE_OUTRA_FONTE_DESCONHECIDA =
  'Não se sabe se o prestador contribui em outra fonte neste mês: aplicada a regra cheia — confirme com ele.'

export const AVISO_DE_MEI_A_CONFERIR =
  'No cadastro, a pessoa disse que é MEI: confira em Dados para o recibo. Até lá, o INSS é descontado.'

const CHAVES_DA_BASE_DO_RECIBO = {
  doPrestador: 'rpa.contribuinte_individual.desconto_inss',
  daEmpresa: 'folha.inss_patronal.contribuinte_individual',
  tabela: 'folha.inss_empregado.tabela',
  doAnexoIV: 'folha.simples.cpp_fora_do_das_anexo_iv',
}

/**
 * `baseCentavos` is set only for a partial contribution with a usable amount; null leaves the
 * whole ceiling available.
 */
export interface OutraFonteDoMes {
  resposta: RespostaDeOutraFonte
  baseCentavos: number | null
  aviso: string | null
}

/**
 * Stored data may hold something else, so the value is tested and not merely cast.
 */
const ehRespostaValida = (resposta: unknown): resposta is RespostaDeOutraFonte =>
  respostasDeOutraFonte.includes(resposta as RespostaDeOutraFonte)

/** A declaração vale por um mês, e só depois que alguém conferiu o comprovante. */
export function outraFonteDoRecibo(
  dados: Partial<DadosFiscaisDoPrestador> | null | undefined,
  competencia: Mes,
): OutraFonteDoMes {
  // The full rule answers 'nao_sei' whatever was declared, so later steps grant no exemption and
  // no reduced ceiling.
  const regraCheia = (aviso: string | null): OutraFonteDoMes => ({ resposta: 'nao_sei', baseCentavos: null, aviso })
  const resposta = ehRespostaValida(dados?.outraFonte) ? dados.outraFonte : null
  if (resposta && respostasDeQuemContribui.includes(resposta)) {
    // The month comes before the proof: a declaration checked for September says nothing about
    // October.
    if (dados?.outraFonteMes !== competencia)
      return regraCheia(
        `A declaração de que a pessoa contribui em outra fonte é de ${mesBr(dados?.outraFonteMes ?? '')} e vale só para aquele mês: este recibo (${mesBr(competencia)}) segue a regra cheia até a ficha ter a declaração do mês.`,
      )
    if (!dados.comprovanteConferidoEm)
      return regraCheia(
        'A ficha diz que a pessoa contribui em outra fonte, mas o comprovante ainda não foi conferido: segue a regra cheia até alguém conferir.',
      )
    const base = dados.outraFonteBaseCentavos
    // Without a positive whole amount the partial answer still stands, but with a null base, which
    // reduces nothing.
    const temBase = resposta === 'sim_em_parte' && typeof base === 'number' && Number.isSafeInteger(base) && base > 0
    return { resposta, baseCentavos: temBase ? base : null, aviso: null }
  }
  if (resposta === 'nao') return { resposta, baseCentavos: null, aviso: null }
  // Reached when the record has no usable answer or says 'nao_sei'. The declaration made at
  // registration changes the notice, never the discount.
  return respostasDeQuemContribui.includes(dados?.declaradoNoCadastro?.outraFonte ?? '')
    ? regraCheia(
        'No cadastro, a pessoa disse que já contribui em outra fonte: confira o comprovante e registre na ficha ("Dados para o recibo"). Até lá, segue a regra cheia.',
      )
    : regraCheia(null)
}

/** Ao centavo, e ninguém leva mais do que o seu próprio valor. */
export function ratearPorMaiorResto(
  total: number,
  itens: readonly { id: string; valorCentavos: number }[],
): Record<string, number> {
  // Ordered by id so that the same items give the same shares, whatever order they arrive in.
  const emOrdem = itens.toSorted((a, b) => compararTexto(a.id, b.id))
  // BigInt keeps the products below exact, since cents multiplied by cents can pass the safe
  // integer range. It also requires whole amounts: a fraction would throw.
  const soma = emOrdem.reduce((tudo, { valorCentavos }) => tudo + BigInt(valorCentavos), 0n)
  // A negative total lands here too, which is how nights after the ceiling is full get zero. An
  // empty list gives an empty object.
  if (soma <= 0n || total <= 0) return Object.fromEntries(emOrdem.map(({ id }) => [id, 0]))
  // Never more than the sum of the items, or someone would give up more than their own value.
  const repartir = BigInt(total) < soma ? BigInt(total) : soma
  const partes = emOrdem.map(({ id, valorCentavos }, ordem) => {
    const produto = repartir * BigInt(valorCentavos)
    return { id, ordem, parte: produto / soma, resto: produto % soma }
  })
  // Cents lost to rounding down. They are fewer than the items with a remainder, so one extra cent
  // each is enough and nobody passes their own value.
  let faltam = Number(repartir - partes.reduce((tudo, { parte }) => tudo + parte, 0n))
  // Largest remainder first, with ties going to the first id, so the result is repeatable.
  const porResto = partes.toSorted((a, b) => (a.resto === b.resto ? a.ordem - b.ordem : a.resto > b.resto ? -1 : 1))
  // The countdown depends on walking the list in this order. Sharing 10 between 33 and 67 gives 3
  // and 6 with remainders 30 and 70, so the missing cent makes the second 7.
  return Object.fromEntries(porResto.map(({ id, parte }) => [id, Number(parte) + (faltam-- > 0 ? 1 : 0)]))
}

export interface PendenciaDoRecibo {
  motivo: string
  quemResolve: PendenciaDaBase['quemResolve']
  bloqueia: boolean
  memoria: PendenciaDaBase['memoria']
}

/**
 * The sentence about the year's table depends on the wording of the reason: if that phrase changes
 * in the base, the general sentence is used instead.
 */
function motivoDoReciboPendente(motivo: string, quemResolve: string, competencia: Mes): string {
  const ano = /^\d{4}/.exec(competencia)?.[0]
  return quemResolve === 'plataforma' && motivo.includes('ainda não está na Base') && ano
    ? `a tabela do INSS de ${ano} ainda não está no sistema — o recibo de ${mesBr(competencia)} espera por ela (a Base Fiscal é atualizada pelo suporte do sistema; nada muda aqui: quando ela entrar, a diária sai)`
    : `o recibo não fecha: ${motivo}`
}

export interface DiariaNoRecibo {
  brutoCentavos: number
  descontoCentavos: number
  liquidoCentavos: number
  competencia: Mes
  /**
   * Present only when nothing was withheld.
   */
  semDescontoPorque?: string
  /** Do INSS dela, o que não coube no teto; negativo, quando leva o de outra. */
  foraDoTetoCentavos?: number
}

/**
 * One entry per person per month, so someone with nights in two months appears twice. `chave` is
 * the provider's id alone, not the key that includes the month.
 */
export interface PessoaNoRecibo {
  chave: string
  tipo: 'recibo' | 'mei' | 'pendente'
  competencia: Mes
  presencaIds: string[]
  avisos: string[]
  pendencias: PendenciaDoRecibo[]
  /** O que a empresa contribui por cima; nulo quando não se sabe. */
  patronalDoLoteCentavos: number | null
}

export interface CalculoDoRecibo {
  aplica: boolean
  /**
   * The latest month in the lot, or '' when there is none.
   */
  competencia: Mes | ''
  competencias: Mes[]
  porPresenca: Record<string, DiariaNoRecibo>
  pessoas: PessoaNoRecibo[]
  totais: {
    brutoCentavos: number
    descontoCentavos: number
    liquidoCentavos: number
    patronalCentavos: number
    /**
     * How many people have an unknown company share. They add zero to `patronalCentavos`, so that
     * sum is complete only when this is zero.
     */
    patronalSemConta: number
  }
  /** A diária → por que ela não pode ir ao banco. */
  bloqueadas: Record<string, string>
}

/**
 * The maps of amounts already withheld and left over must use this same key, or the lookup misses
 * and counts as zero.
 */
export const chaveDoMesDaPessoa = (prestadorId: string, competencia: Mes): string => `${prestadorId} ${competencia}`

interface ParaCalcular {
  aplica: boolean
  presencas: readonly PresencaDeEvento[]
  fiscais: ReadonlyMap<string, Partial<DadosFiscaisDoPrestador>>
  /** O que as remessas vivas já descontaram de cada pessoa em cada mês: o teto é de todas juntas. */
  jaDescontado: ReadonlyMap<string, number>
  /**
   * Das mesmas, o que não coube nele: volta a caber, se não se chegar a pagar uma noite com que se contava. Negativo, quando uma o
   * levou por outra, e essa voltou a dever-se.
   */
  foraDoTeto?: ReadonlyMap<string, number>
  /** As outras diárias destas pessoas que ainda se devem. */
  porPagar?: readonly PresencaDeEvento[]
  base: BaseParaCalculo
  /**
   * Null leaves the company's share unknown but does not stop the provider's discount.
   */
  empresa: Pick<Empresa, 'regimeTributario' | 'anexoSimples' | 'anteriores'> | null
}

const MILHAO = 1_000_000
/**
 * Rounds each amount to the cent: 20000 at 110000 millionths is 2200, and 21050 gives 2315.5, so
 * 2316.
 */
const aliquotaDe = (centavos: number, aliquota: number): number => Math.round((centavos * aliquota) / MILHAO)

/**
 * Reads the provider's rate and the ceiling together, collecting what is pending instead of
 * stopping at the first gap.
 */
function lerBase(base: BaseParaCalculo, competencia: Mes) {
  const pendencias: PendenciaDoRecibo[] = []
  const ler = (chave: string, passo: string): unknown => {
    const resposta = consultarBase({ chave, data: competencia }, base)
    if (resposta.tipo === 'valor') return resposta.valor
    if (resposta.tipo === 'pendente')
      pendencias.push({
        motivo: `${passo}: ${resposta.motivo}`,
        quemResolve: resposta.quemResolve,
        bloqueia: true,
        memoria: resposta.memoria,
      })
    return null
  }
  // Read before the table so that its pendency comes first: the reason for a blocked entry is
  // taken from the first in the list.
  const doPrestador = ler(CHAVES_DA_BASE_DO_RECIBO.doPrestador, 'INSS do prestador')
  const tabela = ler(CHAVES_DA_BASE_DO_RECIBO.tabela, 'Teto do INSS') as { faixas?: { ate_centavos: number }[] } | null
  // The ceiling is the upper limit of the last band. Missing values become zero, so callers must
  // look at `pendencias` before paying on these figures.
  return {
    pendencias,
    aliquota: typeof doPrestador === 'number' ? doPrestador : 0,
    teto: tabela?.faixas?.at(-1)?.ate_centavos ?? 0,
  }
}

/** No Simples, só o Anexo IV paga a parte da empresa por fora. */
function aliquotaDaEmpresa({ base, empresa: deHoje }: ParaCalcular, competencia: Mes): number | null {
  // Takes the company as it stood on the last day of the month, so a later change of regime does
  // not alter older months.
  const empresa = deHoje && naData(deHoje, ultimoDiaDoMes(competencia))
  // Unlike lerBase, a pending answer here only becomes null: not knowing the company's share does
  // not hold back the provider's payment.
  const valorDe = (chave: string) => {
    const resposta = consultarBase({ chave, data: competencia }, base)
    return resposta.tipo === 'valor' ? resposta.valor : null
  }
  // Null means unknown and is counted apart; zero means the company is known to owe nothing on
  // top.
  if (!empresa?.regimeTributario) return null
  if (empresa.regimeTributario === 'simples') {
    if (!empresa.anexoSimples) return null
    if (empresa.anexoSimples !== 'IV' || valorDe(CHAVES_DA_BASE_DO_RECIBO.doAnexoIV) !== true) return 0
  }
  const aliquota = valorDe(CHAVES_DA_BASE_DO_RECIBO.daEmpresa)
  return typeof aliquota === 'number' ? aliquota : null
}

/** De que leva o INSS de outras, a pessoa recebe ao menos 30 %. */
const DESCONTO_MAXIMO = 700_000

/**
 * `jaDescontadoCentavos` is what was already withheld this month, and `foraDoTetoCentavos` the
 * balance of what did not fit: positive when some is missing, negative when an entry carried more
 * than its own.
 */
interface InssDoMes {
  baseDeOutraFonte: number | null
  /** As que ainda se devem, e as que se vão pagar. */
  diarias: readonly PresencaDeEvento[]
  jaDescontadoCentavos: number
  foraDoTetoCentavos: number
}

/**
 * O teto enche-se pela ordem das noites, também com as que ainda se devem: o desconto de uma diária é o mesmo ao centavo, pague-se
 * sozinha, com outras ou antes delas, e quem a pagou à mão acha-a. O que faltou descontar das já pagas sai das que vêm depois; o que
 * uma delas levou por outra, que afinal voltou a dever-se, não se desconta outra vez.
 */
function inssPelaOrdemDasNoites(
  { aliquota, teto }: { aliquota: number; teto: number },
  { baseDeOutraFonte, diarias, jaDescontadoCentavos, foraDoTetoCentavos }: InssDoMes,
): { partes: Record<string, number>; faltouCentavos: number } {
  // Cents of INSS that still fit this month. With a ceiling of 847555 at 11 % there are 93231;
  // after 92400 withheld, 831 remain. It may go below zero.
  let cabem = aliquotaDe(Math.max(0, teto - (baseDeOutraFonte ?? 0)), aliquota) - jaDescontadoCentavos
  // A negative balance becomes a credit, used up below by the first nights in order.
  let levadoPorOutras = Math.max(0, -foraDoTetoCentavos)
  const partes: Record<string, number> = {}
  // The id breaks ties within a date, so the order is the same whether entries are paid together
  // or apart.
  const emOrdem = diarias.toSorted((a, b) => compararTexto(a.data, b.data) || compararTexto(a.id, b.id))
  for (const [, daNoite] of agruparPor(emOrdem, ({ data }) => data)) {
    // This map also spends the credit as it goes, so it has to run in order and once per entry.
    // With 5769 of credit, an entry owing 11000 has only 5231 left to withhold.
    const porDescontarDelas = daNoite.map(({ id, diariaCentavos }) => {
      const inteiro = aliquotaDe(valor(diariaCentavos), aliquota)
      const jaSaiu = Math.min(inteiro, levadoPorOutras)
      levadoPorOutras -= jaSaiu
      return { id, valorCentavos: inteiro - jaSaiu }
    })
    // When the room runs out in the middle of a night, its entries share it in proportion to what
    // each owes.
    Object.assign(partes, ratearPorMaiorResto(cabem, porDescontarDelas))
    // Subtracts what the night owed, not what it got. After the ceiling the balance goes negative:
    // 5231 less 11000 is −5769, and every later night gets zero.
    cabem -= somaDe(porDescontarDelas, um => um.valorCentavos)
  }
  // Missed INSS comes back only as far as there is room after all the nights counted. With 77000
  // free, 5769 returns in full; with a negative balance, nothing does.
  const faltouCentavos = Math.max(0, Math.min(foraDoTetoCentavos, cabem))
  let porDescontar = faltouCentavos
  for (const { id, diariaCentavos } of faltouCentavos ? emOrdem : []) {
    // Tops up each entry, in order, to at most 70 % of its gross. On 5000 with 550 withheld, it
    // can take 2950 more.
    const aMais = Math.min(porDescontar, Math.max(0, aliquotaDe(valor(diariaCentavos), DESCONTO_MAXIMO) - partes[id]!))
    partes[id]! += aMais
    porDescontar -= aMais
  }
  // `faltouCentavos` is the whole amount recovered as due, including any part that the 70 % limit
  // kept out of `partes`.
  return { partes, faltouCentavos }
}

/** Por que desta pessoa não se desconta nada no mês. */
const semInssPorque = (fiscal: Partial<DadosFiscaisDoPrestador> | undefined, outra: OutraFonteDoMes) =>
  fiscal?.ehMei === true
    ? 'é MEI e recolhe o próprio INSS'
    : outra.resposta === 'sim_no_teto' && 'já contribui até o teto em outra fonte'

/** O INSS que falta descontar do que já se pagou a esta pessoa no mês. */
export function inssPorDescontar(
  base: BaseParaCalculo,
  competencia: Mes,
  fiscal: Partial<DadosFiscaisDoPrestador> | undefined,
  doMes: Omit<InssDoMes, 'baseDeOutraFonte'>,
): number {
  // Goes through the same exemption and the same filling of the ceiling as the receipt, so that
  // both agree on the amount. With no legal base available the ceiling is zero and the result is
  // 0.
  const outra = outraFonteDoRecibo(fiscal, competencia)
  if (semInssPorque(fiscal, outra)) return 0
  return inssPelaOrdemDasNoites(lerBase(base, competencia), { ...doMes, baseDeOutraFonte: outra.baseCentavos })
    .faltouCentavos
}

/**
 * Only while the record has no answer: a stored "no" silences the notice as much as a "yes".
 */
const disseQueEhMei = (fiscal: Partial<DadosFiscaisDoPrestador> | undefined): boolean =>
  typeof fiscal?.ehMei !== 'boolean' && fiscal?.declaradoNoCadastro?.ehMei === true

/** O recibo de cada pessoa em cada mês: o INSS dela, até o teto. */
export function calcularReciboDoLote(pedido: ParaCalcular): CalculoDoRecibo {
  const { aplica, presencas, fiscais, jaDescontado, foraDoTeto, porPagar = [], base } = pedido
  const porPresenca: Record<string, DiariaNoRecibo> = {}
  const bloqueadas: Record<string, string> = {}
  const pessoas: PessoaNoRecibo[] = []
  // The month comes from the night itself, not from the payment date.
  const mesDaPessoa = ({ prestadorId, data }: PresencaDeEvento) => chaveDoMesDaPessoa(prestadorId, data.slice(0, 7))
  const doMes = agruparPor(presencas, mesDaPessoa)
  // Same key as the entries being paid, so both groups of one person and month can be joined
  // below.
  const outrasDoMes = agruparPor(porPagar, mesDaPessoa)
  // Each month is read once per calculation. People in the same month share the same list of
  // pendencies, so it must not be changed through one of them.
  const bases = new Map<Mes, ReturnType<typeof lerBase>>()
  const comBase = (competencia: Mes) => {
    const lida = bases.get(competencia) ?? lerBase(base, competencia)
    bases.set(competencia, lida)
    return lida
  }
  if (aplica)
    for (const [chave, dela] of doMes) {
      const { prestadorId, data } = dela[0]!
      const competencia = data.slice(0, 7)
      const presencaIds = dela.map(({ id }) => id)
      const fiscal = fiscais.get(prestadorId)
      const bruto = somaDe(dela, ({ diariaCentavos }) => valor(diariaCentavos))
      const legal = comBase(competencia)
      const outra = outraFonteDoRecibo(fiscal, competencia)
      const ehMei = fiscal?.ehMei === true
      const aliquota = aliquotaDaEmpresa(pedido, competencia)
      // MEI is decided before pending: with no INSS to withhold, a missing table does not stop
      // that person's payment.
      const pessoa: PessoaNoRecibo = {
        chave: prestadorId,
        tipo: ehMei ? 'mei' : legal.pendencias.length ? 'pendente' : 'recibo',
        competencia,
        presencaIds,
        avisos: [
          ...(disseQueEhMei(fiscal) ? [AVISO_DE_MEI_A_CONFERIR] : []),
          ...(ehMei || outra.resposta !== 'nao_sei' ? [] : [outra.aviso ?? AVISO_DE_OUTRA_FONTE_DESCONHECIDA]),
        ],
        pendencias: ehMei ? [] : legal.pendencias,
        patronalDoLoteCentavos: ehMei ? 0 : aliquota === null ? null : aliquotaDe(bruto, aliquota),
      }
      // Added before the pending check, so that someone who is blocked still appears with the
      // reason.
      pessoas.push(pessoa)
      if (pessoa.tipo === 'pendente') {
        const { motivo, quemResolve } = legal.pendencias[0]!
        // Blocks all of the person's entries in that month. They get no place in `porPresenca` and
        // so stay out of the totals.
        for (const id of presencaIds) bloqueadas[id] = motivoDoReciboPendente(motivo, quemResolve, competencia)
        continue
      }
      const semDesconto = semInssPorque(fiscal, outra)
      // The entries still owed take part in the sharing, so they hold their place under the
      // ceiling, but only those being paid are recorded below.
      const partes = semDesconto
        ? {}
        : inssPelaOrdemDasNoites(legal, {
            baseDeOutraFonte: outra.baseCentavos,
            diarias: [...dela, ...(outrasDoMes.get(chave) ?? [])],
            jaDescontadoCentavos: jaDescontado.get(chave) ?? 0,
            foraDoTetoCentavos: foraDoTeto?.get(chave) ?? 0,
          }).partes
      // A negative balance means that an earlier payment carried this INSS, which is a different
      // reason from a full ceiling.
      const nadaADescontar =
        (foraDoTeto?.get(chave) ?? 0) < 0 ? 'o INSS dela já saiu de outra diária' : 'o teto do mês já foi descontado'
      let deOutrasCentavos = 0
      for (const { id, diariaCentavos } of dela) {
        const [brutoCentavos, descontoCentavos] = [valor(diariaCentavos), partes[id] ?? 0]
        // The entry's own INSS less what was withheld, so the month's balance can be carried
        // forward. An entry owing 11000 that pays 5231 thanks to a credit of −5769 records +5769,
        // and the two cancel out.
        const foraDoTetoCentavos = semDesconto ? 0 : aliquotaDe(brutoCentavos, legal.aliquota) - descontoCentavos
        deOutrasCentavos += Math.max(0, -foraDoTetoCentavos)
        porPresenca[id] = {
          brutoCentavos,
          descontoCentavos,
          liquidoCentavos: brutoCentavos - descontoCentavos,
          competencia,
          ...(foraDoTetoCentavos && { foraDoTetoCentavos }),
          ...(!descontoCentavos && { semDescontoPorque: semDesconto || nadaADescontar }),
        }
      }
      if (deOutrasCentavos)
        pessoa.avisos.push(
          `Leva ${formatarCentavos(deOutrasCentavos)} de INSS que faltou descontar de outras diárias de ${mesBr(competencia)}, já pagas.`,
        )
    }
  const diarias = Object.values(porPresenca)
  const fechadas = pessoas.filter(({ tipo }) => tipo !== 'pendente')
  // Text in YYYY-MM form sorts by date, which lets the last item serve as the latest month.
  const competencias = [...new Set(pessoas.map(({ competencia }) => competencia))].sort()
  return {
    aplica,
    competencia: competencias.at(-1) ?? '',
    competencias,
    porPresenca,
    pessoas,
    bloqueadas,
    totais: {
      brutoCentavos: somaDe(diarias, d => d.brutoCentavos),
      descontoCentavos: somaDe(diarias, d => d.descontoCentavos),
      liquidoCentavos: somaDe(diarias, d => d.liquidoCentavos),
      patronalCentavos: somaDe(fechadas, p => p.patronalDoLoteCentavos ?? 0),
      patronalSemConta: fechadas.filter(p => p.patronalDoLoteCentavos === null).length,
    },
  }
}

/**
 * In the overall summary `pessoas` counts distinct providers; in a month's summary it counts that
 * month's entries in the list. Someone with nights in two months is one in the first and one in
 * each month.
 */
interface ResumoDoRecibo {
  brutoCentavos: number
  descontoCentavos: number
  liquidoCentavos: number
  patronalCentavos: number
  patronalSemConta: number
  pessoas: number
}

/** O que fica guardado com o pagamento: mudar a ficha depois não muda o que foi descontado. */
export interface ReciboDoLote {
  competencia: Mes | ''
  competencias: Mes[]
  /**
   * The net amount is left out because it is gross less discount.
   */
  porPresenca: Record<string, Omit<DiariaNoRecibo, 'liquidoCentavos' | 'semDescontoPorque'>>
  resumo: ResumoDoRecibo
  resumoPorCompetencia: Record<Mes, ResumoDoRecibo>
  avisos: string[]
  calculadoEm: string
  empresaId: string | null
}

const MAXIMO_DE_AVISOS = 30

/**
 * Gives an empty object when the rule does not apply, so the result can be spread into a record
 * without adding fields.
 */
export function resumoDoReciboDoLote(
  calculo: CalculoDoRecibo | null | undefined,
  calculadoEm: string,
  empresaId: string | null = null,
): { recibo?: ReciboDoLote; totalBrutoCentavos?: number } {
  if (!calculo?.aplica) return {}
  const { competencia, competencias, porPresenca, pessoas, totais } = calculo
  const fechadas = pessoas.filter(({ tipo }) => tipo !== 'pendente')
  const doMes = (mes: Mes): ResumoDoRecibo => {
    const delas = fechadas.filter(pessoa => pessoa.competencia === mes)
    // The entry is sure to exist here: people who are pending were filtered out, and everyone else
    // had each entry recorded.
    const diarias = delas.flatMap(({ presencaIds }) => presencaIds.map(id => porPresenca[id]!))
    const semConta = ({ tipo, patronalDoLoteCentavos }: PessoaNoRecibo) =>
      tipo !== 'recibo' || patronalDoLoteCentavos === null
    return {
      brutoCentavos: somaDe(diarias, d => d.brutoCentavos),
      descontoCentavos: somaDe(diarias, d => d.descontoCentavos),
      liquidoCentavos: somaDe(diarias, d => d.liquidoCentavos),
      patronalCentavos: somaDe(delas, p => (semConta(p) ? 0 : p.patronalDoLoteCentavos!)),
      patronalSemConta: delas.filter(semConta).length,
      pessoas: delas.length,
    }
  }
  // Pendencies that block are not repeated here, since their entries do not go out with this
  // payment.
  const avisos = pessoas.flatMap(pessoa => [
    ...pessoa.avisos,
    ...pessoa.pendencias.filter(({ bloqueia }) => !bloqueia).map(({ motivo }) => motivo),
  ])
  // Repeated notices are removed before the limit is applied, so a common one takes a single place
  // among the 30.
  return {
    totalBrutoCentavos: totais.brutoCentavos,
    recibo: {
      competencia,
      competencias,
      porPresenca: Object.fromEntries(
        Object.entries(porPresenca).map(([id, { liquidoCentavos: _, semDescontoPorque: __, ...conta }]) => [id, conta]),
      ),
      resumo: { ...totais, pessoas: new Set(fechadas.map(({ chave }) => chave)).size },
      resumoPorCompetencia: Object.fromEntries(competencias.map(mes => [mes, doMes(mes)])),
      avisos: [...new Set(avisos)].slice(0, MAXIMO_DE_AVISOS),
      calculadoEm,
      empresaId: empresaId || null,
    },
  }
}
