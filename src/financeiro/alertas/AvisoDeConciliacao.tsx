/*
 * Opens a window reminding the user to reconcile the bank statements, when the alert is due on
 * screen and this user is one of its recipients. It has no permanent dismissal: each way out of it
 * stores a snooze, and the window returns once that has run out, if the conditions still hold. The
 * snooze end is kept both in component state and on the device, and is compared with a ticking
 * clock on each render. The caller decides whether there is anything late to show; an empty list
 * does not hide the window.
 */
import { AlarmClock, Landmark } from 'lucide-react'
import { useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { agoraEmMs } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Ator } from '@/sessao/permissoes/ator'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import type { FrescorDoExtrato } from '../conciliacao/extratos/frescorDoExtrato'
import { type AlertaDeConciliacao, ehHoraDoAlerta, recebeOAlerta } from './alertaDeConciliacao'
import { ContasAtrasadas, ENDERECO_DA_CONCILIACAO, ehGrave } from './ContasAtrasadas'

/**
 * Feeds both the snooze length and the button label, so the two can't drift apart.
 */
const MINUTOS_DA_SONECA = 30

interface Props {
  lista: readonly FrescorDoExtrato[]
  alerta: AlertaDeConciliacao
  ator: Ator
}

/**
 * The hooks run before the early return, as React needs them in the same order on every render,
 * even while the window is hidden.
 */
export function AvisoDeConciliacao({ lista, alerta, ator }: Props) {
  const [agora, { pathname }, navegar] = [useAgora(), useLocation(), useNavigate()]
  // The uid is part of the key so that people sharing a device don't snooze the reminder for one
  // another.
  const chave = `aviso-de-conciliacao:${ator.uid}`
  // Zero means no snooze made here. Setting this state hides the window at once, without waiting
  // for the next tick of the clock; the later of this time and the stored one wins. A stored value
  // that is absent or not a number counts as 0.
  const [adiadoAqui, setAdiadoAqui] = useState(0)
  // Relido a cada volta do relógio: quem adia numa aba adia em todas.
  const adiado = agora < Math.max(adiadoAqui, Number(lerDoAparelho(chave)) || 0)
  // Both must hold: the alert is due for the `tela` channel at this moment, and the user is among
  // those it goes to.
  const naHora = ehHoraDoAlerta(alerta, 'tela', agora) && recebeOAlerta(ator, alerta)
  // On the reconciliation screen the window would cover the very work it asks for. The prefix test
  // also takes in the addresses below that one.
  if (!naHora || adiado || pathname.startsWith(ENDERECO_DA_CONCILIACAO)) return null

  // Reads the time afresh, since `agora` dates from the last tick. Pressed at 15:00, it stores
  // 15:30 in milliseconds, and the window is hidden while the clock is before that.
  function adiar() {
    const ate = agoraEmMs() + MINUTOS_DA_SONECA * 60_000
    guardarNoAparelho(chave, String(ate))
    setAdiadoAqui(ate)
  }
  // Snoozes before leaving, otherwise the window could open again as soon as the user left the
  // reconciliation screen.
  function conciliar() {
    adiar()
    navegar(ENDERECO_DA_CONCILIACAO)
  }

  // Takes the first name only: "  Ana Maria " becomes "Ana". A missing or blank name gives an
  // empty or undefined value, and the greeting is then just "Olá".
  const nome = ator.perfil?.nome?.trim().split(/\s+/)[0]
  const rodape = (
    <>
      <Botao variante="secundario" icone={<AlarmClock aria-hidden size={16} />} onClick={adiar}>
        Lembrar em {MINUTOS_DA_SONECA} min
      </Botao>
      <Botao icone={<Landmark aria-hidden size={16} />} onClick={conciliar}>
        Fazer a conciliação agora
      </Botao>
    </>
  )
  // Closing the window counts as a snooze, the same as the button, so it can't be silenced for
  // longer by closing it.
  return (
    <Janela open title="Conciliação bancária do dia" aoFechar={adiar} footer={rodape}>
      <div className="flex flex-col gap-4 text-sm text-slate-700">
        <p>
          Olá{nome && `, ${nome}`}. É hora da conferência do dia anterior: importe o extrato do banco e concilie os
          lançamentos.
        </p>
        <ContasAtrasadas lista={lista} />
        {lista.some(ehGrave) && (
          <Aviso gravidade="impede">
            Há conta com mais de um dia útil sem extrato: o saldo que o sistema mostra já não é o do banco.
          </Aviso>
        )}
        <p className="text-xs text-slate-600">
          Este aviso volta enquanto faltar extrato. Quem recebe e o horário se configuram em Administração → Alertas do
          Financeiro.
        </p>
      </div>
    </Janela>
  )
}
