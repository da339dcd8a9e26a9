/*
 * Loads a mission from the actor's organisation, checks the actor against the role the action asks
 * for, and writes changes together with their audit entry. Callers get the mission from
 * `abrirEscolta` first and hand that same object to `mudarEscolta`, which records it as the state
 * before the change. Passing the same transaction to both keeps the check and the write on one
 * reading.
 */
import type { PartesDe } from '@nuvem/comum/colecoes'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { cuidaDasEscoltas } from '../direitos'
import { normalizarEscolta } from '../normalizar'
import type { Escolta } from '../tipos'

/** Quem, da missão, pode pedir a ação. */
export type QuemNaEscolta = 'central' | 'tripulante' | 'chefe' | 'envolvido'

const RECUSAS: Record<QuemNaEscolta, string> = {
  central: 'Só a central de escoltas pode fazer isto.',
  tripulante: 'Só quem está na guarnição desta missão pode fazer isto.',
  chefe: 'Só o chefe da equipe pode fazer isto.',
  envolvido: 'Só a central e a guarnição acompanham esta missão.',
}

const pode: Record<QuemNaEscolta, (ator: Ator, escolta: Escolta) => boolean> = {
  // The general right is not enough: this very mission must also be within the actor's reach,
  // judged on its data.
  central: (ator, escolta) =>
    cuidaDasEscoltas(ator) && estaAoAlcance('escoltas', ator, { id: escolta.id, dados: { ...escolta } }),
  tripulante: ({ uid }, { equipe }) => equipe.some(tripulante => tripulante.uid === uid),
  chefe: ({ uid }, { equipe }) => equipe.some(({ uid: dele, papel }) => dele === uid && papel === 'chefe'),
  envolvido: (ator, escolta) => pode.central(ator, escolta) || pode.tripulante(ator, escolta),
}

/**
 * Tests the general right alone, for when there is no mission whose reach could be checked.
 */
export function exigirCentral(ator: Ator): void {
  if (!cuidaDasEscoltas(ator)) throw new ErroDaNuvem('permission-denied', RECUSAS.central)
}

export const caminhoDaEscolta = (orgId: string, id: string) => `orgs/${orgId}/escoltas/${id}` as const

/** A missão como está agora, conferido que quem pede pode agir nela. Quem não a alcança ouve o mesmo que se não existisse. */
export async function abrirEscolta(
  fonte: Banco | Transacao,
  ator: Ator,
  id: string,
  quem: QuemNaEscolta,
): Promise<Escolta> {
  // The path uses the actor's own `orgId`, so an id from another organisation is looked up in the
  // actor's.
  const guardada = await fonte.ler<Escolta>(caminhoDaEscolta(ator.orgId, id))
  const escolta = guardada && normalizarEscolta(guardada, id)
  if (!escolta || !pode[quem](ator, escolta)) throw new ErroDaNuvem('permission-denied', RECUSAS[quem])
  return escolta
}

/** A mudança, e a linha dela na trilha. */
export function mudarEscolta(t: Transacao, ator: Ator, escolta: Escolta, mudancas: PartesDe<'escoltas'>): void {
  t.atualizar(caminhoDaEscolta(ator.orgId, escolta.id), mudancas)
  anotarNaTrilha(t, ator, {
    acao: 'alteracao',
    colecao: 'escoltas',
    docId: escolta.id,
    antes: { ...escolta },
    depois: mudancas,
  })
}
