/*
 * Asks why a lead was lost, in a window with a required reason and an optional detail. The button
 * and Enter in the detail field both go through `confirmar`, which saves by way of `useGravacao`
 * and closes the window only when the save went well.
 */
import { type KeyboardEvent, useState } from 'react'
import { MOTIVOS_DE_PERDA, type Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'

/**
 * The keys must match the texts in `MOTIVOS_DE_PERDA` letter by letter; a reason without an entry
 * falls back to 'Detalhe' with no error.
 */
const ROTULO_DO_DETALHE: Record<string, string> = {
  Concorrente: 'Qual concorrente ganhou',
  'Exigência que não atendemos': 'Qual exigência',
  Outro: 'O que aconteceu',
}

interface Props {
  lead: Pick<Oportunidade, 'nome'>
  /** Devolve a frase a dizer. */
  aoConfirmar: (motivo: string, detalhe: string) => Promise<string>
  aoFechar: () => void
}

export function RegistrarPerda({ lead, aoConfirmar, aoFechar }: Props) {
  // Empty until a reason is picked, which keeps the button disabled and the detail field hidden.
  // Switching reasons doesn't clear a detail already typed.
  const [motivo, setMotivo] = useState('')
  const [detalhe, setDetalhe] = useState('')
  const { gravar, gravando } = useGravacao()

  async function confirmar() {
    // The detail goes out trimmed and may be an empty string. A falsy answer from `gravar` leaves
    // the window open with the choices intact.
    if (motivo && (await gravar(() => aoConfirmar(motivo, detalhe.trim()), 'registrar a perda'))) aoFechar()
  }
  function aoTeclar(evento: KeyboardEvent) {
    // An Enter pressed during text composition only confirms the characters being composed, so it
    // mustn't send the form.
    if (evento.key !== 'Enter' || evento.nativeEvent.isComposing) return
    evento.preventDefault()
    void confirmar()
  }

  return (
    <Janela
      open
      title="Registrar perda"
      subtitulo={lead.nome}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Registrar perda',
        fazendo: 'Registrando…',
        gravando,
        disabled: !motivo,
        aoClicar: confirmar,
      }}
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-700">
          Escolha o motivo principal. É dele que sai o relatório de por que perdemos.
        </p>
        <GrupoForm label="Motivo" required>
          <div className="grid gap-x-4 sm:grid-cols-2">
            {MOTIVOS_DE_PERDA.map(opcao => (
              <label key={opcao} className="alvo flex cursor-pointer items-center gap-2.5 text-sm text-slate-800">
                <input
                  type="radio"
                  name="motivo-da-perda"
                  checked={motivo === opcao}
                  onChange={() => setMotivo(opcao)}
                  className="size-4 shrink-0 accent-marca-600"
                />
                {opcao}
              </label>
            ))}
          </div>
        </GrupoForm>
        {motivo && (
          <CampoForm label={ROTULO_DO_DETALHE[motivo] ?? 'Detalhe'} hint="Opcional. Uma linha basta.">
            <CampoTexto maxLength={200} value={detalhe} aoMudar={setDetalhe} onKeyDown={aoTeclar} />
          </CampoForm>
        )}
      </div>
    </Janela>
  )
}
