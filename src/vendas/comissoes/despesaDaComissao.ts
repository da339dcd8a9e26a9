import { type Dia, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { EscritaDeDespesa } from '@/data/lancamentos/despesa'
import type { ApuracaoDoVendedor } from './tipos'

const CATEGORIA_DAS_COMISSOES = 'des-comissoes'

/** Uma por pessoa e mês: lançar de novo cai sempre na mesma conta. */
export const idDaDespesaDaComissao = (vendedorId: string, mes: Mes): string =>
  `comissao-${vendedorId.replace(/[^\w-]/g, '-')}-${mes}`

/** Paga-se no mês seguinte, quando já se sabe tudo o que o mês rendeu. */
const vencimentoDaComissao = (mes: Mes, diaDePagamento: number): Dia =>
  `${proximaCompetencia(mes)}-${String(diaDePagamento).padStart(2, '0')}`

/** A conta que já existe fica com o estado e com o que o financeiro anotou nela. */
export function despesaDaComissao(
  { vendedorId, vendedorNome, empresaId, totalCentavos, itens, despesaId }: ApuracaoDoVendedor,
  { mes, diaDePagamento, existe }: { mes: Mes; diaDePagamento: number; existe: boolean },
): EscritaDeDespesa {
  return {
    op: existe ? 'mudar' : 'criar',
    id: despesaId,
    seFechadoNoSeguinte: true,
    campos: {
      descricao: `Comissão comercial — ${vendedorNome} — ${mesBr(mes)}`,
      fornecedorNome: vendedorNome,
      categoriaId: CATEGORIA_DAS_COMISSOES,
      dataCompetencia: `${mes}-01`,
      dataVencimento: vencimentoDaComissao(mes, diaDePagamento),
      valorCentavos: Math.max(0, totalCentavos),
      ...(empresaId && { empresaId }),
      comissao: { vendedorId, vendedorNome, competencia: mes, itens: itens.map(({ texto: _, ...item }) => item) },
      observacao: `Apurada pela tela de Comissões sobre ${itens.length} lançamento(s). Reapurar o mês reescreve ESTA despesa — o id é o mesmo.`,
    },
  }
}
