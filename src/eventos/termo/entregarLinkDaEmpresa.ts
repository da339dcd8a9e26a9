/*
 * Builds the message with the company's signing link and delivers it through the device.
 */
import { entregarTexto } from '@/data/aparelho/entregarTexto'
import { mensagemDoLinkDaEmpresa } from '../noite/mensagens'
import { dataHoraCurta } from './assinaturaDaEmpresa'

type DadosDoTermo = Omit<Parameters<typeof mensagemDoLinkDaEmpresa>[0], 'token' | 'validadeTexto'>

/** A quem vai assinar pela empresa; devolve o que ainda falta fazer com o link. */
export async function entregarLinkDaEmpresa(
  termo: DadosDoTermo,
  link: Promise<{ token?: string; validoAte?: string }>,
): Promise<string> {
  // The text is handed over as a pending promise, so delivery starts without waiting for the link
  // to be created.
  const texto = link.then(({ token = '', validoAte }) =>
    mensagemDoLinkDaEmpresa({ ...termo, token, validadeTexto: dataHoraCurta(validoAte) }),
  )
  const como = await entregarTexto(texto, 'Assinar o termo pela empresa')
  // Only a copied link leaves a step for the user; otherwise the text is empty.
  return como === 'copiado' ? 'Link copiado! Cole no WhatsApp de quem vai assinar pela empresa.' : ''
}
