import type { DecisaoDoItem, ItemAplicado } from '../colecoes'
import { semConteudo } from './comparar'
import { CADASTRO_INTEIRO } from './etapas'

/** O que a equipe da plataforma pode decidir de um item, como ele está. */
export function decisoesDoItem(item: ItemAplicado): DecisaoDoItem[] {
  const { situacao, campo, decisao, antesDaImplantacao, juntoAntes, entra } = item
  if (situacao === 'aguardando' || situacao === 'apagado') return ['usar', 'manter']
  const tinhaValor = [antesDaImplantacao, juntoAntes].some(antes => !semConteudo(antes)) || entra === 'acrescentar'
  if (situacao === 'aplicada' && campo !== CADASTRO_INTEIRO && tinhaValor) return ['desfazer']
  return situacao === 'recusada' && decisao === 'desfazer' ? ['usar'] : []
}
