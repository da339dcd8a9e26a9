import type { Filtro } from '@nuvem/comum/consulta'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { ETIQUETA_DA_FILA } from '../../conversas/visibilidade'
import type { ConversaWhatsApp, EtiquetaDeVisibilidade } from '../../tipos'
import { caminhoDaConversa } from './mandarMensagem'

/** O que só via quem saiu, ou um setor que se apagou, passa à fila de todos: senão, quem escreve fica sem resposta. */
export async function devolverAFila(
  { banco }: Meios,
  ambiente: string,
  etiqueta: EtiquetaDeVisibilidade,
  uid?: string,
): Promise<void> {
  const buscar = (...filtros: Filtro[]) => banco.buscar<ConversaWhatsApp>(`orgs/${ambiente}/wa_conversas`, { filtros })
  const conversas = [
    ...(await buscar(['visivelPara', 'array-contains', etiqueta])),
    // A que tinha assumido na fila, ou no setor, ninguém mais a atenderia.
    ...(uid ? await buscar(['atribuidoA.uid', '==', uid]) : []),
  ]
  for (const id of new Set(conversas.map(({ id }) => id)))
    await banco.transacao(async t => {
      const caminho = caminhoDaConversa(ambiente, id)
      const conversa = await t.ler<ConversaWhatsApp>(caminho)
      if (!conversa) return
      const outros = conversa.visivelPara.filter(uma => uma !== etiqueta)
      t.atualizar(caminho, {
        visivelPara: outros.length ? outros : [ETIQUETA_DA_FILA],
        ...(uid && conversa.atribuidoA?.uid === uid && { atribuidoA: null }),
      })
    })
}
