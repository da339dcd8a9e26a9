/*
 * Turns the night's scale and presences into one line per person, telling who is inside, who left,
 * who has not arrived and who came without being in the scale. linhasDaCasa builds and sorts these
 * lines, and the counts, the summary and the groups by function are derived from them. Being
 * inside is decided by an entry without an exit, not by the answer to the invitation. Nothing here
 * filters by event, so the presences received must already belong to a single night.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { valor } from '../noite/valores'
import type { Escalado, Vaga } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { type SituacaoNaCasa, umaVezCada } from './situacaoDaEquipe'

export interface LinhaDaCasa {
  prestadorId: string
  nome: string
  funcao: string
  situacao: SituacaoNaCasa
  /**
   * Null for whoever has not arrived; the other situations copy it from the presence.
   */
  entradaEm: string | null
  saidaEm: string | null
  /** No lugar de quem entrou. */
  substituindo: string | null
  /**
   * Can be true only together with 'nao_chegou', since any presence sets it to false.
   */
  confirmouEnaoVeio: boolean
}

/**
 * The position is the sorting weight. A situation left out of this list would get -1 from indexOf
 * and jump to the top.
 */
const ORDEM: readonly SituacaoNaCasa[] = ['na_casa', 'fora_da_escala', 'nao_chegou', 'ja_saiu']

/** Com ou sem lugar na escala: numa evacuação, é por esta conta que se procura quem falta. */
export const estaNaCasa = ({ situacao }: Pick<LinhaDaCasa, 'situacao'>): boolean =>
  situacao === 'na_casa' || situacao === 'fora_da_escala'

/** De quem tem duas, a que ainda está aberta. */
function umaPresencaDeCada(presencas: readonly PresencaDeEvento[]): Map<string, PresencaDeEvento> {
  const porPessoa = new Map<string, PresencaDeEvento>()
  for (const presenca of presencas) {
    const guardada = porPessoa.get(presenca.prestadorId)
    // The first presence stays unless it is closed and a later one is open. Someone who left at
    // 20h and came back at 21h therefore counts as inside; between two open or two closed ones,
    // the first remains.
    if (!guardada || (guardada.saidaEm && !presenca.saidaEm)) porPessoa.set(presenca.prestadorId, presenca)
  }
  return porPessoa
}

const daPorta = ({ entradaEm, saidaEm }: PresencaDeEvento) => ({ entradaEm, saidaEm: saidaEm ?? null })

/**
 * Returns a list so that flatMap can drop a person by receiving an empty one.
 */
function linhaDoEscalado(escalado: Escalado, presenca: PresencaDeEvento | undefined): LinhaDaCasa[] {
  const { prestadorId, confirmacao } = escalado
  // Tested before refusal and substitution: whoever is physically there must appear, whatever the
  // scale says.
  if (presenca)
    return [
      {
        prestadorId,
        nome: escalado.nome || presenca.prestadorNome,
        funcao: presenca.funcao || escalado.funcao,
        situacao: presenca.saidaEm ? 'ja_saiu' : 'na_casa',
        ...daPorta(presenca),
        substituindo: escalado.substituiuNome || null,
        confirmouEnaoVeio: false,
      },
    ]
  // Without a presence, someone replaced or who refused is no longer expected and must not count
  // as missing.
  if (escalado.substituidoPorNome || confirmacao === 'recusado') return []
  return [
    {
      prestadorId,
      nome: escalado.nome,
      funcao: escalado.funcao,
      situacao: 'nao_chegou',
      entradaEm: null,
      saidaEm: null,
      substituindo: null,
      confirmouEnaoVeio: confirmacao === 'confirmado',
    },
  ]
}

/** Quem está na casa agora, quem já saiu, quem não chegou, e quem veio sem estar na escala. */
export function linhasDaCasa({
  escalados,
  presencas,
}: {
  escalados: readonly Escalado[]
  presencas: readonly PresencaDeEvento[]
}): LinhaDaCasa[] {
  const vieram = umaPresencaDeCada(presencas)
  const equipe = umaVezCada(escalados)
  // Built from the whole scale, including those who refused, so a person who refused and still
  // came gets a line from linhaDoEscalado and not a second one here.
  const naEquipe = new Set(equipe.map(({ prestadorId }) => prestadorId))
  // 'fora_da_escala' lasts only while the person is inside; on leaving they become 'ja_saiu' like
  // the others.
  const deFora = [...vieram.values()]
    .filter(({ prestadorId }) => !naEquipe.has(prestadorId))
    .map(
      (presenca): LinhaDaCasa => ({
        prestadorId: presenca.prestadorId,
        nome: presenca.prestadorNome,
        funcao: presenca.funcao,
        situacao: presenca.saidaEm ? 'ja_saiu' : 'fora_da_escala',
        ...daPorta(presenca),
        substituindo: null,
        confirmouEnaoVeio: false,
      }),
    )
  return [...equipe.flatMap(escalado => linhaDoEscalado(escalado, vieram.get(escalado.prestadorId))), ...deFora].sort(
    (a, b) =>
      ORDEM.indexOf(a.situacao) - ORDEM.indexOf(b.situacao) ||
      compararTexto(a.funcao, b.funcao) ||
      compararTexto(a.nome, b.nome),
  )
}

