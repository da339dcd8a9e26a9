/*
 * Draws the devices as a table that can also appear as cards, one row per device, with its posts,
 * state, last activity and look. The rows come already searched from the parent; this component
 * joins them by id with health records, places, saved looks and the staffing records that reserve
 * a clock. Clicking a row and clicking its pencil lead to the same `aoEditar`. The `in-[td]` and
 * `in-[li]` classes adapt the same cells to the table or the card.
 */
import { Pencil } from 'lucide-react'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { aparenciaDoAparelho } from '../../aparencia/aparencia'
import { useAparenciasGuardadas } from '../../aparencia/useAparencia'
import { postosDoRelogio } from '../../bater/postosDoRelogio'
import type { DispositivoPareado } from '../../tipos'
import { ehRelogioDePonto, estaAtivo } from '../dispositivo'
import { SeloDaSaude } from '../saude/SeloDaSaude'
import type { SaudeDoRelogio } from '../saude/saude'
import { haQuantoTempo } from '../tempo'
import type { Lugares } from '../useLugares'

const Ficha = ({ children, className = '' }: { children: string; className?: string }) => (
  <span className={`rounded bg-slate-100 px-1.5 py-0.5 text-xs ${className}`}>{children}</span>
)

/**
 * Shortens the posts differently in each layout, by hiding pieces with CSS. With 5 posts the table
 * shows 2 and "+3", and the card shows 3 and "+2"; with exactly 3 the table shows 2 and "+1", and
 * the card all three without a counter. Changing the slice or a hiding class means changing both
 * counters too.
 */
function PostosDoRelogio({
  relogio,
  lugares,
  pessoal,
}: {
  relogio: DispositivoPareado
  lugares: Lugares
  pessoal: boolean
}) {
  // A device that is not a clock gets a dash; going on would label it as serving all the client's
  // posts, which is what an empty list means for a clock.
  if (!ehRelogioDePonto(relogio)) return '—'
  const nomes = postosDoRelogio(relogio).map(id => {
    const posto = lugares.postos.get(id)
    // The client is added just when it is known to differ from the clock's. A post that cannot be
    // looked up gets a generic name and stays in the list, so the counters still match the record.
    if (!posto?.clienteId || posto.clienteId === relogio.clienteId) return { id, nome: posto?.nome ?? 'posto' }
    return { id, nome: `${posto.nome} · ${lugares.clientes.get(posto.clienteId)?.nome ?? 'outro cliente'}` }
  })
  // No cartão, que é um item de lista, cabe um posto a mais que na tabela.
  return (
    <span className="inline-flex flex-wrap items-center gap-1 whitespace-normal in-[td]:min-w-44 in-[li]:justify-end">
      {!nomes.length && 'Todos os postos do cliente'}
      {nomes.slice(0, 3).map(({ id, nome }, i) => (
        <Ficha key={id} className={i === 2 ? 'in-[td]:hidden' : ''}>
          {nome}
        </Ficha>
      ))}
      {nomes.length > 2 && <Ficha className="not-in-[td]:hidden">{`+${nomes.length - 2}`}</Ficha>}
      {nomes.length > 3 && <Ficha className="in-[td]:hidden">{`+${nomes.length - 3}`}</Ficha>}
      {relogio.aceitaEmpresaToda === true && (
        <Selo tom="info" semPonto title="Qualquer colaborador da empresa pode bater aqui, como cobertura a confirmar">
          cobertura
        </Selo>
      )}
      {pessoal && (
        <Selo semPonto title="Reservado a colaboradores específicos na escala">
          pessoal
        </Selo>
      )}
    </span>
  )
}

interface Props {
  /**
   * Empty here means that the search found nothing: the page handles having no devices at all
   * before it gets this far. The table's empty message relies on that.
   */
  relogios: readonly DispositivoPareado[]
  saudes: ReadonlyMap<string, SaudeDoRelogio>
  lugares: Lugares
  agora: number
  aoEditar: (id: string) => void
  aoLimpar: () => void
}

