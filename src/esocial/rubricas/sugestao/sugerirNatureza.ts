/*
 * Suggests a nature for a rubric by weighing two independent clues: the word rules applied to its
 * name, and the most similar rubric that already has a nature. High confidence requires both to
 * agree, a known type and a rule marked 'alta'. References are prepared beforehand, with their
 * terms already split, so that one list serves many rubrics. Natures not in force in the given
 * month are ignored by both clues.
 */
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { RUBRICAS_PADRAO } from '@/convencoes/rubricas/rubricasPadrao'
import { naturezaNaData } from '@/convencoes/rubricas/tabela/naturezaNaData'
import type { CamposDaRubrica } from '@/convencoes/rubricas/tabela/validarRubrica'
import { normalizarNomeDeRubrica } from './normalizarNomeDeRubrica'
import { type Confianca, desfazOutraVerba, REGRAS_DE_PALAVRAS, SO_CITA_OUTRA_VERBA } from './regrasDePalavras'

const FONTES = { padrao: 'do padrão do sistema', tabela: 'da tabela da empresa', arquivo: 'do mesmo arquivo' }

export interface RubricaDeReferencia {
  nome: string
  natRubr: string
  tpRubr: string
  codigo: string | null
  fonte: keyof typeof FONTES
  termos: ReadonlySet<string>
}

export interface SugestaoDeNatureza {
  natRubr: string
  nome: string
  confianca: Confianca
  porque: string
  /**
   * Tells which clue decided: both in agreement, the words, or the similar rubric.
   */
  base: 'nome-e-parecida' | 'nome' | 'parecida'
}

const PARECIDA = 0.6
const IDENTICA = 0.99
/**
 * Scores this close count as equal, so rounding in the division does not break a tie.
 */
const FOLGA = 1e-9
/**
 * Words dropped before comparing. 'Adic. Not. 20%' and 'Adic. Not. 35%' both leave {adicional,
 * noturno} and so count as identical.
 */
const NAO_DISTINGUEM = /^(d[aeo]s?|e|em|n[ao]s?|sobre|com|desconto|\d+%)$/

const termosDe = (nome?: string) =>
  new Set(
    normalizarNomeDeRubrica(nome)
      .split(' ')
      .filter(termo => termo && !NAO_DISTINGUEM.test(termo)),
  )

/**
 * Twice the shared terms over the sum of both sizes: two shared terms between sets of 2 and 3 give
 * 4/5 = 0.8. Two empty sets give 0, not a division by zero.
 */
const semelhanca = (a: ReadonlySet<string>, b: ReadonlySet<string>) =>
  (2 * [...a].filter(termo => b.has(termo)).length) / (a.size + b.size || 1)

/**
 * A rubric without a four-digit nature cannot teach anything and is left out.
 */
const referenciasDe = (
  fonte: RubricaDeReferencia['fonte'],
  rubricas: readonly CamposDaRubrica[],
): RubricaDeReferencia[] =>
  rubricas.flatMap(({ dscRubr: nome = '', natRubr = '', tpRubr = '', codRubr }) =>
    /^\d{4}$/.test(natRubr) ? { nome, natRubr, tpRubr, codigo: codRubr || null, fonte, termos: termosDe(nome) } : [],
  )

export const referenciasDoArquivo = (linhas: readonly { dados: CamposDaRubrica }[]) =>
  referenciasDe(
    'arquivo',
    linhas.map(({ dados }) => dados),
  )

/**
 * Rows that came from the standard are skipped, because RUBRICAS_PADRAO already supplies them and
 * they would appear twice.
 */
export const referenciasDaEmpresa = (linhas: readonly RubricaDaEmpresa[]) => [
  ...referenciasDe('padrao', RUBRICAS_PADRAO),
  ...referenciasDe(
    'tabela',
    linhas.filter(({ origemDaLinha }) => origemDaLinha?.tipo !== 'padrao').map(({ dados }) => dados),
  ),
]

function melhorRubricaParecida(
  termos: ReadonlySet<string>,
  tpRubr: string,
  referencias: readonly RubricaDeReferencia[],
  mes?: string,
) {
  let melhor: { referencia: RubricaDeReferencia; nota: number } | null = null
  let empate = false
  for (const referencia of referencias) {
    // Types are compared when both are known; an unknown one excludes nothing.
    if (tpRubr && referencia.tpRubr && referencia.tpRubr !== tpRubr) continue
    const nota = semelhanca(termos, referencia.termos)
    if ((melhor && nota < melhor.nota - FOLGA) || !naturezaNaData(referencia.natRubr, mes).vigente) continue
    if (melhor && nota <= melhor.nota + FOLGA) {
      // Equal scores with the same nature are no conflict.
      if (referencia.natRubr === melhor.referencia.natRubr) continue
      const doPadrao = referencia.fonte === 'padrao'
      const eraDoPadrao = melhor.referencia.fonte === 'padrao'
      // Two references of the same standing that disagree cancel each other out, unless a better
      // score turns up later.
      if (doPadrao === eraDoPadrao) empate = true
      // On a tie between the standard and the company or file, the latter prevails, whichever came
      // first.
      if (doPadrao || !eraDoPadrao) continue
    }
    melhor = { referencia, nota }
    empate = false
  }
  return { melhor, empate }
}

