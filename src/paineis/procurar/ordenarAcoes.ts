/*
 * Ranks help tasks against a query. The query becomes terms, each term gets a score per task from
 * the fields where it appears, and the scores are added up, weighted by how rare the term is among
 * the tasks. Some terms are required, and a task that lacks one of them is out. If no task is
 * left, a plain text search answers instead.
 */
import { type TermoDaBusca, termosDaBusca } from '@/comunicacao/ajuda/termos/termosDaBusca'
import {
  PALAVRAS_DE_PESSOA,
  PALAVRAS_DE_REFORCO,
  raizDaPalavra,
  SEM_SENTIDO,
} from '@/comunicacao/ajuda/termos/vocabulario'
import { palavras } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import type { AcaoDaBusca } from './tipos'

export interface AlternativaDoTermo {
  texto: string
  /** 1 para o que se digitou; menos para um sinônimo. */
  peso: number
  /** Se basta a palavra do campo começar assim. */
  comeco: boolean
}

/** Do que mais diz o assunto da tarefa ao que só o toca de passagem. */
const PESO_DO_CAMPO = { rotulo: 10, procura: 6, rotulos: 3, perguntas: 2, literal: 1 } as const
type CampoDaAcao = keyof typeof PESO_DO_CAMPO
export type CamposDaAcao = Readonly<Partial<Record<CampoDaAcao, readonly string[]>>>

const CAMPOS = Object.keys(PESO_DO_CAMPO) as CampoDaAcao[]
/** No meio dos passos, um sinônimo acharia quase toda tarefa. */
const COM_SINONIMOS: ReadonlySet<string> = new Set<CampoDaAcao>(['rotulo', 'procura'])
const PROVA_DO_DIGITADO: ReadonlySet<string> = new Set<CampoDaAcao>(['rotulo', 'procura', 'rotulos'])
const PROVA_DO_SINONIMO = COM_SINONIMOS

const INTEIRA = 1
const SO_O_COMECO = 0.8
const PESO_DO_SINONIMO = 0.7
export const TETO_DE_SINONIMOS = 12
/** Um assunto que a tarefa só toca nos passos não é o dela. */
const SEM_PROVA = 0.25
/**
 * A share of the tasks, not a count: in a list of 20, a term found in 5 or fewer is rare.
 */
const RARO_ATE = 0.25
/** Numa lista pequena nenhuma palavra é comum o bastante para se dispensar. */
const LISTA_PEQUENA = 12
const FATOR_DO_OPCIONAL = 0.35
const FATOR_DA_PESSOA = 0.1
const FICA_DESDE = 0.4

/**
 * Keeps the split fields per task object, since every term of every query reads them again. A task
 * must not be changed in place, or its old words go on answering.
 */
const dasPalavras = new WeakMap<AcaoDaBusca, CamposDaAcao>()

function camposDa(acao: AcaoDaBusca): CamposDaAcao {
  let campos = dasPalavras.get(acao)
  if (!campos) {
    campos = Object.fromEntries(CAMPOS.map(campo => [campo, [...new Set(palavras(acao[campo]))]]))
    dasPalavras.set(acao, campos)
  }
  return campos
}

/**
 * A typed "feri" gets 0.8 from "ferias" when beginnings count, and nothing when they do not. The
 * typed text must be the shorter one: "ferias" does not match "feri".
 */
function valorDaPalavra(palavra: string, { texto, comeco }: AlternativaDoTermo): number {
  if (palavra === texto) return INTEIRA
  return comeco && palavra.startsWith(texto) ? SO_O_COMECO : 0
}

/** Quanto cada campo responde por um termo, e se algum deles prova que a tarefa é disto. */
function notasDosCampos(campos: CamposDaAcao, alternativas: readonly AlternativaDoTermo[]) {
  const notas: Partial<Record<CampoDaAcao, number>> = {}
  let prova = false
  for (const campo of CAMPOS) {
    let melhor = 0
    for (const alternativa of alternativas) {
      // No value passes 1, so nothing further can improve this field. No proof is lost by
      // stopping: only a typed word reaches 1, and where a typed word proves nothing, a synonym
      // does not either.
      if (melhor >= INTEIRA) break
      // The weight of 1 is what tells typed text from a synonym. A synonym given that weight would
      // also be searched in the steps and the questions.
      const digitada = alternativa.peso === 1
      if (!digitada && !COM_SINONIMOS.has(campo)) continue
      for (const palavra of campos[campo] ?? []) {
        const valor = valorDaPalavra(palavra, alternativa) * alternativa.peso
        if (valor > 0 && (digitada ? PROVA_DO_DIGITADO : PROVA_DO_SINONIMO).has(campo)) prova = true
        melhor = Math.max(melhor, valor)
        if (melhor >= INTEIRA) break
      }
    }
    // The best match counts once, however many words match. A whole synonym in the label gives 0.7
    // × 10 = 7, and a typed beginning in "procura" gives 0.8 × 6 = 4.8.
    if (melhor > 0) notas[campo] = melhor * PESO_DO_CAMPO[campo]
  }
  return { notas, prova }
}

const ehExpressao = ({ digitado }: TermoDaBusca) => digitado.includes(' ')

