import { useState } from 'react'
import { setItem } from '@/data/gravacao/itens'
import { useToast } from '@/data/ui/avisos/toasts'
import type { ParametrosDoDp } from '@/folha/parametros'

interface FrasesDaGravacao {
  carregando: string
  gravou: string
  falhou: string
}

/** Grava as chaves de uma aba e deixa as outras como estão; verdadeiro quando gravou. */
export function useGravarParametros(carregadoDoBanco: boolean) {
  const notify = useToast()
  const [salvando, setSalvando] = useState(false)

  async function gravar(chaves: Partial<ParametrosDoDp>, { carregando, gravou, falhou }: FrasesDaGravacao) {
    if (!carregadoDoBanco) {
      notify(carregando, 'error')
      return false
    }
    setSalvando(true)
    try {
      await setItem('config', 'dp', chaves)
      notify(gravou)
      return true
    } catch (falha) {
      console.error('[organização]', falha)
      notify(falhou, 'error')
      return false
    } finally {
      setSalvando(false)
    }
  }

  return { salvando, gravar }
}