export function ListaDeRelogios({ relogios, saudes, lugares, agora, aoEditar, aoLimpar }: Props) {
  const aparencias = useAparenciasGuardadas().data
  const lotacoes = useCollection('escalas').data
  // Collects the clocks named in staffing records in force into one set, so each row needs a
  // single lookup instead of a walk through the records. A record without `dispositivosPermitidos`
  // contributes nothing.
  const reservados = useMemo(
    () => new Set(lotacoes.filter(lotacaoEmVigor).flatMap(l => l.dispositivosPermitidos ?? [])),
    [lotacoes],
  )
  // Builds the two time columns, which differ just in field and heading, so they sort and render
  // by the same rule.
  const quando = (campo: 'ultimaBatidaMs' | 'ultimoSinalMs', header: string): Coluna<DispositivoPareado> => ({
    key: campo,
    header,
    sortable: true,
    // Sorting uses the raw number and not the displayed phrase; sorted as text, elapsed times
    // would not follow time order.
    accessor: ({ id }) => saudes.get(id)?.[campo],
    // The dash means that the device has no health record. When there is one, the field goes to
    // `haQuantoTempo` even if it has no value, so that function settles the wording.
    render: ({ id }) => (saudes.has(id) ? haQuantoTempo(saudes.get(id)![campo], agora) : '—'),
  })

  const colunas: Coluna<DispositivoPareado>[] = [
    {
      key: 'nome',
      header: 'Relógio',
      sortable: true,
      cede: { peso: 1, minimoPx: 180 },
      // The cell also shows the ID, but the column sorts by name alone.
      accessor: ({ nome }) => nome,
      render: ({ nome, deviceId }) => (
        <>
          <span className="block font-medium in-[td]:truncate">{nome}</span>
          <span className="font-mono text-xs font-normal text-slate-600">
            <span className="in-[td]:hidden">ID </span>
            {deviceId || '—'}
          </span>
        </>
      ),
    },
    {
      key: 'cliente',
      header: 'Cliente',
      sortable: true,
      cede: { peso: 3, minimoPx: 130 },
      // Returns the shown name and not the id, so the column sorts by what the reader sees.
      // Devices without a client that can be found share the dash.
      accessor: ({ clienteId }) => lugares.clientes.get(clienteId ?? '')?.nome ?? '—',
    },
    {
      key: 'postos',
      header: 'Postos',
      // With no `accessor` and no `sortable`, this column is for display: the cell is a group of
      // labels with no single value to order by.
      render: relogio => <PostosDoRelogio relogio={relogio} lugares={lugares} pessoal={reservados.has(relogio.id)} />,
    },
    {
      key: 'situacao',
      header: 'Situação',
      // An active kiosk shows a dash, but an inactive one still gets the badge. Testing
      // `ehRelogioDePonto` alone would leave a deactivated kiosk without a word in this column.
      render: relogio =>
        ehRelogioDePonto(relogio) || !estaAtivo(relogio) ? (
          <SeloDaSaude relogio={relogio} saude={saudes.get(relogio.id)} agora={agora} />
        ) : (
          '—'
        ),
    },
    quando('ultimaBatidaMs', 'Última batida'),
    quando('ultimoSinalMs', 'Último sinal'),
    {
      key: 'aparencia',
      header: 'Aparência',
      ocultarNoCartao: true,
      cede: { peso: 1, minimoPx: 110 },
      // The look is resolved by `aparenciaDoAparelho` from the saved ones and the clock's id for
      // it. Kiosks skip that and show a dash, since their editor offers no look to choose.
      accessor: relogio =>
        ehRelogioDePonto(relogio) ? aparenciaDoAparelho(aparencias, relogio.aparenciaId).nome : '—',
    },
    {
      key: 'editar',
      header: <span className="sr-only">Editar</span>,
      // The name goes into the title, so the buttons of different rows can be told apart when read
      // out of context.
      render: ({ id, nome }) => (
        <BotaoIcone title={`Editar ${nome}`} onClick={() => aoEditar(id)}>
          <Pencil aria-hidden size={16} />
        </BotaoIcone>
      ),
    },
  ]
  return (
    <DataTable
      noEndereco
      columns={colunas}
      data={relogios}
      getRowId={({ id }) => id}
      aoAbrir={({ id }) => aoEditar(id)}
      classeDaLinha={relogio => !estaAtivo(relogio) && 'bg-slate-50! text-slate-500'}
      aoLimpar={aoLimpar}
      emptyMessage="Nenhum relógio com esse nome, ID ou cliente."
    />
  )
}
