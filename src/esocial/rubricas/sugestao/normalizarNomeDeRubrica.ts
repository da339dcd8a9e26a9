/*
 * Turns an abbreviated rubric name into plain words that the rules and comparisons can match.
 * Replacements on the whole text come first, because they need the slashes and dots; the text is
 * then split and rewritten word by word with the help of the neighbours. 'Ass. Méd.' becomes
 * 'assistencia medica', while 'Méd. H.E.' becomes 'media hora extra'.
 */
import { normalizarTexto } from '@/data/texto/basico'

/**
 * Applied in order. The last entry turns all remaining punctuation into spaces, so it must stay
 * last; it keeps '%' so that '20%' survives as one word.
 */
const TROCAS: [RegExp, string][] = [
  [/\b1\s*\/\s*3\b/g, ' terco '],
  [/\b1\/12\b/g, ' avo '],
  [/\bdecimo terceiro\b/g, '13'],
  [/\b13 ?o\b/g, '13'],
  [/\bh\s*\.\s*e\b\.?/g, ' hora extra '],
  [/\bhr?s?\.?\s*extras?\b/g, ' hora extra '],
  [/\bs\//g, ' sobre '],
  [/\bc\//g, ' com '],
  [/[^a-z0-9%]+/g, ' '],
]

/**
 * depoisDe sees the previous word already rewritten, but antesDe sees the next one still raw, so
 * its patterns must list abbreviations.
 */
type Vizinhas = { depoisDe?: RegExp; antesDe?: RegExp }

const AVISO_PREVIO = 'aviso previo'

/** Vale a primeira que casar. "…" é qualquer continuação. */
const GRAFIAS: [formas: string, escrita: string, Vizinhas?][] = [
  ['adc|adic|adicion', 'adicional'],
  ['not', 'noturno', { depoisDe: /^adicional$/ }],
  ['av|aviso', AVISO_PREVIO, { antesDe: /^(pv|prev|previo|prv)$/ }],
  ['ind|inden|indeniz…', 'indenizado'],
  ['prop|proporc…', 'proporcional'],
  ['desc|descontos', 'desconto'],
  ['contrib|contr|contribuicoes', 'contribuicao'],
  ['assist|ass|assistenc…', 'assistencia'],
  ['med', 'medica', { depoisDe: /^(assistencia|plano)$/ }],
  ['med', 'media'],
  ['medic…', 'medica'],
  ['odont|odontol|odonto|odontologic…|dental', 'odontologica'],
  ['aux|auxil…', 'auxilio'],
  ['grat|gratif…', 'gratificacao'],
  ['sal|salarial|salarios', 'salario'],
  ['dif|difer…', 'diferenca'],
  ['dev|devol…', 'devolucao'],
  ['integ|integr…', 'integracao'],
  ['int', 'integracao', { depoisDe: /^$/ }],
  ['vt', 'vale transporte'],
  ['vr', 'vale refeicao'],
  ['ir', 'irrf'],
  ['partic|part', 'participacao'],
  ['adiant|adto|adiantamentos', 'adiantamento'],
  ['prev|previd|previdenc…', 'previdencia'],
  ['p', 'plano', { antesDe: /^(saude$|odont|dental$|medic)/ }],
  ['p', 'pensao', { antesDe: /^aliment/ }],
  ['comissoes|comisses|comiss', 'comissao'],
  ['(feriado|domingo|falta|atraso|extra|emprestimo|diaria|vencida|ajuda)s', '$2'],
  ['premios|premiacao|premiacoes', 'premio'],
  ['gorgetas?|gorjetas', 'gorjeta'],
  ['horas|hs|hrs', 'hora'],
  ['matern…', 'maternidade'],
  ['patern…', 'paternidade'],
  ['transp|transportes', 'transporte'],
  ['aliment…', 'alimenticia'],
  ['estag…', 'estagio'],
  ['rescis…', 'rescisao'],
]

/**
 * The whole word must match, so 'not' leaves 'nota' alone. The added outer group is $1, which is
 * why the plural rule writes '$2'.
 */
const REESCRITAS = GRAFIAS.map(([formas, escrita, vizinhas]) => ({
  forma: new RegExp(`^(${formas.replaceAll('…', '[a-z0-9]*')})$`),
  escrita,
  ...vizinhas,
}))

export function normalizarNomeDeRubrica(nome: string | null | undefined): string {
  // Turns '13º' into '13o', which the replacements then shorten to '13'.
  const simples = normalizarTexto((nome ?? '').replace(/[º°ª]/g, 'o'))
  const cruas = TROCAS.reduce((texto, [de, para]) => texto.replace(de, para), simples)
    .split(' ')
    .filter(Boolean)
  const escritas: string[] = []
  for (let i = 0; i < cruas.length; i++) {
    const crua = cruas[i]!
    // Empty for the first word; that is how 'int' becomes 'integracao' at the start of a name and
    // stays 'int' elsewhere.
    const anterior = escritas.at(-1) ?? ''
    const seguinte = cruas[i + 1] ?? ''
    const regra = REESCRITAS.find(
      ({ forma, depoisDe, antesDe }) =>
        forma.test(crua) && (depoisDe?.test(anterior) ?? true) && (antesDe?.test(seguinte) ?? true),
    )
    escritas.push(...(regra ? crua.replace(regra.forma, regra.escrita) : crua).split(' '))
    // This rule has consumed two words. Without the skip, the 'prev' of 'av prev' would be
    // rewritten again, as 'previdencia'.
    if (regra?.escrita === AVISO_PREVIO) i++
  }
  return escritas.join(' ')
}
