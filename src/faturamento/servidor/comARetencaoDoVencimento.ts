import type { MesaDeAlguem } from '@/data/servidor/mesa'
import { recusaPelasNotas } from '../aprovar/recusaDoCancelamento'
import { recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import { retencoesParaVencerEm } from '../retencoes/retencoesNaBaixa'
import type { Fatura, NotaFiscalServico } from '../tipos'

/** A nota fiscal que ainda vai sair destaca o que se retém no novo vencimento; a que já saiu fica como está. */
export async function comARetencaoDoVencimento({ t, raiz }: MesaDeAlguem, fatura: Fatura): Promise<Fatura> {
  const { retencoes, numeroNotaFiscal, dataVencimento = '' } = fatura
  if (!retencoes || numeroNotaFiscal || recebimentosDaFatura(fatura).length) return fatura
  const notas = await t.buscar<NotaFiscalServico>(`${raiz}/notas_fiscais`, { filtros: [['faturaId', '==', fatura.id]] })
  return recusaPelasNotas(notas) ? fatura : { ...fatura, retencoes: retencoesParaVencerEm(retencoes, dataVencimento) }
}
