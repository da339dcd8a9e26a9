/*
 * Turns the text lines of a convention's PDF into the fields a draft needs. The lines are first
 * split into a preamble and clauses, and then each reader looks for its data in the clauses whose
 * title mentions the subject, or in the preamble. Patterns in lower case run on the normalized
 * text, while those that depend on capitals, such as state codes and union names, run on the
 * original. A reader that finds nothing gives null or an empty list, and the final step turns the
 * missing items into `naoLido`.
 */
import type { ChaveDaCategoria } from '@/cadastro/cargos/categorias'
import { categoriaDaFuncao } from '@/cadastro/cargos/funcaoDoCargo'
import { normalizarTexto } from '@/data/texto/basico'
import type { AlimentacaoLida, ConvencaoImportada } from '../rascunhos'
import { centavosDe, DATA_POR_EXTENSO, dataPorExtenso, funcaoTipadaDaTabela } from './leitores'

interface Clausula {
  /** Como ela se cita: "cláusula décima quarta". */
  nome: string
  /** O título e o corpo, sem acentos nem maiúsculas. */
  titulo: string
  /**
   * Includes the title, so a value or date written on the heading line is found too.
   */
  corpo: string
  original: string
}

// Com maiúscula e travessão: a frase que só cita outra cláusula também pode cair no começo de uma linha.
const CABECALHO = /^(C(?:L[ÁA]USULA|l[áa]usula) [\p{L}\d°ª ]+?) ?[-–—:] ?(.*)$/u

/**
 * The first section has no heading and collects the preamble, so `at(-1)` finds a section even
 * before the first clause. Lines are joined with spaces, so a sentence broken across two lines can
 * still match.
 */
function separar(linhas: readonly string[]): { preambulo: string; clausulas: Clausula[] } {
  const trechos: { cabecalho: string[]; linhas: string[] }[] = [{ cabecalho: [], linhas: [] }]
  for (const linha of linhas) {
    const cabecalho = CABECALHO.exec(linha)
    if (cabecalho) trechos.push({ cabecalho, linhas: [] })
    else trechos.at(-1)!.linhas.push(linha)
  }
  const clausulas = trechos.slice(1).map(({ cabecalho: [, nome = '', titulo = ''], linhas }) => {
    const original = [titulo, ...linhas].join(' ')
    return { nome: nome.toLowerCase(), titulo: normalizarTexto(titulo), corpo: normalizarTexto(original), original }
  })
  return { preambulo: trechos[0]!.linhas.join(' '), clausulas }
}

/**
 * Takes the first capture group and accepts a decimal comma: "7,5" gives 7.5. A written "0" gives
 * 0, which is different from null, the sign that nothing was found.
 */
const numeroEm = (texto: string, padrao: RegExp): number | null => {
  const numero = padrao.exec(texto)?.[1]
  return numero ? Number(numero.replace(',', '.')) : null
}

/**
 * The space after the mark is required, so the dot in "1.234,56" does not cut the value in half.
 */
const frasesDe = (corpo: string): string[] => corpo.split(/[.;] /)
const PERCENTUAL = /(\d+(?:,\d+)?) ?%/
/**
 * Accepts the number repeated in words: "superior a 6 (seis) horas" captures 6.
 */
const HORAS =
  /(?:superior(?:es)? a|acima de|mais de|minima de|exceder(?: a| de)?|ultrapassar) (\d{1,2})(?: ?\([a-z ]+\))? ?h/
/**
 * The word and the percentage must be in the same sentence, so a percentage about something else
 * in the clause is not taken for the discount.
 */
const fraseDoDesconto = (corpo: string) =>
  frasesDe(corpo).find(frase => /descont|participa|custe/.test(frase) && PERCENTUAL.test(frase)) ?? ''

function lerRefeitorio(frases: readonly string[]): AlimentacaoLida['refeitorio'] {
  const frase = frases.find(uma => /refeitorio|refeicao no (local|posto)/.test(uma))
  if (!frase) return null
  // Must come before the test below: "nao dispensa" also contains "dispens" and would be read as
  // the opposite.
  if (/nao (\w+ ){0,2}(dispens|desobrig|isent)|mesmo (que|quando|com)|ainda que/.test(frase)) return 'naoDispensa'
  return /dispens|desobrig|isent/.test(frase) ? 'dispensa' : null
}

