/*
 * Copies to the clipboard a message with the client's portal link, ready to paste into a chat. The
 * link is requested from the server, the receiving data is worked out locally, and the notice then
 * tells whether copying worked and where the Pix goes.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { copiarQuandoChegar } from '@/data/aparelho/copiar'
import type { Notificar } from '@/data/ui/avisos/toasts'
import type { Fatura } from '../../tipos'
import { dadosDeRecebimento, empresaQueEmite } from '../recebimento'
import type { CadastrosDaCobranca } from '../useCadastrosDaCobranca'

const linkPortalFinanceiro =
  noServidor<typeof import('../servidor/linkPortalFinanceiro.funcao')>('linkPortalFinanceiro')

export async function copiarSegundaVia(
  fatura: Fatura,
  { clientes, empresas, contas }: CadastrosDaCobranca,
  notificar: Notificar,
) {
  try {
    // Deliberately not awaited: the pending promise goes to copiarQuandoChegar, so copying can
    // begin while the link is still on its way.
    const link = linkPortalFinanceiro({ clienteId: fatura.clienteId }).then(
      ({ token }) => `${location.origin}/minhas-faturas/${token}`,
    )
    const { recebedor, motivo } = dadosDeRecebimento(empresaQueEmite(fatura, empresas), contas)
    const cliente = clientes.find(({ id }) => id === fatura.clienteId)?.nome || 'cliente'
    const copiou = await copiarQuandoChegar(
      link.then(
        endereco =>
          `Olá, ${cliente}! A 2ª via das suas faturas com ${recebedor || 'nós'} está neste link, que vale por 90 dias: ${endereco}`,
      ),
    )
    // A failed copy outranks a missing Pix, since nothing reached the clipboard. If the link
    // itself failed, awaiting it throws and the catch reports it. On success a final full stop in
    // recebedor is removed, so 'Guarda Ltda.' does not end in two.
    if (!copiou) notificar(`O navegador não deixou copiar. O link da 2ª via é ${await link}`, 'error')
    else if (motivo) notificar(`Mensagem copiada, mas ATENÇÃO: a fatura vai sem Pix — ${motivo}`, 'error')
    else
      notificar(
        `Mensagem com a 2ª via copiada — é só colar no WhatsApp. O Pix vai para ${recebedor.replace(/\.$/, '')}. (${await link})`,
      )
  } catch (erro) {
    const mensagem = erro instanceof Error && erro.message
    notificar(mensagem ? `Não consegui gerar a 2ª via: ${mensagem}` : 'Não consegui gerar a 2ª via.', 'error')
  }
}
