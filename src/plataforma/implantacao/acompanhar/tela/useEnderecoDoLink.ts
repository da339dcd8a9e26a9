/*
 * Copies, revokes and renews the address of the link identified by `orgId` and `setor`. The three
 * actions share one `gravar`, and so one busy flag. The token is asked of the server at each copy
 * and is not kept in state, so a renewal leaves no old address behind here.
 */
import { copiarQuandoChegar } from '@/data/aparelho/copiar'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import type { LinkDaImplantacao } from '../../colecoes'
import { PAGINA_DA_IMPLANTACAO } from '../../links'
import { implantacaoAcao } from '../chamadas'

const COPIADO = 'Link copiado. Cole na conversa com quem vai responder.'

/** O que se faz com o endereço de um link: copiar, parar de valer e voltar a valer. */
export function useEnderecoDoLink({ orgId, setor }: Pick<LinkDaImplantacao, 'orgId' | 'setor'>) {
  const { gravar, gravando } = useGravacao()

  const copiar = () =>
    gravar(async () => {
      // Not awaited on purpose: the pending promise goes to `copiarQuandoChegar`, which can start
      // before the reply comes. Browsers may refuse the clipboard once the click is no longer
      // recent.
      const endereco = implantacaoAcao({ acao: 'copiarLink', orgId, setor }).then(
        ({ token = '' }) => `${location.origin}${PAGINA_DA_IMPLANTACAO}/${token}`,
      )
      if (await copiarQuandoChegar(endereco)) return COPIADO
      // The dialog only displays the address for copying by hand, and its result is ignored. If
      // the server call failed, `await endereco` throws and the dialog never opens.
      await pedirTexto({
        titulo: 'Copie o link',
        tom: 'info',
        mensagem: 'O navegador não deixou copiar sozinho. Selecione o link abaixo e copie.',
        rotulo: 'Link',
        inicial: await endereco,
        umaLinha: true,
        confirmar: 'Pronto',
        cancelar: 'Fechar',
      })
      // Returns no sentence, because there is no way to know here whether the person copied the
      // text.
      return ''
    }, 'copiar o link')

  async function revogar() {
    const sim = await pedirConfirmacao({
      titulo: 'Revogar este link?',
      tom: 'perigo',
      mensagem: 'Todos os endereços já copiados deixam de abrir na hora. O que já foi respondido continua guardado.',
      confirmar: 'Revogar',
    })
    if (!sim) return
    await gravar(async () => {
      await implantacaoAcao({ acao: 'revogarLink', orgId, setor })
      return 'Link revogado.'
    }, 'revogar o link')
  }

  const renovar = () =>
    gravar(async () => {
      // No confirmation is asked, unlike revoking. The new address is not returned either: it is
      // fetched by the next `copiar`.
      await implantacaoAcao({ acao: 'renovarLink', orgId, setor })
      return 'Link renovado. Copie o endereço novo: os antigos não voltam a abrir.'
    }, 'renovar o link')

  return { copiar, revogar, renovar, gravando }
}
