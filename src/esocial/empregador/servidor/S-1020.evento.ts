/*
 * Registers S-1020 as a company table, one lotação at a time, chosen by the code in the request's
 * reference.
 */
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import {
  codigoDaLotacaoPadrao,
  type EntradaDaLotacao,
  entradaDaLotacao,
  type LotacaoDaEmpresa,
  lotacoesDaEmpresa,
  montarS1020,
} from '../lotacao'
import { tabelaDaEmpresa } from './tabelaDaEmpresa'

export default tabelaDaEmpresa<EntradaDaLotacao>({
  codigo: 'S-1020',
  montar: montarS1020,
  async preparar({ empresa, referencia: { codLotacao = codigoDaLotacaoPadrao(empresa) } }, mesa) {
    const linhas = await mesa.buscar<LotacaoDaEmpresa>(
      COLECOES_DO_ESOCIAL.tabelas,
      ['empresaId', '==', empresa.id],
      ['tipo', '==', 'lotacao'],
    )
    // Searching through lotacoesDaEmpresa lets the default lotação be found even when nothing is
    // stored.
    const lotacao = lotacoesDaEmpresa(empresa, linhas).find(({ codigo }) => codigo === codLotacao)
    if (!lotacao) throw new RecusaDoEsocial(`A lotação "${codLotacao}" não existe nesta empresa.`)
    return {
      // The row stays fixed while the company version varies, so inherited FPAS and terceiros
      // follow the version read.
      ler: deEntao => entradaDaLotacao(lotacao, deEntao),
      rotulo: codLotacao,
      referencia: { tipo: 'lotacao', codLotacao },
    }
  },
})
