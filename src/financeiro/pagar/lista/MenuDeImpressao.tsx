/*
 * Offers the printed reports of the list as it is filtered now. On a click it gathers the
 * accounts, puts the active filters into words and passes both to the chosen report layout. While
 * the list is loading or has failed, it shows an error toast instead, so no partial report is
 * printed.
 */
import { diaBr } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { papelContasAPagar } from '../../papeis/papelContasAPagar'
import { papelDespesasPorCentroDeCusto } from '../../papeis/papelDespesasPorCentroDeCusto'
import type { NomesDasDespesas } from '../useCadastrosDasDespesas'
import { useImpressaoDasDespesas } from '../useImpressaoDasDespesas'
import { descreverFiltros, type FiltrosDasDespesas } from './filtros'
import type { ListaDeDespesas } from './useListaDeDespesas'

const RELATORIOS = [
  { id: 'lista', rotulo: 'Relatório das contas', papel: papelContasAPagar },
  { id: 'centros', rotulo: 'Por centro de custo', papel: papelDespesasPorCentroDeCusto },
]

/** No papel não se veem os campos do filtro: o recorte diz todos. */
function recorteDe(filtros: FiltrosDasDespesas, nomes: NomesDasDespesas): string[] {
  const { fornecedor, busca, de, ate, competencia, pendencia, situacao } = filtros
  // Paid accounts are read for the current month when no date, competence month or pending issue
  // widens the period, so the paper has to say so.
  const comPagas = situacao === 'todas' || situacao === 'pagas'
  return [
    descreverFiltros(filtros, nomes),
    fornecedor && `Fornecedor: ${fornecedor}`,
    busca && `Busca: ${busca}`,
    de && `Vencimento a partir de ${diaBr(de)}`,
    ate && `Vencimento até ${diaBr(ate)}`,
    comPagas && !(de || ate || competencia || pendencia) ? 'Das pagas, só as deste mês' : '',
  ].filter(Boolean)
}

interface Props {
  lista: ListaDeDespesas
  filtros: FiltrosDasDespesas
  nomes: NomesDasDespesas
}

/**
 * Whether an account goes out whole is decided by amount: if 50,00 of 100,00 passed the filter,
 * the passing parts are printed; if the sum is 100,00, the undivided account is.
 */
export function MenuDeImpressao({ lista, filtros, nomes }: Props) {
  const notificar = useToast()
  const { relatorio } = useImpressaoDasDespesas()
  // Da conta dividida saem só as partes que o filtro deixou passar.
  const despesas = () =>
    lista.contas.flatMap(({ conta, partes, valorCentavos }) => (valorCentavos === conta.valorCentavos ? conta : partes))
  return (
    <MenuDeAcoes
      variante="secundario"
      rotulo="Imprimir"
      itens={RELATORIOS.map(({ papel, ...item }) => ({
        ...item,
        // The accounts and the filter text are computed on the click, not on each render.
        aoClicar: () =>
          lista.carregando || lista.erro
            ? notificar('A lista ainda não foi lida inteira.', 'error')
            : relatorio(papel, despesas(), recorteDe(filtros, nomes)),
      }))}
    />
  )
}
