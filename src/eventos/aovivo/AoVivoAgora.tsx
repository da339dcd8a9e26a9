/*
 * Shows the state of the house right now: headline figures, alerts, one block per event in
 * operation, tonight's routes and the agenda for the coming days. A single reading of events and
 * presences feeds two summaries, one tied to the clock and one tied only to the day. The clock
 * value `agora` is read once here and handed to the summary, to the list of people still inside
 * and to the routes, so they judge by the same instant. Whether the viewer may see money is passed
 * down to the agenda alone.
 */
import { useMemo } from 'react'
import { Link } from 'react-router'
import { somarDias } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { useHoje } from '@/data/calendario/useHoje'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { useDadosDosEventos } from '../noite/useDadosDosEventos'
import { useEventosConfig } from '../noite/useEventosConfig'
import { AgendaDosDias, Bloco, GraficoDasHoras } from './blocos'
import { agendaDosProximosDias, nomeDaNoite, resumoAoVivoDaNoite, semSaidaDepoisDoFim } from './eventoAoVivo'
import { proximosDias } from './periodo'
import { RotasDaNoite } from './RotasDaNoite'

const MEIO_MINUTO_MS = 30_000
/**
 * Counts today as the first day, which is why the reading below asks for this number minus one.
 */
const DIAS_DA_AGENDA = 7

export function AoVivoAgora() {
  const hoje = useHoje()
  const agora = useAgora(MEIO_MINUTO_MS)
  const veValores = usePodeVerValores()
  const { cfg } = useEventosConfig()
  // `de` comes after the spread and so replaces the start given by `proximosDias`. The reading
  // begins yesterday because a night that opened the day before can still be running after
  // midnight; starting today would drop it from the operation blocks. With today on the 10th, it
  // begins on the 9th.
  const { eventos, presencasIdx, leitura } = useDadosDosEventos({
    ...proximosDias(hoje, DIAS_DA_AGENDA - 1),
    de: somarDias(hoje, -1),
  })
  // Taken out of `cfg` so that the memo below depends on a plain number, and not on the identity
  // of the settings object.
  const minutos = cfg.minutosCobrancaCheckout
  // `agora` is among the dependencies, so the summary is worked out again whenever the clock value
  // changes, even if no document did.
  const { emOperacao, dentroAgora, checkoutsHoje, alertas } = useMemo(
    () => resumoAoVivoDaNoite(eventos, presencasIdx, agora, hoje, minutos),
    [eventos, presencasIdx, agora, hoje, minutos],
  )
  // `agora` stays out of the dependencies: the agenda changes with the day or the data, and need
  // not be rebuilt with the clock. The events passed in include yesterday's, so `hoje` goes along
  // as the starting day.
  const agenda = useMemo(
    () => agendaDosProximosDias(eventos, presencasIdx, hoje, DIAS_DA_AGENDA),
    [eventos, presencasIdx, hoje],
  )
  return (
    <AguardarLeitura leitura={leitura} oQue="os eventos">
      <div className="flex flex-col gap-4">
        <Indicadores
          itens={[
            { rotulo: 'Eventos em operação', valor: emOperacao.length, tom: emOperacao.length ? 'ok' : 'neutro' },
            { rotulo: 'Na casa agora', valor: dentroAgora },
            { rotulo: 'Já fizeram check-out hoje', valor: checkoutsHoje },
          ]}
        />
        {alertas.map(({ tipo, eventoId, eventoNome, detalhe }) => (
          <Aviso key={`${eventoId}-${tipo}`} gravidade={tipo === 'semSaida' ? 'impede' : 'atencao'}>
            <b>{eventoNome}</b>: {detalhe}.
          </Aviso>
        ))}
        <div className="grid items-start gap-4 xl:grid-cols-2">
          <div className="flex min-w-0 flex-col gap-4">
            {!emOperacao.length && <Vazio titulo="Nenhum evento em operação agora." />}
            {emOperacao.map(evento => {
              // An event without presences may have no entry in the index; the empty list keeps
              // the counts at zero instead of breaking the block.
              const ps = presencasIdx.get(evento.id) ?? []
              // Uses the same `minutos` as the summary above, so the names listed here and the
              // alerts follow one tolerance. Change it in one place only and the two would
              // disagree.
              const presos = semSaidaDepoisDoFim(evento, ps, agora, minutos)
              return (
                <Bloco key={evento.id} titulo={nomeDaNoite(evento)}>
                  <p className="text-sm text-slate-600">
                    {pluralizar(ps.length, 'entrada', 'entradas')},{' '}
                    {ps.filter(p => !p.saidaEm && !p.saidaJustificada).length} na casa
                    {evento.horaFim && ` · termina às ${evento.horaFim}`}
                  </p>
                  <GraficoDasHoras evento={evento} presencas={ps} />
                  {presos.length > 0 && (
                    <div className="text-sm">
                      <p className="font-medium text-red-700">Sem check-out depois do fim</p>
                      <ul>
                        {presos.map(({ id, prestadorNome, funcao, entradaEm }) => (
                          <li key={id}>
                            {prestadorNome} · {funcao} · entrou às {horaDoInstante(entradaEm)}
                          </li>
                        ))}
                      </ul>
                      <Link to="/app/eventos" className="underline">
                        Registrar ou justificar as saídas
                      </Link>
                    </div>
                  )}
                </Bloco>
              )
            })}
            <RotasDaNoite agora={agora} />
          </div>
          <Bloco titulo="Próximos dias">
            <AgendaDosDias dias={agenda} hoje={hoje} veValores={veValores} />
          </Bloco>
        </div>
      </div>
    </AguardarLeitura>
  )
}
