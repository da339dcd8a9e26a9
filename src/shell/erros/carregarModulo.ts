import { sondarConexao } from './sondarConexao'
import { ehVersaoAntiga } from './versaoAntiga'

const SAIU_VERSAO_NOVA =
  'Saiu uma versão nova do sistema enquanto esta tela estava aberta. Salve o que estiver fazendo e recarregue a página.'
const PRECISA_DE_CONEXAO =
  'Esta parte do sistema ainda não estava guardada neste aparelho. Tente de novo quando a internet voltar.'

/** Traz, no primeiro uso, uma parte pesada do sistema; se ela não vem, diz à pessoa o que fazer. */
export async function carregarModulo<M>(importar: () => Promise<M>): Promise<M> {
  try {
    return await importar()
  } catch (erro) {
    if (!ehVersaoAntiga(erro)) throw erro
    throw new Error((await sondarConexao()) ? SAIU_VERSAO_NOVA : PRECISA_DE_CONEXAO, { cause: erro })
  }
}
