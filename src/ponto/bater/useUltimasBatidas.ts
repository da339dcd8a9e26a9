import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import { escutar } from '@/data/leituras/escutar'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { useAuth } from '@/sessao/contexto'
import type { Ponto } from '../tipos'

/** Dois dias de batidas, com sobra para as que o DP corrigiu. */
const POR_PESSOA = 12

/**
 * As últimas batidas de cada pessoa, em qualquer posto; quem falta no mapa ainda não chegou. O aparelho guarda a cópia
 * por consulta: uma por pessoa, e sem data, é a mesma depois da meia-noite e quando chega mais alguém, ainda sem rede.
 */
export function useUltimasBatidas(ids: readonly string[]): ReadonlyMap<string, readonly Ponto[]> {
  const { ator } = useAuth()
  const [porPessoa, guardar] = useState<ReadonlyMap<string, readonly Ponto[]>>(new Map())
  const pedidos = [...new Set(ids)].sort().join('|')
  useEffect(() => {
    if (!ator || !pedidos) return
    const paradas = pedidos.split('|').map(id => {
      const dela = [onde('funcionarioId', '==', id), ordenarPor('data', 'desc'), limitar(POR_PESSOA)]
      return escutar(consultaDaPessoa(ator, 'pontos', ...dela), {
        next: ({ docs }) =>
          guardar(antes =>
            new Map(antes).set(
              id,
              docs.map(doc => ({ ...doc.data<Ponto>(), id: doc.id })),
            ),
          ),
        error: erro => console.warn('[Ponto] as batidas não chegaram', erro),
      })
    })
    return () => {
      for (const parar of paradas) parar()
    }
  }, [ator, pedidos])
  return porPessoa
}
