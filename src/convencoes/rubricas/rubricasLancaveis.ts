/*
 * Decides which released rubricas a company may launch by hand in a month, and how each amount is
 * to be calculated. The table rows are first resolved to the month, then each released rubrica is
 * matched to its row and classified by type and incidence codes. A match with a known class
 * becomes an option, carrying a normalised calculation mode; anything else of that company is
 * reported as stopped, with its reason. The classes lean on the standard rubricas, so changing
 * codes there changes what is accepted here.
 */
import type { Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { todosNaData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { ehInteiroPositivo } from '@/folha/lancamentos/naturezas'
import type { ClasseDeRubrica } from '@/folha/lancamentos/rubricaDoLancamento'
import type { VerbaDaFolha } from '@/folha/verbas'
import { CAMPOS_DE_INCIDENCIA, INCIDENCIAS, mesmasIncidencias, textoDaIncidencia } from './incidencias'
import { type DadosDaRubrica, type RubricaDaEmpresa, rubricaValeNaCompetencia } from './rubricaDaEmpresa'
import { RUBRICA_PADRAO_DA_VERBA } from './rubricasPadrao'

export type ModoDaRubrica = 'horas' | 'dias' | 'quantidade' | 'percentual' | 'fixo' | 'informado'

/** A unidade, que é também o plural, e o seu singular. */
export const UNIDADES_DA_RUBRICA = { horas: 'hora', dias: 'dia', unidades: 'unidade' }

/**
 * Fields that do not belong to the mode are null. Stored settings may be partial, and
 * `modoDeCalculo` is what turns them into this full shape.
 */
export interface CalculoDaRubrica {
  modo: ModoDaRubrica
  unidade: keyof typeof UNIDADES_DA_RUBRICA | null
  valorUnitarioCentavos: number | null
  percentualPadrao: number | null
  adicionalPct: number | null
}

/** Uma rubrica que a empresa liberou para lançar à mão; mora em `rubricasLancaveis`, nos parâmetros do DP. */
export interface RubricaLancavel extends Partial<CalculoDaRubrica> {
  empresaId: string
  codRubr: string
  ideTabRubr: string
  nome: string
  valorPadraoCentavos?: number
  motivosPadrao?: string[]
  recorrentePorPadrao?: boolean
  ligadaEm: string
  ligadaPor: string
}

export interface OpcaoDeLancamento extends CalculoDaRubrica {
  chave: string
  rotulo: string
  natureza: ClasseDeRubrica
  comoEntra: string
  rubrica: { codRubr: string; ideTabRubr: string; nome: string }
  valorPadraoCentavos: number | null
  motivosPadrao: string[]
  recorrentePorPadrao: boolean
}

export interface OpcoesDaEmpresa {
  opcoes: OpcaoDeLancamento[]
  /** Liberadas que não se podem lançar neste mês. */
  paradas: { rubrica: Codigo; rotulo: string; motivo: string }[]
}

/**
 * The reference is the standard rubrica of the verba, not codes written here. Editing the standard
 * codes of gratificacao, premio or faltasAnteriores therefore moves the border of a class.
 */
const comoA = (verba: VerbaDaFolha) => (dados: DadosDaRubrica) =>
  mesmasIncidencias(dados, RUBRICA_PADRAO_DA_VERBA[verba])

// Tabela 21 do eSocial: a verba que só transita pela folha (9) e as isenções (70 a 79, 700 a 704).
const SEM_IMPOSTO_DE_RENDA = /^(9|7\d|70[0-4])$/
/**
 * A missing IRRF code becomes an empty string, which the pattern rejects, so an unfilled field
 * never counts as exempt. With CP and FGTS at 00, IRRF 79 passes and 11 does not.
 */
const naoIncide = ({ codIncCP, codIncIRRF, codIncFGTS }: DadosDaRubrica) =>
  codIncCP === '00' && codIncFGTS === '00' && SEM_IMPOSTO_DE_RENDA.test(codIncIRRF ?? '')

const VENCIMENTO = '1'
const DESCONTO = '2'

/**
 * The type is compared as well as the codes, because reembolso and descontoAvulso share one test
 * and differ only in whether they add or subtract. The last text is shown to the user as the
 * explanation of the class.
 */
const CLASSES: readonly [ClasseDeRubrica, tipo: string, (dados: DadosDaRubrica) => boolean, comoEntra: string][] = [
  ['gratificacao', VENCIMENTO, comoA('gratificacao'), 'Entra no salário: tem INSS, FGTS e imposto de renda'],
  ['premio', VENCIMENTO, comoA('premio'), 'Entra como prêmio: só imposto de renda (sem INSS e sem FGTS)'],
  [
    'descontoSalarial',
    DESCONTO,
    comoA('faltasAnteriores'),
    'Desconta do salário: reduz a base do INSS, do FGTS e do imposto de renda',
  ],
  ['reembolso', VENCIMENTO, naoIncide, 'Entra no líquido: sem INSS, FGTS ou imposto de renda'],
  [
    'descontoAvulso',
    DESCONTO,
    naoIncide,
    'Desconta do líquido: não mexe na base do INSS, do FGTS nem do imposto de renda',
  ],
]

/**
 * `lancavel` tells the two shapes apart, so the class can be read only after checking it, and a
 * refusal cannot lack a reason.
 */
type Classe =
  | { lancavel: true; natureza: ClasseDeRubrica; comoEntra: string }
  | { lancavel: false; motivo: string; comoResolver: string }

const naoSeLanca = (motivo: string, comoResolver: string): Classe => ({ lancavel: false, motivo, comoResolver })

/**
 * Any type other than 1 or 2 lands here, an absent one included.
 */
export const ehInformativa = ({ tpRubr }: DadosDaRubrica): boolean => tpRubr !== VENCIMENTO && tpRubr !== DESCONTO

/** Só se lança a mistura de incidências que a folha sabe calcular. */
export function classeDeLancamento(dados?: DadosDaRubrica | null): Classe {
  // Must come before the other checks, which read fields of `dados`.
  if (!dados) return naoSeLanca('A rubrica não foi encontrada na tabela da empresa.', 'Confira em eSocial → Rubricas.')
  if (ehInformativa(dados))
    return naoSeLanca(
      'É uma rubrica informativa: ela não soma nem desconta no contracheque.',
      'Escolha uma rubrica de vencimento ou de desconto.',
    )
  // For '2 00 79 00' the type rules out the three earning classes, the codes differ from the 11 11
  // 11 of faltasAnteriores, and `naoIncide` holds, so descontoAvulso is found.
  const classe = CLASSES.find(([, tipo, combina]) => tipo === dados.tpRubr && combina(dados))
  if (classe) return { lancavel: true, natureza: classe[0], comoEntra: `${classe[3]}, como diz a rubrica.` }
  // Spells out each code for the refusal message: an empty code shows as a dash and one without a
  // known text as a question mark, so a bad row still yields a readable reason.
  const mistura = CAMPOS_DE_INCIDENCIA.map(
    campo => `${INCIDENCIAS[campo].tributo} ${dados[campo] || '—'} (${textoDaIncidencia(campo, dados[campo]) ?? '?'})`,
  )
  const asQueServem =
    dados.tpRubr === DESCONTO
      ? 'desconto no líquido: nenhuma; desconto salarial: INSS, FGTS e IR como o desconto de faltas'
      : 'salário: INSS, FGTS e IR; prêmio: só IR; reembolso: nenhuma'
  return naoSeLanca(
    `A folha ainda não calcula esta mistura de incidências: ${mistura.join(', ')}. Lançar por uma das classes de sempre declararia ao governo uma coisa e calcularia outra.`,
    `Peça ao contador para conferir as incidências em eSocial → Rubricas (${asQueServem}).`,
  )
}

/**
 * Comparing with the value rounded to two places rejects finer fractions: 12.5 passes, 12.345 does
 * not. Zero, NaN and anything above 100 fail the range test first.
 */
export const ehPercentualDoSalario = (valor: unknown): valor is number =>
  typeof valor === 'number' && valor > 0 && valor <= 100 && Number(valor.toFixed(2)) === valor

/**
 * Base for the other modes, which spread it and fill in only their own fields, and also the
 * fallback when the settings cannot be used.
 */
const INFORMADO: CalculoDaRubrica = {
  modo: 'informado',
  unidade: null,
  valorUnitarioCentavos: null,
  percentualPadrao: null,
  adicionalPct: null,
}

/**
 * Never throws on bad settings. A mode that cannot work without its numbers degrades to informado,
 * while the others keep the mode and drop the bad number.
 */
export function modoDeCalculo(liberada: Partial<CalculoDaRubrica>): CalculoDaRubrica {
  const { modo, unidade, adicionalPct, percentualPadrao } = liberada
  const valorUnitarioCentavos = ehInteiroPositivo(liberada.valorUnitarioCentavos)
    ? liberada.valorUnitarioCentavos
    : null
  // Quantity needs both a known unit and a positive whole price. With unit 'dias' and price 5,000
  // the result is mode 'dias' at that price; without the price it falls through to informado.
  if (modo === 'quantidade' && unidade && unidade in UNIDADES_DA_RUBRICA && valorUnitarioCentavos)
    return { ...INFORMADO, modo: unidade === 'dias' ? 'dias' : modo, unidade, valorUnitarioCentavos }
  // Unlike quantity, days may go on with a null price.
  if (modo === 'dias') return { ...INFORMADO, modo, unidade: 'dias', valorUnitarioCentavos }
  if (modo === 'horas') {
    // An extra outside 0 to 400 becomes 0 instead of null, so the hours mode still has a number:
    // 50 stays 50, 450 turns into 0.
    const valido = !!adicionalPct && adicionalPct > 0 && adicionalPct <= 400
    return { ...INFORMADO, modo, unidade: 'horas', adicionalPct: valido ? adicionalPct : 0 }
  }
  if (modo === 'percentual')
    return { ...INFORMADO, modo, percentualPadrao: ehPercentualDoSalario(percentualPadrao) ? percentualPadrao : null }
  return modo === 'fixo' ? { ...INFORMADO, modo } : INFORMADO
}

type Codigo = Pick<DadosDaRubrica, 'codRubr' | 'ideTabRubr'>

/**
 * The code alone does not identify a rubrica, since two tables may use the same one.
 */
export const mesmaRubrica = (a: Codigo, b: Codigo): boolean => a.codRubr === b.codRubr && a.ideTabRubr === b.ideTabRubr

const FORA_DA_TABELA = {
  lancavel: false as const,
  motivo: 'não está na tabela de rubricas desta competência (fora da vigência, desativada ou excluída)',
}

export function opcoesDeLancamento(
  tabelas: readonly RubricaDaEmpresa[],
  liberadas: readonly RubricaLancavel[] | undefined,
  empresaId: string,
  competencia: Mes,
): OpcoesDaEmpresa {
  // History is applied before filtering because the start of validity can itself have changed. A
  // row now starting in 2027-01 but formerly in 2024-01 would otherwise vanish from December 2026.
  const emVigor = todosNaData(tabelas, diaDeReferencia(competencia)).filter(
    linha =>
      linha.tipo === 'rubrica' &&
      linha.empresaId === empresaId &&
      !linha.desativada &&
      rubricaValeNaCompetencia(linha, competencia),
  )
  const daEmpresa: OpcoesDaEmpresa = { opcoes: [], paradas: [] }
  for (const liberada of liberadas ?? []) {
    // Released rubricas of other companies are skipped silently; they do not belong among the
    // stopped ones.
    if (liberada.empresaId !== empresaId) continue
    const { codRubr, ideTabRubr, valorPadraoCentavos, motivosPadrao = [] } = liberada
    const dados = emVigor.find(linha => mesmaRubrica(linha.dados, liberada))?.dados
    // The description in the table wins over the name saved at release; that name serves when
    // there is no row in force or its description is empty.
    const nome = dados?.dscRubr || liberada.nome
    const rotulo = `${codRubr} — ${nome}`
    const classe = dados ? classeDeLancamento(dados) : FORA_DA_TABELA
    if (!classe.lancavel) {
      daEmpresa.paradas.push({ rubrica: { codRubr, ideTabRubr }, rotulo, motivo: classe.motivo })
      continue
    }
    // Saved defaults are cleaned here, not trusted: an invalid amount becomes null, and reasons
    // are trimmed, dropped below 5 characters and limited to 12. The label keeps the full name,
    // while the one stored with the launch is cut to 100 characters.
    daEmpresa.opcoes.push({
      chave: [empresaId, ideTabRubr, codRubr].join('|'),
      rotulo,
      natureza: classe.natureza,
      comoEntra: classe.comoEntra,
      rubrica: { codRubr, ideTabRubr, nome: nome.slice(0, 100) },
      valorPadraoCentavos: ehInteiroPositivo(valorPadraoCentavos) ? valorPadraoCentavos : null,
      motivosPadrao: motivosPadrao
        .map(motivo => motivo.trim())
        .filter(motivo => motivo.length >= 5)
        .slice(0, 12),
      recorrentePorPadrao: liberada.recorrentePorPadrao === true,
      ...modoDeCalculo(liberada),
    })
  }
  // Only the options are sorted; the stopped ones stay in the order in which they were released.
  daEmpresa.opcoes.sort((a, b) => compararTexto(a.rotulo, b.rotulo))
  return daEmpresa
}
