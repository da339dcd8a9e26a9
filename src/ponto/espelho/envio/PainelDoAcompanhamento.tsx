/*
 * Shows, in a window, how the signing of one month's timesheets is going. The rows and totals
 * arrive ready-made in the acompanhamento prop, and this component only chooses which table to
 * draw: one row per envelope, or sums per post or per client. Its own state is the chosen view and
 * the progress of a run of reminders. The footer exports the rows as CSV and reminds those still
 * pending, with progress flowing back through setLembretes and the closing text going to a toast.
 */
import { useState } from 'react'
import { linkDoEnvelope } from '@/assinaturas/envelope/situacao'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { corDoTexto } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Janela } from '@/data/ui/janelas/Janela'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { ComApoio } from '../../conferir/celulas'
import {
  type AcompanhamentoDosEspelhos,
  ESTADOS_DA_EMPRESA,
  ESTADOS_DO_COLABORADOR,
  type LinhaDoAcompanhamento,
  linhasCsvDoAcompanhamento,
} from './acompanhamento'
import { type AndamentoDosLembretes, lembrarPendentes } from './lembrarPendentes'

/**
 * The keys double as property names of AcompanhamentoDosEspelhos, since the second table reads
 * acompanhamento[vista]. A new view needs a property of the same name there, with rows shaped like
 * Lugar.
 */
const VISTAS = { linhas: 'Por pessoa', porPosto: 'Por posto', porCliente: 'Por cliente' }

/**
 * One list feeds both the indicators at the top and the columns of the per-place table, so the two
 * keep the same order and wording. The as const keeps each key a literal type, which lets
 * totais[total] and lugar[key] be checked against the real totals.
 */
const TOTAIS = [
  ['enviados', 'Enviados'],
  ['empresaAssinou', 'Empresa assinou'],
  ['concordou', 'Concordaram'],
  ['ressalvas', 'Com ressalvas'],
  ['naoConcordou', 'Discordaram'],
  ['recusou', 'Recusaram'],
  ['pendente', 'Pendentes'],
  ['encerradosSemResposta', 'Sem resposta'],
] as const

/**
 * Whatever falls in the pending group is drawn in the neutral colour, even 'pendente', whose own
 * tone is 'info'. An expired envelope keeps the state 'pendente', so the missed deadline is told
 * by the suffix alone.
 */
function Resposta({ colaborador, situacao, motivo }: LinhaDoAcompanhamento) {
  const { rotulo, tom, grupo } = ESTADOS_DO_COLABORADOR[colaborador]
  return (
    <>
      <span className={corDoTexto[grupo === 'pendente' ? 'neutro' : tom]}>
        {rotulo}
        {colaborador === 'pendente' && situacao === 'expirado' && ' (prazo vencido)'}
      </span>
      {motivo && <span className="block max-w-72 text-xs whitespace-normal text-slate-600">"{motivo}"</span>}
    </>
  )
}

const DAS_PESSOAS: readonly Coluna<LinhaDoAcompanhamento>[] = [
  {
    key: 'nome',
    header: 'Colaborador',
    cede: { peso: 1, minimoPx: 160 },
    render: ({ envelopeId, nome }) => <LinkDeRota to={linkDoEnvelope(envelopeId)}>{nome}</LinkDeRota>,
  },
  {
    key: 'posto',
    header: 'Posto',
    cede: { peso: 2, minimoPx: 120 },
    render: ({ postoNome, clienteNome }) => <ComApoio apoio={clienteNome}>{postoNome}</ComApoio>,
  },
  {
    key: 'empresa',
    header: 'Empresa',
    render: ({ empresa }) => (
      <span className={corDoTexto[ESTADOS_DA_EMPRESA[empresa].tom]}>{ESTADOS_DA_EMPRESA[empresa].rotulo}</span>
    ),
  },
  { key: 'resposta', header: 'Resposta', render: linha => <Resposta {...linha} /> },
]

/**
 * Taken from the computed result, so a total added in totaisDe becomes available here without a
 * second declaration.
 */
type Lugar = AcompanhamentoDosEspelhos['porPosto'][number]

const DOS_LUGARES: readonly Coluna<Lugar>[] = [
  { key: 'nome', header: 'Onde', cede: { peso: 1, minimoPx: 140 }, accessor: ({ nome }) => nome },
  ...TOTAIS.map(([key, header]): Coluna<Lugar> => ({ key, header, align: 'right', accessor: lugar => lugar[key] })),
]

interface Props {
  competencia: Mes
  acompanhamento: AcompanhamentoDosEspelhos
  aoFechar: () => void
}

export function PainelDoAcompanhamento({ competencia, acompanhamento, aoFechar }: Props) {
  const notificar = useToast()
  const [vista, setVista] = useState<keyof typeof VISTAS>('linhas')
  const [lembretes, setLembretes] = useState<AndamentoDosLembretes | null>(null)
  const { linhas, totais } = acompanhamento
  // Uses the flag worked out in linhaDoEnvelope, so the number on the button counts envelopes that
  // can be reminded, which may be fewer than the 'Pendentes' total.
  const lembraveis = linhas.filter(({ lembravel }) => lembravel)
  // True from the first progress notice, for instance 0 of 3, until feitos reaches 3. It disables
  // the button, so a second run can't start over the first. The finished state stays in lembretes,
  // which keeps the failures on screen.
  const lembrando = !!lembretes && lembretes.feitos < lembretes.total
  // lembrarPendentes catches the failure of each envelope and resolves to a text and toast kind
  // pair, spread here as the arguments of notificar.
  const lembrar = async () => notificar(...(await lembrarPendentes(lembraveis, setLembretes)))
  const exportar = () => exportarCsv(linhasCsvDoAcompanhamento(linhas, competencia), `espelhos-${competencia}`)
  const vazia = 'Nenhum espelho enviado nesta competência.'
  const rodape = (
    <>
      <BotaoDeExportar disabled={!linhas.length} exportar={exportar} />
      <Botao disabled={!lembraveis.length || lembrando} onClick={lembrar}>
        {lembrando
          ? `Lembrando ${lembretes.feitos} de ${lembretes.total}…`
          : `Lembrar os pendentes (${lembraveis.length})`}
      </Botao>
    </>
  )
  // Failure texts pass through a Set because each one is also its React key: two equal messages
  // would otherwise give duplicate keys.
  return (
    <Janela
      open
      size="xl"
      aoFechar={aoFechar}
      title="Assinaturas dos espelhos"
      subtitulo={mesBr(competencia)}
      footer={rodape}
    >
      <div className="flex flex-col gap-3">
        {!!lembretes?.falhas.length && (
          <Aviso gravidade="impede">
            {[...new Set(lembretes.falhas)].map(falha => (
              <p key={falha}>{falha}</p>
            ))}
          </Aviso>
        )}
        <Indicadores itens={TOTAIS.map(([total, rotulo]) => ({ rotulo, valor: totais[total] }))} />
        <Segmentos rotulo="Ver" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
        {vista === 'linhas' ? (
          <DataTable
            columns={DAS_PESSOAS}
            data={linhas}
            getRowId={({ envelopeId }) => envelopeId}
            emptyMessage={vazia}
          />
        ) : (
          <DataTable
            columns={DOS_LUGARES}
            data={acompanhamento[vista]}
            getRowId={({ id }) => id}
            emptyMessage={vazia}
          />
        )}
      </div>
    </Janela>
  )
}
