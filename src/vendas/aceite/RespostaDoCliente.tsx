/*
 * Shows the client either the outcome of the proposal or the form to accept or refuse it. The
 * server's `estado` decides which, so after a reply the parent passes a new proposal and the form
 * gives way to a notice. Inside the form, refusing takes a second step and accepting needs a name.
 * On narrow screens a bar with the price and a shortcut stays at the bottom while the form is out
 * of view.
 */
import { useState } from 'react'
import { useEstaAVista } from '@/assinaturas/assinar/useEstaAVista'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { comPontoFinal } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PropostaNoLink } from './PropostaPublicaPage'

/**
 * Spread by the page into the server call, so `acao` and the field names are part of what the
 * server receives. A refusal carries no name.
 */
export type RespostaAProposta = { acao: 'aceitar'; nome: string; cargo: string } | { acao: 'recusar' }

interface Props {
  proposta: PropostaNoLink
  responder: (resposta: RespostaAProposta) => Promise<void>
}

/**
 * Three states end in a notice and any other value falls through to the form, so a new final state
 * needs its own branch here.
 */
export function RespostaDoCliente({ proposta, responder }: Props) {
  const { estado, aceite, validaAte, empresaNome } = proposta
  // `aceite` may be missing even on an accepted proposal; the sentence then closes right after
  // "Proposta aceita".
  if (estado === 'aceita')
    return (
      <Aviso gravidade="certo" papel="status">
        Proposta aceita{aceite && ` por ${aceite.nome} em ${dataHoraBrAs(aceite.em)}`}. Obrigado: {empresaNome} entra em
        contato para os próximos passos.
      </Aviso>
    )
  if (estado === 'recusada')
    return (
      <Aviso gravidade="info" papel="status">
        Proposta recusada. Se mudou de ideia, peça uma nova a {comPontoFinal(empresaNome)}
      </Aviso>
    )
  if (estado === 'vencida')
    return (
      <Aviso>
        Esta proposta valia até {diaBr(validaAte)}. Peça uma nova a {comPontoFinal(empresaNome)}
      </Aviso>
    )
  // A component of its own, so its hooks run only while an answer is still possible and are not
  // placed after the conditional returns above.
  return <Formulario proposta={proposta} responder={responder} />
}

function Formulario({ proposta, responder }: Props) {
  const [form, setForm] = useState({ nome: '', cargo: '' })
  // Switches between the two panels without touching `form`, so someone who goes back from
  // refusing finds the name and role still typed in.
  const [recusando, setRecusando] = useState(false)
  const [enviando, setEnviando] = useState(false)
  // The ref goes on the whole section and `aVista` tells whether it is in view, which hides the
  // bottom bar once the real buttons can be reached.
  const [secao, aVista] = useEstaAVista<HTMLElement>(15)
  // Sends nothing: it only brings the person to the form. `preventScroll` keeps the focus from
  // causing a second jump after the scroll. While the refusal question is open there is no input
  // to find, and the optional call does nothing.
  const aceitar = () => {
    secao.current?.scrollIntoView()
    secao.current?.querySelector('input')?.focus({ preventScroll: true })
  }
  const porMes = `${formatarCentavos(proposta.totalMensalCentavos)} por mês`
  // Spaces at the ends do not count: " Jo " has length 2 and is refused, "Ana" has 3 and passes.
  // The role is optional and has no rule.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    nome: form.nome.trim().length < 3 && 'Escreva o seu nome.',
  }))

  // Relies on `responder` resolving even when the reply fails, as the page's version does. A
  // rejection would skip the last line and leave every button disabled.
  async function enviar(resposta: RespostaAProposta) {
    setEnviando(true)
    await responder(resposta)
    setEnviando(false)
  }

  // The id `aceitar` names the section and sits on the question or on the heading, whichever panel
  // is shown, so it appears only once at a time. The accept button sends only when `cobrarErros`
  // reports nothing.
  return (
    <section
      ref={secao}
      aria-labelledby="aceitar"
      className="flex flex-col gap-4 border-t border-slate-200 pt-5 text-sm"
    >
      {recusando ? (
        <>
          <p id="aceitar" className="text-slate-700">
            Recusar a proposta de {proposta.empresaNome}? Para voltar atrás, será preciso pedir outra.
          </p>
          <div className="flex flex-wrap gap-2">
            <Botao variante="perigo" disabled={enviando} onClick={() => enviar({ acao: 'recusar' })}>
              Recusar a proposta
            </Botao>
            <Botao variante="secundario" disabled={enviando} onClick={() => setRecusando(false)}>
              Voltar
            </Botao>
          </div>
        </>
      ) : (
        <>
          <div>
            <h2 id="aceitar" className="font-semibold text-slate-900">
              Aceitar a proposta
            </h2>
            <p className="text-slate-600">Vale para o que está na apresentação, por {porMes}.</p>
          </div>
          <GradeDoFormulario>
            <CampoForm label="Seu nome" required error={erros.nome}>
              <CampoTexto
                autoComplete="name"
                maxLength={120}
                value={form.nome}
                aoMudar={nome => setForm({ ...form, nome })}
              />
            </CampoForm>
            <CampoForm label="Seu cargo">
              <CampoTexto
                autoComplete="organization-title"
                maxLength={120}
                value={form.cargo}
                aoMudar={cargo => setForm({ ...form, cargo })}
              />
            </CampoForm>
          </GradeDoFormulario>
          <div className="flex flex-wrap gap-2">
            <Botao disabled={enviando} onClick={() => !cobrarErros() && enviar({ acao: 'aceitar', ...form })}>
              {enviando ? 'Enviando…' : 'Aceitar proposta'}
            </Botao>
            <Botao variante="secundario" disabled={enviando} onClick={() => setRecusando(true)}>
              Recusar
            </Botao>
          </div>
        </>
      )}
      {!aVista && (
        <div className="fixed inset-x-0 bottom-0 z-10 flex items-center justify-between gap-3 border-t border-slate-200 bg-white px-5 py-3 shadow-lg sm:hidden">
          <b className="font-semibold text-slate-900 tabular-nums">{porMes}</b>
          <Botao onClick={aceitar}>Aceitar</Botao>
        </div>
      )}
    </section>
  )
}
