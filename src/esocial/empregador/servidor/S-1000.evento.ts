/*
 * Registers S-1000 as a company table, refusing a branch because the event belongs to the head
 * office.
 */
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { type EntradaDoEmpregador, entradaDoEmpregador, montarS1000 } from '../empregador'
import { tabelaDaEmpresa } from './tabelaDaEmpresa'

export default tabelaDaEmpresa<EntradaDoEmpregador>({
  codigo: 'S-1000',
  montar: montarS1000,
  async preparar({ empresa }) {
    const { jaNoGoverno, iniValid } = entradaDoEmpregador(empresa) ?? {}
    // Compares with undefined because false is a valid answer: an employer not yet at the
    // government must pass.
    if (jaNoGoverno === undefined) throw new RecusaDoEsocial(`${empresa.nome} é filial: o S-1000 é o da matriz.`)
    return {
      ler: deEntao => entradaDoEmpregador(deEntao)!,
      rotulo: empresa.nome,
      ...(jaNoGoverno && { doAnterior: iniValid ?? '' }),
    }
  },
})
