import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { mensagemDoNfse } from '../fiscal/mensagemDoNfse'

/** Roda uma ação, conta o desfecho e responde se deu certo. */
export function useAcaoDaNota() {
  const { gravando: ocupado, gravar } = useGravacao({ frase: mensagemDoNfse })
  const rodar = (acao: () => Promise<{ texto: string }> | Promise<void>) =>
    gravar(async () => (await acao())?.texto ?? '')
  return { ocupado, rodar }
}
