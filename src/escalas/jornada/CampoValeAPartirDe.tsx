/*
 * Picks the day from which a change of schedule or post takes effect, and asks for confirmation
 * when days already past would change sides. A future day is not accepted: the parent receives
 * today, while local state keeps the refused day for the warning. The effect of the change and the
 * closed-month notice are worked out from the parent's current value. The confirmation box keeps
 * no state of its own and compares the parent's confirmed key with that of the summary on screen.
 */
import { useLayoutEffect, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Atalho } from './Atalho'
import type { JornadaComHistorico } from './jornadaPorData'
import { atalhosDoValeAPartirDe, avisoDoMesFechado, efeitoDaTroca, type JornadaDescrita } from './trocaDeEscala'

interface PropsDoCampo {
  valor: Dia
  aoMudar: (dia: Dia) => void
  hoje: Dia
  antes?: JornadaComHistorico | null
  depois?: JornadaDescrita | null
  /** A pessoa passa a outro posto, tenha ou não mudado também de jornada. */
  mudaDePosto?: boolean
  /** A folha do mês de `valor` está fechada. */
  mesFechado?: boolean
}

const SO_A_JORNADA =
  'Os dias antes desta data continuam medidos pela jornada de antes — ela fica guardada na lotação. Escolha um dia já passado só para corrigir um cadastro que estava errado.'
const OUTRO_POSTO =
  'Os dias antes desta data continuam no posto de antes, ou na reserva técnica, e com a jornada que então valia: no ponto, na folha, na agenda e na medição do cliente.'

export function CampoValeAPartirDe({ valor, aoMudar, hoje, antes, depois, mudaDePosto, mesFechado }: PropsDoCampo) {
  // Needs both the old and the new schedule; with either one absent no effect is described.
  const efeito = antes && depois && efeitoDaTroca({ antes, depois, aPartirDe: valor, hoje })
  const recusa = avisoDoMesFechado(valor, mesFechado)
  // Stays after the field has gone back to today, so the warning can still name the day that was
  // asked for. The next choice replaces or clears it.
  const [adiantado, setAdiantado] = useState<Dia>('')
  // O campo só troca o que se escreveu quando o valor muda, e "hoje" já podia ser o valor: mostra por um instante o dia recusado.
  const [recusado, setRecusado] = useState<Dia>('')
  // A layout effect runs before the browser paints, so the refused day passes through the field's
  // value without being seen. Clearing it gives the field a value different from the one before,
  // which makes it rewrite its text.
  useLayoutEffect(() => {
    if (recusado) setRecusado('')
  }, [recusado])

  // Serves both the field and the shortcuts. With today at 2026-11-05, choosing 2026-11-09 sends
  // 2026-11-05 to the parent and keeps the 9th for the warning; choosing 2026-11-01 is passed on
  // as it is and removes the warning.
  function escolher(dia: Dia) {
    // ISO days sort as text in calendar order, so a plain comparison is enough; the empty string
    // means nothing was refused.
    const futuro = dia > hoje ? dia : ''
    setAdiantado(futuro)
    setRecusado(futuro)
    aoMudar(futuro ? hoje : dia)
  }

  return (
    <div className="flex min-w-0 flex-col gap-2">
      <div className="flex flex-wrap items-end gap-2">
        <CampoForm label={`A ${mudaDePosto ? 'mudança' : 'jornada nova'} vale a partir de`} className="w-56">
          <CampoData value={recusado || valor} max={valor > hoje ? valor : hoje} aoMudar={escolher} />
        </CampoForm>
        {atalhosDoValeAPartirDe(hoje).map(({ rotulo, dia }) => (
          <Atalho key={dia} marcado={dia === valor} onClick={() => escolher(dia)}>
            {rotulo}
          </Atalho>
        ))}
      </div>
      {adiantado && (
        <Aviso papel="alert">
          {`Uma mudança não se marca para a frente: esta vale desde hoje, ${diaBr(hoje)}. Para começar em ${diaBr(adiantado)}, salve-a nesse dia, ou use "Remanejar" para os primeiros dias.`}
        </Aviso>
      )}
      {efeito && <p className="text-sm text-slate-800">{efeito}</p>}
      {recusa && (
        <Aviso gravidade="impede" papel="alert">
          {recusa}
        </Aviso>
      )}
      <p className="text-xs leading-4 text-slate-600">{mudaDePosto ? OUTRO_POSTO : SO_A_JORNADA}</p>
    </div>
  )
}

interface PropsDaConfirmacao {
  /**
   * The key identifies what is being confirmed, so it has to change whenever the summary does;
   * otherwise an old tick would count for new figures.
   */
  resumo: { chave: string; texto: string; viramTrabalho: number; viramFolga: number; pessoas?: number }
  confirmadoChave: string | null
  /**
   * Receives the key of the summary on screen when ticked, and null when the tick is taken back.
   */
  aoConfirmar: (chave: string | null) => void
  motivoDaDuvida?: string | null
}

/** A confirmação vale para este resumo: se ele muda, confirma-se de novo. */
export function ConfirmacaoDosDiasPassados({
  resumo,
  confirmadoChave,
  aoConfirmar,
  motivoDaDuvida,
}: PropsDaConfirmacao) {
  // Without a number of people it counts as one, and the sentence leaves out how many postings are
  // touched.
  const { chave, texto, viramTrabalho, viramFolga, pessoas = 1 } = resumo
  return (
    <Aviso papel="alert">
      <p>
        {texto}
        {motivoDaDuvida && ` (${motivoDaDuvida}.)`}
      </p>
      <label className="mt-2 flex items-start gap-2 font-medium">
        <input
          type="checkbox"
          className="mt-0.5 size-4 shrink-0"
          checked={confirmadoChave === chave}
          onChange={({ target }) => aoConfirmar(target.checked ? chave : null)}
        />
        {`Li e confirmo: ${viramTrabalho + viramFolga} dia(s) já passado(s) mudam de lado${pessoas > 1 ? ` em ${pessoas} lotações` : ''}.`}
      </label>
    </Aviso>
  )
}
