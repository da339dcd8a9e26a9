/*
 * Shows the requisitions tab: counters on top, a choice between the open ones and those of a
 * period, filters, and a table whose rows open a detail drawer. Filters, view and opened
 * requisition share the state of useFiltrosDaTela, which the controls change by passing filtrar
 * just the fields they touch. The view picks one of two readings to filter and sort into rows,
 * while the counters draw on the open reading whichever view is on.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useHoje } from '@/data/calendario/useHoje'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { PERIODO_VAZIO, useRequisicoesAbertas, useRequisicoesDoPeriodo } from '../dados/leiturasDoAlmox'
import type { PropsDaAbaDoAlmox } from '../pagina/abas'
import type { EstadoDaRequisicao, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { colunasDasRequisicoes } from './colunasDasRequisicoes'
import { DetalheDaRequisicao } from './DetalheDaRequisicao'
import { NovaRequisicao } from './NovaRequisicao'
import { casaComABusca, ESTADOS_DA_REQUISICAO, estaAtrasada, ordemDasRequisicoes } from './requisicoes'

/**
 * With as const the values stay literal types, so the lookup below yields 'abertas' or 'periodo'
 * and not a plain string.
 */
const VISTAS = [
  { valor: 'abertas', rotulo: 'Abertas' },
  { valor: 'periodo', rotulo: 'Todas do período' },
] as const

/**
 * Serves both as the starting filters and as what clearing puts back. It leaves out vista and req,
 * so clearing does not change the view.
 */
const SEM_FILTRO = { busca: '', estado: '', atrasadas: false }

export function AbaRequisicoes({ cadastro }: PropsDaAbaDoAlmox) {
  const dia = useHoje()
  // Date.now is passed without being called, so React runs it once on mount and the columns get
  // the same instant on later renders.
  const [agoraMs] = useState(Date.now)
  const [{ req, vista: pedida, ...filtro }, filtrar] = useFiltrosDaTela({ ...SEM_FILTRO, vista: 'abertas', req: '' })
  // A value outside VISTAS falls back to the open view: 'outra' gives 'abertas'.
  const vista = VISTAS.find(({ valor }) => valor === pedida)?.valor ?? 'abertas'
  const [periodo, setPeriodo] = usePeriodoRapido()
  const [criando, setCriando] = useState(false)
  const abertas = useRequisicoesAbertas()
  // The open reading above stays on because the counters need it; this one gets a real period only
  // while its view is chosen.
  const doPeriodo = useRequisicoesDoPeriodo(vista === 'periodo' ? periodo : PERIODO_VAZIO)
  const { data, carregando, erro } = vista === 'periodo' ? doPeriodo : abertas

  // An empty filter lets everything through. filter returns a new array, so sorting leaves the
  // reading's own data untouched. In the period view the comparator gives 0 for every pair, and as
  // sort is stable the rows keep the order they were read in.
  const visiveis = useMemo(
    () =>
      data
        .filter(
          requisicao =>
            (!filtro.estado || requisicao.estado === filtro.estado) &&
            (!filtro.atrasadas || estaAtrasada(requisicao, dia)) &&
            casaComABusca(requisicao, filtro.busca),
        )
        .sort(vista === 'abertas' ? ordemDasRequisicoes : () => 0),
    [data, filtro.estado, filtro.atrasadas, filtro.busca, dia, vista],
  )
  // The dash stands for a count that is still loading or failed to load, so a 0 on screen means
  // the list was read and nothing matched.
  const quantas = (quais: (requisicao: RequisicaoDoAlmoxarifado) => boolean) =>
    abertas.carregando || abertas.erro ? '—' : abertas.data.filter(quais).length
  const doEstado = (estado: EstadoDaRequisicao, rotulo: string) => ({
    rotulo,
    valor: quantas(requisicao => requisicao.estado === estado),
    ativo: vista === 'abertas' && filtro.estado === estado,
    // Clicking while this state is already the filter clears it. The overdue filter is dropped
    // because the number counts by state alone, and keeping it would list fewer rows than the
    // counter promises.
    aoClicar: () => filtrar({ vista: 'abertas', atrasadas: false, estado: filtro.estado === estado ? '' : estado }),
  })
  // May be the dash instead of a number. Number('—') is NaN and NaN > 0 is false, so an unknown
  // count keeps the neutral tone.
  const atrasadas = quantas(requisicao => estaAtrasada(requisicao, dia))

  return (
    <>
      <AntesDaLista>
        <Indicadores
          itens={[
            doEstado('aguardando', 'Para aprovar'),
            doEstado('aprovada', 'Para entregar'),
            doEstado('parcial', 'Entregues em parte'),
            {
              rotulo: 'Atrasadas',
              valor: atrasadas,
              tom: Number(atrasadas) > 0 ? 'grave' : 'neutro',
              ativo: vista === 'abertas' && filtro.atrasadas,
              // Clears the state filter because this number takes in overdue requisitions of any
              // state among the open ones.
              aoClicar: () => filtrar({ vista: 'abertas', estado: '', atrasadas: !filtro.atrasadas }),
            },
          ]}
        />
      </AntesDaLista>
      <Segmentos
        rotulo="Requisições"
        valor={vista}
        opcoes={VISTAS}
        aoMudar={nova => filtrar({ ...SEM_FILTRO, vista: nova })}
      />
      <FiltrosDaLista
        periodo={vista === 'periodo' && <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
        busca={
          <CaixaDeBusca
            valor={filtro.busca}
            aoMudar={busca => filtrar({ busca })}
            placeholder="Número, pessoa, posto ou item…"
          />
        }
        filtros={[
          {
            rotulo: 'Estado',
            valor: filtro.estado,
            opcoes: ESTADOS_DA_REQUISICAO,
            ordenar: false,
            aoMudar: estado => filtrar({ estado }),
          },
        ]}
        extraAtivo={filtro.atrasadas}
        aoLimpar={() => filtrar(SEM_FILTRO)}
        mostrando={visiveis.length}
        total={data.length}
        nomeDoItem={['requisição', 'requisições']}
        acoes={
          <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setCriando(true)}>
            Nova requisição
          </Botao>
        }
      />
      {erro ? (
        <ErroComTentar mensagem={`Não consegui ler as requisições: ${motivoDoErro(erro)}.`} />
      ) : carregando && !data.length ? (
        <Esqueleto linhas={6} altura="h-12" />
      ) : (
        <DataTable
          noEndereco
          columns={colunasDasRequisicoes({ itensPorId: cadastro.itensPorId, hoje: dia, agoraMs })}
          data={visiveis}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => filtrar({ req: id })}
          emptyMessage={
            data.length
              ? 'Nenhuma requisição com estes filtros.'
              : vista === 'abertas'
                ? 'Nenhuma requisição aberta. Use "Nova requisição" para pedir material.'
                : 'Nenhuma requisição neste período.'
          }
        />
      )}
      {req && <DetalheDaRequisicao key={req} id={req} cadastro={cadastro} aoFechar={() => filtrar({ req: '' })} />}
      {criando && (
        <NovaRequisicao
          cadastro={cadastro}
          aoFechar={() => setCriando(false)}
          aoCriar={id => {
            // Closes the form and puts the new id in req, which opens the detail of what was just
            // created.
            setCriando(false)
            filtrar({ req: id })
          }}
        />
      )}
    </>
  )
}
