import { podeCompartilhar } from '../pdf/entrega'
import { pedirConfirmacao } from '../ui/janelas/perguntas'
import { copiarQuandoChegar, copiarTexto, NAO_COPIOU } from './copiar'

/**
 * Entrega um texto que ainda vem do servidor: pelo compartilhar do telefone ou, onde não o há, pela área de transferência.
 * Nulo quando a pessoa desistiu.
 */
export async function entregarTexto(
  texto: Promise<string>,
  titulo: string,
): Promise<'compartilhado' | 'copiado' | null> {
  if (!podeCompartilhar(navigator)) {
    if (await copiarQuandoChegar(texto)) return 'copiado'
    throw new Error(NAO_COPIOU)
  }
  const dados = { title: titulo, text: await texto }
  const entregue = await compartilhar(dados)
  if (entregue !== 'recusado') return entregue
  // O servidor demorou, e o toque deixou de contar: pede-se outro.
  const tocou = await pedirConfirmacao({
    titulo: 'O link está pronto',
    tom: 'info',
    mensagem: 'Toque em "Compartilhar" para escolher a quem mandar.',
    confirmar: 'Compartilhar',
  })
  if (!tocou) return null
  const denovo = await compartilhar(dados)
  if (denovo !== 'recusado') return denovo
  if (await copiarTexto(dados.text)) return 'copiado'
  throw new Error(NAO_COPIOU)
}

async function compartilhar(dados: ShareData): Promise<'compartilhado' | 'recusado' | null> {
  try {
    await navigator.share(dados)
    return 'compartilhado'
  } catch (erro) {
    return erro instanceof Error && erro.name === 'AbortError' ? null : 'recusado'
  }
}
