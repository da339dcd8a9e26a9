import { useMemo } from 'react'
import { useAmbiente, useDoc } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { comPadroes, type IdentidadeGuardada, type IdentidadeVisual } from './identidade'

export interface IdentidadeLida extends IdentidadeVisual {
  /** O da primeira empresa cadastrada, que é o de exibição enquanto ninguém digita outro. */
  nomeDaEmpresa: string
  /** Já chegou uma leitura: antes dela, um papel sairia com a marca padrão. */
  carregado: boolean
  erroAoLer: string | null
}

/** A marca do ambiente, ao vivo: nome, cores e logo de telas e papéis. */
export function useIdentidadeVisual(): IdentidadeLida {
  const { user } = useAuth()
  const ambiente = useAmbiente()
  const { data, carregando, erro } = useDoc<IdentidadeGuardada & { id: string }>('config', 'layout')
  const carregado = !!user && !!ambiente && !carregando && !erro
  return useMemo(() => {
    const { id: _, ...guardada } = data ?? { id: '' }
    const erroAoLer = erro ? erro.message || 'não consegui ler a identidade visual' : null
    return { ...comPadroes(guardada), nomeDaEmpresa: data?.nomeDaEmpresa ?? '', carregado, erroAoLer }
  }, [data, carregado, erro])
}