function alternativasDo(termo: TermoDaBusca): AlternativaDoTermo[] {
  const { digitado, alts, ultimo } = termo
  const expressao = ehExpressao(termo)
  const raiz = expressao ? '' : raizDaPalavra(digitado)
  // An expression does not enter as typed, because the fields are single words and text with a
  // space would never match. Only its alternatives count, split into words, so it can score only
  // in the label and in "procura".
  return [
    ...(expressao ? [] : [{ texto: digitado, peso: 1, comeco: ultimo || digitado.length >= 3 }]),
    ...alts
      .filter(alt => expressao || alt !== digitado)
      .slice(0, TETO_DE_SINONIMOS)
      .flatMap(alt => alt.split(' '))
      .filter(texto => !SEM_SENTIDO.has(texto))
      .map(texto => ({ texto, peso: PESO_DO_SINONIMO, comeco: texto.length >= 4 })),
    ...(raiz ? [{ texto: raiz, peso: PESO_DO_SINONIMO, comeco: true }] : []),
  ]
}

function notasDoTermo(acoes: readonly AcaoDaBusca[], termo: TermoDaBusca): number[] {
  const alternativas = alternativasDo(termo)
  // Expressions and words with more than one alternative must be proven by a main field. Found
  // only as a whole word in the steps, such a word drops from 1 to 0.25.
  const ehAssunto = ehExpressao(termo) || termo.alts.length > 1
  return acoes.map(acao => {
    const { notas, prova } = notasDosCampos(camposDa(acao), alternativas)
    const soma = Object.values(notas).reduce((total, nota) => total + nota, 0)
    return ehAssunto && !prova ? soma * SEM_PROVA : soma
  })
}

interface TermoPesado {
  /**
   * One score per task, in the order of the list received; the sum later reads them by the same
   * index.
   */
  notas: readonly number[]
  freq: number
  raridade: number
  ehPessoa: boolean
  ehReforco: boolean
}

/**
 * Needs at least one task, since it divides by their number. The floor of one task keeps a term
 * found nowhere from dividing by zero. Among 20 tasks, a term in all of them weighs ln 2, about
 * 0.69, and a term in one weighs ln 21, about 3.04.
 */
function pesar(acoes: readonly AcaoDaBusca[], termo: TermoDaBusca): TermoPesado {
  const notas = notasDoTermo(acoes, termo)
  const freq = notas.filter(nota => nota > 0).length / acoes.length
  const ehPessoa = PALAVRAS_DE_PESSOA.has(termo.digitado)
  return {
    notas,
    freq,
    raridade: Math.log(1 + 1 / Math.max(freq, 1 / acoes.length)),
    ehPessoa,
    ehReforco: ehPessoa || PALAVRAS_DE_REFORCO.has(termo.digitado),
  }
}

/**
 * Reinforcement words are required only when the query has nothing else. The rarest candidate is
 * always required, even if common, so at least one term has to be met. A candidate found in no
 * task is required too, and then no task passes.
 */
function obrigatorios(termos: readonly TermoPesado[], quantasAcoes: number): ReadonlySet<TermoPesado> {
  const doAssunto = termos.filter(({ ehReforco }) => !ehReforco)
  const candidatos = doAssunto.length ? doAssunto : termos
  // The strict comparison keeps the term typed first on a tie. There is no initial value, so the
  // list of terms cannot be empty; the caller has checked that.
  const maisRaro = candidatos.reduce((raro, termo) => (termo.freq < raro.freq ? termo : raro))
  return new Set(
    candidatos.filter(termo => termo === maisRaro || termo.freq <= RARO_ATE || quantasAcoes < LISTA_PEQUENA),
  )
}

/** As tarefas que respondem à busca: uma palavra vale mais quanto menos tarefas a têm. */
export function ordenarAcoes(acoes: readonly AcaoDaBusca[], consulta: string): { item: AcaoDaBusca; nota: number }[] {
  const ditos = termosDaBusca(consulta)
  if (!ditos.length || !acoes.length) return []
  const termos = ditos.map(termo => pesar(acoes, termo))
  const exigidos = obrigatorios(termos, acoes.length)
  // Optional terms still add to the score, only less. The lookup is by object, so these must be
  // the same term objects that were weighed.
  const fator = (termo: TermoPesado) => (exigidos.has(termo) ? 1 : termo.ehPessoa ? FATOR_DA_PESSOA : FATOR_DO_OPCIONAL)

  const achadas = acoes.flatMap((item, i) => {
    if ([...exigidos].some(({ notas }) => !notas[i])) return []
    const nota = termos.reduce((soma, termo) => soma + termo.notas[i]! * termo.raridade * fator(termo), 0)
    return nota > 0 ? [{ item, nota }] : []
  })
  // A score of 0 marks answers that come from the text search and not from this ranking; their
  // order is the one that search gave.
  if (!achadas.length)
    return buscarEOrdenar(acoes, consulta, ({ rotulo }) => rotulo, { extraDe: ({ procura }) => procura }).map(item => ({
      item,
      nota: 0,
    }))
  const melhor = Math.max(...achadas.map(({ nota }) => nota))
  // The cut is relative to the best: if it scored 20, a task with 8 stays and one with 7.9 leaves.
  // The filter makes a new array, so sorting does not disturb the caller's list, and ties keep its
  // order.
  return achadas.filter(({ nota }) => nota >= melhor * FICA_DESDE).sort((a, b) => b.nota - a.nota)
}
