/*
 * Offers the list as a spreadsheet or on paper. Both outputs take the visible rows, so they follow
 * the filters and the order in force when the menu item is clicked.
 */
import { exportarCsv } from '@/data/csv/csv'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useImprimir } from '@/data/papel/useImprimir'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { linhasCsvDoAFaturar } from '../../emitir/leituraDoAFaturar'
import { papelAFaturar } from '../../papeis/papelAFaturar'
import type { PropsComLeitura } from '../MolduraDoAFaturar'
import type { ListaAFaturar } from './useListaAFaturar'

export function SaidasDoAFaturar({ central, leitura, lista }: PropsComLeitura & { lista: ListaAFaturar }) {
  const marca = useMarcaDoFinanceiro()
  const abrir = useImprimir()
  const { nomes, hoje } = central

  function exportar() {
    // Built on click instead of on each render, as just the export needs it.
    const postoPorId = mapaPorId(leitura.postos)
    // An id without a known name yields an empty array, which flatMap drops. Of two ids with one
    // unknown, a single name remains, with no stray comma.
    const postos = (ids: string[]) => ids.flatMap(id => postoPorId.get(id)?.nome ?? []).join(', ')
    exportarCsv(linhasCsvDoAFaturar(lista.visiveis, { ...nomes, postos }), `a-faturar-${hoje}`)
  }

  function imprimir() {
    // The texts of the filter chips go along, so the printed page tells which selection it shows.
    const papel = papelAFaturar({
      itens: lista.visiveis,
      hoje,
      filtros: lista.chips.map(({ texto }) => texto),
      marca,
      nomeDoCliente: nomes.cliente,
      nomeDoContrato: nomes.contrato,
      nomeDaEmpresa: nomes.empresa,
    })
    abrir(papel)
  }

  return (
    <MenuDeAcoes
      rotulo="Exportar"
      itens={[
        { id: 'csv', rotulo: 'Planilha (CSV)', aoClicar: exportar },
        { id: 'papel', rotulo: 'Imprimir', aoClicar: imprimir },
      ]}
    />
  )
}
