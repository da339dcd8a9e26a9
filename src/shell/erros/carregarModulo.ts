import { faltouUmPedaco, NAO_CHEGOU_INTEIRA } from '@/sessao/erros/pedacoQueFaltou'
import { ehVersaoAntiga } from './versaoAntiga'

const SAIU_VERSAO_NOVA =
  'Saiu uma versão nova do sistema enquanto esta tela estava aberta. Salve o que estiver fazendo e recarregue a página.'

/** Traz, no primeiro uso, uma parte pesada do sistema; se ela não vem, diz à pessoa o que fazer. */
export async function carregarModulo<M>(importar: () => Promise<M>): Promise<M> {
  try {
    return await importar()
  } catch (erro) {
    if (!faltouUmPedaco(erro)) throw erro
    throw new Error((await ehVersaoAntiga(erro)) ? SAIU_VERSAO_NOVA : NAO_CHEGOU_INTEIRA, { cause: erro })
  }
}