function lerAlimentacao({ nome, corpo }: Clausula): AlimentacaoLida | null {
  const frases = frasesDe(corpo)
  // Um valor mensal lido como diário pagaria o mês inteiro a cada dia.
  const mensal = (frase: string) => /mensa|por mes/.test(frase) && !/por (dia|plantao)|diari|unitario/.test(frase)
  const doValor = frases.find(frase => frase.includes('r$') && !mensal(frase)) ?? ''
  // Reads from "r$" onwards, so a number earlier in the sentence is not taken as the value: "r$
  // 36,50 por plantao" gives 3650. With no such sentence, the text is empty and the clause is
  // dropped.
  const centavosPorDia = centavosDe(doValor.slice(doValor.indexOf('r$')))
  if (!centavosPorDia) return null
  // Keeps the two hour limits apart. "Superior a 6 horas" in a common sentence becomes the minimum
  // shift, and "adicional" with "superior a 12 horas" becomes the limit for the extra voucher.
  const ehDoExtra = (frase: string) => /mais um|um segundo|adicional|extra\b|outro (vale|tiquete|ticket)/.test(frase)
  const desconto = fraseDoDesconto(corpo)
  return {
    centavosPorDia,
    clausula: nome,
    unidade: /(por|cada) plantao/.test(doValor) ? 'plantao' : 'dia',
    jornadaMinimaHoras: numeroEm(frases.filter(frase => !ehDoExtra(frase)).join('. '), HORAS),
    valeExtraAcimaDeHoras: numeroEm(frases.filter(ehDoExtra).join('. '), HORAS),
    refeitorio: lerRefeitorio(frases),
    descontoModo: /\b(ate|maximo( de)?|limite de) [\d,]+ ?%/.test(desconto) ? 'ate' : 'fixo',
    descontoPct: numeroEm(desconto, PERCENTUAL),
  }
}

/** "com abrangência territorial em Niterói/RJ e São Gonçalo/RJ", ou "em RJ". */
function lerTerritorio(texto: string): { uf: string | null; abrangencia: string[] } {
  // For "Niterói/RJ e São Gonçalo/RJ" the state is RJ, taken from the first city, and both names
  // go to `abrangencia`. For "em RJ" there is no city, so the state comes from the end of the text
  // and the list is empty.
  const lugares = /territorial em (.*?[A-Z]{2}) ?(?:\.|$)/.exec(texto)?.[1] ?? ''
  const cidades = [...lugares.matchAll(/(?:^|, ?| e )(.+?) ?\/ ?([A-Z]{2})\b/g)]
  return {
    uf: cidades[0]?.[2] ?? /\b[A-Z]{2}$/.exec(lugares)?.[0] ?? null,
    abrangencia: cidades.map(([, nome]) => nome!.trim()),
  }
}

function lerSindicatos(preambulo: string) {
  const nomes = [...preambulo.matchAll(/\b((?:SIND|FEDERA)[^;:]+?) ?, ?CNPJ/g)].map(([, nome]) => nome!)
  // The employers' union is the first name without a word for workers. The lookaheads keep
  // "empregadores" and "trabalho" from counting as such words.
  const patronal = nomes.find(
    nome => !/\b(empreg(?!ador)\w*|emp\w*\.? em emp\w*|trab(?!alho)\w*|vigilantes|bombeiros)\b/i.test(nome),
  )
  return { sindicatoPatronal: patronal ?? null, sindicatoLaboral: nomes.find(nome => nome !== patronal) ?? null }
}

/**
 * The order decides when a text mentions several categories: "bombeiros civis e vigilantes" gives
 * `bombeiroCivil`.
 */
const PALAVRAS_DAS_CATEGORIAS: readonly [RegExp, ChaveDaCategoria][] = [
  [/bombeiros? (profissiona\w+ )?civi/, 'bombeiroCivil'],
  [/asseio|conservacao|limpeza/, 'asseio'],
  [/vigilan|seguranca privada/, 'vigilancia'],
]

