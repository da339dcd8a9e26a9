/*
 * Reads the paying accounts from config/remessa, giving an empty list when there is no data, and
 * saves an edited list together with the one it started from.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useDoc } from '@/data/leituras/ganchos'
import type { ContaDaRemessa, RemessaConfig } from './tipos'

export function useContasQuePagam() {
  const { data, carregando, erro } = useDoc<RemessaConfig & { id: string }>('config', 'remessa')
  return { contas: data?.contas ?? [], carregando, erro }
}

export const gravarContasQuePagam = (antes: ContaDaRemessa[], contas: ContaDaRemessa[]) =>
  gravarEdicao('config', 'remessa', { contas: antes }, { contas }, { criar: true })
