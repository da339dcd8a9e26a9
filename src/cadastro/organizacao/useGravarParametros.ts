import { setItem } from '@/data/gravacao/itens'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import type { ParametrosDoDp } from '@/folha/parametros'

interface FrasesDaGravacao {
  carregando: string
  gravou: string
  falhou: string
}

/** Grava as chaves de uma aba e deixa as outras como estão; verdadeiro quando gravou. */
export function useGravarParametros(carregadoDoBanco: boolean) {
  const notify = useToast()
  const { gravar: gravarJa, gravando: salvando } = useGravacao({
    frase(falha, falhou) {
      console.error('[organização]', falha)
      return falhou
    },
  })

  async function gravar(chaves: Partial<ParametrosDoDp>, { carregando, gravou, falhou }: FrasesDaGravacao) {
    if (!carregadoDoBanco) {
      notify(carregando, 'error')
      return false
    }
    return gravarJa(async () => {
      await setItem('config', 'dp', chaves)
      return gravou
    }, falhou)
  }

  return { salvando, gravar }
}
