/*
 * Gathers what the report tabs read and joins the state of those readings into one result. The
 * request steers it: with `abertos`, cancelled invoices are read and event titles are not; without
 * it, the reverse. A null request reads neither of the two, while the registers are still read.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useTitulosDosEventos } from '@/eventos/livros/useTitulosDosEventos'
import { useCadastrosDosRelatorios } from '../../demonstrativos/useCadastrosDosRelatorios'
import { juntarTitulos, type PedidoDeTitulos } from '../../periodo/buscasDoPeriodo'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { nomesDosRelatorios } from '../nomes'

export function useDadosDosRelatorios(pedido: PedidoDeTitulos | null) {
  const cadastros = useCadastrosDosRelatorios()
  const titulos = useTitulosDoPeriodo(pedido)
  // Os prazos e os extratos são só dos clientes e fornecedores do cadastro.
  const dosEventos = useTitulosDosEventos(pedido?.abertos ? null : pedido)
  // A fatura antiga, cancelada só agora, era dívida até o dia do cancelamento.
  const canceladas = useColecaoConferida(pedido?.abertos ? 'faturas' : semColecao, onde('status', '==', 'Cancelada'))
  const clientes = useColecaoConferida('clientes')
  const contratantes = useColecaoConferida('eventos_clientes')
  const { fornecedores, ...dosFornecedores } = useFornecedores()
  const { postos, contratos, categorias, empresaId, textoDaEmpresa, marca } = cadastros
  const centrosCusto = cadastros.listas.setor
  // Cancelled invoices come from a reading of their own and are joined here. The memo keeps the
  // same array between renders until one of the two sources changes.
  const faturas = useMemo(() => juntarTitulos([titulos.faturas, canceladas.data]), [titulos.faturas, canceladas.data])
  // Event contractors enter only this name lookup; the `clientes` returned below come from the
  // customer register alone.
  const nomes = useMemo(
    () =>
      nomesDosRelatorios({
        clientes: [...clientes.data, ...contratantes.data],
        fornecedores,
        postos,
        centrosCusto,
      }),
    [clientes.data, contratantes.data, fornecedores, postos, centrosCusto],
  )
  // The joined state comes from seven readings. One added above must also go into
  // `estadoDasLeituras`, or its loading and its errors would not show in the result.
  return {
    faturas,
    dosEventos,
    despesas: titulos.despesas,
    contratos,
    clientes: clientes.data,
    fornecedores,
    postos,
    centrosCusto,
    categorias,
    empresaSelecionada: empresaId,
    textoDaEmpresa,
    marca,
    nomes,
    ...estadoDasLeituras(cadastros, titulos, dosEventos, canceladas, clientes, contratantes, dosFornecedores),
  }
}

export type DadosDosRelatorios = ReturnType<typeof useDadosDosRelatorios>
