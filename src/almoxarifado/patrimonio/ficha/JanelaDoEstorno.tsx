/*
 * Asks why an event was wrong and records an 'estorno' event that points to it by id. The reason
 * lives in local state, is checked on confirm, and goes out as the observation of the new event.
 * The dialog closes only after the write succeeds.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { registrarEventoDoAtivo } from '../../bens/registrarEvento'
import type { Ativo, EventoDoAtivo } from '../../tipos'
import { tituloDoEvento } from './eventoNaTela'

/**
 * Counted after trimming: " erro " has four letters left and is refused, while "engano" passes
 * with six.
 */
const MENOR_MOTIVO = 5

interface Props {
  ativo: Ativo
  evento: EventoDoAtivo
  aoFechar: () => void
}

export function JanelaDoEstorno({ ativo, evento, aoFechar }: Props) {
  const { ator } = useAuth()
  const [motivo, setMotivo] = useState('')
  const { gravar, gravando } = useGravacao()
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    motivo: motivo.trim().length < MENOR_MOTIVO && 'Diga por que o registro estava errado.',
  }))

  async function estornar() {
    if (cobrarErros()) return
    // The same trimmed text that was measured is what gets stored, and estornaEventoId ties this
    // event to the one it undoes.
    const dados = { tipo: 'estorno', estornaEventoId: evento.id, observacao: motivo.trim() } as const
    const feito = await gravar(async () => {
      await registrarEventoDoAtivo(ativo, dados, ator)
      return 'Estornado. Os dois registros ficam na linha do tempo.'
    }, 'estornar')
    // On failure the dialog stays open and the typed reason is kept.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={`Estornar "${tituloDoEvento(evento)}"`}
      subtitulo="O bem volta a estar como antes deste registro."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Estornar', fazendo: 'Estornando…', gravando, aoClicar: estornar }}
    >
      <CampoForm label="Motivo" required error={erros.motivo}>
        <CaixaDeTexto value={motivo} aoMudar={setMotivo} maxLength={300} rows={3} />
      </CampoForm>
    </Janela>
  )
}
