import { chaveMudou, documentoJaExistente, type RegistroComNome } from '../../chaves/repetidos'

/** O que dizer antes de salvar um documento que já é de outro cadastro; nulo quando se pode salvar. */
export function mensagemDeDocumentoExistente(
  colecao: string,
  dados: object,
  registros: readonly RegistroComNome[],
  editId?: string | null,
): string | null {
  const guardado = editId && registros.find(({ id }) => id === editId)
  // Uma repetição antiga não impede corrigir o telefone de quem já estava repetido.
  if (guardado && !chaveMudou(colecao, guardado, dados)) return null
  const achado = documentoJaExistente(colecao, dados, registros, editId)
  return (
    achado &&
    `Já existe um cadastro com este ${achado.especie.rotulo}: ${achado.existente.nome || 'sem nome'}. ` +
      'Abra a ficha que já existe em vez de criar outra.'
  )
}
