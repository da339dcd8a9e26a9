/*
 * Wraps a store so that a commit also writes a queue document for each trigger interested in a
 * change, and later rebuilds from that document what the trigger receives. A save passes through
 * the filters by collection and by `quando`, and the resulting creations join it through `juntar`.
 * Opening and removing a queued item both rely on its stored `aParte`, which tells whether the two
 * sides are inside it or in documents below it.
 */
import { type AutorDaGravacao, nomeNaTabela } from '../../comum/acesso'
import { caminhoDaColecao } from '../../comum/caminhos'
import { iguais } from '../../comum/consulta'
import type { Escrita } from '../../comum/escrita'
import { type DadosCrus, decodificar, TAMANHO_MAXIMO_DO_DOCUMENTO } from '../../comum/valores'
import { comOutraGravacao } from '../armazem/outraGravacao'
import type { Armazem, Commit, Mudanca } from '../armazem/porta'
import type { Banco, Lote, Registro } from '../banco'
import type { Disparo, Gatilho } from '../funcoes/funcao'

export type GatilhosDeclarados = readonly (readonly [nome: string, gatilho: Gatilho])[]

/** Uma mudança à espera de um gatilho. */
export interface DisparoGuardado {
  colecao: string
  registro: string
  antes: DadosCrus | null
  depois: DadosCrus | null
  /** O antes e o depois não cabiam juntos num documento: cada um está no seu. */
  aParte: boolean
  autor: AutorDaGravacao | null
  em: number
  falhas?: number
  /**
   * Milliseconds before which the queue does not run it again; a closing process also pushes it
   * forward while the trigger is still running.
   */
  retomarEm?: number
  erro?: string
}

const LADOS = ['antes', 'depois'] as const
const CABE_JUNTO = TAMANHO_MAXIMO_DO_DOCUMENTO - 16_384
const FILA = /^disparos\/([^/]+)\/fila$/

export const filaDoGatilho = (ambiente: string, nome: string): string =>
  caminhoDaColecao(ambiente, `disparos/${nome}/fila`)
/**
 * Only the whole path matches: `disparos/x/fila` gives `x`, but the `lados` collection below a
 * queued item gives undefined, so storing a side wakes no queue.
 */
export const gatilhoDaFila = (colecao: string): string | undefined => FILA.exec(colecao)?.[1]
export const vezDosGatilhos = (ambiente: string): string => `${caminhoDaColecao(ambiente, 'disparos')}/vez`
const ladoAParte = (disparo: string, lado: string): string => `${disparo}/lados/${lado}`

const comoRegistro = (id: string, dados: object | null) => dados && { ...decodificar<object>(dados), id }

function interessa({ quando }: Gatilho, { colecao, id, antes, depois }: Mudanca): boolean {
  if (!quando) return true
  try {
    // The copies keep a `quando` that alters its argument from changing the sides about to be
    // queued.
    return quando({
      colecao,
      antes: comoRegistro(id, structuredClone(antes)),
      depois: comoRegistro(id, structuredClone(depois)),
    })
  } catch {
    // O defeito de um gatilho não impede ninguém de gravar: na dúvida, ele roda.
    return true
  }
}

function guardar(caminho: string, mudanca: Mudanca, autor: AutorDaGravacao | null, em: number): Escrita[] {
  const { colecao, id, antes, depois } = mudanca
  // Counts UTF-8 bytes, not characters, and only of the two sides: the margin in `CABE_JUNTO` has
  // to hold the remaining fields.
  const aParte = Buffer.byteLength(JSON.stringify([antes, depois])) > CABE_JUNTO
  const lados = aParte ? { antes: null, depois: null } : { antes, depois }
  const disparo = { colecao, registro: id, ...lados, aParte, autor, em } satisfies DisparoGuardado
  const escritas: Escrita[] = [{ op: 'criar', caminho, dados: disparo }]
  // A null side, as in a creation or deletion, gets no document.
  for (const lado of aParte ? LADOS : [])
    if (mudanca[lado]) escritas.push({ op: 'criar', caminho: ladoAParte(caminho, lado), dados: mudanca[lado] })
  return escritas
}

/** O mesmo armazém, em que cada mudança entra na fila dos seus gatilhos no commit que a fez: nenhuma queda a perde. */
export function comGatilhos(armazem: Armazem, gatilhos: GatilhosDeclarados): Armazem {
  const porColecao = new Map<string, GatilhosDeclarados>()
  for (const par of gatilhos)
    for (const colecao of [par[1].colecao].flat()) porColecao.set(colecao, [...(porColecao.get(colecao) ?? []), par])

  function enfileirar({ ambiente, seq, mudancas }: Commit, autor: AutorDaGravacao | null, agora: number): Escrita[] {
    return mudancas.flatMap((mudanca, i) => {
      const dela = porColecao.get(nomeNaTabela({ ambiente, colecao: mudanca.colecao }))
      if (!dela || iguais(mudanca.antes, mudanca.depois)) return []
      // A sequência do ambiente, e não o relógio: a ordem dos ids é a dos commits, de qualquer processo.
      const id = `${String(seq).padStart(12, '0')}-${String(i).padStart(7, '0')}`
      // Change index 1 of commit 42 gets `000000000042-0000001`; the zeros make text order match
      // numeric order. Each trigger has its own queue, so they can share the id.
      return dela.flatMap(([nome, gatilho]) =>
        interessa(gatilho, mudanca) ? guardar(`${filaDoGatilho(ambiente, nome)}/${id}`, mudanca, autor, agora) : [],
      )
    })
  }

  return comOutraGravacao(armazem, (gravacao, opcoes) => {
    if (opcoes?.semGatilhos) return armazem.gravar(gravacao, opcoes)
    const autor = opcoes?.autor ? { uid: opcoes.autor.uid, nome: opcoes.autor.nome } : null
    return armazem.gravar(gravacao, {
      ...opcoes,
      // This replaces the caller's `juntar` from the spread, so it must call it or those writes
      // would be lost.
      juntar: (commits, agora) => [
        ...(opcoes?.juntar?.(commits, agora) ?? []),
        ...commits.flatMap(commit => enfileirar(commit, autor, agora)),
      ],
    })
  })
}

export async function abrirDisparo(
  banco: Banco,
  ambiente: string,
  fila: string,
  guardado: Registro<DisparoGuardado>,
): Promise<Disparo> {
  const { colecao, registro: id, aParte, autor, em } = guardado
  const lado = async (qual: (typeof LADOS)[number]) =>
    comoRegistro(id, aParte ? await banco.ler<object>(ladoAParte(`${fila}/${guardado.id}`, qual)) : guardado[qual])
  return { ambiente, colecao, id, antes: await lado('antes'), depois: await lado('depois'), autor, em: new Date(em) }
}

/** Junta ao lote o que é preciso apagar para que o disparo saia da fila. */
export function tirarDaFila(lote: Lote, fila: string, { id, aParte }: Registro<DisparoGuardado>): void {
  lote.apagar(`${fila}/${id}`)
  // The item does not record which side was null, so both paths are deleted, even one never
  // written.
  for (const lado of aParte ? LADOS : []) lote.apagar(ladoAParte(`${fila}/${id}`, lado))
}
