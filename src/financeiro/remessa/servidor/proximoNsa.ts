import type { Transacao } from '@nuvem/servidor/banco'
import { limparDocumento } from '@/data/texto/documento'
import { numero } from '../campos'
import type { ContaDaRemessa } from '../tipos'

/** O banco recusa um número repetido: há uma sequência só para cada CNPJ em cada banco, seja o arquivo do que for. */
export const proximoNsa = (t: Transacao, ambiente: string, conta: Pick<ContaDaRemessa, 'cnpj' | 'bancoCodigo'>) =>
  t.proximoNumero(`orgs/${ambiente}/remessas_nsa/${limparDocumento(conta.cnpj)}_${numero(conta.bancoCodigo, 3)}`)
