import { atualizarDocumento } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { docDoAmbiente } from '@/data/leituras/referencias'
import type { AvisoDaEquipe } from './AlarmeDaCentral'

/** `leuODe` diz ao servidor que aviso foi, e não fica guardado. */
export const marcarAvisoLido = ({ id: uid, criadoEm }: Pick<AvisoDaEquipe, 'id' | 'criadoEm'>): Promise<void> =>
  atualizarDocumento(docDoAmbiente('equipe_avisos', uid), { lidoEm: agoraEmISO(), leuODe: criadoEm })