export interface ContagemDaFuncao {
  funcao: string
  previstos: number
  naCasa: number
  jaSairam: number
  naoChegaram: number
  foraDaEscala: number
  vagas: number
  faltaEscalar: number
}

export function contagemDaCasaPorFuncao(
  linhas: readonly Pick<LinhaDaCasa, 'funcao' | 'situacao'>[],
  vagas: readonly Pick<Vaga, 'funcao' | 'quantidade'>[] = [],
): ContagemDaFuncao[] {
  // Vacancies without a positive quantity are dropped, so they do not create a function with
  // nobody in it.
  const pedidas = agruparPor(
    vagas.filter(({ quantidade }) => valor(quantidade) > 0),
    ({ funcao }) => funcao,
  )
  const pessoas = agruparPor(linhas, ({ funcao }) => funcao)
  return [...new Set([...pedidas.keys(), ...pessoas.keys()])]
    .map((funcao): ContagemDaFuncao => {
      const daFuncao = pessoas.get(funcao) ?? []
      const quantos = (situacao: SituacaoNaCasa) => daFuncao.filter(linha => linha.situacao === situacao).length
      const naCasa = quantos('na_casa')
      const jaSairam = quantos('ja_saiu')
      const naoChegaram = quantos('nao_chegou')
      // Everyone from the scale counts here, including those who already left. What remains of the
      // group came from outside the scale.
      const previstos = naCasa + jaSairam + naoChegaram
      const foraDaEscala = daFuncao.length - previstos
      const contratadas = somaDe(pedidas.get(funcao) ?? [], ({ quantidade }) => quantidade)
      // People from outside the scale also fill vacancies: 5 contracted, 3 in the scale and 1 from
      // outside leave 1. A surplus stops at 0 and does not go negative.
      const faltaEscalar = Math.max(0, contratadas - previstos - foraDaEscala)
      return { funcao, previstos, naCasa, jaSairam, naoChegaram, foraDaEscala, vagas: contratadas, faltaEscalar }
    })
    .sort(
      (a, b) => b.naoChegaram - a.naoChegaram || b.faltaEscalar - a.faltaEscalar || compararTexto(a.funcao, b.funcao),
    )
}

export function resumoDaCasa(
  linhas: readonly Pick<LinhaDaCasa, 'funcao' | 'situacao'>[],
  vagas?: readonly Pick<Vaga, 'funcao' | 'quantidade'>[],
): string {
  const quantos = (situacao: SituacaoNaCasa) => linhas.filter(linha => linha.situacao === situacao).length
  const faltam = quantos('nao_chegou')
  const sairam = quantos('ja_saiu')
  // Summed function by function, so extra people in one do not hide a gap in another: 3 people for
  // 2 vacancies and 1 for 2 still give 1 unfilled.
  const semNinguem = somaDe(contagemDaCasaPorFuncao(linhas, vagas), ({ faltaEscalar }) => faltaEscalar)
  const partes = [
    `${linhas.filter(estaNaCasa).length} na casa agora`,
    faltam > 0 && `${faltam} ainda não chegaram`,
    sairam > 0 && `${sairam} já saíram`,
    semNinguem > 0 && `${semNinguem} vaga${semNinguem > 1 ? 's' : ''} sem ninguém escalado`,
  ]
  return `${partes.filter(Boolean).join(' · ')}.`
}

export interface GrupoDaCasa {
  funcao: string
  pessoas: LinhaDaCasa[]
  naCasa: number
  naoChegaram: number
  jaSairam: number
}

/**
 * The groups are sorted by function and the people by name, so the order received does not matter.
 * toSorted copies the list and leaves the grouped one untouched.
 */
export const gruposDaCasaPorFuncao = (linhas: readonly LinhaDaCasa[]): GrupoDaCasa[] =>
  [...agruparPor(linhas, ({ funcao }) => funcao?.trim() || 'Sem função definida')]
    .map(([funcao, pessoas]): GrupoDaCasa => {
      const quantos = (situacao: SituacaoNaCasa) => pessoas.filter(linha => linha.situacao === situacao).length
      return {
        funcao,
        pessoas: pessoas.toSorted((a, b) => compararTexto(a.nome, b.nome)),
        naCasa: pessoas.filter(estaNaCasa).length,
        naoChegaram: quantos('nao_chegou'),
        jaSairam: quantos('ja_saiu'),
      }
    })
    .sort((a, b) => compararTexto(a.funcao, b.funcao))
