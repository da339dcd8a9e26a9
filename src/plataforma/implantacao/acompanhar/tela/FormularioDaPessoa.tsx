/*
 * Edits one person of a link in place, with the fields starting from that person's current data.
 * Submitting validates locally first and then sends the change through usePessoasDoLink, and the
 * form closes only if that succeeds. Errors from both paths land in the same state and appear
 * under the field they concern.
 */
import { type FormEvent, useState } from 'react'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import type { LinkDaImplantacao } from '../../colecoes'
import { nomeDaPessoa, type PessoaDoLink, validarPessoa } from '../pessoasDoLink'
import { usePessoasDoLink } from './usePessoasDoLink'

interface Props {
  link: LinkDaImplantacao
  pessoa: PessoaDoLink
  aoFechar: () => void
}

export function FormularioDaPessoa({ link, pessoa, aoFechar }: Props) {
  // chave comes from the person as received and is sent back untouched, so the edit still points
  // at the same entry when the e-mail or the phone is what changed.
  const { nome, email, whatsapp, chave } = pessoa
  // The initial values are read once, on mount. A later change to the pessoa prop does not replace
  // what is being typed.
  const [form, setForm] = useState({ nome, email, whatsapp: mascaraDeTelefone(whatsapp) })
  const [erros, setErros] = useState<{ email?: string; whatsapp?: string }>({})
  // Text reported by the hook is shown under the e-mail field, and an empty text clears both
  // errors.
  const { mudar, gravando } = usePessoasDoLink(link, texto => setErros(texto ? { email: texto } : {}))
  const digitar = (mudanca: Partial<typeof form>) => setForm({ ...form, ...mudanca })

  async function salvar(evento: FormEvent) {
    evento.preventDefault()
    const erro = validarPessoa(form)
    // The object is replaced whole, so one error shows at a time and an older one on the other
    // field disappears.
    if (erro) return setErros({ [erro.campo]: erro.texto })
    const frase = `Os dados de ${nomeDaPessoa(form, 'quem responde')} foram salvos.`
    // When mudar does not succeed the form stays open with everything that was typed.
    if (await mudar({ op: 'editar', chave, pessoa: form }, frase)) aoFechar()
  }

  return (
    <form
      aria-label={`Editar ${nomeDaPessoa(pessoa, 'a pessoa')}`}
      onSubmit={salvar}
      onKeyDown={({ key }) => key === 'Escape' && aoFechar()}
      className="flex flex-col gap-3 py-3"
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Nome">
          <CampoTexto autoFocus value={form.nome} aoMudar={nome => digitar({ nome })} maxLength={120} />
        </CampoForm>
        <CampoForm label="E-mail" error={erros.email}>
          <CampoTexto type="email" value={form.email} aoMudar={email => digitar({ email })} />
        </CampoForm>
        <CampoForm label="WhatsApp" error={erros.whatsapp}>
          <CampoTexto
            type="tel"
            value={form.whatsapp}
            aoMudar={texto => digitar({ whatsapp: mascaraDeTelefone(texto) })}
          />
        </CampoForm>
      </GradeDoFormulario>
      <div className="flex gap-2">
        <Botao type="submit" disabled={gravando}>
          {gravando ? 'Salvando…' : 'Salvar'}
        </Botao>
        <Botao variante="fantasma" onClick={aoFechar}>
          Cancelar
        </Botao>
      </div>
    </form>
  )
}