/** Pelo que o texto diz de si; calado, pela primeira função da tabela de pisos. */
function lerCategoria(textos: readonly string[], linhas: readonly string[]): ChaveDaCategoria | null {
  const dita = textos.map(texto => PALAVRAS_DAS_CATEGORIAS.find(([padrao]) => padrao.test(texto))?.[1]).find(Boolean)
  // Looks at lines with a money value and takes what precedes the first "R$" or digit as the role:
  // "Porteiro R$ 1.800,00" leaves "Porteiro".
  const funcao = linhas.map(linha => centavosDe(linha) && funcaoTipadaDaTabela(linha.split(/R\$|\d/)[0]!)).find(Boolean)
  return dita ?? (funcao ? categoriaDaFuncao(funcao) : null)
}

/** Lê o texto na forma em que o Mediador o registra. O que não acha, diz em `naoLido`: nada é suposto. */
export function lerConvencaoDoPdf(doPdf: readonly { texto: string }[]): ConvencaoImportada {
  const linhas = doPdf.map(({ texto }) => texto.trim()).filter(Boolean)
  if (!linhas.length) throw new Error('o arquivo não tem texto, parece uma imagem digitalizada')
  const { preambulo, clausulas } = separar(linhas)
  const sobre = (assunto: RegExp) => clausulas.filter(({ titulo }) => assunto.test(titulo))
  // The first two dates of the clause are taken as start and end, in that order. The pattern is
  // rebuilt with the `g` flag because `matchAll` throws without it, and the shared constant stays
  // without it so that `exec` keeps no position between calls.
  const [vigenteDe = null, vigenteAte = null] = [
    ...(sobre(/vigencia/)[0]?.corpo ?? '').matchAll(new RegExp(DATA_POR_EXTENSO, 'g')),
  ].map(([data]) => dataPorExtenso(data))
  const [alcance] = sobre(/abrangencia/)
  const { uf, abrangencia } = lerTerritorio(alcance?.original ?? '')
  // The lookahead leaves out numbers starting with MR, which are the request and are read on the
  // next line.
  const registroMediador = /\b(?!MR)[A-Z]{2,3}\d{5,6}\/\d{4}/.exec(preambulo)?.[0] ?? null
  const solicitacaoMediador = /\bMR\d{6}\/\d{4}/.exec(preambulo)?.[0] ?? null
  const sindicatos = lerSindicatos(preambulo)
  const categoria = lerCategoria([alcance?.corpo ?? '', normalizarTexto(preambulo)], linhas)
  // Several clauses may have such a title. The first one with a usable value wins.
  const alimentacao =
    sobre(/alimentacao|refeicao|tiquete|ticket/)
      .map(lerAlimentacao)
      .find(Boolean) ?? null
  const vtPct = numeroEm(
    sobre(/transporte/)
      .map(({ corpo }) => fraseDoDesconto(corpo))
      .join(' '),
    PERCENTUAL,
  )
  // The keys are the texts shown to the user, and null means not found. A discount of 0 therefore
  // counts as read, and the period counts only with both dates.
  const procurados = {
    'o registro no Mediador': registroMediador ?? solicitacaoMediador,
    'a categoria': categoria,
    'a vigência': vigenteDe && vigenteAte,
    'a abrangência': uf,
    'o sindicato laboral': sindicatos.sindicatoLaboral,
    'o sindicato patronal': sindicatos.sindicatoPatronal,
    'o valor do auxílio alimentação': alimentacao,
    'o desconto do auxílio alimentação': alimentacao?.descontoPct ?? null,
    'o desconto do vale-transporte': vtPct,
  }
  // `tipo` is set only when the first line begins with "acordo coletivo", which later makes the
  // draft an ACT.
  return {
    categoria,
    abrangencia,
    vigenteDe,
    vigenteAte,
    registroMediador,
    solicitacaoMediador,
    alimentacao,
    ...sindicatos,
    ...(/^acordo coletivo/i.test(linhas[0]!) && { tipo: 'act' }),
    uf,
    vt: vtPct === null ? null : { descontoPct: vtPct },
    naoLido: Object.entries(procurados).flatMap(([item, achado]) => (achado === null ? item : [])),
  }
}
