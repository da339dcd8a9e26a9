import { useDoc } from '@/data/leituras/ganchos'
import type { Travas } from './travaFaturamento'

type Documento<Nome extends keyof Travas> = NonNullable<Travas[Nome]> & { id: string }

/** O que `podeMexerNoFaturamento` lê, para a tela recusar antes de o servidor fazê-lo. */
export const useTravas = (): Travas => ({
  cfgDp: useDoc<Documento<'cfgDp'>>('config', 'dp').data,
  cfgFat: useDoc<Documento<'cfgFat'>>('config', 'faturamento').data,
})
