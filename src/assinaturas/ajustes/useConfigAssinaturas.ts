import { useMemo } from 'react'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { configParaEnvio } from './config'
import { setoresComQuemPodeAssinar } from './setores'

/** Os ajustes de quem envia; os padrões, enquanto não chegam. */
export function useConfigAssinaturas() {
  const { data, carregando, erro } = useDoc('config', 'assinaturas')
  const config = useMemo(() => configParaEnvio(data), [data])
  return { config, carregando, erro }
}

/** Os setores que assinam pela empresa, só com quem hoje o pode fazer. */
export function useSetoresDeAssinatura() {
  const { config, ...daConfig } = useConfigAssinaturas()
  const usuarios = useCollection('usuarios')
  const setores = useMemo(() => {
    // Quem não lê os usuários vê os nomes como os ajustes os guardam, e o servidor confere ao enviar.
    if (usuarios.semAcesso) return config.setores
    return setoresComQuemPodeAssinar(config.setores, new Map(usuarios.data.map(conta => [conta.id, conta])))
  }, [config, usuarios])
  return { setores, ...juntarLeituras(daConfig, usuarios) }
}
