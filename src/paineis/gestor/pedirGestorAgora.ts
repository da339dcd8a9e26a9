/*
 * Calls the server function gestorAgora for one sector of the current organisation, with a
 * three-minute limit (180,000 ms).
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { orgIdAtual } from '@/sessao/ambiente'
import type { SetorDoGestor } from './setores'

const gestorAgora = noServidor<typeof import('./servidor/gestorAgora.funcao')>('gestorAgora', { prazoMs: 180_000 })

export const pedirGestorAgora = (setor: SetorDoGestor) => gestorAgora({ orgId: orgIdAtual, setor })
