/*
 * Defines the tables of the month: the comparison per taker, the notes and the events. The first
 * two have fixed columns at module level, while the events table builds its own on each render
 * because its resend button depends on props. Labels and tones of the situations come from the
 * vocabulary module, and money arrives in cents and goes through `emReais`.
 */
import { Check } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { formatarCnpj } from '@/data/texto/documento'
import { Selo } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { doMaisVelhoAoMaisNovo, type LinhaDaConferenciaReinf } from '../conferencia'
import type { EventoR2020, EventoReinf, NotaDoR2020, ParDaReinf } from '../tipos'
import { emReais, SITUACOES_DA_CONFERENCIA_REINF, SITUACOES_DO_EVENTO_REINF } from './vocabulario'

const APOIO = 'text-xs text-slate-600'

/**
 * The key names both the column and the field of the row, so the three amounts share one layout.
 * `Par` is a constant declared further down, which works because `render` runs only after the
 * module has loaded.
 */
const colunaDoPar = (key: 'sistema' | 'enviado' | 'receita', header: string): Coluna<LinhaDaConferenciaReinf> => ({
  key,
  header,
  align: 'right',
  render: linha => <Par par={linha[key]} />,
})

/**
 * A `null` pair means that this source has nothing for the taker: the amount is formatted from
 * `undefined` and the base line is left out.
 */
const Par = ({ par }: { par: ParDaReinf | null }) => (
  <div className="whitespace-nowrap tabular-nums">
    {emReais(par?.retencaoCentavos)}
    {par && <div className={APOIO}>base {emReais(par.baseCentavos)}</div>}
  </div>
)

const DA_CONFERENCIA: Coluna<LinhaDaConferenciaReinf>[] = [
  {
    key: 'tomador',
    header: 'Tomador',
    render: ({ tomadorNome, tomadorCnpj }) => (
      <>
        {tomadorNome}
        <div className={APOIO}>{formatarCnpj(tomadorCnpj)}</div>
      </>
    ),
  },
  colunaDoPar('sistema', 'Pelas notas'),
  colunaDoPar('enviado', 'Enviado'),
  colunaDoPar('receita', 'Na Receita'),
  {
    key: 'situacao',
    header: 'Situação',
    // The situation is looked up with no fallback, so each value it can take needs an entry in
    // `SITUACOES_DA_CONFERENCIA_REINF`; a missing one would throw while rendering.
    render: ({ situacao, motivo }) => (
      <div className="max-w-sm">
        <Selo tom={SITUACOES_DA_CONFERENCIA_REINF[situacao].tom}>
          {SITUACOES_DA_CONFERENCIA_REINF[situacao].rotulo}
        </Selo>
        <p className={`${APOIO} whitespace-normal`}>{motivo}</p>
      </div>
    ),
  },
]

/**
 * Rows are identified by the taker's CNPJ, so `linhas` must bring at most one row per taker.
 */
export const TabelaDaConferencia = ({ linhas }: { linhas: LinhaDaConferenciaReinf[] }) => (
  <DataTable
    columns={DA_CONFERENCIA}
    data={linhas}
    getRowId={linha => linha.tomadorCnpj}
    emptyMessage="Nenhuma nota com INSS retido neste mês."
  />
)

/**
 * The taker's name belongs to the event and not to the note, hence the extra field in the row
 * type.
 */
const DAS_NOTAS: Coluna<NotaDoR2020 & { tomador: string }>[] = [
  { key: 'tomador', header: 'Tomador', accessor: nota => nota.tomador },
  { key: 'nota', header: 'Nota', render: ({ numero, serie }) => `${numero} (série ${serie})` },
  { key: 'emissao', header: 'Emissão', render: nota => diaBr(nota.dataEmissao) },
  { key: 'servico', header: 'Tipo de serviço', accessor: nota => nota.tpServico },
  { key: 'bruto', header: 'Bruto', align: 'right', render: nota => emReais(nota.vlrBrutoCentavos) },
  { key: 'base', header: 'Base', align: 'right', render: nota => emReais(nota.baseCentavos) },
  { key: 'retido', header: 'INSS retido', align: 'right', render: nota => emReais(nota.retencaoCentavos) },
]

