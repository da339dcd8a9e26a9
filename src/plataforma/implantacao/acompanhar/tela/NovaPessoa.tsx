/*
 * Adds people to a link, either one typed by hand or a whole list pasted into the e-mail field. On
 * submit the text is read into people, anything unreadable stops it, and the rest goes through
 * usePessoasDoLink. The same change is also applied locally beforehand, only to word the success
 * message with who entered and who was already there. After a success the form empties and focus
 * returns to the e-mail field for the next person.
 */
import { type FormEvent, useId, useRef, useState } from 'react'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import type { LinkDaImplantacao, PessoaDaImplantacao } from '../../colecoes'
import { lerListaDeEmails } from '../lerListaDeEmails'
import { aplicarMudancaNasPessoas, nomeDaPessoa, validarPessoa } from '../pessoasDoLink'
import { usePessoasDoLink } from './usePessoasDoLink'

/**
 * Both the starting state and what the form returns to after a success.
 */
const VAZIA: PessoaDaImplantacao = { nome: '', email: '', whatsapp: '' }
/**
 * Limit of rejected addresses quoted in the message, so a long bad paste does not flood the field.
 */
const ENDERECOS_NO_ERRO = 3

/**
 * With five rejected texts it quotes the first three followed by '…' and uses the plural. With one
 * it quotes that one and uses the singular.
 */
function erroDosRecusados(recusados: readonly string[]): string {
  const ditos = recusados.slice(0, ENDERECOS_NO_ERRO).join(', ')
  const reticencias = recusados.length > ENDERECOS_NO_ERRO ? '…' : ''
  return `Confira: ${ditos}${reticencias} ${recusados.length === 1 ? 'não é um e-mail' : 'não são e-mails'}.`
}

/** O campo do e-mail aceita uma lista colada: aí os nomes vêm dela. */
function pessoasDigitadas({ nome, whatsapp }: PessoaDaImplantacao, lidas: readonly PessoaDaImplantacao[]) {
  const [primeira] = lidas
  // Nothing was read from the e-mail field, so one entry with an empty e-mail goes on, and
  // validarPessoa decides whether the name and WhatsApp are enough.
  if (!primeira) return [{ nome, email: '', whatsapp }]
  // With one address the typed name wins over the one read from the text, and the typed WhatsApp
  // is kept. With two or more, the typed name and WhatsApp are not used, since they could belong
  // to only one of them.
  return lidas.length === 1 ? [{ nome: nome || primeira.nome, email: primeira.email, whatsapp }] : [...lidas]
}

/**
 * quantas chooses between naming the person and giving a number. Repeated people add a second
 * sentence: one is identified by e-mail, or by WhatsApp without it, and several are only counted.
 */
function fraseDaLista(adicionadas: readonly PessoaDaImplantacao[], quantas: number, repetidas: PessoaDaImplantacao[]) {
  const entrou = quantas === 1 ? `${nomeDaPessoa(adicionadas[0]!, 'Pessoa')} na lista.` : `${quantas} pessoas na lista.`
  const [repetida] = repetidas
  if (!repetida) return entrou
  const jaEstava =
    repetidas.length === 1
      ? `${repetida.email || repetida.whatsapp} já estava na lista.`
      : `${repetidas.length} já estavam na lista.`
  return `${entrou} ${jaEstava}`
}

export function NovaPessoa({ link }: { link: LinkDaImplantacao }) {
  const id = useId()
  const [form, setForm] = useState(VAZIA)
  const [erros, setErros] = useState<{ email?: string; whatsapp?: string }>({})
  const emailRef = useRef<HTMLInputElement>(null)
  // Errors reported by the hook appear under the e-mail field, and an empty text clears both
  // fields' errors.
  const { mudar, gravando } = usePessoasDoLink(link, email => setErros(email ? { email } : {}))
  const digitar = (mudanca: Partial<PessoaDaImplantacao>) => setForm({ ...form, ...mudanca })

  async function adicionar(evento: FormEvent) {
    evento.preventDefault()
    const { pessoas: lidas, recusados } = lerListaDeEmails(form.email)
    // One unreadable piece holds back the whole list, so nobody is added until the text is
    // corrected.
    if (recusados.length) return setErros({ email: erroDosRecusados(recusados) })
    const pessoas = pessoasDigitadas(form, lidas)
    // Only a single person goes through validarPessoa here, as its error names a field of this
    // form. A list has already been filtered by lerListaDeEmails.
    const erro = pessoas.length === 1 && validarPessoa(pessoas[0]!)
    if (erro) return setErros({ [erro.campo]: erro.texto })
    const mudanca = { op: 'adicionar' as const, pessoas }
    // This result is used only for the sentence. If it is not ok the sentence is empty, and mudar
    // is still called and has the last word.
    const feita = aplicarMudancaNasPessoas(link, mudanca)
    const frase = feita.ok
      ? fraseDaLista(
          pessoas.filter(({ email }) => !feita.repetidos.some(outra => outra.email === email)),
          feita.adicionados,
          feita.repetidos,
        )
      : ''
    // On failure the typed text stays in place to be corrected.
    if (!(await mudar(mudanca, frase))) return
    setForm(VAZIA)
    emailRef.current?.focus()
  }

  return (
    <form aria-label="Adicionar pessoas ao link" onSubmit={adicionar} className="flex flex-col gap-3">
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Nome">
          <CampoTexto value={form.nome} aoMudar={nome => digitar({ nome })} maxLength={120} />
        </CampoForm>
        <CampoForm label="E-mail" error={erros.email} hint="Pode colar vários de uma vez.">
          <CampoTexto
            ref={emailRef}
            id={`${id}-email`}
            data-email-novo
            value={form.email}
            aoMudar={email => digitar({ email })}
            autoCapitalize="none"
            spellCheck={false}
          />
        </CampoForm>
        <CampoForm label="WhatsApp" error={erros.whatsapp}>
          <CampoTexto
            type="tel"
            value={form.whatsapp}
            aoMudar={texto => digitar({ whatsapp: mascaraDeTelefone(texto) })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <Botao type="submit" variante="secundario" disabled={gravando} className="self-start">
        Adicionar
      </Botao>
    </form>
  )
}
