import { exportarCsv } from '@/data/csv/csv'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { abrirPapel } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { marcaDoPapelFinanceiro } from '@/financeiro/papeis/convencoes'
import { papelAFaturar } from '@/financeiro/papeis/papelAFaturar'
import { linhasCsvDoAFaturar } from '../../emitir/leituraDoAFaturar'
import type { PropsComLeitura } from '../MolduraDoAFaturar'
import type { ListaAFaturar } from './useListaAFaturar'

export function SaidasDoAFaturar({ central, leitura, lista }: PropsComLeitura & { lista: ListaAFaturar }) {
  const notificar = useToast()
  const { nomes, hoje } = central

  function exportar() {
    const postoPorId = mapaPorId(leitura.postos)
    const postos = (ids: string[]) => ids.flatMap(id => postoPorId.get(id)?.nome ?? []).join(', ')
    exportarCsv(linhasCsvDoAFaturar(lista.visiveis, { ...nomes, postos }), `a-faturar-${hoje}`)
  }

  function imprimir() {
    const papel = papelAFaturar({
      itens: lista.visiveis,
      hoje,
      filtros: lista.chips.map(({ texto }) => texto),
      marca: marcaDoPapelFinanceiro(leitura.empresas.find(({ id }) => id === central.empresaId)),
      nomeDoCliente: nomes.cliente,
      nomeDoContrato: nomes.contrato,
      nomeDaEmpresa: nomes.empresa,
    })
    const problema = abrirPapel(papel, 'o relatório')
    if (problema) notificar(problema, 'error')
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
