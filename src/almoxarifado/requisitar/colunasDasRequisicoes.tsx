/*
 * Builds the columns of the requisition list for two layouts at once. On wide screens each column
 * shows its own piece; on narrow ones the first column carries a whole summary and the rest are
 * marked to stay out of the card. The day and the instant come from the caller, so every row is
 * judged late or timed against the same moment. The small components here are shared by both
 * layouts, which keeps badges and item summaries alike.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { dataDoAlmox, dataHoraDoAlmox } from '../itens/textosDoItem'
import { formatarQuantidade, quantosPorExtenso } from '../saldos/quantidades'
import { requisicaoAberta } from '../saldos/requisicao'
import { apoioDoDestino } from '../saldos/textosDoDocumento'
import { rotuloDoMotivo } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { ESTADOS_DA_REQUISICAO, estaAtrasada, tempoDesde } from './requisicoes'

/**
 * Limits the thumbnails only: with five lines, three photos appear but the count still says five
 * and the tooltip names them all.
 */
const FOTOS_A_VISTA = 3

interface ParaAsColunas {
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  hoje: Dia
  agoraMs: number
}
type PropsDaRequisicao = { requisicao: RequisicaoDoAlmoxarifado }

function ResumoDasLinhas({
  requisicao: { linhas },
  itensPorId,
}: PropsDaRequisicao & Pick<ParaAsColunas, 'itensPorId'>) {
  // Adds the quantities of all the lines, including those past the visible photos: lines of 2, 3
  // and 4 read as three items and 9 un.
  const unidades = linhas.reduce((soma, { quantidade }) => soma + quantidade, 0)
  return (
    <span className="flex items-center gap-1" title={linhas.map(({ nome }) => nome).join(', ')}>
      {linhas.slice(0, FOTOS_A_VISTA).map(({ itemId, foto }, lugar) => {
        // The item may be missing from the map. The photo kept on the line comes first, and the
        // catalogue's photos serve only when it has none.
        const item = itensPorId.get(itemId)
        return (
          <MiniaturaDoItem
            key={lugar}
            tamanho={24}
            item={{ categoria: item?.categoria, fotos: foto ? [foto] : item?.fotos }}
          />
        )
      })}
      <span className="ml-1 text-sm font-normal whitespace-nowrap text-slate-700">
        {quantosPorExtenso(linhas.length, 'item', 'itens')} · {formatarQuantidade(unidades)} un.
      </span>
    </span>
  )
}

const SeloDoEstado = ({ requisicao: { estado } }: PropsDaRequisicao) => (
  <Selo tom={ESTADOS_DA_REQUISICAO[estado].tom}>{ESTADOS_DA_REQUISICAO[estado].rotulo}</Selo>
)
/**
 * Gives false for any other priority, which React renders as nothing.
 */
const SeloDeUrgente = ({ requisicao }: PropsDaRequisicao) =>
  requisicao.prioridade === 'urgente' && <Selo tom="grave">Urgente</Selo>

/** Uma requisição inteira, numa tela estreita. */
function NoCelular({ requisicao, itensPorId, hoje, agoraMs }: PropsDaRequisicao & ParaAsColunas) {
  const { numero, destino, motivo, quando, precisaEm } = requisicao
  const aberta = requisicaoAberta(requisicao)
  // One slot, filled by the first that applies: the needed day, in red when late; else how long
  // ago it was asked, if still open; else the day it was asked. The last takes the first ten
  // characters of quando, the day without the time.
  const prazo = precisaEm ? (
    <span className={estaAtrasada(requisicao, hoje) ? 'text-red-700' : undefined}>precisa em {diaEMes(precisaEm)}</span>
  ) : (
    (aberta && `aberta há ${tempoDesde(quando, agoraMs)}`) || dataDoAlmox(quando.slice(0, 10))
  )
  return (
    <span className="flex flex-col gap-1.5 sm:hidden">
      <span className="flex flex-wrap items-center gap-1.5">
        {numero}
        <SeloDeUrgente requisicao={requisicao} />
        <SeloDoEstado requisicao={requisicao} />
        <span className="ml-auto text-xs font-normal text-slate-600 tabular-nums">{prazo}</span>
      </span>
      <span className="truncate font-normal text-slate-700">
        {[destino.nome, rotuloDoMotivo('saida', motivo)].filter(Boolean).join(' · ')}
      </span>
      <ResumoDasLinhas requisicao={requisicao} itensPorId={itensPorId} />
    </span>
  )
}

