/*
 * Renders one base-post window as a list item, with verdict, failures, a coloured strip of its
 * time and, on request, the minutes behind them. vereditoDaJanela turns the summary into tone and
 * wording, and the component maps those to icons, colours and what to leave out. The strip and the
 * details read the same summary directly, so they describe the same minutes as the verdict. The
 * only state is whether the details are open.
 */
import { CircleCheck, CircleMinus, CircleX, Timer } from 'lucide-react'
import { useState } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import type { JustificativaNaBase } from '../tipos'
import type { ResumoDaJanela, TrechoDaJanela } from './minutosDasJanelas'
import { SITUACOES } from './situacoes'
import { type FalhaDaJanela, formatarMinutos, type TomDoVeredito, vereditoDaJanela } from './vereditoDaJanela'

/**
 * The Record type demands an entry for each tone, so a new one in TomDoVeredito does not compile
 * until it has an icon and a colour here.
 */
const DO_TOM: Readonly<Record<TomDoVeredito, { Icone: typeof Timer; classe: string }>> = {
  andamento: { Icone: Timer, classe: 'text-indigo-700' },
  'sem-meta': { Icone: CircleMinus, classe: 'text-slate-600' },
  bom: { Icone: CircleCheck, classe: 'text-emerald-700' },
  ruim: { Icone: CircleX, classe: 'text-red-700' },
}

/**
 * The class names are written whole because Tailwind generates only those it finds spelled out in
 * the source.
 */
const PONTO_DA_FALHA: Readonly<Record<FalhaDaJanela['tipo'], string>> = {
  'sem-ronda': 'bg-black',
  fora: 'bg-red-500',
  'sem-prova': 'bg-slate-300',
}

/**
 * A tolerated stretch keeps its situacao, and with it its colour; only the hint changes. An
 * ordinary one reads like 20:00–20:15 · no-ponto.
 */
const dicaDoTrecho = ({ deMs, ateMs, situacao, tolerado }: TrechoDaJanela): string =>
  `${horaDoInstante(deMs)}–${horaDoInstante(ateMs)} · ${tolerado ? 'saída curta tolerada' : situacao}`

/**
 * Widths and gaps are shares of the time from deMs to ateMs. In a window of 600 minutes with
 * stretches 0–120 and 180–600, the first is 20% wide, the second has a 10% margin and is 70% wide,
 * which closes at 100%. The stretches must come in time order without overlapping, since each
 * margin is measured from the end of the one before.
 */
function Fita({ trechos, deMs, ateMs }: Pick<ResumoDaJanela, 'trechos' | 'deMs' | 'ateMs'>) {
  // At least one millisecond, so that a window of no length does not divide by zero.
  const corrido = Math.max(1, ateMs - deMs)
  return (
    <div className="flex h-3 overflow-hidden rounded bg-slate-100">
      {trechos.map((trecho, i) => (
        <span
          key={trecho.deMs}
          title={dicaDoTrecho(trecho)}
          style={{
            width: `${((trecho.ateMs - trecho.deMs) / corrido) * 100}%`,
            // O que uma pausa tirou fica em branco.
            marginLeft: `${((trecho.deMs - (trechos[i - 1]?.ateMs ?? deMs)) / corrido) * 100}%`,
            backgroundColor: SITUACOES[trecho.situacao].cor,
          }}
          className={juntarClasses('h-full', trecho.tolerado && 'opacity-50')}
        />
      ))}
    </div>
  )
}

/**
 * The sentence about the sum is stated, not calculated: the four counts must already add up to
 * minutos while the window runs and to minutosJanela once it has ended.
 */
