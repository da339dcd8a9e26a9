/*
 * Edits the list of e-mails that may open the follow-up link. Typed text stays in local state
 * until "Adicionar" or Enter passes it through juntarEmails, which returns either the new list or
 * a sentence to show; only a list reaches the parent. The editor appears once the saved list has
 * been loaded, so nobody edits over a list not yet read.
 */
import { X } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { lerEmails } from '@/data/texto/email'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useCampoSemValor } from '@/data/ui/formulario/camposSemValor'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { MAX_EMAILS_DO_ACOMPANHAMENTO } from '../vocabulario'

/** A lista com o que se digitou, ou a frase do que não deu. */
export function juntarEmails(emails: readonly string[], digitado: string): string[] | string {
  const lidos = lerEmails(digitado)
  // One invalid address refuses the whole input, valid ones included, so nothing is added by
  // halves. At most three of the bad ones are quoted, to keep the message short.
  if (lidos.tortos.length) return `Não é um e-mail válido: ${lidos.tortos.slice(0, 3).join(', ')}`
  // A Set drops repeats and keeps first positions: a, b plus b, c gives a, b, c. The uniqueness
  // also matters to the display, where the e-mail is the key.
  const todos = [...new Set([...emails, ...lidos.emails])]
  // The limit is counted after repeats are dropped, so typing an address already in a full list is
  // not refused.
  return todos.length > MAX_EMAILS_DO_ACOMPANHAMENTO
    ? `No máximo ${MAX_EMAILS_DO_ACOMPANHAMENTO} e-mails por escolta.`
    : todos
}

interface Props {
  emails: readonly string[]
  /**
   * False while the saved list is unread; the field and the list stay hidden until it turns true.
   */
  carregados: boolean
  falha: string
  aoMudar: (emails: string[]) => void
}

export function QuemAcompanha({ emails, carregados, falha, aoMudar }: Props) {
  const notify = useToast()
  const [digitado, setDigitado] = useState('')
  // Quem o escreve e salva logo perderia o endereço, sem saber.
  const { cobrado, atributos } = useCampoSemValor(!!digitado.trim())

  function adicionar() {
    const juntos = juntarEmails(emails, digitado)
    // A string is the refusal. Returning here leaves the typed text in the field, to be corrected.
    if (typeof juntos === 'string') return notify(juntos, 'error')
    aoMudar(juntos)
    // Cleared only after the list was accepted; this also ends the warning about text not yet
    // added.
    setDigitado('')
  }
  const aoTeclar = (evento: KeyboardEvent) => {
    if (evento.key !== 'Enter') return
    // Enter in an input can submit the form around it; here it must only add the e-mail.
    evento.preventDefault()
    adicionar()
  }

  // With a failure and no loaded list, only the failure note appears, without the field. Removing
  // an e-mail filters by value, which takes out exactly one because the list has no repeats after
  // juntarEmails.
  return (
    <SubsecaoDoFormulario
      titulo="Quem acompanha pelo link"
      descricao="Só estes e-mails abrem o link de acompanhamento (com um código enviado ao e-mail). Outro e-mail ouve que não tem permissão. Em branco, valem os e-mails de relatório do cadastro do cliente."
    >
      {falha && <NotaDoFormulario tom="atencao">{falha}</NotaDoFormulario>}
      {!carregados && !falha && <NotaDoFormulario>Lendo a lista…</NotaDoFormulario>}
      {carregados && (
        <>
          <div className="flex gap-2">
            <CampoTexto
              aria-label="E-mail de quem acompanha a escolta"
              inputMode="email"
              value={digitado}
              aoMudar={setDigitado}
              onKeyDown={aoTeclar}
              {...atributos}
            />
            <Botao variante="secundario" disabled={!digitado.trim()} onClick={adicionar}>
              Adicionar
            </Botao>
          </div>
          {cobrado && (
            <NotaDoFormulario tom="erro">
              Toque em "Adicionar" para pôr este e-mail na lista, ou apague-o.
            </NotaDoFormulario>
          )}
          {emails.length ? (
            <ul className="flex flex-wrap gap-2">
              {emails.map(email => (
                <li
                  key={email}
                  className="flex items-center gap-1 rounded-full bg-slate-100 pl-3 text-sm text-slate-800"
                >
                  <span className="break-all">{email}</span>
                  <BotaoIcone title={`Tirar ${email}`} onClick={() => aoMudar(emails.filter(outro => outro !== email))}>
                    <X aria-hidden size={14} />
                  </BotaoIcone>
                </li>
              ))}
            </ul>
          ) : (
            <NotaDoFormulario>Nenhum e-mail aqui — vale o cadastro do cliente.</NotaDoFormulario>
          )}
        </>
      )}
    </SubsecaoDoFormulario>
  )
}
