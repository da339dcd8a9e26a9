/*
 * The order list of the benefits centre, with counters, filters, search and a month-by-month view.
 * Orders are narrowed in two passes: company, benefit, operator and type come first and feed the
 * counters and the monthly view; month, state, highlight and period are then applied for the
 * table, followed by the search and the sort. The choices live in one object from
 * `useFiltrosDaTela`, and the rest is derived from it on each render. The day comes from
 * `useHoje`, because deadlines and waiting times depend on it.
 */
import { type ReactNode, useDeferredValue } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Tom } from '@/data/ui/avisos/Selo'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { type OpcaoDeFiltro, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { BENEFICIOS, ESTADOS_PRINCIPAIS, estadoNaTela, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { DIAS_PARADO_NA_APROVACAO, pedidosParados } from '../../pedidos/prazos'
import { operadorasDasPropostas } from '../../pedidos/recorteDoPedido'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import { buscarPedidos, DESTAQUES, filtrarPedidos, ordenarPedidos, pelaCompetenciaEEmpresa } from './filtros'
import { MesAMes } from './MesAMes'
import { TabelaDosPedidos } from './TabelaDosPedidos'

/**
 * The empty key is the default tab, so a screen with no choices opens on the orders.
 */
const ABAS = { '': 'Pedidos', meses: 'Mês a mês' }

/**
 * The ids must be keys of `DESTAQUES`, which supplies the test for each counter. The tone is
 * optional and is used just when the count is above zero.
 */
const CONTADORES: [keyof typeof DESTAQUES, string, Tom?][] = [
  ['andamento', 'Em andamento'],
  ['fila', 'Aguardando aprovação', 'atencao'],
  ['prazo', 'Prazo perto ou vencido', 'grave'],
  ['travada', 'Conta a pagar travada', 'grave'],
  ['ajustados', 'Com ajuste à mão'],
]

/**
 * A value of `destaque` that is not among the counters: it stands for the orders named in the
 * waiting notice, and is matched by id instead of by a test from `DESTAQUES`.
 */
const PARADOS = 'parados'
const DOS_BENEFICIOS = BENEFICIOS.map(id => ({ id, nome: ROTULOS_DOS_BENEFICIOS[id] }))
/**
 * The queue is offered as a state beside the real ones, and `cancelado` is added by hand because
 * the main states do not bring it.
 */
const ESTADOS = [
  { id: 'fila', nome: 'Aguardando aprovação' },
  ...[...ESTADOS_PRINCIPAIS, 'cancelado' as const].map(estado => ({
    id: estado,
    nome: estadoNaTela({ estado }).rotulo,
  })),
]
const TIPOS = [
  { id: 'mensal', nome: 'Do mês' },
  { id: 'avulso', nome: 'Avulso' },
]
const PERIODOS = [30, 90, 365].map(dias => ({ id: String(dias), nome: `Nos últimos ${dias} dias` }))

/**
 * Doubles as the list of valid fields and as the cleared state; '' means that a filter is off. A
 * new filter has to be added here before `ler` and `mudar` accept its name.
 */
const SEM_FILTROS = {
  aba: '',
  busca: '',
  mes: '',
  empresa: '',
  beneficio: '',
  operadora: '',
  tipo: '',
  estado: '',
  dias: '',
  destaque: '',
}
type Campo = keyof typeof SEM_FILTROS

interface Props {
  pedidos: readonly CabecalhoDoPedido[]
  pessoas: readonly { id: string; nome: string }[]
  podeMontar: boolean
  /** O que a central tem a dizer além dos pedidos parados. */
  avisos: ReactNode
}

export function ListaDosPedidos({ pedidos, pessoas, podeMontar, avisos }: Props) {
  const [escolhas, escolher] = useFiltrosDaTela(SEM_FILTROS)
  const { busca } = escolhas
  // The box shows the typed text at once while the list follows with the deferred value, so typing
  // stays responsive with many orders.
  const procurado = useDeferredValue(busca)
  const dia = useHoje()
  const ler = (nome: Campo) => escolhas[nome]
  const mudar = (nome: Campo, valor: string) => escolher({ [nome]: valor })
  // Choosing the active highlight again turns it off. The counters and the notice's button share
  // this field, so selecting one replaces the other.
  const alternar = (destaque: string) => mudar('destaque', ler('destaque') === destaque ? '' : destaque)
  // Ties a field to the props that the filter bar expects. `ordenar: false` keeps the options in
  // the order given, which matters for states and for months.
  const filtro = (nome: Campo, rotulo: string, opcoes: OpcaoDeFiltro[], todos?: string) => ({
    rotulo,
    opcoes,
    todos,
    ordenar: false,
    valor: ler(nome),
    aoMudar: (valor: string) => mudar(nome, valor),
  })

  const porMes = ler('aba') === 'meses'
  // Looks at the full list, before any filter, so the notice does not disappear because of a
  // company or benefit chosen below.
  const { parados } = pedidosParados(pedidos, dia)
  // Accepts just the periods on offer: 90 gives '90', while an unknown value such as 45 gives
  // undefined and means no period.
  const dias = PERIODOS.find(({ id }) => id === ler('dias'))?.id
  // First pass. Its result feeds the counters, so their numbers stay put when a month, state or
  // highlight is chosen, and also the monthly view, which offers just these filters.
  const doRecorte = filtrarPedidos(
    pedidos,
    { empresaId: ler('empresa'), beneficio: ler('beneficio'), operadora: ler('operadora'), tipo: ler('tipo') },
    dia,
  )
  // Second pass, over the first. When the highlight is `PARADOS`, the lookup in `CONTADORES` finds
  // nothing and leaves `destaque` undefined, and the set of ids does the narrowing. With any other
  // highlight the set is null and does not restrict anything.
  const filtrados = filtrarPedidos(
    doRecorte,
    {
      competencia: ler('mes'),
      estado: ler('estado'),
      destaque: CONTADORES.find(([id]) => id === ler('destaque'))?.[0],
      periodo: dias ? periodoDosUltimosDias(Number(dias)) : null,
      marcados: ler('destaque') === PARADOS ? new Set(parados.map(({ id }) => id)) : null,
    },
    dia,
  )
  const aVista = ordenarPedidos(buscarPedidos(filtrados, procurado, pessoas), pelaCompetenciaEEmpresa)
  // Taken from the unfiltered orders, so choosing a company does not remove months from the menu.
  // Year-month text sorts by date, and the reversal puts the newest first.
  const meses = [...new Set(pedidos.map(({ competencia }) => competencia))].sort().reverse()
  // These four match the fields of the first pass, so both views can offer them without showing a
  // filter that has no effect.
  const comuns = [
    filtro(
      'empresa',
      'Empresa',
      opcoesDistintas(
        pedidos,
        um => um.empresaId,
        (_, um) => um.empresaNome,
      ),
      'Todas',
    ),
    filtro('beneficio', 'Benefício', DOS_BENEFICIOS),
    filtro('operadora', 'Operadora', operadorasDasPropostas(pedidos), 'Todas'),
    filtro('tipo', 'Tipo', TIPOS),
  ]
  // Clears the search and the highlight along with the filters, but keeps the tab so that the user
  // is not thrown out of the monthly view.
  const limpar = () => escolher({ ...SEM_FILTROS, aba: escolhas.aba })

  // Tests the orders received and not the filtered ones: having none at all gets this message,
  // while a filter that matches nothing still keeps the filter bar on screen. The hint about
  // building the first order appears just for those who may do so.
  if (!pedidos.length)
    return (
      <>
        <AntesDaLista avisos={avisos} />
        <Painel>
          <MensagemVazia message={`Nenhum pedido ainda.${podeMontar ? ' Monte o primeiro em "Novo pedido".' : ''}`} />
        </Painel>
      </>
    )
  const abas = (
    <Segmentos rotulo="Visão" valor={porMes ? 'meses' : ''} opcoes={ABAS} aoMudar={aba => mudar('aba', aba)} />
  )
  // The monthly view gets the first pass alone. A month or highlight still set from the other tab
  // has no effect here and applies again on return.
  if (porMes)
    return (
      <>
        {abas}
        <AntesDaLista avisos={avisos} />
        <FiltrosDaLista filtros={comuns} aoLimpar={limpar} />
        <MesAMes pedidos={doRecorte} />
      </>
    )
  // `mostrando` is compared with the total received, not with the first pass. The active highlight
  // is passed as `extraAtivo` because it is not one of the filters in the bar, which would
  // otherwise not know about it.
  return (
    <>
      {abas}
      <AntesDaLista
        avisos={
          <>
            {parados.length > 0 && (
              <Aviso
                acoes={
                  <Botao variante="secundario" onClick={() => alternar(PARADOS)}>
                    {ler('destaque') === PARADOS ? 'Ver todos' : 'Ver só estes'}
                  </Botao>
                }
              >
                {parados.length} pedido(s) à espera de aprovação há {DIAS_PARADO_NA_APROVACAO} dias ou mais.
              </Aviso>
            )}
            {avisos}
          </>
        }
      >
        <Indicadores
          itens={CONTADORES.map(([id, rotulo, tom]) => {
            // Counts within the first pass, before month, state and search, so the number can be
            // larger than the rows shown.
            const valor = doRecorte.filter(pedido => DESTAQUES[id](pedido, dia)).length
            return {
              id,
              rotulo,
              valor,
              tom: valor ? tom : undefined,
              ativo: ler('destaque') === id,
              aoClicar: () => alternar(id),
            }
          })}
        />
      </AntesDaLista>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            aoMudar={texto => mudar('busca', texto)}
            placeholder="Buscar pessoa, empresa ou nº…"
          />
        }
        filtros={[
          filtro(
            'mes',
            'Mês',
            meses.map(id => ({ id, nome: mesBr(id) })),
          ),
          ...comuns,
          filtro('estado', 'Estado', ESTADOS),
          filtro('dias', 'Período (dos fechados)', PERIODOS, 'Em qualquer data'),
        ]}
        mostrando={aVista.length}
        total={pedidos.length}
        nomeDoItem={['pedido', 'pedidos']}
        extraAtivo={!!ler('destaque')}
        aoLimpar={limpar}
      />
      <TabelaDosPedidos pedidos={aVista} />
    </>
  )
}
