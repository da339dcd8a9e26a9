import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { GrupoDoWhatsAppQr } from '../tipos'
import { colecoesDoConector } from '../waQrMotor/conector'
import { publicoDoGrupo } from '../waQrMotor/publico'
import type { PessoasDoWhatsApp } from './usePessoasDoWhatsApp'

const GRUPOS_A_VISTA = 100

/** Os grupos que esta pessoa pode ver, do mais novo ao mais antigo; quem não os cria não lê nenhum. */
export function useGrupos({ ehAdmin, podeCriarGrupo }: { ehAdmin: boolean; podeCriarGrupo: boolean }) {
  const soDeTrabalho = ehAdmin ? [] : [onde('tipo', '==', 'trabalho')]
  return useCollection(
    podeCriarGrupo ? colecoesDoConector.grupos : semColecao,
    ...soDeTrabalho,
    ordenarPor('criadoEm', 'desc'),
    limitar(GRUPOS_A_VISTA),
  )
}

export interface GrupoComPublico {
  grupo: GrupoDoWhatsAppQr
  publico: ReturnType<typeof publicoDoGrupo>
}

/** Cada grupo com quem combina com ele e está fora. */
export function usePublicoDosGrupos(
  grupos: readonly GrupoDoWhatsAppQr[],
  { pessoas, pediramSair }: Pick<PessoasDoWhatsApp, 'pessoas' | 'pediramSair'>,
): GrupoComPublico[] {
  return useMemo(
    () => grupos.map(grupo => ({ grupo, publico: publicoDoGrupo(pessoas, grupo, Date.now(), pediramSair) })),
    [grupos, pessoas, pediramSair],
  )
}
