/*
 * Shows what can be done about one divergence: a link, a notice, or a form for accepting it with a
 * written reason. The parent owns whether the panel is open, through aberta and abrir; the text
 * and the outcome live here. Sending goes through rodar, whose result becomes aceita and swaps the
 * form for the confirmation.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { useArea } from '../entrar/area'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../pecas/acoes'
import { LinkDaArea } from '../pecas/TelaDaCentral'
import { MINIMO_DO_MOTIVO } from '../valores/lote'
import type { DivergenciaDaCentral } from '../valores/tipos'
import { analisarDivergencia } from './chamadas'
import { MAXIMO_DO_TEXTO } from './pedidoDeAjuste'

interface Props {
  divergencia: Pick<DivergenciaDaCentral, 'id' | 'origem'>
  aberta: boolean
  /** Abre a fechada e fecha a aberta. */
  abrir: () => void
}

export function AnaliseDaDivergencia({ divergencia: { id, origem }, aberta, abrir }: Props) {
  const { orgId, responsavel } = useArea()
  // Outlives closing the panel, because just the fields are unmounted: a half-written reason is
  // there when it opens again.
  const [justificativa, setJustificativa] = useState('')
  // Local to this instance: it shows the confirmation without waiting for the divergence to be
  // read again.
  const [aceita, setAceita] = useState(false)
  const { indo, erro, rodar } = useAcaoDaCentral()
  // The exits come after the hooks, which must run in the same order on each render. This one
  // comes first, so a divergence from 'migracao' leads to its own screen even for someone who is
  // not responsavel.
  if (origem === 'migracao') return <LinkDaArea tela="linha-de-base">Resolver na linha de base →</LinkDaArea>
  if (aceita) return <AvisoDaCentral tom="ok">Aceita como está — ficou no histórico.</AvisoDaCentral>
  if (!responsavel) return <p className="text-sm text-slate-600">Só o contador responsável analisa as divergências.</p>

  // Sends the reason as typed, while the button counts it trimmed: spaces alone do not reach
  // MINIMO_DO_MOTIVO, yet those around a valid reason are sent along.
  const enviar = () => analisarDivergencia({ orgId, divergenciaId: id, acao: 'aceitar', justificativa })
  return (
    <div className="flex flex-col items-start gap-2 text-sm text-slate-600">
      <Botao variante="escritorio" aria-expanded={aberta} onClick={() => abrir()}>
        {aberta ? 'Fechar' : 'Analisar'}
      </Botao>
      {aberta && (
        <>
          <p>Aceitar como está não muda nada no sistema do cliente: registra que você viu a diferença e concorda.</p>
          <CampoForm
            className="self-stretch"
            label="Por que aceitar como está (fica no histórico)"
            hint={`Pelo menos ${MINIMO_DO_MOTIVO} letras.`}
          >
            <CaixaDeTexto maxLength={MAXIMO_DO_TEXTO} value={justificativa} aoMudar={setJustificativa} />
          </CampoForm>
          <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
          <BotaoDaCentral
            ocupado={!!indo}
            disabled={justificativa.trim().length < MINIMO_DO_MOTIVO}
            onClick={async () => setAceita(await rodar(id, enviar, 'analisar a divergência'))}
          >
            Aceitar como está
          </BotaoDaCentral>
        </>
      )}
    </div>
  )
}
