/*
 * Lists the leads in a sortable table, with a card version of each row that reuses the board's
 * summary. The columns are built for a given day because the next action, the idle time and the
 * sort keys depend on it. Sorting uses raw keys kept apart from the text on screen, and opening a
 * row passes the lead's id to the caller.
 */
import type { EtapaDoFunil, Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { diasParado, estaAberto } from '../etapas'
import { CHAVES_DA_ORDEM, diaDeAbertura, type OrdemDosLeads } from '../filtros'
import { AcaoMarcada, LeadEmResumo } from './Quadro'

/**
 * Stages left out of this map fall back to the `info` tone in the badge below.
 */
const TOM_DA_ETAPA: Partial<Record<EtapaDoFunil, Tom>> = { Ganhou: 'ok', Perdeu: 'grave' }

const SeloDaEtapa = ({ etapa }: Pick<Oportunidade, 'etapa'>) => <Selo tom={TOM_DA_ETAPA[etapa] ?? 'info'}>{etapa}</Selo>

function colunas(hoje: Dia): Coluna<Oportunidade>[] {
  // Gives a column its key and its sort value together. The same key looks up the function in
  // `CHAVES_DA_ORDEM`, so a new column made this way needs an entry there.
  const ordena = (key: OrdemDosLeads) => ({
    key,
    sortable: true,
    accessor: (lead: Oportunidade) => CHAVES_DA_ORDEM[key](lead, hoje),
  })
  return [
    {
      ...ordena('nome'),
      header: 'Empresa',
      cede: { peso: 2, minimoPx: 200 },
      // Empty parts drop out along with their separators: segment "Escola" with city "Niterói" and
      // no state reads "Escola · Niterói", with no slash left over.
      render: ({ nome, cidade, uf, segmento }) => (
        <ComApoio apoio={[[segmento, [cidade, uf].filter(Boolean).join('/')].filter(Boolean).join(' · ')]}>
          {nome}
        </ComApoio>
      ),
    },
    {
      ...ordena('etapa'),
      header: 'Etapa',
      render: SeloDaEtapa,
    },
    {
      ...ordena('valor'),
      header: 'Valor/mês',
      align: 'right',
      // A value of zero shows the same dash as a missing one.
      render: ({ valorEstimadoCentavos }) => (valorEstimadoCentavos ? formatarCentavos(valorEstimadoCentavos) : '—'),
    },
    {
      ...ordena('proximaAcao'),
      header: 'Próxima ação',
      cede: { peso: 2, minimoPx: 160 },
      // A closed lead has no next step to show, so the cell gives the reason for the loss, or a
      // dash when there is none, as for a won lead.
      render: lead =>
        estaAberto(lead) ? <AcaoMarcada acao={lead.proximaAcao} hoje={hoje} /> : (lead.motivoPerda ?? '—'),
    },
    {
      ...ordena('parado'),
      header: 'Na etapa há',
      align: 'right',
      render: lead => pluralizar(diasParado(lead, hoje), 'dia', 'dias'),
    },
    {
      ...ordena('criado'),
      header: 'Aberto em',
      align: 'right',
      render: lead => diaBr(diaDeAbertura(lead)) || '—',
    },
    {
      key: 'responsavel',
      header: 'Responsável',
      sortable: true,
      // This column sorts by the field itself and does not go through `ordena`.
      accessor: ({ responsavel }) => responsavel,
      cede: { peso: 1, minimoPx: 110 },
      render: ({ responsavel }) => responsavel || '—',
    },
  ]
}

interface Props {
  leads: readonly Oportunidade[]
  hoje: Dia
  aoAbrir: (id: string) => void
  /** Nenhum filtro os escondeu. */
  semLeads: boolean
}

/**
 * `semLeads` only picks the message for an empty table, to tell "there are none" from "the filters
 * hid them".
 */
export const ListaDeLeads = ({ leads, hoje, aoAbrir, semLeads }: Props) => (
  <DataTable
    noEndereco
    columns={colunas(hoje)}
    data={leads}
    getRowId={({ id }) => id}
    aoAbrir={({ id }) => aoAbrir(id)}
    cartao={lead => (
      <div className="flex flex-col items-start gap-1.5 *:first:w-full">
        <LeadEmResumo lead={lead} hoje={hoje} />
        <SeloDaEtapa etapa={lead.etapa} />
      </div>
    )}
    emptyMessage={semLeads ? 'Nenhum lead em aberto.' : 'Nenhum lead com essa busca e esses filtros.'}
  />
)
