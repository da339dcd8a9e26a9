/**
 * Builds the warning about payroll provisions kept out of cash: null when there are none, with a
 * second sentence added if some are marked as paid.
 */
export function avisoDasProvisoes(foraDoCaixa: number, marcadasPagas: number): string | null {
  if (!foraDoCaixa) return null
  const aviso = `${foraDoCaixa} linha(s) de provisão da folha (13º e férias) não entram no caixa: provisão não é dinheiro que sai — ela é usada quando o recibo de férias e o 13º são pagos.`
  if (!marcadasPagas) return aviso
  return `${aviso} ${marcadasPagas} dela(s) está(ão) marcada(s) como PAGA(S) em Contas a Pagar: confira com o extrato — o dinheiro de verdade saiu pelo recibo, não pela provisão.`
}
