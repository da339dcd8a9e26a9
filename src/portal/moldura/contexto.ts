import { createContext, useContext } from 'react'
import type { Dia } from '@/data/calendario/dias'
import type { AcaoDoPortal } from '../meu/tipos'
import type { FonteDoPortal } from './fonteDoPortal'
import type { MemoriaDoPortal } from './parteDoPortal'
import type { PreferenciasDoPortal } from './preferencias'

export interface ContextoDoPortal extends MemoriaDoPortal {
  fonte: FonteDoPortal
  /** "/portal/" e o código da empresa. */
  base: string
  /** O primeiro pedaço do caminho; "" no início. */
  tela: string
  /** O resto do caminho: o registro aberto. */
  id: string
  consulta: URLSearchParams
  ir: (caminho: string) => void
  /** Como `ir`, no lugar da entrada de agora no histórico. */
  voltar: (caminho: string) => void
  /** Um passo atrás no histórico; para quem chegou por um link, a tela de cima. */
  subir: (caminho: string) => void
  /** Sai dizendo que o acesso foi bloqueado. */
  sair: () => void
  perdeuAcesso: (texto: string) => void
  hoje: Dia
  online: boolean
  /** Aumenta quando a rede volta. */
  rede: number
  /** Aumenta a cada `esquecer`. */
  versao: number
  esquecer: (...acoes: AcaoDoPortal[]) => void
  navegou: number
  rascunhos: Map<string, unknown>
  prefs: PreferenciasDoPortal
  mudarPrefs: (mudanca: Partial<PreferenciasDoPortal>) => void
}

export const ContextoDoPortalAberto = createContext<ContextoDoPortal | null>(null)

export function usePortal(): ContextoDoPortal {
  const contexto = useContext(ContextoDoPortalAberto)
  if (!contexto) throw new Error('usePortal só existe dentro de <ProvedorDoPortal>')
  return contexto
}
