/*
 * Suggests an expense category for a bank line from its description. Written rules come first; if
 * none matches, the words of the line are looked up among past expenses, which vote for the
 * categories they were given. Rules and votes go through the same text normalisation, so both
 * sides must keep using it. The remaining functions fit a suggestion to the destinations a user
 * may choose, and remove or create rules from a line.
 */
import type { Despesa } from '@/data/lancamentos/despesa'
import { normalizarTexto } from '@/data/texto/basico'

interface Destino {
  postoId?: string
  centroCustoId?: string
  empresaId?: string
}

/** Em `config/dp`, `regrasDeCategoria`: vale a primeira cujo texto aparece na descrição do banco. */
export interface RegraDeCategoria extends Destino {
  contem: string
  categoriaId: string
}

export interface SugestaoDeCategoria extends Destino {
  categoriaId: string
  origem: 'regra' | 'aprendido'
  motivo: string
  confianca: number
}

export interface CategoriasAprendidas {
  /** Para cada palavra, os lançamentos em que ela aparece. */
  votos: ReadonlyMap<string, readonly { categoriaId: string }[]>
  /**
   * Counts only expenses that had at least one usable word.
   */
  lancamentosLidos: number
}

/**
 * The memo of the reconciled bank line is kept with the expense, so later lines from the same
 * source can match its wording.
 */
type Lancamento = Partial<Pick<Despesa, 'categoriaId' | 'status' | 'descricao' | 'fornecedorNome'>> & {
  conciliacao?: { memo?: string } | null
}

/**
 * At least 2 past expenses must back the category, and they must be at least 70 percent of those
 * that voted: 3 of 4 passes with 0.75, 2 of 3 fails with 0.67.
 */
const APOIO_MINIMO = 2
const ACORDO_MINIMO = 0.7

/**
 * Words common to many bank lines whatever the expense; as votes they would link unrelated
 * expenses. Entries must be written in normalised form, lowercase and without accents, or they
 * never match.
 */
const NADA_DIZEM = new Set(
  `pix ted doc transf transferencia pagto pagamento pgto boleto deb debito cred credito compra cartao recebido enviado
  aut autorizado ref referente de da do para em com ltda me sa eireli nf fatura parc parcela servico servicos conta
  banco`.split(/\s+/),
)

/**
 * Runs of anything but a to z become one space, so 'loja 123 centro' turns into 'loja centro' and
 * changing document numbers do not matter.
 */
const normalizarTextoDaCategoria = (texto: unknown): string =>
  normalizarTexto(texto)
    .replace(/[^a-z]+/g, ' ')
    .trim()

/**
 * Distinct words of three letters or more, without the common ones. Repeating a word in a
 * description adds no weight.
 */
const palavrasDoTexto = (texto: unknown): string[] =>
  [...new Set(normalizarTextoDaCategoria(texto).split(' '))].filter(
    palavra => palavra.length >= 3 && !NADA_DIZEM.has(palavra),
  )

const destinoDe = ({ postoId, centroCustoId, empresaId }: Destino): Destino => ({
  ...(postoId && { postoId }),
  ...(centroCustoId && { centroCustoId }),
  ...(empresaId && { empresaId }),
})

/**
 * List order is priority, since the first match wins. The text is matched anywhere, even inside a
 * longer word.
 */
const regraQueReconhece = (normalizado: string, regras: readonly RegraDeCategoria[]) =>
  regras.find(({ contem }) => {
    // A rule made only of digits or symbols normalises to an empty string, which every text
    // contains; the check keeps it from matching every line.
    const procurado = normalizarTextoDaCategoria(contem)
    return procurado && normalizado.includes(procurado)
  })

export function aprenderCategorias(despesas: readonly Lancamento[]): CategoriasAprendidas {
  const votos = new Map<string, { categoriaId: string }[]>()
  let lancamentosLidos = 0
  for (const { categoriaId, status, descricao, fornecedorNome, conciliacao } of despesas) {
    // Uncategorised and cancelled expenses teach nothing.
    if (!categoriaId || status === 'Cancelada') continue
    const palavras = palavrasDoTexto([descricao, fornecedorNome, conciliacao?.memo].join(' '))
    if (palavras.length) lancamentosLidos++
    // One object is shared by all words of the expense. Its identity lets peloAprendido count the
    // expense once, so a new object per word would inflate the votes.
    const voto = { categoriaId }
    for (const palavra of palavras) {
      if (!votos.has(palavra)) votos.set(palavra, [])
      votos.get(palavra)!.push(voto)
    }
  }
  return { votos, lancamentosLidos }
}

