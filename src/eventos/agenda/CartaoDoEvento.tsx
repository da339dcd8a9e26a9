/*
 * Draws one event of the agenda as a card, with its times, numbers, progress bars, presences,
 * warnings and buttons. The card keeps no state: all it shows comes from the props, and its clicks
 * leave through aoAgir with a gesture id and the event's id. The gestures are filtered once for
 * this event and this person, and that single list feeds the buttons, the menu and the offer to
 * launch an entry. While lido is false, the parts that depend on presences are held back.
 */
import { memo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { IconeDeGravidade } from '@/data/ui/avisos/gravidade'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Ator } from '@/sessao/permissoes/ator'
import { BotaoDasFotos, type ContaDasFotos } from '../historico/BotaoDasFotos'
import { BarraDeProgresso } from '../noite/BarraDeProgresso'
import { formatarDinheiroDoEvento, type NumerosDoEvento } from '../noite/contasDaNoite'
import { oQueConferir } from '../pagamentoDaPresenca'
import type { Escalado, Evento, StatusDoEvento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { type AlertaDoEvento, nomeDoEvento } from './alertas'
import { GESTOS_DO_EVENTO } from './gestos'
import { barrasDoCartao, type NumeroDoCartao, numerosDoCartao, tempoTrabalhado } from './numerosDoCartao'

/**
 * The class names are written whole because Tailwind finds them by scanning the source; one put
 * together from pieces would get no style.
 */
const COR: Record<NonNullable<NumeroDoCartao['cor']>, string> = {
  verde: 'text-emerald-700',
  ambar: 'text-amber-700',
  vermelho: 'text-red-700',
  indigo: 'text-indigo-700',
}

/**
 * A Record over StatusDoEvento, so a new status doesn't compile until it is given a tone.
 */
const TOM_DA_SITUACAO: Record<StatusDoEvento, Tom> = {
  Planejado: 'neutro',
  Confirmado: 'info',
  Encerrado: 'ok',
  Cancelado: 'grave',
}

/**
 * With start 19:00, end 02:00 and arrival 18:00 it gives "19:00 às 02:00 · chegada às 18:00". An
 * arrival equal to the start isn't repeated, and an end without a start is left out. With no times
 * at all the result is empty, which the header tests before it writes the separator.
 */
const horarios = ({ horaChegada, horaInicio, horaFim }: Evento) =>
  [
    horaInicio && `${horaInicio}${horaFim ? ` às ${horaFim}` : ''}`,
    horaChegada && horaChegada !== horaInicio && `chegada às ${horaChegada}`,
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * A null aoLancar takes the button away but keeps the warning, for those who must know of the swap
 * and can't launch the entry. A missing name or hour of the authorisation shows as a dash.
 */
function TrocasSemCheckin({ trocas, aoLancar }: { trocas: readonly Escalado[]; aoLancar: (() => void) | null }) {
  return (
    <div className="rounded-md border border-red-200 bg-red-50 p-3 text-sm text-red-900">
      <p className="font-medium">
        🚨 TROCA AUTORIZADA SEM CHECK-IN ({trocas.length}) — está na escala mas NÃO tem presença: fora do pagamento e da
        contagem.
      </p>
      <ul>
        {trocas.map(({ prestadorId, nome, autorizacao }) => (
          <li key={prestadorId}>
            {nome} autorizado por {autorizacao?.nome || '—'} às {horaDoInstante(autorizacao?.em) || '—'}
          </li>
        ))}
      </ul>
      {aoLancar && (
        <Botao variante="escritorio" className="my-1" onClick={aoLancar}>
          Lançar entrada agora
        </Botao>
      )}
      <p className="text-xs">
        Prefira o rosto no tablet (recarregue-o antes). O lançamento daqui pede a HORA em que a pessoa trabalhou e o
        motivo, e fica MARCADO como lançamento da coordenação, com o seu nome — no relatório aparece à parte, nunca como
        batida de rosto.
      </p>
    </div>
  )
}

function Presenca({ presenca: p, veValores }: { presenca: PresencaDeEvento; veValores: boolean }) {
  // A recorded exit outweighs a justification: with saidaEm filled in, the person is shown as
  // having left and the justification isn't printed. With neither one, they count as still on
  // site.
  const justificada = !p.saidaEm && !!p.saidaJustificada
  const situacao = justificada ? 'justificada' : p.saidaEm ? `saiu ${horaDoInstante(p.saidaEm)}` : 'no local'
  const trabalhou = tempoTrabalhado(p.entradaEm, p.saidaEm)
  return (
    <li className="flex items-start gap-3 py-1.5 text-sm">
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 font-medium text-slate-900">
          {p.prestadorNome}
          {p.foraDaEscala && <Selo tom="atencao">extra</Selo>}
          {(p.checkinPorCpf || p.saidaPorCpf) && <Selo tom="atencao">📸 cpf</Selo>}
          {p.cnvVencidaNoCheckin && <Selo tom="grave">CNV vencida</Selo>}
        </p>
        <p className="text-slate-600 tabular-nums">
          {p.funcao} · {horaDoInstante(p.entradaEm)}
          {p.saidaEm && ` → ${horaDoInstante(p.saidaEm)}`}
          {trabalhou && ` (${trabalhou})`}
          {veValores && ` · ${formatarDinheiroDoEvento(p.diariaCentavos)}`}
        </p>
        {oQueConferir(p).map(ponto => (
          <p key={ponto} className="text-amber-800">
            {ponto}
          </p>
        ))}
        {justificada && (
          <p className="text-amber-800">
            saída justificada{p.saidaJustificadaPor && ` por ${p.saidaJustificadaPor}`}: “{p.saidaJustificada}”
          </p>
        )}
      </div>
      <Selo tom={justificada ? 'atencao' : p.saidaEm ? 'neutro' : 'ok'}>{situacao}</Selo>
    </li>
  )
}

/** O primeiro cabe na linha; os outros, e o que fazer com cada um, abrem embaixo. */
function AvisosDoEvento({ alertas, aoAgir }: { alertas: readonly AlertaDoEvento[]; aoAgir: (gesto: string) => void }) {
  // With no alerts there is nothing to draw, so the card can place this component without asking
  // first.
  const [primeiro] = alertas
  if (!primeiro) return null
  // Drops the event's name, already in the card's heading, along with the two characters after it.
  // For "Baile: falta gente" the cut is 5 + 2 = 7 and leaves "falta gente". An alert whose text
  // doesn't open with that name would lose its first letters.
  const semNome = ({ texto, evento }: AlertaDoEvento) => texto.slice(evento.length + 2)
  return (
    <details className="group/avisos min-w-0 text-xs text-amber-800 max-sm:w-full sm:flex-1 sm:basis-64 sm:open:order-last sm:open:basis-full">
      <summary className="flex cursor-pointer items-center gap-1.5 max-sm:min-h-11">
        <IconeDeGravidade gravidade="atencao" />
        <span className="line-clamp-2 sm:line-clamp-1 group-open/avisos:hidden">{semNome(primeiro)}</span>
        <span className="shrink-0 font-medium underline underline-offset-2 group-open/avisos:hidden">
          {alertas.length > 1 ? `mais ${alertas.length - 1}` : 'ver'}
        </span>
        <span className="hidden font-medium group-open/avisos:inline">
          {pluralizar(alertas.length, 'aviso', 'avisos')}
        </span>
      </summary>
      {alertas.map(alerta => (
        <div key={alerta.chave} className="flex flex-wrap items-center gap-x-3">
          <AvisoEmLinha>{semNome(alerta)}</AvisoEmLinha>
          {alerta.gesto && (
            <Botao variante="escritorio" onClick={() => aoAgir(alerta.gesto!.id)}>
              {alerta.gesto.rotulo}
            </Botao>
          )}
        </div>
      ))}
    </details>
  )
}

interface Props {
  evento: Evento
  numeros: NumerosDoEvento
  alertas: readonly AlertaDoEvento[]
  /**
   * May be undefined; spread into BotaoDasFotos it then adds no props, and the button is still
   * drawn.
   */
  fotos: ContaDasFotos | undefined
  ator: Ator
  hoje: Dia
  /**
   * A new value here redraws the card even when nothing else changed, so how often the page renews
   * it sets how often all its cards are drawn.
   */
  agora: number
  veValores: boolean
  /** As presenças já se leram. */
  lido: boolean
  /**
   * Takes the event's id so that one function can serve all the cards, with no closure made for
   * each.
   */
  aoAgir: (gesto: string, eventoId: string) => void
}

/**
 * memo compares each prop by reference. The page has to hand over the same aoAgir, alertas and
 * numeros while nothing changes, or the card is drawn each time; and an event altered in place,
 * without a new object, would not show its change.
 */
export const CartaoDoEvento = memo(function CartaoDoEvento(props: Props) {
  const { evento, numeros, alertas, fotos, ator, hoje, agora, veValores, lido, aoAgir } = props
  const nome = nomeDoEvento(evento)
  // Each gesture says through quando whether it suits this event and this person. The principal
  // ones become buttons in the footer, the others go to the menu.
  const gestos = GESTOS_DO_EVENTO.filter(g => g.quando(evento, ator))
  const noMenu = gestos
    .filter(g => !g.principal)
    .map((g): AcaoDoMenu => ({ id: g.id, rotulo: g.rotulo, perigo: g.perigo, aoClicar: () => aoAgir(g.id, evento.id) }))
  // Built from the presences, by prestadorId, to find out below who on the roster has already come
  // in.
  const vieram = new Set(numeros.ps.map(p => p.prestadorId))
  // Keeps the people who took someone's place and have no presence: if p7 replaced p3, p7 stays
  // listed until a presence of p7 exists. Before the presences are read vieram is empty and each
  // replacement would look absent, so nothing is listed then. A closed or cancelled event lists
  // none either.
  const trocas =
    !lido || evento.encerradoEm || evento.status === 'Cancelado'
      ? []
      : evento.escalados.filter(e => e.substituiuPrestadorId && !vieram.has(e.prestadorId))
  // Asks the filtered list, so the box of swaps offers the launch only to someone who has that
  // gesture for this event.
  const lanca = gestos.some(g => g.id === 'lancar')
  // Either presences or a roster is enough: two people who came unplanned still bring up the bars.
  // With both at zero there is nothing to measure, and they stay out.
  const temBarras = lido && (numeros.ps.length > 0 || numeros.escalados > 0)
  return (
    <article
      aria-label={nome}
      className="cartao flex flex-col gap-3 sm:grid sm:grid-cols-[1fr_auto] sm:gap-x-4 sm:gap-y-0 sm:py-1.5 sm:*:col-span-2"
    >
      <header className="flex flex-wrap items-center gap-x-3 gap-y-1 sm:col-span-1!">
        <h3 className="min-w-0 font-medium break-words text-slate-900">{nome}</h3>
        <Selo tom={TOM_DA_SITUACAO[evento.status]}>{evento.status}</Selo>
        <p className="text-sm text-slate-600 tabular-nums">
          {diaBr(evento.data)}
          {horarios(evento) && ` · ${horarios(evento)}`}
        </p>
      </header>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2 sm:flex sm:flex-wrap sm:gap-x-4 sm:gap-y-0">
        {numerosDoCartao(evento, numeros, { hoje, agora, veValores, lido }).map(({ valor, rotulo, cor }) => (
          <div
            key={rotulo}
            className="flex flex-col-reverse sm:flex-row-reverse sm:items-baseline sm:justify-end sm:gap-x-1"
          >
            <dt className="text-xs text-slate-600">{rotulo}</dt>
            <dd className={juntarClasses('text-lg font-semibold tabular-nums sm:text-sm', cor && COR[cor])}>{valor}</dd>
          </div>
        ))}
      </dl>
      {(temBarras || alertas.length > 0) && (
        <div className="flex flex-wrap items-center gap-x-5 gap-y-2 sm:gap-y-0">
          {temBarras &&
            barrasDoCartao(numeros).map(({ rotulo, texto, pct }) => (
              <div
                key={rotulo}
                className="flex flex-wrap items-center gap-x-2 gap-y-1 text-sm max-sm:w-full sm:text-xs sm:leading-5"
              >
                <span className="text-slate-600 max-sm:flex-1">{rotulo}</span>
                <span className={pct >= 100 ? 'text-emerald-700' : 'text-amber-700'}>{texto}</span>
                <div className="w-full sm:w-16">
                  <BarraDeProgresso pct={pct} cor="amber" />
                </div>
              </div>
            ))}
          {numeros.ps.length > 0 && (
            <details className="max-sm:w-full sm:open:order-last sm:open:basis-full">
              <summary className="cursor-pointer text-sm font-medium text-marca-700 max-sm:py-3 sm:text-xs sm:leading-5">
                Presenças ({numeros.ps.length})
              </summary>
              <ul className="divide-y divide-slate-100">
                {numeros.ps.map(p => (
                  <Presenca key={p.id} presenca={p} veValores={veValores} />
                ))}
              </ul>
            </details>
          )}
          <AvisosDoEvento alertas={alertas} aoAgir={gesto => aoAgir(gesto, evento.id)} />
        </div>
      )}
      {trocas.length > 0 && (
        <TrocasSemCheckin trocas={trocas} aoLancar={lanca ? () => aoAgir('lancar', evento.id) : null} />
      )}
      {/* No computador os botões ficam ao lado do nome, e não pedem uma linha. */}
      <footer className="flex flex-wrap justify-end gap-2 sm:col-span-1! sm:col-start-2! sm:row-start-1 sm:pointer-fine:-mt-1 sm:pointer-fine:[&_button]:min-h-7">
        <BotaoDasFotos {...fotos} onClick={() => aoAgir('porta', evento.id)} />
        {gestos
          .filter(g => g.principal)
          .map(({ id, rotulo }) => (
            <Botao
              key={id}
              variante="escritorio"
              aria-label={`${rotulo}: ${nome}, ${diaBr(evento.data)}`}
              onClick={() => aoAgir(id, evento.id)}
            >
              {rotulo}
            </Botao>
          ))}
        {noMenu.length > 0 && <MenuDeAcoes rotuloAcessivel={`Mais ações de ${nome}`} itens={noMenu} />}
      </footer>
    </article>
  )
})
