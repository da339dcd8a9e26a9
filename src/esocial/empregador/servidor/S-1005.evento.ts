/*
 * Registers S-1005 as a company table, read from the record, with the previous system's starting
 * month when there is one.
 */
import { type EntradaDoEstabelecimento, entradaDoEstabelecimento, montarS1005 } from '../estabelecimento'
import { tabelaDaEmpresa } from './tabelaDaEmpresa'

export default tabelaDaEmpresa<EntradaDoEstabelecimento>({
  codigo: 'S-1005',
  montar: montarS1005,
  preparar: async ({ empresa }) => ({
    ler: entradaDoEstabelecimento,
    rotulo: empresa.nome,
    doAnterior: empresa.esocial?.jaNoGoverno?.desde,
  }),
})
