import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { BiometriaFacial } from '@/ponto/tipos'
import { useEventosConfig } from '../noite/useEventosConfig'

export interface ParteDaBaseLeve {
  id: string
  rostos?: Omit<BiometriaFacial, 'ativo'>[]
}

/** Os rostos que o tablet desta casa compara: só os números, onde a central os ligou, ou a base inteira. */
export function useRostosDaPorta(localId: string) {
  const { cfg, pronto } = useEventosConfig()
  const leve = cfg.rostosLeves === 'todas' || (cfg.rostosLeves === 'casas' && !!cfg.rostosLevesCasas?.includes(localId))
  const partes = useCollection(pronto && leve ? 'biometria_eventos_leve' : semColecao)
  const daLeve = useMemo(
    () => partes.data.flatMap(({ rostos = [] }) => rostos.map((rosto): BiometriaFacial => ({ ...rosto, ativo: true }))),
    [partes.data],
  )
  // Uma cópia que ainda não se fez, ou não se leu, deixaria todos de fora.
  const servem = leve && (partes.carregando || daLeve.length > 0)
  const inteira = useCollection(pronto && !servem ? 'biometria_eventos' : semColecao, onde('ativo', '==', true))
  return {
    rostos: servem ? daLeve : inteira.data,
    leve: servem,
    carregando: !pronto || (servem ? partes.carregando : inteira.carregando),
    barraCnvVencida: cfg.bloquearCnvVencida !== false,
  }
}
