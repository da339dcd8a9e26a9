import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { dispensarPendencia } from '@/data/offline/pendencias'

const ESPERA_MS = 2_500

/** Por que o servidor recusou; nulo quando aceitou, ou quando a gravação ficou no aparelho à espera da rede. */
export async function gravarDaRua(gravacao: Promise<unknown>, rotulo: string): Promise<string | null> {
  let motivo = ''
  const contada = gravacao.catch((erro: unknown) => {
    motivo = erro instanceof Error ? erro.message : ''
    throw erro
  })
  const { rejeitado, pendenciaId } = await gravarComPendencia(contada, ESPERA_MS, rotulo)
  if (!rejeitado) return null
  // Quem está na tela ouve agora, e tenta de novo: o aviso do pé da página não o repete.
  if (pendenciaId) dispensarPendencia(pendenciaId)
  return motivo || 'falha ao gravar'
}
