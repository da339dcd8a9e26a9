import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'

// Das mais antigas não se sabe aqui: começar uma delas de novo continua a que já existe.
const LEMBRADAS = 2_000

/** As chaves das conversas do número do escritório. */
export function useConversasQueExistem(): ReadonlySet<string> {
  const { data } = useCollection('wa_qr_conversas', ordenarPor('ultimaMsgEm', 'desc'), limitar(LEMBRADAS))
  return useMemo(() => new Set(data.map(({ id }) => id)), [data])
}
