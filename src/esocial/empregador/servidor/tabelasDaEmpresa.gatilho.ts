/*
 * Reacts to an update of a company document that changes its CNPJ, its CNAE or its eSocial data.
 * It runs acompanharEmpresa at the server's mesa and, once that has finished, calls tentarDeNovo
 * for that company's events whose codigo is in TABELAS_DA_EMPRESA.
 */
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { cnaeDaEmpresa } from '@/cadastro/empresas/cnaeDaEmpresa'
import type { Empresa } from '@/cadastro/tipos'
import { TABELAS_DA_EMPRESA } from '../dadosDaEmpresa'

const oQueVaiAoGoverno = (empresa: Empresa) => [empresa.cnpj ?? '', cnaeDaEmpresa(empresa), empresa.esocial ?? null]

export default gatilho<Empresa>({
  colecao: 'empresas',
  // Creation and deletion don't fire it, since one of the two sides is missing.
  quando: ({ antes, depois }) => !!antes && !!depois && !iguais(oQueVaiAoGoverno(antes), oQueVaiAoGoverno(depois)),
  async executar({ ambiente, id }, { banco }) {
    const { naMesaDoServidor } = await import('../../eventos/servidor/mesa')
    const { acompanharEmpresa } = await import('./acompanharEmpresa')
    await naMesaDoServidor(banco, ambiente, mesa => acompanharEmpresa(mesa, id))
    const { tentarDeNovo } = await import('../../servidor/tentarDeNovo')
    await tentarDeNovo(banco, ambiente, ['empresaId', '==', id], ['codigo', 'in', [...TABELAS_DA_EMPRESA]])
  },
})
