import { paraComparar } from '../texto/basico'
import { idDoConteudo } from '../texto/sha256'
import { gravarVarios, jaEntrou } from './gravarVarios'
import { addItem } from './itens'
import { lerDocumentoAtual } from './leituraAnterior'

/**
 * Cria o registro de quem só se sabe o nome, por não haver nenhum com ele, e devolve o id. Sem CNPJ que os distinga, dois
 * colegas que o criem ao mesmo tempo ficam com um só.
 */
export async function criarPeloNome(
  colecao: string,
  dados: { nome: string; cnpj?: string; status?: string },
): Promise<string> {
  const id = await idDoConteudo(colecao, paraComparar(dados.nome))
  const [falha] = await gravarVarios(colecao, [{ id, novo: true, dados }])
  if (!falha) return id
  if (!jaEntrou(falha)) throw falha
  const guardado = await lerDocumentoAtual(colecao, id)
  // O que nasceu com este nome pode ter passado a ser outro.
  return paraComparar(guardado?.nome) === paraComparar(dados.nome) ? id : addItem(colecao, dados)
}
