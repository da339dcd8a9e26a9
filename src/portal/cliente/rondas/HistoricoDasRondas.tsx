/*
 * Lists the rounds of a client in a period, both those done and those explained as not done. Two
 * collections are read by client and date, then voltasExplicadas separates the explanations that
 * become rows of their own from those that belong to a done round. The two kinds are merged,
 * filtered by post and sorted by instant. The presence of motivo tells them apart, both when
 * sorting and when choosing the row to draw.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import { semAsEmDobro } from '@/rondas/acompanhar/semAsEmDobro'
import { instanteDaHora } from '@/rondas/baseamento/janelas'
import { useRondasComAsDeAntes } from '@/rondas/programar/useRondasComAsDeAntes'
import type { JustificativaRonda, Ronda } from '@/rondas/tipos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { PercursoDaVolta } from './PercursoDaVolta'
import { comoSeIdentificou, horasDe } from './quemFez'
import type { RondasDoCliente } from './RondasDeAgora'
import { SinalDeEstado, type TomDoEstado } from './SinalDeEstado'
import { voltasExplicadas } from './voltas'

const ESTADOS: Readonly<Record<string, { tom: TomDoEstado; rotulo: string }>> = {
  concluida: { tom: 'ok', rotulo: 'Concluída' },
  em_andamento: { tom: 'vivo', rotulo: 'Ao vivo' },
}
/**
 * Used for whatever status has no entry in ESTADOS, so an unknown status also reads as incomplete
 * and not as done.
 */
const INCOMPLETA = { tom: 'critico', rotulo: 'Incompleta' } as const

/**
 * The sort compares these results as text, so both kinds of row must give an ISO instant. A done
 * round brings its own in iniciadaEm; an explanation has only a day and an hour, from which the
 * instant is built.
 */
const quandoFoi = (volta: RondaSemTrilha | JustificativaRonda): string =>
  'motivo' in volta ? paraISO(instanteDaHora(volta.data, volta.hora)) : volta.iniciadaEm

/**
 * A null or empty detalhe leaves the reason alone, without a trailing dash.
 */
const motivoDe = ({ motivo, detalhe }: JustificativaRonda): string => [motivo, detalhe].filter(Boolean).join(' — ')

/** Cada ronda que se fez, e cada uma que se explicou não ter feito, da mais nova para a mais antiga. */
export function HistoricoDasRondas({ clienteId, postoId, periodo, agora }: Omit<RondasDoCliente, 'rondas'>) {
  const { data: rondas } = useRondasComAsDeAntes()
  // Hooks must run on every render, so an invalid period cannot return early here. It swaps the
  // collection for semColecao in both readings instead.
  const valido = periodoValido(periodo)
  const daqui = [onde('clienteId', '==', clienteId), onde('data', '>=', periodo.de)]
  const feitas = useCollection(
    valido ? 'rondas_sem_trilha' : semColecao,
    ...daqui,
    // Quem chega depois da meia-noite ainda faz a noite da véspera.
    onde('data', '<=', somarDias(periodo.ate, 1)),
  )
  const justificativas = useCollection(
    valido ? 'rondas_justificativas' : semColecao,
    ...daqui,
    onde('data', '<=', periodo.ate),
  )
  const { carregando, erro } = juntarLeituras(feitas, justificativas)
  // Tested before carregando, so an error is shown even if the other reading has not finished.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas feitas')} />
  if (carregando) return <Esqueleto linhas={6} altura="h-16" />
  // This gets all of feitas.data, including the extra day, so that an explanation from the last
  // night can still meet a round done after midnight.
  const { naoFeitas, daFeita } = voltasExplicadas(justificativas.data, rondas, feitas.data, agora)
  // The extra day is cut off here, once the explanations have been matched. With ate 2024-03-04
  // the query reaches 2024-03-05, but a round dated the 5th gets no row.
  const doPeriodo = semAsEmDobro(feitas.data, rondas).filter(({ data }) => data <= periodo.ate)
  // An empty postoId lets the rounds of every post through. The filter runs on data already in
  // memory, so changing the post does not change the queries.
  const voltas = [...doPeriodo, ...naoFeitas]
    .filter(volta => !postoId || volta.postoId === postoId)
    .sort((a, b) => (quandoFoi(a) < quandoFoi(b) ? 1 : -1))
  if (!voltas.length) return <Vazio titulo="Nenhuma ronda neste período" />
  // A round may point to a rondaId that is not in this list. Its row then receives ronda undefined
  // and shows neither the button nor the path.
  const porId = mapaPorId(rondas)
  return (
    <section aria-label="Rondas do período" className="cartao py-0">
      <ListaLonga itens={voltas} idDe={({ id }) => id} alturaDoItem={84} porBloco={12}>
        {volta =>
          'motivo' in volta ? (
            <LinhaDaNaoFeita volta={volta} />
          ) : (
            <LinhaDaVolta
              volta={volta}
              explicada={daFeita.get(volta.id)}
              ronda={porId.get(volta.rondaId)}
              agora={agora}
            />
          )
        }
      </ListaLonga>
    </section>
  )
}