/**
 * Without a known type, rules of both types are tried and the confidence drops to 'media'.
 */
function pelasPalavras(nome: string, tpRubr: string, mes?: string) {
  if (tpRubr === '3' || tpRubr === '4' || SO_CITA_OUTRA_VERBA.test(nome) || desfazOutraVerba(nome, tpRubr)) return null
  for (const [natRubr, tipo, padrao, palavras, confianca, exceto] of REGRAS_DE_PALAVRAS)
    if (
      (!tpRubr || tipo === tpRubr) &&
      padrao.test(nome) &&
      !exceto?.test(nome) &&
      naturezaNaData(natRubr, mes).vigente
    )
      return { natRubr, palavras, confianca: tpRubr ? confianca : 'media' }
  return null
}

/**
 * The closing comma lets the sentence continue after the quotation. Codes from the standard are
 * not shown.
 */
const citar = ({ nome, codigo, fonte }: RubricaDeReferencia) =>
  `“${nome}”${codigo && fonte !== 'padrao' ? ` (código ${codigo})` : ''}, ${FONTES[fonte]},`

export function sugerirNatureza(
  rubrica: CamposDaRubrica,
  { mes, preparadas }: { mes?: string; preparadas: readonly RubricaDeReferencia[] },
): SugestaoDeNatureza | null {
  if (!rubrica.dscRubr?.trim()) return null
  // Anything outside 1 to 4 is treated as an unknown type, not as an error.
  const tpRubr = /^[1-4]$/.test(rubrica.tpRubr ?? '') ? rubrica.tpRubr! : ''
  const doNome = pelasPalavras(normalizarNomeDeRubrica(rubrica.dscRubr), tpRubr, mes)
  // Keeps a rubric from being its own evidence. Standard entries stay even if they share its code.
  const outras = preparadas.filter(({ fonte, codigo }) => fonte === 'padrao' || codigo !== rubrica.codRubr)
  const { melhor, empate } = melhorRubricaParecida(termosDe(rubrica.dscRubr), tpRubr, outras, mes)
  const parecida = melhor && !empate && melhor.nota >= PARECIDA ? melhor.referencia : null
  const identica = !!melhor && melhor.nota >= IDENTICA

  // Confidence is 'media' unless passed in, which happens just where both clues agree.
  function sugestao(natRubr: string, base: SugestaoDeNatureza['base'], motivo: string, confianca: Confianca = 'media') {
    const nome = naturezaNaData(natRubr, mes).nome!
    return { natRubr, nome, confianca, base, porque: `o nome ${motivo} → ${natRubr} (${nome}).` }
  }

  if (!doNome)
    return (
      parecida && sugestao(parecida.natRubr, 'parecida', `${identica ? 'é o' : 'parece com o'} de ${citar(parecida)}`)
    )
  const { natRubr, palavras, confianca } = doNome
  if (!parecida) return sugestao(natRubr, 'nome', `tem ${palavras}`)
  if (parecida.natRubr === natRubr)
    return sugestao(natRubr, 'nome-e-parecida', `tem ${palavras}, e ${citar(parecida)} usa a mesma natureza`, confianca)
  // On disagreement, an identical name in the company's table or file beats the words; a merely
  // similar one, or one from the standard, does not. The reason mentions the losing nature either
  // way.
  return identica && parecida.fonte !== 'padrao'
    ? sugestao(parecida.natRubr, 'parecida', `é o de ${citar(parecida)} (pelas palavras seria ${natRubr})`)
    : sugestao(natRubr, 'nome', `tem ${palavras} (mas ${citar(parecida)} usa ${parecida.natRubr})`)
}

/** Pelo código de cada rubrica ativa que está sem natureza. */
export function sugestoesDaTabela(linhas: readonly RubricaDaEmpresa[]): Map<string, SugestaoDeNatureza | null> {
  const preparadas = referenciasDaEmpresa(linhas)
  const pendentes = linhas.filter(({ dados, desativada }) => !dados.natRubr && !desativada)
  // Each rubric is judged by its own start month; a null value means it was examined and nothing
  // was found.
  return new Map(
    pendentes.map(({ codigo, dados, iniValid }) => [codigo, sugerirNatureza(dados, { mes: iniValid, preparadas })]),
  )
}
