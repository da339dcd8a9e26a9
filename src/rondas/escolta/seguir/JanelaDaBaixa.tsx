/*
 * Asks for a note and whether the report has gone to the client, then sends both as the darBaixa
 * action for this mission. The two answers live in local state, and JanelaDeAcao receives darBaixa
 * as its main action.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { acaoDeEscolta } from '../acaoDeEscolta'
import type { Escolta } from '../tipos'

/** A baixa da própria empresa. */
export function JanelaDaBaixa({ escolta: { id, codigo }, aoFechar }: { escolta: Escolta; aoFechar: () => void }) {
  const [observacao, setObservacao] = useState('')
  const [relatorioEnviado, setRelatorioEnviado] = useState(false)

  async function darBaixa() {
    await acaoDeEscolta<typeof import('../../cliente/servidor/darBaixa.acao')>({
      acao: 'darBaixa',
      escoltaId: id,
      observacao,
      relatorioEnviado,
    })
    // Reached only once the action has resolved; a failed action throws past this line, so the
    // success sentence is never returned for it.
    return 'Baixa dada.'
  }

  return (
    <JanelaDeAcao
      title="Dar baixa no serviço"
      subtitulo={codigo}
      principal={{ rotulo: 'Dar baixa', oQueSeFazia: 'dar a baixa', fazer: darBaixa }}
      aoFechar={aoFechar}
    >
      <CampoForm label="Observação">
        <CaixaDeTexto rows={3} maxLength={1000} value={observacao} aoMudar={setObservacao} />
      </CampoForm>
      <LinhaDeMarcar checked={relatorioEnviado} aoMudar={setRelatorioEnviado}>
        O relatório já foi enviado ao cliente
      </LinhaDeMarcar>
    </JanelaDeAcao>
  )
}
