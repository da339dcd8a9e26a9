import { useEffect } from 'react'
import { useAuth } from '@/sessao/contexto'
import { compartilharPosicao } from './compartilhar'

/** Enquanto `ativo`, a central vê no mapa onde está quem entrou. */
export function useCompartilharPosicao(ativo: boolean): void {
  const { profile } = useAuth()
  const uid = profile?.uid
  const nome = profile?.nome || 'Colaborador'
  const role = profile?.role ?? ''
  useEffect(() => (ativo && uid ? compartilharPosicao({ uid, nome, role }) : undefined), [ativo, uid, nome, role])
}
