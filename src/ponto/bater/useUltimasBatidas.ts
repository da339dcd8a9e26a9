import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { escutar } from '@/data/leituras/escutar'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { useAuth } from '@/sessao/contexto'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import type { BatidasReunidas, Ponto } from '../tipos'

/** Dois dias de batidas, com sobra para as que o DP corrigiu. */
const POR_PESSOA = 12
/** O turno que se acaba no dia 1º começou no mês de antes. */
const MESES = 2

type Batidas = ReadonlyMap<string, readonly Ponto[]>
const NENHUMA: Batidas = new Map()

/** Só de quem as duas listas já chegaram. Das do mês não se sabe o posto, nem se leem inteiras: completam as outras. */
function juntarAsDoMes(vistas: Batidas, doMes: Batidas): Batidas {
  const juntas = new Map<string, readonly Ponto[]>()
  for (const [id, dela] of vistas) {
    const outras = doMes.get(id)
    if (!outras) continue
    const todas = [...new Map([...outras, ...dela].map(batida => [batida.id, batida])).values()]
    juntas.set(id, todas.sort((a, b) => (a.data < b.data ? 1 : -1)).slice(0, POR_PESSOA))
  }
  return juntas
}

/**
 * As últimas batidas de cada pessoa, em qualquer posto; quem falta no mapa ainda não chegou. O aparelho guarda a cópia
 * por consulta: uma por pessoa, e sem data, é a mesma depois da meia-noite e quando chega mais alguém, ainda sem rede.
 */
export function useUltimasBatidas(ids: readonly string[]): Batidas {
  const { ator } = useAuth()
  const [vistas, guardarVistas] = useState(NENHUMA)
  const [doMes, guardarDoMes] = useState(NENHUMA)
  const pedidos = [...new Set(ids)].sort().join('|')
  // Quem só vê alguns postos não lê a entrada que a pessoa bateu noutro, e o celular dele lhe pediria outra.
  const limitado = !!ator && limitesDaPessoa('postos', ator).length > 0
  useEffect(() => {
    if (!ator || !pedidos) return
    const paradas = pedidos.split('|').flatMap(id => {
      const dela = onde('funcionarioId', '==', id)
      const com = (batidas: readonly Ponto[]) => (antes: Batidas) => new Map(antes).set(id, batidas)
      const ultimas = consultaDaPessoa(ator, 'pontos', dela, ordenarPor('data', 'desc'), limitar(POR_PESSOA))
      const meses = consultaDaPessoa(ator, 'pontos_do_mes', dela, ordenarPor('competencia', 'desc'), limitar(MESES))
      const falhou = (erro: unknown) => console.warn('[Ponto] as batidas não chegaram', erro)
      return [
        escutar(ultimas, {
          next: ({ docs }) => guardarVistas(com(docs.map(doc => ({ ...doc.data<Ponto>(), id: doc.id })))),
          error: falhou,
        }),
        limitado &&
          escutar(meses, {
            next: ({ docs }) =>
              guardarDoMes(
                com(docs.flatMap(doc => doc.data<BatidasReunidas>().batidas.map(b => ({ ...b, funcionarioId: id })))),
              ),
            error: erro => {
              falhou(erro)
              guardarDoMes(com([]))
            },
          }),
      ]
    })
    return () => {
      for (const parar of paradas) if (parar) parar()
    }
  }, [ator, pedidos, limitado])
  return useMemo(() => (limitado ? juntarAsDoMes(vistas, doMes) : vistas), [limitado, vistas, doMes])
}
