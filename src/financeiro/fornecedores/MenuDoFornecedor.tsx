/*
 * Offers the actions on one supplier: edit, switch between active and inactive, and delete. The
 * entries are filtered by what the signed-in actor may do, and nothing is rendered when none
 * remain. The two actions that write are handed to `gravar` as functions that resolve to the text
 * describing the result, so nothing is written before a click.
 */
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { documentoDoFornecedor } from './listaDeFornecedores'
import type { Fornecedor } from './tipos'

export function MenuDoFornecedor({ fornecedor, aoEditar }: { fornecedor: Fornecedor; aoEditar: () => void }) {
  const { ator } = useAuth()
  const { gravar } = useGravacao()
  const { id, nome } = fornecedor
  // A missing `ativo` counts as active; only an explicit false makes the supplier inactive.
  const ativo = fornecedor.ativo !== false

  async function alternar() {
    await updateItem('fornecedores', id, { ativo: !ativo })
    // `ativo` still holds the value from before the write, so true here means the supplier has
    // just been deactivated.
    return ativo ? 'Fornecedor desativado.' : 'Fornecedor reativado.'
  }

  async function apagar() {
    // A detail with an empty value is dropped, so a supplier without a document shows just the
    // name.
    const confirmou = await pedirConfirmacao({
      titulo: 'Apagar o fornecedor?',
      tom: 'perigo',
      mensagem:
        'Os lançamentos já feitos guardam o nome e continuam íntegros.\n\nSe ele só parou de atender, use "Desativar": sai das cotações e o cadastro fica.',
      detalhes: [
        { rotulo: 'Fornecedor', valor: nome },
        { rotulo: 'CNPJ', valor: documentoDoFornecedor(fornecedor) },
      ].filter(({ valor }) => valor),
      aviso: 'Não dá para desfazer.',
      confirmar: 'Apagar o fornecedor',
      cancelar: 'Manter',
    })
    // Null in place of a text: the user kept the supplier, and nothing was deleted.
    if (!confirmou) return null
    await deleteItem('fornecedores', id)
    return 'Fornecedor apagado. Os lançamentos guardam o nome e continuam íntegros.'
  }

  const acoes: (AcaoDoMenu & { pede: string })[] = [
    { id: 'editar', pede: 'editar', rotulo: 'Editar', aoClicar: aoEditar },
    {
      id: 'alternar',
      pede: 'editar',
      rotulo: ativo ? 'Desativar' : 'Reativar',
      aoClicar: () => gravar(alternar, 'gravar o fornecedor', 'alternar'),
    },
    {
      id: 'apagar',
      pede: 'excluir',
      rotulo: 'Apagar',
      perigo: true,
      aoClicar: () => gravar(apagar, 'apagar o fornecedor', 'apagar'),
    },
  ]
  // Without an actor no entry passes, and the menu disappears.
  const itens = acoes.filter(({ pede }) => ator && atorPode(ator, pede))
  return (
    itens.length > 0 && (
      <MenuDeAcoes variante="escritorio" rotulo="Ações" rotuloAcessivel={`Ações de ${nome}`} itens={itens} />
    )
  )
}
