/*
 * Shows one base point to the client: who is there now, how today's windows stand, and on request
 * the earlier nights of the period. `PontoBase` reads the executions around today once and derives
 * the live one, the day's guards and the justifications from that single list. `NoitesAnteriores`
 * makes its own read for the older days, and only once it is opened. Both replace the windows with
 * an error when the read fails, and take the current time from the `agora` prop.
 */
import { ScanFace } from 'lucide-react'
import { useState } from 'react'
import { type Dia, type Periodo, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { BaseamentoDoDia } from '@/rondas/baseamento/BaseamentoDoDia'
import { tocaOPeriodo } from '@/rondas/baseamento/noitesDaRonda'
import { CartaoDaBaseAoVivo } from '@/rondas/fazer/CartaoDaBaseAoVivo'
import { PainelDasJanelas } from '@/rondas/fazer/PainelDasJanelas'
import { diasDoCliente, execucaoVencida } from '@/rondas/programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '@/rondas/tipos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { MapaDaVolta } from './PercursoDaVolta'
import { horaOuTraco } from './quemFez'
import { PontoDeEstado } from './SinalDeEstado'
import { useExecucoesDaBase } from './useExecucoesDaBase'

interface Props {
  ronda: Ronda
  clienteId: string
  periodo: Periodo
  agora: number
}

/**
 * Puts the earliest start first, which decides both the order of the guards listed for the day and
 * which execution is found first as the live one.
 */
const porInicio = (a: ExecucaoRonda, b: ExecucaoRonda) => (a.iniciadaEm < b.iniciadaEm ? -1 : 1)

/** No lugar das janelas: sem as voltas, todas pareceriam descobertas. */
const NaoLida = ({ erro }: { erro: Error }) => (
  <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas deste ponto')} />
)

/** Uma viatura que tem de ficar num ponto: como está agora, e como foi cada noite. */
export function PontoBase(props: Props) {
  // The props are also kept whole because they are spread into `NoitesAnteriores` further down.
  const { ronda, agora } = props
  // Derived from `agora` on each render, so the day moves on by itself when the clock passes
  // midnight with the page open.
  const hoje = diaNoFuso(agora)
  // While this is false `NoitesAnteriores` is not mounted, so its read, which brings a trail for
  // each execution, does not start.
  const [comAnteriores, setComAnteriores] = useState(false)
  // Asking for today alone still brings neighbouring days, since the hook widens the range by one
  // day on each side and adds older executions that reach into it.
  const { data, carregando, erro } = useExecucoesDaBase(ronda.id, props.clienteId, { de: hoje, ate: hoje })
  // `toSorted` returns a new array, which leaves the memoised list held by the hook untouched.
  const execucoes = data.toSorted(porInicio)
  // The status alone is not enough: an execution still marked as running but already past its
  // limit does not count as live. With none left, null drives the header, the card and the absence
  // of the map.
  const aoVivo = execucoes.find(dela => dela.status === 'em_andamento' && !execucaoVencida(ronda, dela, agora)) ?? null
  // The day runs from its midnight up to now, not to its end, so nothing later than the present
  // can count as touching it.
  const doDia = { deMs: paraMs(`${hoje}T00:00`)!, ateMs: agora }
  // Narrows the wider read to those who touch today, so a guard whose execution lies wholly in
  // yesterday is not listed among the guards of the day.
  const vigilantes = execucoes.filter(dela => tocaOPeriodo(dela, doDia, agora))
  // Asks about yesterday alone: an empty answer means that day does not count for this client, and
  // the windows panel is told to leave the eve out.
  const semAVespera = !diasDoCliente(ronda, props.clienteId, [somarDias(hoje, -1)]).length
  // The candidate days pass through `diasDoCliente`, so only those it keeps for this client get a
  // row, and the button disappears when none remain.
  const anteriores = diasDoCliente(ronda, props.clienteId, diasAnteriores(props.periodo, hoje))

  return (
    <section aria-label={`Ponto base — ${ronda.nome}`} className="cartao flex flex-col gap-4">
      <header className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm">
        <PontoDeEstado tom={aoVivo ? 'ok' : 'neutro'} pulsa={!!aoVivo} />
        <h3 className="flex-1 font-semibold text-slate-900">Ponto base — {ronda.nome}</h3>
        {!carregando && !erro && (
          <span className="text-slate-600">{aoVivo ? 'Ao vivo' : 'Sem viatura em serviço agora'}</span>
        )}
      </header>
      {erro ? (
        <NaoLida erro={erro} />
      ) : carregando ? (
        <Esqueleto linhas={2} altura="h-16" />
      ) : (
        <>
          <div className="grid gap-4 md:grid-cols-2">
            <CartaoDaBaseAoVivo ronda={ronda} execucao={aoVivo} compacto />
            <PainelDasJanelas
              ronda={ronda}
              execucaoAtiva={aoVivo}
              execucoes={execucoes}
              compacto
              mostrarMeta={false}
              semAVespera={semAVespera}
            />
          </div>
          {vigilantes.length > 0 && (
            <div className="text-sm text-slate-700">
              <h4 className="mb-1 text-xs font-semibold text-slate-600">Vigilantes do dia</h4>
              <ul className="flex flex-col gap-1">
                {vigilantes.map(({ id, status, funcionarioNome, iniciadaEm, finalizadaEm, autenticacao }) => (
                  <li key={id} className="flex flex-wrap items-center gap-x-2 tabular-nums">
                    <PontoDeEstado tom={status === 'em_andamento' ? 'ok' : 'neutro'} />
                    <span className="font-medium text-slate-900">{funcionarioNome}</span>
                    <span>
                      {horaOuTraco(iniciadaEm)}
                      {finalizadaEm ? `–${horaOuTraco(finalizadaEm)}` : ' · na rua'}
                    </span>
                    {autenticacao === 'facial' && (
                      <span title="Identidade conferida pelo rosto" className="inline-flex items-center gap-1">
                        <ScanFace aria-hidden size={14} /> rosto
                      </span>
                    )}
                  </li>
                ))}
              </ul>
            </div>
          )}
          {aoVivo && <MapaDaVolta execucao={aoVivo} ronda={ronda} agora={agora} />}
          <BaseamentoDoDia
            ronda={ronda}
            execucoes={execucoes}
            dataISO={hoje}
            agoraMs={agora}
            justificativas={execucoes.flatMap(({ justificativasBase }) => justificativasBase ?? [])}
            mostrarMeta={false}
          />
        </>
      )}
      {anteriores.length > 0 && (
        <div className="flex flex-col items-start gap-3">
          <Botao variante="secundario" aria-expanded={comAnteriores} onClick={() => setComAnteriores(!comAnteriores)}>
            Noites anteriores
          </Botao>
          {comAnteriores && <NoitesAnteriores {...props} dias={anteriores} />}
        </div>
      )}
    </section>
  )
}

/** Cada noite leva a trilha inteira de quem a fez. */
const MAIS_NOITES = 31

/**
 * Lists the days before today, newest first, within the period and up to `MAIS_NOITES`. With `de`
 * 2024-03-01, `ate` 2024-03-10 and today 2024-03-07, it starts at 03-06 and goes down to 03-01,
 * giving six days. A period that starts today gives an empty list.
 */
function diasAnteriores({ de, ate }: Periodo, hoje: Dia): Dia[] {
  const dias: Dia[] = []
  // Today is left out because the section above already shows it. Comparing the strings works
  // because year, month and day are written in that order with fixed width.
  const ultimo = ate < hoje ? ate : somarDias(hoje, -1)
  // Walking backwards means the limit cuts the oldest days: a period of 60 days ending yesterday
  // keeps the 31 most recent.
  for (let dia = ultimo; dia >= de && dias.length < MAIS_NOITES; dia = somarDias(dia, -1)) dias.push(dia)
  return dias
}

function diaDaNoite(dia: Dia): string {
  // Noon UTC, formatted in UTC, keeps the weekday and date the same whatever the browser's time
  // zone. 2024-03-04 comes out as "seg., 04/03".
  const escrito = new Date(`${dia}T12:00:00Z`).toLocaleDateString('pt-BR', {
    weekday: 'short',
    day: '2-digit',
    month: '2-digit',
    timeZone: 'UTC',
  })
  // Portuguese writes weekdays in lower case, so the first letter is raised to open the row:
  // "Seg., 04/03".
  return escrito.charAt(0).toLocaleUpperCase('pt-BR') + escrito.slice(1)
}

/**
 * Needs at least one day, newest first, as `PontoBase` passes it. One read serves all the rows:
 * each gets the same executions and picks its night through `dataISO`.
 */
function NoitesAnteriores({ ronda, clienteId, agora, dias }: Props & { dias: readonly Dia[] }) {
  // The last item is the oldest day, so it opens the range and the first one closes it. Days
  // missing in between are still covered by the read but get no row.
  const { data, carregando, erro } = useExecucoesDaBase(ronda.id, clienteId, { de: dias.at(-1)!, ate: dias[0]! })
  if (erro) return <NaoLida erro={erro} />
  if (carregando) return <Esqueleto linhas={3} altura="h-12" />
  return (
    <ol className="flex w-full flex-col divide-y divide-slate-100">
      {dias.map(dia => (
        <li key={dia} className="grid gap-2 py-3 sm:grid-cols-[7rem_minmax(0,1fr)]">
          <span className="text-sm font-medium text-slate-900">{diaDaNoite(dia)}</span>
          <BaseamentoDoDia
            ronda={ronda}
            execucoes={data}
            dataISO={dia}
            agoraMs={agora}
            justificativas={data.flatMap(({ justificativasBase }) => justificativasBase ?? [])}
            compacto
            mostrarMeta={false}
            mostrarTitulo={false}
          />
        </li>
      ))}
    </ol>
  )
}
