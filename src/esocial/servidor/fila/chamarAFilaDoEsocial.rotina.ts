import { rotina } from '@nuvem/servidor/funcoes/funcao'
import { LOTES_EM_ABERTO } from '@/cadastro/esocial/situacoes'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { naMesaDoServidor } from '../../eventos/servidor/mesa'
import { eventosDaVez } from '../../reinf/servidor/eventosDaVez'

/** Para as consultas e as novas tentativas. O inquilino sem nada a caminho custa três leituras e nenhuma gravação. */
export default rotina({
  quando: '* * * * *',
  async executar({ banco }) {
    for (const { id: orgId } of await banco.buscar('orgs')) {
      const ha = async (colecao: string, situacoes: readonly string[]) =>
        (await banco.buscar(`orgs/${orgId}/${colecao}`, { filtros: [['situacao', 'in', [...situacoes]]], limite: 1 }))
          .length > 0
      if (
        (await ha(COLECOES_DO_ESOCIAL.lotes, LOTES_EM_ABERTO)) ||
        (await ha(COLECOES_DO_ESOCIAL.eventos, ['na_fila', 'aguardando_dependencia'])) ||
        (await eventosDaVez(banco, orgId)).length
      )
        await naMesaDoServidor(banco, orgId, async mesa => mesa.chamarAFila())
    }
  },
})
