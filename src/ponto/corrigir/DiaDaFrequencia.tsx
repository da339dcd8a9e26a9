/*
 * Shows one day of a person's frequência in a window and lets those who may correct the ponto
 * change it. DiaDaFrequencia takes the day already apurado, lists its batidas through BatidasDoDia
 * and, for a corrector, adds the form with the four times and the buttons that launch a situação
 * over the day. Every change goes through useCorrecaoDoDia, whose gravando flag disables the
 * controls that save and whose erro appears in the footer. Saving times or launching a situação
 * closes the window once recorded; removing a batida leaves it open.
 */
import { type FormEvent, useState } from 'react'
import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { ROTULOS_DAS_SITUACOES } from '@/data/calendario/situacaoDoDia'
import { DIAS_DA_SEMANA, dataHoraBrAs, diaBr, duracaoEmHoras } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { useEsperaDaRede } from '@/data/ui/formulario/useEsperaDaRede'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { batidaSeCorrige, SITUACOES_LANCADAS } from '@/escalas/batidas/tiposDeBatida'
import { instanteDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import { horarioDaEscala } from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { useAuth } from '@/sessao/contexto'
import { horariosSugeridosDoDia } from '../aparelhos/ficha/horariosSugeridosDoDia'
import { corrigeOPonto, podeLancarSituacao } from '../frequencia/acessoDaFrequencia'
import type { DiaApurado } from '../frequencia/apurarMes'
import { CAMPOS_DOS_HORARIOS, type HorariosDoDia } from '../frequencia/batidasDoHorario'
import { desconsideradasPorDia } from '../frequencia/desconsideradasPorDia'
import type { FrequenciaDaPessoa } from '../frequencia/frequenciaDaPessoa'
import { emOutroDia, rotuloDaPresencaDoDp, rotuloDoDia } from '../frequencia/textos'
import { rotuloDoMetodo } from '../metodoDaBatida'
import type { AjusteDeFrequencia, Batida } from '../tipos'
import { batidasDoDia, horariosDasBatidas, instantesDigitados, SEM_HORARIOS } from './correcaoDoDia'
import { OrigemDoDia } from './OrigemDoDia'
import { type DiaEmCorrecao, useCorrecaoDoDia } from './useCorrecaoDoDia'

/**
 * Shown after the schedule button is pressed and sugeridos exists. The times are only in the form
 * at that point, and nothing is recorded until it is submitted.
 */
const VIERAM_DA_ESCALA =
  'Os horários vieram da escala. Ajuste o que foi diferente e clique em "Salvar horários" para confirmar.'
const ESCALA_SEM_HORARIO =
  'Esta pessoa não tem horário cadastrado na lotação: digite os horários e clique em "Salvar horários".'

interface PropsDasBatidas extends DiaEmCorrecao {
  gravando: boolean
  /** Ausente para quem não corrige o ponto. */
  aoTirar?: (batida: Batida) => void
}

/** Também as desconsideradas. */
function BatidasDoDia({ dia, batidas, escala, gravando, aoTirar }: PropsDasBatidas) {
  // The lookup is by month and then by day: '2026-03-10' asks for '2026-03' and takes the entry of
  // the 10th. A day without an entry gives an empty list.
  const desconsideradas = desconsideradasPorDia(batidas, dia.slice(0, 7), escala).get(dia) ?? []
  // The two lists are joined into a new array before sorting, because sort works in place and
  // would otherwise reorder the source. Ordering by instant rather than by clock text keeps an
  // exit at 06:00 of the next day after an entry at 22:00.
  const doDia = [...batidasDoDia(batidas, dia, escala), ...desconsideradas].sort(
    (a, b) => instanteDaBatida(a) - instanteDaBatida(b),
  )
  if (!doDia.length) return <p className="text-sm text-slate-600">Nenhuma batida neste dia.</p>
  // For a disregarded batida, who set it aside and when replaces the method by which it was made.
  const origem = ({ metodo, desconsiderada }: Batida) =>
    desconsiderada
      ? `Desconsiderada por ${desconsiderada.por} em ${dataHoraBrAs(desconsiderada.em)}`
      : rotuloDoMetodo(metodo)
  return (
    <>
      <ul aria-label="Batidas do dia" className="divide-y divide-slate-100 text-sm">
        {doDia.map(batida => (
          <li key={batida.id} className="flex flex-wrap items-baseline justify-between gap-x-3 py-1">
            <span className={batida.desconsiderada ? 'text-slate-500 line-through' : 'text-slate-900'}>
              <b className="font-semibold tabular-nums">
                {[horaDoInstante(batida.data), emOutroDia(instanteDaBatida(batida), dia)].filter(Boolean).join(' ')}
              </b>{' '}
              {batida.tipo}
            </span>
            <span className="flex items-baseline gap-3 text-xs text-slate-600">
              {origem(batida)}
              {aoTirar && !batida.desconsiderada && (
                <button type="button" disabled={gravando} onClick={() => aoTirar(batida)} className="alvo underline">
                  {batidaSeCorrige(batida) ? 'Apagar' : 'Desconsiderar'}
                  <span className="sr-only">
                    {' '}
                    {batida.tipo} das {horaDoInstante(batida.data)}
                  </span>
                </button>
              )}
            </span>
          </li>
        ))}
      </ul>
      {aoTirar && <p className="mt-1 text-xs text-slate-600">Sobra uma batida? Desconsidere-a aqui.</p>}
    </>
  )
}

interface PropsDosHorarios {
  emCorrecao: DiaEmCorrecao
  doDia: readonly Batida[]
  /**
   * Null when the schedule offers no times; the button then only brings up the notice asking for
   * them to be typed.
   */
  sugeridos: HorariosDoDia | null
  gravando: boolean
  aoSalvar: (horarios: HorariosDoDia) => void
}

/**
 * Days are 'YYYY-MM-DD' text, so comparing them as strings follows the calendar. With dia
 * 2026-03-10, an instant on 2026-03-11 gives 'no dia seguinte' and one on 2026-03-09 gives 'na
 * véspera'. The same day or an empty emQueDia gives a falsy value, hence no hint.
 */
const quandoCai = (emQueDia: Dia, dia: Dia) =>
  emQueDia > dia ? 'no dia seguinte' : emQueDia && emQueDia < dia && 'na véspera'

/**
 * Keeps typed values apart from those read from the batidas and merges them on each render. The
 * parent receives the complete set of four times, and correcoesDoDia works out the difference from
 * what is recorded.
 */
function FormularioDosHorarios({ emCorrecao, doDia, sugeridos, gravando, aoSalvar }: PropsDosHorarios) {
  const { dia, escala } = emCorrecao
  // Só o que foi digitado: a batida que chega com a janela aberta aparece no campo dela, em vez de ser tirada ao salvar.
  const [digitados, setDigitados] = useState<Partial<HorariosDoDia>>({})
  const [pediuAEscala, setPediuAEscala] = useState(false)
  const batidos = horariosDasBatidas(doDia)
  // The typed value wins even when it is an empty string. With a recorded exit at 17:00, clearing
  // the field leaves saida as '', and on saving that means the exit is to be taken out, not that
  // it was left untouched.
  const horarios = { ...batidos, ...digitados }
  // Uses the same function as correcoesDoDia, so the day shown in the hint is the day the time
  // will be saved on. It runs on every render because each keystroke can move an exit to the next
  // day.
  const instantes = instantesDigitados(dia, horarios, doDia, escala)

  function preencherPelaEscala() {
    // Fields that already have a batida are left out, so the schedule never covers a recorded
    // time. If only the entry at 08:00 was recorded, just the other three fields take the
    // schedule's values.
    const queFaltam = Object.entries(sugeridos ?? SEM_HORARIOS).filter(
      ([campo]) => !batidos[campo as keyof HorariosDoDia],
    )
    // Replaces digitados as a whole: edits typed earlier are dropped, and a field with a batida
    // goes back to showing its time.
    setDigitados(Object.fromEntries(queFaltam))
    // Set even when there was nothing to suggest, since the notice then explains why the fields
    // stayed empty.
    setPediuAEscala(true)
  }
  function salvar(evento: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    evento.preventDefault()
    // Sends the merged times and not just digitados, because a missing time is read as a batida to
    // remove.
    aoSalvar(horarios)
  }
  return (
    <form onSubmit={salvar} className="mt-3 flex flex-col gap-3">
      <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">
        {CAMPOS_DOS_HORARIOS.map(([campo, tipo]) => (
          <CampoForm key={campo} label={tipo} hint={quandoCai(diaNoFuso(instantes.get(tipo)), dia)}>
            <CampoHora
              placeholder="--:--"
              value={horarios[campo]}
              aoMudar={hora => setDigitados(atuais => ({ ...atuais, [campo]: hora }))}
            />
          </CampoForm>
        ))}
      </div>
      {pediuAEscala && (
        <Aviso gravidade="info" papel="status">
          {sugeridos ? VIERAM_DA_ESCALA : ESCALA_SEM_HORARIO}
        </Aviso>
      )}
      <div className="flex justify-end gap-2 max-sm:flex-col">
        <Botao variante="secundario" disabled={gravando} onClick={preencherPelaEscala}>
          Preencher pela escala
        </Botao>
        <Botao type="submit" disabled={gravando}>
          Salvar horários
        </Botao>
      </div>
    </form>
  )
}

interface PropsDoDia {
  emCorrecao: DiaEmCorrecao
  apurado: DiaApurado
  frequencia: FrequenciaDaPessoa
  /**
   * Undefined when nobody launched a situação by hand. The status then falls back to null, which
   * equals the null of the 'Automático (limpar)' button and disables it, as there is nothing to
   * clear.
   */
  ajuste: AjusteDeFrequencia | undefined
  aoFechar: () => void
}

export function DiaDaFrequencia({ emCorrecao, apurado, frequencia, ajuste, aoFechar }: PropsDoDia) {
  const { ator } = useAuth()
  const { pessoa, dia, batidas, escala } = emCorrecao
  const { status, trabalhadoMin, feriado } = apurado
  const { gravando, erro, salvarHorariosDoDia, tirarBatida, lancarFrequenciaDoDia, marcarRegistroExterno } =
    useCorrecaoDoDia(emCorrecao)
  const espera = useEsperaDaRede(gravando)
  // The same selection that correcoesDoDia makes when given these batidas, so the form starts from
  // the set that saving will compare against.
  const doDia = batidasDoDia(batidas, dia, escala)
  // Taken for this date, so a change of schedule on another date does not decide the suggested
  // times.
  const jornada = jornadaNaData(frequencia.escalaInfo, dia)
  // One condition opens the removal buttons, the form and the launching block. Without an ator it
  // is false and the window is read-only.
  const corrige = !!ator && corrigeOPonto(ator)
  // Closes only when the promise yields true. On false the window stays open, with the typed times
  // still in the form and room for the error in the footer.
  const fecharSeGravou = (gravacao: Promise<boolean>) => void gravacao.then(gravou => gravou && aoFechar())
  // Worked minutes with no batida behind them, outside an externo day: the label beside the title
  // explains where the hours come from, since the list below says there are none.
  const presencaDoDp = !doDia.length && trabalhadoMin > 0 && status !== 'externo'

  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title={`${diaBr(dia)}, ${DIAS_DA_SEMANA[diaDaSemana(dia)]}`}
      subtitulo={`${pessoa.nome} · ${rotuloDoDia(apurado)} · ${duracaoEmHoras(trabalhadoMin)}`}
      footer={
        (erro || espera) && (
          <Aviso gravidade={erro ? 'impede' : 'atencao'} papel="alert" className="w-full">
            {erro || espera}
          </Aviso>
        )
      }
    >
      <OrigemDoDia
        // Num plantão, o feriado é um dia de trabalho como os outros.
        feriado={feriado && (status === 'folga' || status === 'extra')}
        nomeDoFeriado={frequencia.calendario.nomes.get(dia)}
        ajuste={ajuste}
      />
      <BlocoDaJanela titulo="Batidas" apoio={presencaDoDp ? rotuloDaPresencaDoDp(apurado.horarioDaEscala) : undefined}>
        <BatidasDoDia {...emCorrecao} gravando={gravando} aoTirar={corrige ? tirarBatida : undefined} />
        {corrige && (
          <FormularioDosHorarios
            emCorrecao={emCorrecao}
            doDia={doDia}
            sugeridos={horariosSugeridosDoDia({ ...jornada, ...horarioDaEscala(jornada) })}
            gravando={gravando}
            aoSalvar={horarios => fecharSeGravou(salvarHorariosDoDia(horarios))}
          />
        )}
      </BlocoDaJanela>
      {corrige && (
        <BlocoDaJanela titulo="Lançar o dia como" apoio="Vale acima do que as batidas dizem, sem apagar nenhuma.">
          <div className="flex flex-wrap gap-2">
            <Botao
              variante="escritorio"
              title="A pessoa marcou o ponto em outro sistema: o dia conta, sem horário."
              disabled={gravando || status === 'externo'}
              onClick={() => fecharSeGravou(marcarRegistroExterno(ajuste?.status))}
            >
              Registro externo
            </Botao>
            {[...SITUACOES_LANCADAS, null].map(situacao => (
              <Botao
                key={situacao ?? ''}
                variante="escritorio"
                disabled={gravando || situacao === (ajuste?.status ?? null) || !podeLancarSituacao(ator, situacao)}
                onClick={() => fecharSeGravou(lancarFrequenciaDoDia(situacao, horariosDasBatidas(doDia)))}
              >
                {situacao ? ROTULOS_DAS_SITUACOES[situacao] : 'Automático (limpar)'}
              </Botao>
            ))}
          </div>
        </BlocoDaJanela>
      )}
    </Janela>
  )
}
