/*
 * Asks the person to prove they are at the place by scanning its plate, or to say why they cannot.
 * A scanned text goes through recusaDoQr; if accepted, it is written to the draft through mudar,
 * and the next render shows the confirmation in place of the form. The draft is owned by the
 * caller, and the one thing kept here is whether the reader is open.
 */
import { MapPinCheck, QrCode } from 'lucide-react'
import { useState } from 'react'
import { LeitorQR } from '@/data/aparelho/LeitorQR'
import { agoraEmISO, horaDoInstante } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { lerQrDoLocal } from '../qrDoLocal'
import type { RascunhoDoChecklist } from './rascunho'

const MOTIVOS_SEM_QR = ['O QR está danificado ou apagado', 'O QR não está no local', 'A câmera do aparelho não abre']

/** O que dizer do código lido; vazio quando é o deste checklist. */
export function recusaDoQr(texto: string, { orgId, modeloId }: { orgId: string; modeloId: string }): string {
  // The checks go from general to specific, so the person gets the most useful message: not a
  // checklist code, then another company, then another checklist. A code from the right company
  // but the wrong template reaches the last one.
  const lido = lerQrDoLocal(texto)
  if (!lido) return 'Este QR não é de um checklist. Procure a placa do local.'
  if (lido.orgId !== orgId) return 'Este QR é de outra empresa.'
  if (lido.modeloId !== modeloId) return 'Este QR é de outro checklist — confira se está no local certo.'
  return ''
}

interface Props {
  modeloId: string
  rascunho: RascunhoDoChecklist
  mudar: (mudanca: Partial<RascunhoDoChecklist>) => void
}

/** A prova de que a pessoa está no local vem antes das respostas. */
export function ConfirmarLocal({ modeloId, rascunho: { qrLido, qrMotivo }, mudar }: Props) {
  const notify = useToast()
  const { orgId } = useAuth()
  const [lendo, setLendo] = useState(false)

  // Closes the reader first, whatever the result, so a refused code shows its message and the
  // person has to press the button again to retry.
  function receber(texto: string) {
    setLendo(false)
    const recusa = recusaDoQr(texto, { orgId: orgId ?? '', modeloId })
    if (recusa) return notify(recusa, 'error')
    // Stores the raw text with the moment of reading, and clears any reason given earlier, because
    // a reading and an excuse for not reading should not stand together.
    mudar({ qrLido: { texto, em: agoraEmISO() }, qrMotivo: '' })
    notify('Local confirmado. Pode começar.')
  }

  // The hooks above must stay ahead of this early return, so that they run in the same order on
  // every render.
  if (qrLido)
    return (
      <Aviso gravidade="certo">
        <MapPinCheck aria-hidden size={16} className="mr-1 inline" />
        Local confirmado às {horaDoInstante(qrLido.em)}.
      </Aviso>
    )
  // Choosing a reason does not hide the scan button, so a later successful scan can still replace
  // it.
  return (
    <section className="cartao flex flex-col gap-3">
      <div>
        <h3 className="font-semibold text-slate-900">Confirme que está no local</h3>
        <p className="text-sm text-slate-600">Leia o QR da placa deste checklist para começar.</p>
      </div>
      <Botao className="min-h-12" icone={<QrCode aria-hidden size={18} />} onClick={() => setLendo(true)}>
        Ler o QR da placa
      </Botao>
      <CampoForm label="Não consegue ler?">
        <Selecao
          value={qrMotivo ?? ''}
          aoEscolher={motivo => mudar({ qrMotivo: motivo })}
          vazio="Escolha o motivo"
          opcoes={MOTIVOS_SEM_QR}
        />
      </CampoForm>
      {lendo && <LeitorQR titulo="Aponte para o QR da placa" aoLer={receber} aoFechar={() => setLendo(false)} />}
    </section>
  )
}
