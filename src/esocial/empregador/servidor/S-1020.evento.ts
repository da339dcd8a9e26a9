import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { RecusaDoEsocial } from '../../pendencia'
import {
  CODIGO_DA_LOTACAO_PADRAO,
  type EntradaDaLotacao,
  entradaDaLotacao,
  type LotacaoDaEmpresa,
  lotacoesDaEmpresa,
  montarS1020,
} from '../lotacao'
import { rascunhoDaTabela } from './rascunhoDaTabela'

export default tipoDeEvento<EntradaDaLotacao>({
  montar: montarS1020,
  async preparar({ empresa, referencia: { codLotacao = CODIGO_DA_LOTACAO_PADRAO } }, mesa) {
    const linhas = await mesa.buscar<LotacaoDaEmpresa>(
      COLECOES_DO_ESOCIAL.tabelas,
      ['empresaId', '==', empresa.id],
      ['tipo', '==', 'lotacao'],
    )
    const lotacao = lotacoesDaEmpresa(empresa, linhas).find(({ codigo }) => codigo === codLotacao)
    if (!lotacao) throw new RecusaDoEsocial(`A lotação "${codLotacao}" não existe nesta empresa.`)
    return rascunhoDaTabela(entradaDaLotacao(lotacao, empresa), codLotacao, { tipo: 'lotacao', codLotacao })
  },
})
