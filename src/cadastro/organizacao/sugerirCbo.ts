/*
 * Ranks the occupation codes that a job title points to. The title is normalised and compared, as
 * whole words, with the terms of each occupation that has a valid code; the matches are then
 * sorted by score. The top match becomes the suggestion when everything tied with it carries the
 * same code. If no occupation term matches, the ambiguous terms are tried, and that path returns
 * candidates without suggesting one.
 */
import { normalizarNomeDeCargo } from '../cargos/nomeDeCargo'
import { codigoDaCbo, type Ocupacao, type TermoAmbiguo } from './catalogoDeOcupacoes'

export interface CandidatoDeCbo {
  codigo: string
  titulo: string
  termo: string
  confianca: 'exata' | 'contem'
}

export interface SugestaoDeCbo {
  sugestao: CandidatoDeCbo | null
  candidatos: CandidatoDeCbo[]
  /** Só dos nomes ambíguos: o código que as empresas mais usam, e por que há mais de um. */
  maisUsado?: string
  porque?: string
}

const NENHUMA: SugestaoDeCbo = { sugestao: null, candidatos: [] }
const PREMIO_DO_NOME_INTEIRO = 10_000

/** Palavras inteiras: "vigia" não está em "vigiar". */
const contem = (nome: string, termo: string): boolean => ` ${nome} `.includes(` ${termo} `)

/**
 * A whole-name match outranks a contained one, and longer terms win within each kind. With the
 * name "vigia noturno", the term "vigia" scores 5 and "vigia noturno" scores 10,013.
 */
const nota = ({ confianca, termo }: CandidatoDeCbo): number =>
  (confianca === 'exata' ? PREMIO_DO_NOME_INTEIRO : 0) + termo.length

/** O código de ocupação que o nome de um cargo sugere. Empate entre códigos não sugere nenhum: a pessoa escolhe. */
export function sugerirCbo(
  nome: unknown,
  ocupacoes: readonly Ocupacao[],
  ambiguos: readonly TermoAmbiguo[],
): SugestaoDeCbo {
  const procurado = normalizarNomeDeCargo(nome)
  if (!procurado) return NENHUMA

  const achados = ocupacoes
    .flatMap(({ codigo, titulo, termos }) =>
      codigoDaCbo(codigo) === null
        ? []
        : termos
            .filter(termo => contem(procurado, termo))
            .map((termo): CandidatoDeCbo => {
              return { codigo, titulo, termo, confianca: termo === procurado ? 'exata' : 'contem' }
            }),
    )
    .sort((a, b) => nota(b) - nota(a))
  const [melhor] = achados
  if (!melhor) return escolhasDoAmbiguo(procurado, ocupacoes, ambiguos)

  // A tie is judged by score, not by term: two terms of equal length tie, and the suggestion
  // survives if both belong to one code.
  const empatados = achados.filter(achado => nota(achado) === nota(melhor))
  return {
    sugestao: empatados.every(({ codigo }) => codigo === melhor.codigo) ? melhor : null,
    candidatos: achados.filter(({ codigo }, i) => achados.findIndex(a => a.codigo === codigo) === i),
  }
}

function escolhasDoAmbiguo(
  procurado: string,
  ocupacoes: readonly Ocupacao[],
  ambiguos: readonly TermoAmbiguo[],
): SugestaoDeCbo {
  // The longest matching term wins; the strict comparison keeps the earlier entry when lengths are
  // equal.
  let escolhido: { entrada: TermoAmbiguo; termo: string } | null = null
  for (const entrada of ambiguos)
    for (const termo of entrada.termos)
      if (contem(procurado, termo) && termo.length > (escolhido?.termo.length ?? 0)) escolhido = { entrada, termo }
  if (!escolhido) return NENHUMA

  const { entrada, termo } = escolhido
  // The filter yields a new array, so the sort leaves the catalogue's own list untouched.
  const candidatos = entrada.candidatos
    .filter(codigo => codigoDaCbo(codigo) !== null)
    .sort((a, b) => Number(b === entrada.maisUsado) - Number(a === entrada.maisUsado))
    .map((codigo): CandidatoDeCbo => {
      const titulo = ocupacoes.find(ocupacao => ocupacao.codigo === codigo)?.titulo ?? ''
      return { codigo, titulo, termo, confianca: 'contem' }
    })
  // False when the most used code was filtered out or isn't listed; the field is then left off.
  const temOMaisUsado = candidatos[0]?.codigo === entrada.maisUsado
  return { sugestao: null, candidatos, ...(temOMaisUsado && { maisUsado: entrada.maisUsado }), porque: entrada.porque }
}
