import { useEffect, useState, useSyncExternalStore } from 'react'
import { classeDoErro } from '@/sessao/erros/classes'

/** "recusada": o servidor respondeu que não, e a tela diz porquê. Nas outras, o que falta nela pode existir. */
type PorLer = 'recusada' | 'falhou' | 'demora'

const DEMORA_MS = 3_000
const SEM_DIREITO: ReadonlySet<string> = new Set(['permission-denied', 'unauthenticated'])
const RESPONDEU_QUE_NAO: ReadonlySet<string> = new Set([...SEM_DIREITO, 'failed-precondition', 'not-found'])

/** O que as telas abertas ainda não sabem, pela maneira de o ler outra vez. */
const porLer = new Map<() => void, PorLer>()
const telas = new Set<() => void>()
const ha = (...quais: PorLer[]) => [...porLer.values()].some(como => quais.includes(como))

/** As leituras da tela que falharam perguntam outra vez; as outras ficam como estão. */
function lerDeNovo(): void {
  for (const [ler, como] of porLer) if (como !== 'demora') ler()
}

function acompanhar(avisar: () => void) {
  telas.add(avisar)
  return () => void telas.delete(avisar)
}

/** Para "Tentar de novo"; nada, quando não há leitura que se possa repetir. */
export const useLerDeNovo = (): (() => void) | undefined =>
  useSyncExternalStore(acompanhar, () => (ha('recusada', 'falhou') ? lerDeNovo : undefined))

/** Se alguma leitura do que está na tela falhou, ou ainda não chegou ao fim de três segundos. */
export const useOQueFaltaNaTela = (): Exclude<PorLer, 'recusada'> | null =>
  useSyncExternalStore(acompanhar, () => (ha('falhou') ? 'falhou' : ha('demora') ? 'demora' : null))

function useContada(como: PorLer | null): number {
  const [vez, setVez] = useState(0)
  useEffect(() => {
    if (!como) return
    const ler = () => setVez(feitas => feitas + 1)
    const avisar = () => {
      for (const tela of telas) tela()
    }
    const contar = () => {
      porLer.set(ler, como)
      avisar()
    }
    const relogio = como === 'demora' ? setTimeout(contar, DEMORA_MS) : contar()
    return () => {
      clearTimeout(relogio ?? undefined)
      if (porLer.delete(ler)) avisar()
    }
  }, [como])
  return vez
}

/** Quantas vezes se pediu de novo a leitura que falhou: com outro número, ela recomeça. */
export function useNovaTentativa(erro: Error | null | undefined, espera: boolean): number {
  return useContada(erro ? (SEM_DIREITO.has(classeDoErro(erro)) ? 'recusada' : 'falhou') : espera ? 'demora' : null)
}

/** A função que recusa já respondeu: o que se lia antes deixou de valer. */
export const respondeuQueNao = (erro: unknown): boolean => RESPONDEU_QUE_NAO.has(classeDoErro(erro))

/** O mesmo, de uma função: a que faz uma conta comprida mostra o seu andamento, e só conta se falhar. */
export const useNovaChamada = (erro: Error | undefined): number =>
  useContada(erro ? (respondeuQueNao(erro) ? 'recusada' : 'falhou') : null)
