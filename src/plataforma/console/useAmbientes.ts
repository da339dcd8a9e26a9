import { idDoDocumento } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { compararTexto } from '@/data/texto/basico'
import type { Ambiente } from '@/sessao/tipos'
import { useDosAmbientes } from './useDosAmbientes'

/** Os ambientes que esta pessoa atende, pelo nome; nulo enquanto não chegam. */
export function useAmbientes() {
  const { registros, erro } = useDosAmbientes<Ambiente>('orgs', idDoDocumento())
  const ambientes = useMemo(() => registros?.toSorted((a, b) => compararTexto(a.nome, b.nome)) ?? null, [registros])
  return { ambientes, erro }
}
