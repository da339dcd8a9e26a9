import { gravarDaRua } from '@/data/offline/gravarDaRua'

/** Por que o servidor recusou, sem o ponto final; nulo quando aceitou, ou quando ficou no aparelho à espera da rede. */
export const recusaDaGravacao = (gravacao: Promise<unknown>, rotulo: string): Promise<string | null> =>
  gravarDaRua(gravacao, rotulo).then(
    () => null,
    (erro: unknown) => ((erro instanceof Error && erro.message) || 'falha ao gravar').replace(/\.$/, ''),
  )