function peloAprendido(memo: string, { votos }: CategoriasAprendidas): SugestaoDeCategoria | null {
  const palavras = palavrasDoTexto(memo).filter(palavra => votos.has(palavra))
  // An expense that shares three words with the line appears three times in the flattened list,
  // but once in the set.
  const votantes = new Set(palavras.flatMap(palavra => votos.get(palavra)!))
  const apoios = new Map<string, number>()
  for (const { categoriaId } of votantes) apoios.set(categoriaId, (apoios.get(categoriaId) ?? 0) + 1)
  // Takes the category with most votes. With no voters the fallback has support 0; the division
  // then gives NaN, but the minimum support test already returns null.
  const [categoriaId, apoio] = [...apoios].sort((a, b) => b[1] - a[1])[0] ?? ['', 0]
  const acordo = apoio / votantes.size
  if (apoio < APOIO_MINIMO || acordo < ACORDO_MINIMO) return null
  return {
    categoriaId,
    origem: 'aprendido',
    motivo: `como os ${apoio} lançamentos anteriores de "${palavras.slice(0, 2).join(' ')}"`,
    confianca: Math.round(acordo * 100) / 100,
  }
}

export function sugerirCategoria(
  memo: string,
  regras: readonly RegraDeCategoria[] = [],
  aprendizado?: CategoriasAprendidas,
): SugestaoDeCategoria | null {
  const regra = regraQueReconhece(normalizarTextoDaCategoria(memo), regras)
  // Learned votes are consulted only when no rule matches, and a missing aprendizado simply means
  // no suggestion.
  if (!regra) return aprendizado ? peloAprendido(memo, aprendizado) : null
  const motivo = `regra: contém "${regra.contem.trim()}"`
  // A rule has full confidence and can also carry a destination, which a learned suggestion does
  // not.
  return { categoriaId: regra.categoriaId, origem: 'regra', motivo, confianca: 1, ...destinoDe(regra) }
}

/** Os postos, os centros e as empresas que o formulário da despesa oferece a quem concilia. */
export type DestinosOferecidos = Readonly<Record<keyof Destino, ReadonlySet<string>>>

/** A regra é de todos: o destino dela que esta pessoa não pode escolher iria sem se ver, e o servidor o recusaria. */
export const soComOQueSeOferece = (
  sugerida: SugestaoDeCategoria,
  destinos: DestinosOferecidos,
): SugestaoDeCategoria => ({
  ...sugerida,
  ...Object.fromEntries(
    Object.entries(destinos).flatMap(([campo, oferecidos]) =>
      oferecidos.has(sugerida[campo as keyof Destino] ?? '') ? [] : [[campo, undefined]],
    ),
  ),
})

/** As regras sem a que decide a categoria desta linha. */
export function semARegraDaLinha(memo: string, regras: readonly RegraDeCategoria[]): RegraDeCategoria[] {
  const dela = regraQueReconhece(normalizarTextoDaCategoria(memo), regras)
  // Compared by reference, so an identical copy elsewhere in the list stays. If no rule matches,
  // the result is a full copy.
  return regras.filter(regra => regra !== dela)
}

/** A regra que repete uma escolha, pela palavra mais longa que nenhuma outra regra reconhece. */
export function regraDaCategoria(
  memo: string,
  categoriaId: string,
  regras: readonly RegraDeCategoria[] = [],
  extras: Destino = {},
): RegraDeCategoria | null {
  // Longest first, as a longer word is usually more specific. Words an existing rule already
  // recognises are skipped, because an earlier rule would win over the new one.
  const contem = palavrasDoTexto(memo)
    .sort((a, b) => b.length - a.length)
    .find(palavra => !regraQueReconhece(palavra, regras))
  // Null when the line has no usable word left.
  return contem ? { contem, categoriaId, ...destinoDe(extras) } : null
}
