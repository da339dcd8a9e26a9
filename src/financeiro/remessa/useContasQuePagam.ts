import { setItem } from '@/data/gravacao/itens'
import { useDoc } from '@/data/leituras/ganchos'
import type { ContaDaRemessa, RemessaConfig } from './tipos'

export function useContasQuePagam() {
  const { data, loading } = useDoc<RemessaConfig & { id: string }>('config', 'remessa')
  return { contas: data?.contas ?? [], carregando: loading }
}

export const gravarContasQuePagam = (contas: ContaDaRemessa[]) => setItem('config', 'remessa', { contas })
