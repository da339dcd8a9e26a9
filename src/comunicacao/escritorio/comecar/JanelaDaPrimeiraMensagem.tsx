/*
 * Asks for the first message to a person and hands it to the office connector, then opens the
 * resulting conversation. The person goes as `tipo` and `id`, not as a phone number.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { AvisoConexaoNaoOficial } from '../conexao/AvisoConexaoNaoOficial'
import { chamarAcaoDoConector } from '../conexao/chamarAcaoDoConector'
import type { PessoaParaConversa } from './pessoasParaConversa'

interface Props {
  pessoa: PessoaParaConversa
  aoFechar: () => void
  aoAbrirConversa: (conversaId: string) => void
}

export function JanelaDaPrimeiraMensagem({ pessoa, aoFechar, aoAbrirConversa }: Props) {
  const { tipo, id, nome, telefoneFinal } = pessoa
  const [texto, setTexto] = useState('')
  const { gravar, gravando } = useGravacao()
  // Text made only of spaces counts as empty, though what is sent is the text as typed.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ texto: !texto.trim() && 'Escreva a mensagem.' }))
  async function enviar() {
    if (cobrarErros()) return
    // `fazer` returns the notice text, so the conversation id leaves through this outer variable.
    // It is filled only once the connector answers, and read only if `gravar` reports success;
    // otherwise the window keeps the text for another try.
    let conversa = ''
    const fazer = async () => {
      conversa = (await chamarAcaoDoConector('comecar', { pessoa: { tipo, id }, texto })).conversaId
      return 'Mensagem na fila do computador do escritório.'
    }
    if (await gravar(fazer, 'começar a conversa')) aoAbrirConversa(conversa)
  }
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Começar conversa"
      subtitulo={`${nome} · final ${telefoneFinal}`}
      principal={{ rotulo: 'Enviar', fazendo: 'Enviando…', gravando, aoClicar: enviar }}
    >
      <div className="flex flex-col gap-4">
        <AvisoConexaoNaoOficial />
        <CampoForm label="Primeira mensagem" error={erros.texto} required>
          <CaixaDeTexto rows={4} maxLength={4_096} value={texto} aoMudar={setTexto} autoFocus />
        </CampoForm>
      </div>
    </Janela>
  )
}