export function colunasDasRequisicoes(para: ParaAsColunas): Coluna<RequisicaoDoAlmoxarifado>[] {
  const { itensPorId, hoje, agoraMs } = para
  // Spread into every column but the first, whose cell already holds the same facts for the card.
  // A new column without it would repeat itself on narrow screens.
  const soNaTabela = { ocultarNoCartao: true }
  return [
    {
      key: 'numero',
      header: 'Requisição',
      // Both versions are always rendered and CSS shows one of them: the number hides below the sm
      // breakpoint and NoCelular hides from it upwards. The two classes have to change together,
      // or a width would show both or neither.
      render: requisicao => (
        <>
          <span className="inline-flex items-center gap-1.5 max-sm:hidden">
            {requisicao.numero}
            <SeloDeUrgente requisicao={requisicao} />
          </span>
          <NoCelular requisicao={requisicao} {...para} />
        </>
      ),
    },
    { ...soNaTabela, key: 'estado', header: 'Estado', render: requisicao => <SeloDoEstado requisicao={requisicao} /> },
    {
      ...soNaTabela,
      key: 'destino',
      header: 'Para quem',
      sortable: true,
      // The cell is markup, so sorting needs the plain name given here.
      accessor: ({ destino }) => destino.nome,
      cede: { peso: 2, minimoPx: 150 },
      render: ({ destino }) => (
        <span className="flex min-w-0 items-center gap-2">
          <Avatar nome={destino.nome} tamanho={28} />
          <span className="min-w-0">
            <ComApoio apoio={[apoioDoDestino(destino)]}>{destino.nome || '—'}</ComApoio>
          </span>
        </span>
      ),
    },
    {
      ...soNaTabela,
      key: 'motivo',
      header: 'Motivo',
      cede: { peso: 3, minimoPx: 80 },
      // The stored motive is a code, looked up among the labels for stock leaving; one without a
      // label shows a dash.
      render: ({ motivo }) => rotuloDoMotivo('saida', motivo) || '—',
    },
    {
      ...soNaTabela,
      key: 'itens',
      header: 'Itens',
      render: requisicao => <ResumoDasLinhas requisicao={requisicao} itensPorId={itensPorId} />,
    },
    {
      ...soNaTabela,
      key: 'precisa',
      header: 'Precisa em',
      sortable: true,
      // Gives the stored day rather than the formatted text of the cell, whose order need not
      // follow the calendar.
      accessor: ({ precisaEm }) => precisaEm,
      render: requisicao => (
        <span className={estaAtrasada(requisicao, hoje) ? 'font-medium text-red-700' : undefined}>
          {dataDoAlmox(requisicao.precisaEm)}
        </span>
      ),
    },
    {
      ...soNaTabela,
      key: 'solicitante',
      header: 'Pedida por',
      cede: { peso: 3, minimoPx: 80 },
      // The requester may be absent, or have no name; both show a dash.
      render: ({ solicitante }) => solicitante?.nome || '—',
    },
    {
      ...soNaTabela,
      key: 'aberta',
      header: 'Aberta há',
      sortable: true,
      // Sorts by the moment of the request, not by the text shown. Closed requisitions all read
      // 'fechada' but still sort among the others by when they were asked.
      accessor: ({ quando }) => quando,
      render: requisicao => (
        <span title={`Pedida em ${dataHoraDoAlmox(requisicao.quando)}`}>
          {requisicaoAberta(requisicao) ? tempoDesde(requisicao.quando, agoraMs) : 'fechada'}
        </span>
      ),
    },
  ]
}
