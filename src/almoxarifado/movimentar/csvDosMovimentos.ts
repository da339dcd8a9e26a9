/*
 * Turns stock movements into spreadsheet rows whose keys are the column headings, and computes the
 * value of a movement in cents, which the on-screen table also uses. Quantities go through emTexto
 * and money through dinheiro, so a cell holds either a plain number in text form or nothing.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { centavosParaCsv, dataParaCsv } from '@/data/csv/csv'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import { rotuloDoTipo } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado, LocalDoAlmoxarifado, MovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import { emTexto } from './carrinho'

/** Em centavos; nulo sem custo registrado, ou quando nada se moveu. */
export const valorDoMovimento = ({ delta, custoUnitarioCentavos: custo }: MovimentoDoAlmoxarifado): number | null =>
  Number.isInteger(custo) && delta ? Math.round(Math.abs(delta) * custo!) : null

interface ParaOCsv {
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  locais: readonly LocalDoAlmoxarifado[]
  veValores: boolean
}

/**
 * Zero is a known amount and is written; null, undefined or a fraction of a cent gives an empty
 * cell.
 */
const dinheiro = (centavos: number | null | undefined): string =>
  Number.isInteger(centavos) ? centavosParaCsv(centavos) : ''

export const linhasDoCsvDeMovimentos = (
  movimentos: readonly MovimentoDoAlmoxarifado[],
  { itensPorId, locais, veValores }: ParaOCsv,
): Record<string, string>[] =>
  movimentos.map(movimento => {
    const { quando, delta, custoUnitarioCentavos } = movimento
    // Supplies only the code and unit. If the item is not found those two cells are blank, and the
    // rest comes from the movement.
    const item = itensPorId.get(movimento.itemId)
    // The order of these keys is the order of the columns. Entrada and Saída both hold positive
    // numbers, and a zero delta leaves both empty. In Valor, a recorded cost with a zero delta
    // gives 0, because valorDoMovimento returns null and the fallback replaces it, while a
    // movement with no recorded cost stays empty.
    return {
      Data: dataParaCsv(quando),
      Hora: horaDoInstante(quando),
      Documento: movimento.numero,
      Tipo: rotuloDoTipo(movimento.tipo),
      Estorno: movimento.estorno ? 'sim' : '',
      Item: movimento.itemNome,
      Código: item?.codigo ?? '',
      Tamanho: movimento.tamanho ?? '',
      Almoxarifado: nomeDoAlmoxarifado(movimento.localId, locais),
      Entrada: delta > 0 ? emTexto(delta) : '',
      Saída: delta < 0 ? emTexto(-delta) : '',
      'Saldo depois': emTexto(movimento.saldoDepois),
      Unidade: item?.unidade ?? '',
      Destino: movimento.destinoNome ?? '',
      'Lançado por': movimento.porNome ?? '',
      ...(veValores && {
        'Custo unitário (R$)': dinheiro(custoUnitarioCentavos),
        'Valor (R$)': dinheiro(Number.isInteger(custoUnitarioCentavos) ? (valorDoMovimento(movimento) ?? 0) : null),
      }),
    }
  })