function MinutoAMinuto({ resumo, notaDoVerde }: { resumo: ResumoDaJanela; notaDoVerde?: string }) {
  const { noPonto, fora, semSinal, descoberto, minutosJanela, minutos, emAndamento, porPonto, pct } = resumo
  // The const assertion keeps the keys as literals, which is what lets them index SITUACOES. The
  // order here is the order on screen.
  const partes = [
    ['no-ponto', noPonto],
    ['fora', fora],
    ['sem-sinal', semSinal],
    ['descoberto', descoberto],
  ] as const
  return (
    <div className="flex flex-col gap-1 text-slate-700">
      <ul className="flex flex-wrap gap-x-4 gap-y-1">
        {partes.map(([situacao, quantos]) => (
          <li key={situacao} className="flex items-center gap-1.5 tabular-nums">
            <span aria-hidden className="size-2 rounded-full" style={{ backgroundColor: SITUACOES[situacao].cor }} />
            {SITUACOES[situacao].nome}: {formatarMinutos(quantos)}
          </li>
        ))}
      </ul>
      <p>
        {emAndamento
          ? `As quatro somam ${formatarMinutos(minutos)}, o que já correu de ${formatarMinutos(minutosJanela)}.`
          : `As quatro somam ${formatarMinutos(minutosJanela)}, que é o período inteiro.`}
      </p>
      {notaDoVerde && <p>{notaDoVerde}</p>}
      {porPonto.length > 0 && (
        <p>Onde ficou: {porPonto.map(({ nome, minutos: la }) => `${nome} ${formatarMinutos(la)}`).join(' · ')}</p>
      )}
      <p>{pct}% do período no ponto.</p>
    </div>
  )
}

interface Props {
  resumo: ResumoDaJanela
  /**
   * Shown as received: choosing those that fall inside this window is up to the caller.
   */
  justificativas: readonly JustificativaNaBase[]
  compacto: boolean
  /**
   * Hides only the sentence on whether the goal can still be reached. The explanation stays, even
   * when it mentions what was agreed.
   */
  mostrarMeta: boolean
}

/** Uma janela de ponto base: se cumpriu, o que faltou e como o tempo se passou. */
export function LinhaDoBaseamento({ resumo, justificativas, compacto, mostrarMeta }: Props) {
  const [aberta, setAberta] = useState(false)
  const { tom, periodo, veredito, explicacao, comoEstaIndo, aindaDa, falhas, notaDoVerde } = vereditoDaJanela(
    resumo.janela,
    resumo,
  )
  const { Icone, classe } = DO_TOM[tom]
  // The failures use tipo as key, so there may be at most one of each kind. The remark that there
  // is nothing to point out waits for the window to end, because a window still running can yet go
  // wrong.
  return (
    <li className={juntarClasses('flex flex-col gap-2', compacto ? 'text-xs' : 'text-sm')}>
      <p className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <span className="font-medium text-slate-900 tabular-nums">{periodo}</span>
        <strong className={juntarClasses('flex items-center gap-1', classe)}>
          <Icone aria-hidden size={compacto ? 14 : 16} />
          {veredito}
        </strong>
      </p>
      <p className="text-slate-700">{explicacao}</p>
      {comoEstaIndo && <p className="text-slate-700">{comoEstaIndo}</p>}
      {mostrarMeta && aindaDa && <p className="text-slate-700">{aindaDa}</p>}
      {falhas.length > 0 && (
        <ul className="flex flex-col gap-1">
          {falhas.map(({ tipo, texto, grave }) => (
            <li
              key={tipo}
              className={juntarClasses('flex gap-2', grave ? 'font-medium text-slate-900' : 'text-slate-600')}
            >
              <span
                aria-hidden
                className={juntarClasses('mt-[0.45em] size-2 shrink-0 rounded-full', PONTO_DA_FALHA[tipo])}
              />
              {texto}
            </li>
          ))}
        </ul>
      )}
      {!falhas.length && !resumo.emAndamento && <p className="text-slate-600">Nada a apontar neste período.</p>}
      <Fita {...resumo} />
      <Botao variante="fantasma" aria-expanded={aberta} onClick={() => setAberta(!aberta)} className="self-start">
        {aberta ? 'Esconder os detalhes' : 'Ver minuto a minuto'}
      </Botao>
      {aberta && <MinutoAMinuto resumo={resumo} notaDoVerde={notaDoVerde} />}
      {justificativas.map(({ em, por, texto }) => (
        <p key={`${em}${texto}`} className="text-slate-700">
          {horaDoInstante(em)}
          {por && ` · ${por}`}: "{texto}"
        </p>
      ))}
    </li>
  )
}
