import { horaVaga } from '@nuvem/cliente/tarefas'
import { useEffect, useLayoutEffect } from 'react'
import { alcanceDoRegistro } from '@/data/contador/alcances'
import { useMarcaDaCentral } from '@/data/contador/useMarcaDaCentral'
import { instalarTravaDoContador } from '@/data/gravacao/contador'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { carregarModulo } from '@/shell/erros/carregarModulo'

const carregar = () => carregarModulo(() => import('@/data/contador/gravacaoComATrava'))

/** Não desenha nada: diz a quem grava se há campos do contador a manter. */
export function TravaDoContador() {
  const { trava } = useMarcaDaCentral()
  const temServidor = useTemServidor()

  useLayoutEffect(() => {
    instalarTravaDoContador({
      ligada: () => trava,
      alcanca: (colecao, id) => alcanceDoRegistro(colecao, id) !== undefined,
      carregar,
    })
    return () => instalarTravaDoContador(null)
  }, [trava])

  // Baixada antes que a rede caia, ela também guarda o que se salva sem sinal.
  useEffect(() => {
    if (trava && temServidor)
      void horaVaga()
        .then(carregar)
        .catch(() => {})
  }, [trava, temServidor])

  return null
}
