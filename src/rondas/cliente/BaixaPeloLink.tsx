/*
 * Form with which the client confirms a service, giving a name, an optional document, a drawn
 * signature and the contra-senha. All fields live in one state object, from which the missing
 * items are worked out on each render; they hold back the button and are listed beneath it.
 * Submitting hands the whole object to the caller's function, and a rejection comes back as the
 * message shown. The signature is drawn in a separate pad that opens over the form and returns an
 * image.
 */
import { PenLine } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { type BaixaDoCliente, faltasDaBaixa } from './baixa'

/**
 * The sending itself belongs to the caller: the promise must resolve when the baixa is accepted
 * and reject with an Error whose message can be shown to the client as it stands.
 */
interface Props {
  /** Lança a frase do servidor. */
  darBaixa: (baixa: BaixaDoCliente) => Promise<void>
}

export function BaixaPeloLink({ darBaixa }: Props) {
  const [form, setForm] = useState<BaixaDoCliente>({ nome: '', documento: '', assinaturaPng: '', contraSenha: '' })
  const [assinando, setAssinando] = useState(false)
  const [enviando, setEnviando] = useState(false)
  const [erro, setErro] = useState('')
  // Merges into the latest state rather than the one from this render, so two changes made in a
  // row do not undo each other.
  const trocar = (mudanca: Partial<BaixaDoCliente>) => setForm(atual => ({ ...atual, ...mudanca }))
  // Derived, not stored, so it cannot fall out of step with the fields.
  const faltas = faltasDaBaixa(form)

  async function enviar(evento: FormEvent) {
    // Without this the browser would submit the form by itself and reload the page, losing what
    // was typed and the signature.
    evento.preventDefault()
    // The same two conditions that disable the button, checked again at the point where the
    // sending happens.
    if (enviando || faltas.length) return
    setErro('')
    setEnviando(true)
    try {
      await darBaixa(form)
    } catch (falha) {
      setErro((falha as Error).message)
      // After a refusal the contra-senha has to be typed again, while name, document and signature
      // stay, so the client need not sign twice.
      trocar({ contraSenha: '' })
    } finally {
      // Runs on success and on failure, so the button is released either way. On success the
      // fields are left as they are; what appears next is up to whoever supplied 'darBaixa'.
      setEnviando(false)
    }
  }

  return (
    <section className="cartao">
      <h2 className="text-base font-semibold text-slate-900">Dar baixa no serviço prestado</h2>
      <p className="mt-1 text-slate-600">
        Confirme que a escolta foi realizada. Você vai precisar da contra-senha combinada com a empresa.
      </p>
      <form onSubmit={enviar} className="mt-4 flex flex-col gap-4">
        <CampoForm label="Seu nome">
          <CampoTexto maxLength={200} autoComplete="name" value={form.nome} aoMudar={nome => trocar({ nome })} />
        </CampoForm>
        <CampoForm label="Documento (opcional)">
          <CampoTexto
            maxLength={40}
            autoComplete="off"
            placeholder="RG ou CPF"
            value={form.documento}
            aoMudar={documento => trocar({ documento })}
          />
        </CampoForm>
        <GrupoForm label="Assinatura">
          {form.assinaturaPng && (
            <img
              src={form.assinaturaPng}
              alt="Sua assinatura"
              className="mb-2 w-full max-w-xs rounded-md border border-slate-200"
            />
          )}
          <Botao
            variante="secundario"
            className="min-h-12 w-full sm:w-auto"
            icone={<PenLine aria-hidden size={18} />}
            onClick={() => setAssinando(true)}
          >
            {form.assinaturaPng ? 'Assinar de novo' : 'Assinar na tela'}
          </Botao>
        </GrupoForm>
        <CampoForm label="Contra-senha">
          <CampoTexto
            type="password"
            maxLength={40}
            // O navegador não a guarda nem a oferece: ela vale só para este serviço.
            autoComplete="new-password"
            value={form.contraSenha}
            aoMudar={contraSenha => trocar({ contraSenha })}
          />
        </CampoForm>
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        <Botao type="submit" className="min-h-12" disabled={enviando || faltas.length > 0}>
          {enviando ? 'Registrando…' : 'Dar baixa'}
        </Botao>
        {faltas.length > 0 && <p className="text-sm text-slate-600">{faltas.join(' ')}</p>}
      </form>
      {assinando && (
        <AssinaturaPad
          titulo="Sua assinatura"
          subtitulo={form.nome.trim() || undefined}
          confirmarLabel="Usar esta assinatura"
          aoConfirmar={assinaturaPng => {
            // A new signature replaces the earlier one on confirmation. Cancelling just closes the
            // pad and leaves the earlier image in the form.
            trocar({ assinaturaPng })
            setAssinando(false)
          }}
          aoCancelar={() => setAssinando(false)}
        />
      )}
    </section>
  )
}
