import { useLayoutEffect } from 'react'
import { instalarTravaDoContador } from '@/data/gravacao/contador'
import { useMarcaDaCentral } from './useMarcaDaCentral'

/** Não desenha nada: diz a quem grava se há campos do contador a manter. */
export function TravaDoContador() {
  const { trava } = useMarcaDaCentral()
  useLayoutEffect(() => {
    instalarTravaDoContador({ ligada: () => trava, carregar: () => import('./gravacaoComATrava') })
    return () => instalarTravaDoContador(null)
  }, [trava])
  return null
}
