/*
 * Holds the fixed list of sectors and what is derived from it: the id type, the ids in order, the
 * lookups and a helper that builds one value per sector. An entry added to SETORES reaches the
 * type and the ids by itself.
 */
import type { PapelBase } from '@/sessao/tipos'

const PAPEIS_DO_GESTOR = ['Admin', 'Financeiro', 'RH', 'Operacional'] as const satisfies readonly PapelBase[]
export type PapelDoGestor = (typeof PAPEIS_DO_GESTOR)[number]

/** Na ordem de todas as listas de setores. */
export const SETORES = [
  { id: 'financeiro', nome: 'Financeiro', agente: 'Gestor Financeiro', papelPadrao: 'Financeiro' },
  { id: 'dp', nome: 'DP/RH', agente: 'Gestor de DP/RH', papelPadrao: 'RH' },
  { id: 'operacoes', nome: 'Operações', agente: 'Gestor de Operações', papelPadrao: 'Operacional' },
  { id: 'comercial', nome: 'Comercial', agente: 'Gestor Comercial', papelPadrao: 'Financeiro' },
] as const satisfies readonly { id: string; nome: string; agente: string; papelPadrao: PapelDoGestor }[]

export type SetorDoGestor = (typeof SETORES)[number]['id']

export const IDS_DOS_SETORES: readonly SetorDoGestor[] = SETORES.map(({ id }) => id)

/**
 * The ! holds as long as the id really has the declared type; a string from outside must be
 * checked against IDS_DOS_SETORES first.
 */
export const setorPeloId = (id: SetorDoGestor) => SETORES.find(setor => setor.id === id)!

/**
 * Accepts any string: 'diretor' is a kind of report and not in SETORES, and an unknown id gets the
 * generic title.
 */
export const tituloDoSetor = (setor: string): string =>
  setor === 'diretor' ? 'Resumo da semana' : (SETORES.find(({ id }) => id === setor)?.nome ?? 'Setor')

/**
 * Calls valor once per sector, in list order. The cast is needed because Object.fromEntries loses
 * the key type.
 */
export const porSetor = <T>(valor: (setor: SetorDoGestor) => T): Record<SetorDoGestor, T> =>
  Object.fromEntries(IDS_DOS_SETORES.map(id => [id, valor(id)])) as Record<SetorDoGestor, T>
