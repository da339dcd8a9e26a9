/*
 * Finds the accounts a payroll has in the accounts payable and tells whether they still match what
 * it gives now. contasDaFolha picks them; conferirFolhaNosLivros compares the total first and then
 * each line, and returns the verdict with the phrase to show.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, idSemComplemento, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { CabecalhoDaFolha } from '../folhaFechada'
import type { PonteDaFolha } from './ponteDaFolha'

/** O que uma folha tem no Contas a Pagar, com os complementos. O fechamento sem empresa responde pelas contas de todas. */
export const contasDaFolha = (
  { competencia, empresaId }: Pick<CabecalhoDaFolha, 'competencia' | 'empresaId'>,
  despesas: readonly Despesa[],
): Despesa[] =>
  despesas.filter(
    despesa =>
      despesa.origem === ORIGEM_DA_PONTE &&
      despesa.status !== 'Cancelada' &&
      despesa.competenciaFolha === competencia &&
      (!empresaId || despesa.empresaId === empresaId),
  )

export interface FolhaNosLivros {
  confere: boolean
  texto: string
}

export function conferirFolhaNosLivros(
  ponte: Pick<PonteDaFolha, 'despesas' | 'totalCentavos'>,
  contas: readonly Despesa[],
): FolhaNosLivros {
  const total = somaDe(contas, ({ valorCentavos }) => valorCentavos)
  if (total !== ponte.totalCentavos) {
    const [nosLivros, naFolha] = [total, ponte.totalCentavos].map(formatarCentavos)
    return { confere: false, texto: `No Contas a Pagar estão ${nosLivros}, e a folha dá ${naFolha}: relance.` }
  }
  // Complements are folded into the line they belong to: 90000 plus a complement of 10000 matches
  // a line of 100000. A line without accounts adds up to 0. Equal totals can still hide a shift,
  // such as 90000 and 60000 against 100000 and 50000.
  const porLinha = agruparPor(contas, ({ id }) => idSemComplemento(id))
  const iguais = ponte.despesas.every(
    ({ id, valorCentavos }) => somaDe(porLinha.get(id) ?? [], conta => conta.valorCentavos) === valorCentavos,
  )
  return iguais
    ? { confere: true, texto: 'Lançada no Contas a Pagar.' }
    : { confere: false, texto: 'O total no Contas a Pagar é o da folha, mas ela o divide de outro modo: relance.' }
}