/**
 * Flattens events into notes, copying the taker's name to each: an event with two notes and
 * another with one give three rows. The invoice id identifies the row, so it must not repeat
 * across events.
 */
export const TabelaDasNotas = ({ eventos }: { eventos: EventoR2020[] }) => (
  <DataTable
    columns={DAS_NOTAS}
    data={eventos.flatMap(({ notas, tomadorNome }) => notas.map(nota => ({ ...nota, tomador: tomadorNome })))}
    getRowId={nota => nota.faturaId}
  />
)

/**
 * Each part appears only when it exists, and `ocorrencias` defaults to an empty list. Only the
 * first three occurrences are shown, so an event with five displays three and gives no sign of the
 * other two.
 */
const Detalhes = ({ evento: { recibo, motivo, ocorrencias = [] } }: { evento: EventoReinf }) => (
  <div className={`${APOIO} max-w-md break-words`}>
    {recibo && (
      <p>
        <Check aria-hidden size={14} className="inline text-emerald-700" /> Recibo {recibo}
      </p>
    )}
    {motivo && <p>{motivo}</p>}
    {ocorrencias.slice(0, 3).map(({ codigo, descricao }) => (
      <p key={`${codigo} ${descricao}`} className="text-red-700">
        {codigo}: {descricao}
      </p>
    ))}
  </div>
)

function SeloDoEvento({ evento: { situacao } }: { evento: EventoReinf }) {
  // A situation the vocabulary does not know shows its raw name in a neutral tone, instead of
  // breaking the table.
  const { rotulo, tom, apagado } = SITUACOES_DO_EVENTO_REINF[situacao] ?? { rotulo: situacao, tom: 'neutro' }
  return (
    <Selo tom={tom} discreto={apagado} quebra>
      {rotulo}
    </Selo>
  )
}

interface PropsDosEventos {
  eventos: EventoReinf[]
  travado: boolean
  aoReenviar: (evento: EventoReinf) => void
}

export function TabelaDosEventos({ eventos, travado, aoReenviar }: PropsDosEventos) {
  // Built inside the component because the last column closes over `travado` and `aoReenviar`.
  const colunas: Coluna<EventoReinf>[] = [
    { key: 'tipo', header: 'Evento', render: ({ tipo, retifica }) => (retifica ? `${tipo} (retificação)` : tipo) },
    { key: 'tomador', header: 'Tomador', render: evento => evento.tomadorNome || '—' },
    {
      key: 'retido',
      header: 'INSS retido',
      align: 'right',
      // An event without totals passes `undefined` to `emReais`, which has to accept it.
      render: evento => emReais(evento.totais?.retencaoCentavos),
    },
    { key: 'situacao', header: 'Situação', render: evento => <SeloDoEvento evento={evento} /> },
    {
      key: 'detalhes',
      header: 'Detalhes',
      // Resending is offered only in the "atencao" situation. While `travado` is true the button
      // stays visible but disabled.
      render: evento => (
        <div className="flex flex-wrap items-center justify-between gap-2">
          <Detalhes evento={evento} />
          {evento.situacao === 'atencao' && (
            <Botao variante="secundario" disabled={travado} onClick={() => aoReenviar(evento)}>
              Reenviar
            </Botao>
          )}
        </div>
      ),
    },
  ]
  // The list is sorted from oldest to newest and then reversed, so the latest event comes first.
  return (
    <DataTable
      columns={colunas}
      data={doMaisVelhoAoMaisNovo(eventos).reverse()}
      getRowId={evento => evento.id}
      emptyMessage='Nenhum evento ainda: toque em "Preparar o mês".'
    />
  )
}
