import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { gravarParametros, type ParametrosDaTela, type ParametrosDoDp } from '../parametros'

interface FrasesDaGravacao {
  carregando: string
  gravou: string
  falhou: string
}

/** Grava as chaves de uma aba, por cima do que a tela mostra, e deixa as outras como estão; verdadeiro quando gravou. */
export function useGravarParametros({
  config,
  carregadoDoBanco,
}: Pick<ParametrosDaTela, 'config' | 'carregadoDoBanco'>) {
  const notify = useToast()
  const { gravar: gravarJa, gravando: salvando } = useGravacao({
    frase(falha, falhou) {
      console.error('[organização]', falha)
      return motivoDaRecusa(falha) ?? falhou
    },
  })

  async function gravar(chaves: Partial<ParametrosDoDp>, { carregando, gravou, falhou }: FrasesDaGravacao) {
    if (!carregadoDoBanco) {
      notify(carregando, 'error')
      return false
    }
    return gravarJa(async () => {
      await gravarParametros(chaves, config)
      return gravou
    }, falhou)
  }

  return { salvando, gravar }
}