/** A que ninguém fez, e por quê. */
function LinhaDaNaoFeita({ volta }: { volta: JustificativaRonda }) {
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-1 border-t border-slate-100 py-3 text-sm">
      <div className="min-w-0 flex-1 basis-60">
        <p className="font-medium text-slate-900">{volta.rondaNome}</p>
        <p className="text-slate-600 tabular-nums">
          {diaBr(volta.data)} · {volta.hora}
        </p>
        <p className="text-slate-700">{motivoDe(volta)}</p>
      </div>
      <SinalDeEstado tom="critico">Não realizada</SinalDeEstado>
    </div>
  )
}

/**
 * explicada is the explanation tied to this very round, if there is one, and is shown next to the
 * justification the round itself carries.
 */
interface PropsDaVolta {
  volta: RondaSemTrilha
  explicada: JustificativaRonda | undefined
  ronda: Ronda | undefined
  agora: number
}

function LinhaDaVolta({ volta, explicada, ronda, agora }: PropsDaVolta) {
  const [aberta, setAberta] = useState(false)
  const { rondaNome, data, iniciadaEm, finalizadaEm, funcionarioNome, autenticacao, justificativa } = volta
  const { status, passagens, totalCheckpoints } = volta
  const { tom, rotulo } = ESTADOS[status] ?? INCOMPLETA
  // O vigilante e a central podem ter dito o mesmo.
  const motivos = new Set([justificativa, explicada && motivoDe(explicada)].filter(motivo => !!motivo))
  // An unfinished round with checkpoints shows its short strip without a click, while a concluded
  // one waits until it is opened. A round without checkpoints also appears only when open. Without
  // ronda there is nothing to draw in either case.
  const comFita = ronda && (ronda.checkpoints.length > 0 || aberta) && (aberta || status !== 'concluida')
  return (
    <div className="flex flex-col gap-2 border-t border-slate-100 py-3 text-sm">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-1">
        <div className="min-w-0 flex-1 basis-60">
          <p className="font-medium text-slate-900">{rondaNome}</p>
          <p className="text-slate-600 tabular-nums">
            {[diaBr(data), horasDe(iniciadaEm, finalizadaEm), funcionarioNome].filter(Boolean).join(' · ')}
            {comoSeIdentificou(autenticacao, { facial: 'rosto conferido', rubrica: 'rubrica' })}
          </p>
          {[...motivos].map(motivo => (
            <p key={motivo} className="text-slate-700">
              {motivo}
            </p>
          ))}
        </div>
        {totalCheckpoints > 0 && (
          <span className="text-slate-600 tabular-nums">
            {passagens?.length ?? 0}/{totalCheckpoints} pontos
          </span>
        )}
        <SinalDeEstado tom={tom} pulsa={tom === 'vivo'}>
          {rotulo}
        </SinalDeEstado>
        {ronda && (
          <Botao
            variante="secundario"
            aria-expanded={aberta}
            aria-label={`${aberta ? 'Fechar' : 'Percurso'}: ${rondaNome}, ${horasDe(iniciadaEm, finalizadaEm)}`}
            onClick={() => setAberta(!aberta)}
          >
            {aberta ? 'Fechar' : 'Percurso'}
          </Botao>
        )}
      </div>
      {comFita && <PercursoDaVolta volta={volta} ronda={ronda} agora={agora} inteira={aberta} />}
    </div>
  )
}
