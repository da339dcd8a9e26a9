import { hoje } from '@/data/calendario/fuso'
import type { Mesa } from '@/data/servidor/mesa'
import { recusaPelasNotas } from '../aprovar/recusaDoCancelamento'
import { comoANotaARetem } from '../retencoes/retencoesNaBaixa'
import type { Fatura, NotaFiscalServico } from '../tipos'

/** A nota fiscal que ainda vai sair destaca o que se retém no novo vencimento; a que já saiu fica como está. */
export async function comARetencaoDoVencimento({ t, raiz }: Mesa, fatura: Fatura): Promise<Fatura> {
  if (fatura.numeroNotaFiscal) return fatura
  const notas = await t.buscar<NotaFiscalServico>(`${raiz}/notas_fiscais`, { filtros: [['faturaId', '==', fatura.id]] })
  return recusaPelasNotas(notas) ? fatura : comoANotaARetem(fatura, hoje())
}
