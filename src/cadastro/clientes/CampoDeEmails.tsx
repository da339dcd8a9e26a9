/*
 * Shows an e-mail input with an add button for one recipient list. The typed text belongs to the
 * parent, through `texto` and `aoDigitar`; only the refusal of the last attempt is kept here.
 * Enter and the button both run `adicionar`, which either shows that refusal or passes the
 * accepted e-mails to `aoAdicionar`.
 */
import { useState } from 'react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { adicionarEmails } from './adicionarEmails'
import { idDoCampoDeEmail } from './formularioDoCliente'

interface PropsDoCampo {
  /** O setor, ou outra lista de endereços. */
  lista: string
  rotulo: string
  exemplo: string
  atuais: readonly string[]
  maximo: number
  passouDoMaximo: string
  texto: string
  /** O de quem salvou sem adicionar o que digitou. */
  erroDoFormulario?: string | false | null
  aoDigitar: (texto: string) => void
  aoAdicionar: (emails: string[]) => void
}

export function CampoDeEmails({
  lista,
  rotulo,
  exemplo,
  texto,
  erroDoFormulario,
  aoDigitar,
  aoAdicionar,
  ...limites
}: PropsDoCampo) {
  const [recusa, setRecusa] = useState('')
  // The local refusal wins; when it is empty, the error from the form shows through.
  const erro = recusa || erroDoFormulario
  const id = idDoCampoDeEmail(lista)

  function adicionar() {
    if (!texto.trim()) return
    const resposta = adicionarEmails(limites.atuais, texto, limites.maximo, limites.passouDoMaximo)
    if ('erro' in resposta) return setRecusa(resposta.erro)
    // The input is not emptied here, since its text is the parent's to change.
    aoAdicionar(resposta.emails)
  }

  return (
    <div data-erro-no-campo={erro ? '' : undefined}>
      <div className="flex gap-2">
        <CampoTexto
          id={id}
          type="text"
          inputMode="email"
          autoComplete="off"
          aria-label={rotulo}
          aria-describedby={erro ? `${id}-erro` : undefined}
          error={erro}
          placeholder={exemplo}
          value={texto}
          aoMudar={texto => {
            // A refusal describes the text as it was, so it goes away at the first edit.
            setRecusa('')
            aoDigitar(texto)
          }}
          onKeyDown={evento => {
            if (evento.key !== 'Enter') return
            // Without this, Enter could also submit a form around the input.
            evento.preventDefault()
            adicionar()
          }}
        />
        <Botao variante="secundario" disabled={!texto.trim()} onClick={adicionar}>
          Adicionar
        </Botao>
      </div>
      {erro && (
        <p id={`${id}-erro`} role="alert" className="mt-1 text-xs leading-4 break-words text-red-700">
          {erro}
        </p>
      )}
    </div>
  )
}
