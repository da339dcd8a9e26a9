/*
 * Builds the text and the attachments of a billing e-mail, without sending it. lerEmissores loads
 * the companies and accounts from which cartaDeCobranca picks the issuer and works out the Pix, so
 * the letter itself is assembled without touching the database. anexosDaNota stands apart from
 * both and fetches the fiscal note files of one invoice. The caller joins the two results and adds
 * the recipient.
 */
import type { Banco } from '@nuvem/servidor/banco'
import type { Carta } from '@nuvem/servidor/correio/smtp'
import type { Empresa } from '@/cadastro/tipos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { notaQueVale } from '../../fatura/notaQueVale'
import { arquivoDaNota } from '../../notas/servidor/arquivoDaNota'
import { vencimentoParaCliente } from '../../papeis/faturaParaCliente'
import type { Fatura, NotaFiscalServico } from '../../tipos'
import { dadosDeRecebimento, empresaQueEmite, pixDoSaldo } from '../recebimento'

type Anexo = NonNullable<Carta['anexos']>[number]

export const lerEmissores = async (banco: Banco, raiz: string) => ({
  empresas: await banco.buscar<Empresa>(`${raiz}/empresas`),
  contas: await banco.buscar<ContaFinanceira>(`${raiz}/contas_financeiras`),
})

/** Toda carta de cobrança termina igual: quanto, até quando, o Pix e quem cobra. */
export function cartaDeCobranca(
  { assunto, abertura }: { assunto: string; abertura: string },
  fatura: Fatura,
  { empresas, contas }: Awaited<ReturnType<typeof lerEmissores>>,
): Omit<Carta, 'para'> {
  const empresa = empresaQueEmite(fatura, empresas)
  const { saldoCentavos, copiaECola } = pixDoSaldo({ fatura, recebimento: dadosDeRecebimento(empresa, contas) })
  const grupo = fatura.agrupamento?.numero
  // Falsy entries are filtered out before joining, so a balance of 0 drops the amount paragraph.
  // With a balance and a group, the reader is sent to the group's Pix and the invoice's own code
  // is left out, so one debt is not offered through two codes.
  const paragrafos = [
    abertura,
    saldoCentavos &&
      `Valor a pagar: ${formatarCentavos(saldoCentavos)}\nVencimento: ${vencimentoParaCliente(fatura) || 'a combinar'}`,
    saldoCentavos && grupo
      ? `Ela faz parte da cobrança ${grupo}: pague pelo Pix da cobrança.`
      : copiaECola && `Pix copia e cola:\n${copiaECola}`,
    empresa && `Atenciosamente,\n${empresa.nome}`,
  ]
  return {
    assunto: [assunto, empresa?.nome].filter(Boolean).join(' — '),
    texto: paragrafos.filter(Boolean).join('\n\n'),
    responderPara: empresa?.emailContato || undefined,
  }
}

export async function anexosDaNota(banco: Banco, raiz: string, faturaId: string): Promise<Anexo[]> {
  const notas = await banco.buscar<NotaFiscalServico>(`${raiz}/notas_fiscais`, {
    filtros: [['faturaId', '==', faturaId]],
  })
  const nota = notas.find(notaQueVale)
  // An invoice with no note that passes notaQueVale yields no attachments instead of an error.
  if (!nota) return []
  const arquivos = await Promise.all((['pdf', 'xml'] as const).map(tipo => arquivoDaNota(banco, raiz, nota, tipo)))
  return arquivos.map(({ nome, bytes, contentType }) => ({ nome, bytes, tipo: contentType }))
}
