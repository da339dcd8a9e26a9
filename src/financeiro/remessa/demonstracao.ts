/*
 * Supplies the demonstration data for payment files: two paying accounts, each of a different
 * company, and the number of the last file of the first one. The holders' names and documents are
 * read from the companies already generated, so this part has to run after cadastro.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Empresa } from '@/cadastro/tipos'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { formatarCnpj, limparDocumento } from '@/data/texto/documento'
import type { ContaDaRemessa } from './tipos'

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(_, acervo) {
    function titular(empresaId: string) {
      // Both companies must exist by now, or the destructuring throws.
      const { nome, cnpj } = acervo<Empresa>('empresas').find(({ id }) => id === empresaId)!
      return { nomeEmpresa: nome, cnpj: formatarCnpj(cnpj) }
    }
    const contas: ContaDaRemessa[] = [
      { ...titular(VIGILANCIA), bancoCodigo: '341', agencia: '0412', conta: '20931', contaDv: '7' },
      {
        ...titular(SERVICOS),
        bancoCodigo: '033',
        agencia: '3380',
        conta: '13004512',
        contaDv: '4',
        convenio: '004900123456',
      },
    ]
    // The id of the counter joins the document of the first account to its bank, 341, so changing
    // the order or the bank in contas means changing it here too.
    return [
      documento('config', { id: 'remessa', contas }),
      // Uma das contas a pagar de exemplo já foi no primeiro arquivo.
      documento('remessas_nsa', { id: `${limparDocumento(contas[0]!.cnpj)}_341`, ultimo: 1 }),
    ]
  },
}
