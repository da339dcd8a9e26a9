import { useDoc } from '@/data/leituras/ganchos'
import { LEMBRETE_PADRAO, PRAZO_EM_DIAS } from '../envelope/constantes'
import type { LembreteAutomatico, SetorDeAssinatura } from '../tipos'

/** Documento "assinaturas" de `config`. */
interface AssinaturasConfig {
  id: string
  prazoDiasPadrao?: number
  lembretePadrao?: LembreteAutomatico
  setores?: SetorDeAssinatura[]
}

export function useConfigAssinaturas() {
  const { data, loading, error } = useDoc<AssinaturasConfig>('config', 'assinaturas')
  const { prazoDiasPadrao = PRAZO_EM_DIAS.padrao, lembretePadrao = LEMBRETE_PADRAO, setores = [] } = data ?? {}
  return { prazoDiasPadrao, lembretePadrao, setores, loading, error }
}
