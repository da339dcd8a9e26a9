import type { Empresa } from '@/cadastro/tipos'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { limparDocumento } from '@/data/texto/documento'
import type { ContaFinanceira } from './tipos'

export const contaDeExemplo = (empresaId: string): string => `conta-${empresaId}`

/** Uma conta corrente por empresa, que recebe pelo Pix do CNPJ dela. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar: (_, acervo) =>
    acervo<Empresa>('empresas').map(({ id, nome, cnpj }, i) =>
      documento<ContaFinanceira>('contas_financeiras', {
        ...{ id: contaDeExemplo(id), empresaId: id, apelido: `Movimento — ${nome}`, tipo: 'corrente', ativo: true },
        ...{ banco: '001', agencia: '1234', conta: `5678${i}-0` },
        ...{ recebimentoPadrao: true, chavePix: limparDocumento(cnpj), pixCidade: 'Rio de Janeiro' },
      }),
    ),
}
