/*
 * Builds the demonstration's commission rules and last month's commission expenses for one of its
 * two people. REGRAS, together with the contracts and invoices in the acervo, goes through
 * apurarComissoes, and despesaDaComissao turns each result that is kept into expense fields. These
 * pass through lancada and emDia before being returned as documents. The part has to come after
 * 'faturamento', because it reads contracts and invoices.
 */
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { mesAnterior } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA, type QuemEntra } from '@/data/demonstracao/quemEntra'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { emDia, lancada } from '@/financeiro/pagar/demonstracao/historia'
import { apurarComissoes } from './apurarComissoes'
import { despesaDaComissao } from './despesaDaComissao'
import { REGRA_PADRAO } from './regraEfetiva'
import type { RegraDeComissao } from './tipos'

/**
 * resto is spread last, so what it names wins over REGRA_PADRAO and the values set here. The
 * 'otavio' rule ends with 3 percent and 12 months instead of 2 and 0, and still takes base
 * 'faturado' from the default.
 */
const regra = (id: string, { uid, nome }: QuemEntra, resto: Partial<RegraDeComissao>): RegraDeComissao => ({
  ...REGRA_PADRAO,
  id: `comissao-${id}`,
  vendedorId: uid,
  vendedorNome: nome,
  percentualPct: 2,
  prazoMeses: 0,
  desligadoEm: null,
  ...resto,
})

const REGRAS: readonly RegraDeComissao[] = [
  regra('otavio', QUEM_ENTRA.financeiro, { percentualPct: 3, prazoMeses: 12, tetoNoMesCentavos: 6_000_00 }),
  regra('helena', QUEM_ENTRA.admin, { base: 'recebido' }),
  regra('contrato-02', QUEM_ENTRA.financeiro, { contratoId: 'contrato-02' }),
  regra('contrato-05', QUEM_ENTRA.financeiro, { contratoId: 'contrato-05', percentualPct: 1.5 }),
  regra('contrato-09', QUEM_ENTRA.financeiro, { contratoId: 'contrato-09' }),
  regra('contrato-03', QUEM_ENTRA.admin, { contratoId: 'contrato-03', base: 'recebido' }),
  regra('contrato-08', QUEM_ENTRA.admin, { contratoId: 'contrato-08', base: 'recebido', percentualPct: 2.5 }),
]

/** O mês passado de uma pessoa já está no Contas a Pagar; o da outra ainda se lança. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['faturamento'],
  gerar(hoje, acervo) {
    const mes = mesAnterior(hoje.slice(0, 7))
    const contratos = acervo<Contrato>('contratos')
    const faturas = acervo<Fatura>('faturas')
    const fontes = { contratos, faturas, regras: REGRAS, quemVendeu: new Map(), contas: [] }
    const lancadas = apurarComissoes(fontes, mes).filter(({ vendedorId }) => vendedorId === QUEM_ENTRA.financeiro.uid)
    return [
      ...REGRAS.map(uma => documento('comissoes_regras', uma)),
      ...lancadas.map(comissao => {
        const { id, campos } = despesaDaComissao(comissao, {
          mes,
          diaDePagamento: REGRA_PADRAO.diaDePagamento,
          existe: false,
        })
        // campos comes last, so its amount replaces the zero. VIGILANCIA stays only when the
        // commission has no empresaId, since despesaDaComissao then leaves that field out.
        const despesa = lancada(id, { valorCentavos: 0, empresaId: VIGILANCIA, ...campos })
        return documento('despesas', emDia(despesa, hoje))
      }),
    ]
  },
}
