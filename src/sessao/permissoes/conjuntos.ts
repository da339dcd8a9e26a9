/*
 * Fixed role lists for membership checks, kept as plain data with no logic. Admin belongs to a
 * list only where it is written out, so a bare check against QUEM_BATE_PONTO or SUPERVISAO turns
 * an Admin away.
 */
import type { PapelBase } from '../tipos'
import { papeisDaEquipe } from './papeis'

// Os conjuntos de papéis que as telas e a tabela de leitura repetem.
export const SO_ADMIN: readonly PapelBase[] = ['Admin']
export const DP: readonly PapelBase[] = ['Admin', 'RH']
export const FOLHA: readonly PapelBase[] = ['Admin', 'RH', 'Financeiro']
export const DINHEIRO: readonly PapelBase[] = ['Admin', 'Financeiro']
export const CAMPO: readonly PapelBase[] = ['Admin', 'Operacional']
export const OPERACAO: readonly PapelBase[] = ['Admin', 'Operacional', 'RH']
export const EQUIPE = papeisDaEquipe
export const NA_RUA: readonly PapelBase[] = ['Admin', 'Operacional', 'Colaborador']
export const QUEM_BATE_PONTO: readonly PapelBase[] = ['Operacional', 'Colaborador']
export const SUPERVISAO: readonly PapelBase[] = ['Operacional']
export const SO_CLIENTE: readonly PapelBase[] = ['Cliente']
export const SO_COLABORADOR: readonly PapelBase[] = ['Colaborador']
export const QUEM_TRABALHA: readonly PapelBase[] = ['Admin', 'Financeiro', 'Operacional', 'RH', 'Colaborador']
export const CONTAS_E_OPERACAO: readonly PapelBase[] = ['Admin', 'Financeiro', 'Operacional']
/**
 * Built by spreading QUEM_TRABALHA, which must be declared first; a role added there arrives here
 * too, and Cliente is the only one added.
 */
export const TODOS_NO_SISTEMA: readonly PapelBase[] = [...QUEM_TRABALHA, 'Cliente']
