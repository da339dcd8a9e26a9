/*
 * Asks for the reason behind one missed or incomplete lap and records it before the next round can
 * begin. Both buttons go through registrar, which writes the justification with gravarComPendencia
 * and only then calls aoJustificar, so the parent can move to the next item in its queue. The
 * emergency button records a fixed motive and marks it as pending, leaving the real explanation
 * for later.
 */
import { useState } from 'react'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { useAuth } from '@/sessao/contexto'
import {
  MOTIVOS_INCOMPLETA,
  MOTIVOS_NAO_INICIADA,
  type PendenciaDeJustificativa,
  textoDaPendencia,
} from '../programar/rondaProgramacao'
import type { Ronda } from '../tipos'
import { justificarVolta } from './justificarVolta'

/**
 * Saved as the motive itself, so changing the wording changes what new records say.
 */
const EMERGENCIA = 'EMERGÊNCIA — justifico depois'

interface Props {
  pendencia: PendenciaDeJustificativa
  ronda: Ronda
  /** Quantas faltam, com esta. */
  faltam: number
  /**
   * Called only after the write was not rejected; the parent takes this item off its queue in
   * response.
   */
  aoJustificar: () => void
  aoFechar: () => void
}

/** O que houve com uma volta perdida ou incompleta: pergunta-se antes de começar a seguinte. */
export function JustificarAntes({ pendencia, ronda, faltam, aoJustificar, aoFechar }: Props) {
  const notify = useToast()
  const { ator } = useAuth()
  const [motivo, setMotivo] = useState('')
  const [detalhe, setDetalhe] = useState('')
  const { hora, tipo, rondaNome } = pendencia

  // pendente tells a deferred reason from a given one. Any detail already typed is kept in both
  // cases, and a blank one is stored as null.
  async function registrar(dito: string, pendente: boolean): Promise<undefined> {
    // Only the normal button can stop here, with no motive chosen; the emergency text is never
    // empty, so that path asks for nothing.
    if (!dito) throw new Error('Escolha o motivo.')
    const { rejeitado } = await gravarComPendencia(
      justificarVolta(pendencia, ronda, ator, { motivo: dito, detalhe: detalhe.trim() || null, pendente }),
      undefined,
      `Justificativa das ${hora} — ${rondaNome}`,
    )
    // Throwing skips aoJustificar, so the same lap stays on screen with its fields filled in and
    // can be tried again.
    if (rejeitado) throw new Error('O servidor recusou a justificativa. Atualize a tela e tente de novo.')
    // Said only on the last item: with three pending laps, three emergency taps give a single
    // message, when faltam reaches 1.
    if (pendente && faltam === 1) notify('Registrado como emergência — a central foi avisada.')
    // Sem frase a janela não se fecha por si: ela dá lugar à pendência seguinte, ou ao começo da ronda.
    aoJustificar()
  }

  return (
    <JanelaDeAcao
      title="Antes de começar, diga o que houve"
      subtitulo={faltam > 1 ? `${rondaNome} · faltam ${faltam}` : rondaNome}
      fraseDoErro={erro => (erro as Error).message}
      principal={{
        rotulo: 'Registrar',
        oQueSeFazia: 'registrar a justificativa',
        fazer: () => registrar(motivo, false),
      }}
      outro={{
        rotulo: 'Emergência',
        oQueSeFazia: 'registrar a emergência',
        fazer: () => registrar(EMERGENCIA, true),
      }}
      aoFechar={aoFechar}
    >
      <p className="font-medium text-slate-900">{textoDaPendencia(pendencia)}.</p>
      <CampoForm label="Motivo">
        <Selecao
          value={motivo}
          vazio="Escolha o motivo"
          ordenar={false}
          opcoes={tipo === 'nao_iniciada' ? MOTIVOS_NAO_INICIADA : MOTIVOS_INCOMPLETA}
          aoEscolher={setMotivo}
        />
      </CampoForm>
      <CampoForm label="Detalhe">
        <CaixaDeTexto maxLength={500} value={detalhe} aoMudar={setDetalhe} />
      </CampoForm>
      <p>Numa emergência, toque em "Emergência" e comece já: a central pergunta o motivo depois.</p>
    </JanelaDeAcao>
  )
}
