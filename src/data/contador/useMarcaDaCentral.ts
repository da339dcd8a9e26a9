/*
 * Reads the mark from the session, keeping the same object while the raw value is unchanged.
 */
import { useMemo } from 'react'
import { useAuth } from '@/sessao/contexto'
import { lerMarcaDaCentral, type MarcaDaCentral } from './marcaDaCentral'

export function useMarcaDaCentral(): MarcaDaCentral {
  const crua = useAuth().orgMeta?.centralContador
  return useMemo(() => lerMarcaDaCentral(crua), [crua])
}
