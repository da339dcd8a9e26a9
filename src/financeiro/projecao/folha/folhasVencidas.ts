/*
 * Writes one warning for each month and company whose posted payroll is past due and still owes
 * money. The expenses are first narrowed to overdue cash payroll lines with a balance, then
 * grouped, and each group becomes a sentence with its open total and its due dates.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, mesDaFolha } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { naturezaDaDespesa } from '../../custoDaFolha/naturezaDaDespesa'
import { diaDaData } from '../../demonstrativos/dinheiroDosTitulos'
import { saldoAPagar } from '../../saldoDaDespesa'

function venceuDaFolha(despesa: Despesa, hoje: Dia): boolean {
  const { dinheiro, projetadaPor } = naturezaDaDespesa(despesa)
  const vencimento = diaDaData(despesa.dataVencimento)
  // The comparison is strict: what is due today is not late yet. A line without a due date never
  // counts.
  return dinheiro && projetadaPor === 'folha' && !!vencimento && vencimento < hoje && saldoAPagar(despesa) > 0
}

/**
 * Só avisa, sem somar: muitas empresas pagam a folha numa transferência e dão baixa depois, e esse dinheiro já saiu do
 * saldo das contas.
 */
export function avisosDasFolhasVencidas(
  despesas: readonly Despesa[],
  hoje: Dia,
  nomeDaEmpresa: (id: string) => string,
): string[] {
  const vencidas = despesas.filter(despesa => venceuDaFolha(despesa, hoje))
  const folhas = agruparPor(vencidas, despesa => [mesDaFolha(despesa), despesa.empresaId ?? ''].join('|'))
  // The key starts with the month, so sorting the text puts the warnings in order of month, then
  // company id.
  return [...folhas.keys()].sort().map(chave => {
    const [mes = '', empresaId = ''] = chave.split('|')
    const linhas = folhas.get(chave)!
    const dias = linhas.map(({ dataVencimento }) => diaDaData(dataVencimento)).sort()
    const [primeiro, ultimo] = [diaBr(dias[0]), diaBr(dias.at(-1))]
    const quando = primeiro === ultimo ? `em ${primeiro}` : `de ${primeiro} a ${ultimo}`
    // Sums what is still owed, not the face value: 5,000.00 with 1,000.00 paid counts as 4,000.00.
    const valor = formatarCentavos(somaDe(linhas, saldoAPagar))
    return `Folha de ${mesBr(mes)} (${nomeDaEmpresa(empresaId)}): ${valor} venceram ${quando} e estão em aberto no Contas a Pagar. O que venceu da folha não entra nesta projeção: se já saiu, dê baixa; se não, o saldo é menor do que aparece aqui.`
  })
}
