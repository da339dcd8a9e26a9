/*
 * Dialog where the accountant reads one obligation and marks it as done, to do or not applicable.
 * `podeVirar` decides which marks are offered, `botao` draws them and `marcar` writes the change
 * straight to the document, under the rule that `acesso.ts` keeps for this collection.
 * `useAcaoDaCentral` holds the mark in progress and the error, and the parent hears of a success
 * through `aoMarcar`. The receipt is only mentioned as existing or not.
 */
import { atualizarDocumento, horaDoServidor } from '@nuvem/cliente/banco'
import { useState } from 'react'
import {
  mudancaDeSituacao,
  SITUACAO_SUBSTITUIDA,
  SITUACOES_DA_OBRIGACAO,
  situacaoDaObrigacao,
  temComprovante,
} from '@/data/base/agenda'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../pecas/acoes'
import { MINIMO_DO_MOTIVO } from '../valores/lote'
import { ChipDaObrigacao } from './ChipDaObrigacao'
import { AGENDA, type ObrigacaoDaEmpresa } from './obrigacoes'

/**
 * For each mark, the button's text comes first and the confirmation handed to `aoMarcar` second.
 */
const MARCACOES = {
  feita: ['Marcar como feita', 'Obrigação marcada como feita.'],
  a_fazer: ['Voltar para “a fazer”', 'A obrigação voltou para “a fazer”.'],
  nao_se_aplica: ['Marcar que não se aplica', 'Marcada: não se aplica a esta empresa.'],
} as const

interface Props {
  o: ObrigacaoDaEmpresa
  aoFechar: () => void
  aoMarcar: (confirmacao: string) => void
}

export function ObrigacaoNaAgenda({ o, aoFechar, aoMarcar }: Props) {
  const uid = useAuth().ator?.uid
  const [motivo, setMotivo] = useState('')
  const { indo, erro, rodar } = useAcaoDaCentral()
  // Offers the marks that differ from the current one, and none on a replaced obligation: one
  // stored as "feita" can go to "a_fazer" or "nao_se_aplica". The first test keeps the button in
  // place while its own write is under way, even if the updated obligation arrives before the
  // action ends.
  const podeVirar = (situacao: string) =>
    indo === situacao || (o.situacao !== situacao && o.situacao !== SITUACAO_SUBSTITUIDA)

  async function marcar(situacao: keyof typeof MARCACOES) {
    // The mark must be signed with the caller's uid, which the access rule compares with the
    // session, so nothing is sent while it is unknown.
    if (!uid) return
    // The time comes from the server and not from this device's clock, since the rule demands the
    // current hour in `situacaoEm`. The change must also stay within the four marking fields, or
    // the whole write is refused.
    const campos = mudancaDeSituacao(situacao, motivo, uid, horaDoServidor())
    // The confirmation depends on the result of `rodar`. When the write fails, the dialog stays
    // open with the typed reason and the error below it.
    if (await rodar(situacao, () => atualizarDocumento(docDoAmbiente(AGENDA, o.id), campos), 'marcar a situação'))
      aoMarcar(MARCACOES[situacao][1])
  }
  // Gives false when the mark is not on offer, which React renders as nothing. "nao_se_aplica"
  // passes `disabled` while the trimmed reason is too short, the same minimum the access rule
  // applies.
  const botao = (situacao: keyof typeof MARCACOES, disabled = false) =>
    podeVirar(situacao) && (
      <BotaoDaCentral
        variant={situacao === 'feita' ? 'primary' : 'neutral'}
        disabled={disabled}
        ocupado={indo === situacao}
        onClick={() => marcar(situacao)}
      >
        {MARCACOES[situacao][0]}
      </BotaoDaCentral>
    )

  return (
    <Janela open title={`${o.nome} — ${mesBr(o.competencia)}`} aoFechar={aoFechar}>
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>
          Vencimento legal: <strong>{diaBr(o.vencimento)}</strong> · sua meta {diaBr(o.meta)} ·{' '}
          <ChipDaObrigacao s={situacaoDaObrigacao(o, hoje())} />
        </p>
        <p>{[o.explicacao, o.observacao].filter(Boolean).join(' ')}</p>
        <p>
          {temComprovante(o)
            ? `${SITUACOES_DA_OBRIGACAO.comprovante_anexado} pela empresa.`
            : 'O comprovante, quem anexa é o administrador do cliente.'}
        </p>
        {o.situacao === 'nao_se_aplica' && o.situacaoMotivo && <p>Motivo: {o.situacaoMotivo}</p>}
        <div className="flex flex-wrap gap-2">
          {botao('feita')}
          {botao('a_fazer')}
        </div>
        {podeVirar('nao_se_aplica') && (
          <div className="flex flex-col items-start gap-2 border-t border-slate-200 pt-3">
            <CampoForm
              className="self-stretch"
              label="Por que não se aplica a esta empresa"
              hint={`Pelo menos ${MINIMO_DO_MOTIVO} letras.`}
            >
              <CaixaDeTexto rows={2} maxLength={500} value={motivo} aoMudar={setMotivo} />
            </CampoForm>
            {botao('nao_se_aplica', motivo.trim().length < MINIMO_DO_MOTIVO)}
          </div>
        )}
        <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      </div>
    </Janela>
  )
}
