import { linkDeAssinaturaSeguro } from './caixa'
import { linkParaAssinar } from './cliente'

/**
 * Abre a página de assinar noutra aba. Ela nasce no clique, ou o navegador a barraria, e só depois recebe o endereço; onde
 * nem assim abre, como no aplicativo do aparelho, assina-se nesta.
 */
export async function abrirParaAssinar(envelopeId: string): Promise<void> {
  const aba = window.open('', '_blank')
  if (aba) aba.opener = null
  try {
    const link = linkDeAssinaturaSeguro(await linkParaAssinar(envelopeId))
    if (!link) throw new Error('O link deste documento não está disponível aqui.')
    if (aba) aba.location.replace(link)
    else location.assign(link)
  } catch (erro) {
    aba?.close()
    throw erro
  }
}
